import { icon } from '@/ui';

export const FullHeartIcon = icon(
  '',
  'M12 20.8C6.7 17.1 2.8 13.7 2.8 9.3A5.2 5.2 0 0 1 12 5.8a5.2 5.2 0 0 1 9.2 3.5c0 4.4-3.9 7.8-9.2 11.5Z',
);
