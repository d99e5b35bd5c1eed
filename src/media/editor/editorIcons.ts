/*
 * Builds the editor's tool icons from SVG path data through the shared icon helper, one constant
 * for each drawing.
 */
import { icon } from '@/ui';

export const BrushIcon = icon(
  'M20 4c-3.6 1.6-7.3 4.7-10 8.4l2.6 2.6C16.2 12.2 19 8.2 20 4ZM9 13.3c-2.2 0-3.6 1.4-3.7 3.5 0 1.4-.7 2.3-1.8 2.7 3.6 1.2 8 .3 8.2-3.5Z',
);
export const LetterIcon = icon('M5 8V5h14v3M12 5v14M9 19h6');
export const CropIcon = icon('M7.5 3v13.5H21M3 7.5h13.5V21M19 6.5A5 5 0 0 0 14.5 3M5 17.5A5 5 0 0 0 9.5 21');
/**
 * Two paths are passed: first the rounded frame, then five squares with sides of 5, in the corners
 * and the middle, which give the checkered look.
 */
export const MosaicIcon = icon(
  'M5.5 4h13A1.5 1.5 0 0 1 20 5.5v13a1.5 1.5 0 0 1-1.5 1.5h-13A1.5 1.5 0 0 1 4 18.5v-13A1.5 1.5 0 0 1 5.5 4Z',
  'M4.5 4.5h5v5h-5ZM14.5 4.5h5v5h-5ZM9.5 9.5h5v5h-5ZM4.5 14.5h5v5h-5ZM14.5 14.5h5v5h-5Z',
);
/**
 * The box is drawn first, then the arc, and last the arrowhead at the arc's end.
 */
export const RotateIcon = icon(
  'M5 11h8.5A1.5 1.5 0 0 1 15 12.5v6a1.5 1.5 0 0 1-1.5 1.5H5a1.5 1.5 0 0 1-1.5-1.5v-6A1.5 1.5 0 0 1 5 11ZM9 5.5h5.5A5 5 0 0 1 19.5 10.5V13M17 10.8l2.5 2.5 2.5-2.5',
);
export const EraserIcon = icon(
  'M9.5 19.5L4.4 14.4a1.5 1.5 0 0 1 0-2.1l8-8a1.5 1.5 0 0 1 2.1 0l5.2 5.2a1.5 1.5 0 0 1 0 2.1l-7.9 7.9ZM8.5 8.2l7.3 7.3M7 19.5h13',
);
export const RedoIcon = icon('M15.5 5l4 4-4 4M19.5 9H10a5.5 5.5 0 0 0 0 11h6');
