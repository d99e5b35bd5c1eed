/*
 * Builds general icons once, when the module loads, so each keeps the same component identity
 * across renders. The first path is stroked and the second filled, both on the 24-unit grid.
 * Strokes have no fill behind them, so a shape can't hide another one: parts that should look
 * covered have to be left out of the path.
 */
import { dot, icon } from './icon';

// Moving about
export const CloseIcon = icon('M6 6l12 12M18 6L6 18');
/**
 * With no lines, just the solid path is drawn. The three circles join into one path, 7 units apart
 * around the middle.
 */
export const MoreIcon = icon('', dot(5, 12, 1.6) + dot(12, 12, 1.6) + dot(19, 12, 1.6));

// Everyday actions
export const PlusIcon = icon('M12 5v14M5 12h14');
export const CheckIcon = icon('M5 12.5l4.7 4.7L19.5 7');
export const CheckCircleIcon = icon('M21 12a9 9 0 1 1-18 0 9 9 0 0 1 18 0ZM8 12.3l2.8 2.8 5.4-5.6');
export const EditIcon = icon('M4 20l.9-4L16 4.9a2 2 0 0 1 2.8 0l.3.3a2 2 0 0 1 0 2.8L8 19.1ZM14 7l3 3');
export const TrashIcon = icon(
  'M4 6.5h16M9 6.5V5a1.5 1.5 0 0 1 1.5-1.5h3A1.5 1.5 0 0 1 15 5v1.5M6 6.5l.8 12a2 2 0 0 0 2 1.9h6.4a2 2 0 0 0 2-1.9l.8-12M10 10.5v6M14 10.5v6',
);
/**
 * The back sheet is an open line that stops at the front sheet's edges, since a whole outline
 * would show through.
 */
export const CopyIcon = icon(
  'M10 8.5h8.5A1.5 1.5 0 0 1 20 10v8.5a1.5 1.5 0 0 1-1.5 1.5H10a1.5 1.5 0 0 1-1.5-1.5V10A1.5 1.5 0 0 1 10 8.5ZM5.5 15.5A1.5 1.5 0 0 1 4 14V5.5A1.5 1.5 0 0 1 5.5 4H14a1.5 1.5 0 0 1 1.5 1.5',
);
export const ShareIcon = icon('M13.5 5l7 6.5-7 6.5v-4c-4.5 0-7.7 1.3-10 4.5.7-5.5 4-9 10-9.5Z');
export const DownloadIcon = icon('M12 4v11M7 10.5l5 5 5-5M5 20h14');
/**
 * Shares its base line at y 20 with the download icon; the arrow's tip is at 4.5 here and at 15.5
 * there.
 */
export const UploadIcon = icon('M12 16V5M7 9.5l5-5 5 5M5 20h14');
export const UndoIcon = icon('M8.5 5L4.5 9l4 4M4.5 9H14a5.5 5.5 0 0 1 0 11H8');
export const QuoteIcon = icon(
  'M10 7.5c-3 .8-4.5 2.7-4.5 5.8v3.2H10v-4.5H7.5M19 7.5c-3 .8-4.5 2.7-4.5 5.8v3.2H19v-4.5h-2.5',
);
/** The mark before a quoted text. */
export const QuoteMarkIcon = icon(
  '',
  'M10.8 5.5C6.6 6.8 3.6 10.2 3.6 14.8a3.7 3.7 0 1 0 3.9-3.7c.4-1.6 1.7-3 3.9-3.9ZM20.8 5.5c-4.2 1.3-7.2 4.7-7.2 9.3a3.7 3.7 0 1 0 3.9-3.7c.4-1.6 1.7-3 3.9-3.9Z',
);
export const HeartIcon = icon(
  'M12 20C7 16.5 3.5 13.3 3.5 9.3A4.6 4.6 0 0 1 12 6.8a4.6 4.6 0 0 1 8.5 2.5C20.5 13.3 17 16.5 12 20Z',
);
export const StarIcon = icon('M12 3.8l2.5 5.2 5.7.8-4.1 4 1 5.7-5.1-2.7-5.1 2.7 1-5.7-4.1-4 5.7-.8Z');
export const CommentIcon = icon(
  'M6 4.5h12A2.5 2.5 0 0 1 20.5 7v7.5A2.5 2.5 0 0 1 18 17h-6.5L7 20.5V17H6a2.5 2.5 0 0 1-2.5-2.5V7A2.5 2.5 0 0 1 6 4.5Z',
);
export const LinkIcon = icon(
  'M10 14a4 4 0 0 0 5.7 0l3.3-3.3A4 4 0 0 0 13.3 5L12 6.3M14 10a4 4 0 0 0-5.7 0L5 13.3A4 4 0 0 0 10.7 19l1.3-1.3',
);

// State
export const BellIcon = icon('M6 16.5V10.5a6 6 0 0 1 12 0v6M4 16.5h16M10 19.5a2.2 2.2 0 0 0 4 0M12 4.5V3');
export const LockIcon = icon(
  'M6.5 10.5h11A1.5 1.5 0 0 1 19 12v6.5a1.5 1.5 0 0 1-1.5 1.5h-11A1.5 1.5 0 0 1 5 18.5V12a1.5 1.5 0 0 1 1.5-1.5ZM8 10.5V8a4 4 0 0 1 8 0v2.5M12 14.2v2.3',
);
export const ShieldIcon = icon(
  'M12 3.5l7.5 2.7v5.3c0 4.3-2.9 7.4-7.5 9-4.6-1.6-7.5-4.7-7.5-9V6.2ZM8.7 12l2.4 2.4 4.3-4.5',
);
export const EyeIcon = icon(
  'M2.5 12C4.7 8 8 6 12 6s7.3 2 9.5 6c-2.2 4-5.5 6-9.5 6s-7.3-2-9.5-6ZM15 12a3 3 0 1 1-6 0 3 3 0 0 1 6 0Z',
);
/**
 * The outline has gaps where the slash crosses it, and just half of the pupil is drawn, so the
 * lines don't clog.
 */
export const EyeOffIcon = icon(
  'M9.5 6.3A10 10 0 0 1 12 6c4 0 7.3 2 9.5 6a14 14 0 0 1-2.3 3.1M6.3 7.7A13 13 0 0 0 2.5 12c2.2 4 5.5 6 9.5 6a10 10 0 0 0 4.8-1.2M10 10a3 3 0 0 0 4.1 4.1M4 4l16 16',
);
/**
 * The dot ends at y 9.1 and the rounded stem begins near 10.15, which leaves about one unit
 * between them.
 */
export const InfoIcon = icon('M21 12a9 9 0 1 1-18 0 9 9 0 0 1 18 0ZM12 11v5', dot(12, 8, 1.1));
export const ClockIcon = icon('M21 12a9 9 0 1 1-18 0 9 9 0 0 1 18 0ZM12 7v5.3l3.5 2');
