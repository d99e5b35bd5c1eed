/*
 * Builds two icons from path outlines: a rounded triangle pointing right, and a pair of upright
 * bars.
 */
import { icon } from '@/ui';

export const PlayIcon = icon(
  '',
  'M7.5 5.2v13.6a1 1 0 0 0 1.52.85l11-6.8a1 1 0 0 0 0-1.7l-11-6.8a1 1 0 0 0-1.52.85Z',
);
export const PauseIcon = icon(
  '',
  'M7 5h2.6a1 1 0 0 1 1 1v12a1 1 0 0 1-1 1H7a1 1 0 0 1-1-1V6a1 1 0 0 1 1-1ZM14.4 5H17a1 1 0 0 1 1 1v12a1 1 0 0 1-1 1h-2.6a1 1 0 0 1-1-1V6a1 1 0 0 1 1-1Z',
);
