/*
 * Builds two icons for the viewer's tools from SVG paths with the shared helper.
 */
import { icon } from '@/ui';

export const ForwardIcon = icon(
  '',
  'M13.5 5.2v3.6C7 9.5 4 13.6 3 19.2c2.7-3.7 6-5.1 10.5-5.1v3.7a.8.8 0 0 0 1.35.57l6.1-6.27a.8.8 0 0 0 0-1.12l-6.1-6.3a.8.8 0 0 0-1.35.56Z',
);
export const GridIcon = icon('', 'M4 4h7v7H4ZM13 4h7v7h-7ZM4 13h7v7H4ZM13 13h7v7h-7Z');
