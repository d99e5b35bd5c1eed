/*
 * Builds icons for people, media, money and settings with the same `icon` call, once at load.
 * Nearly all are pure line drawings, with several shapes in one path, each begun by its own `M`;
 * the play and pause signs are solid instead. Coordinates mix absolute and relative commands, so
 * moving an early point shifts the relative steps after it, up to the next absolute one.
 */
import { icon } from './icon';

// People
export const GroupIcon = icon(
  'M12.5 8.5a3.5 3.5 0 1 1-7 0 3.5 3.5 0 0 1 7 0ZM2.5 19.5c0-3.5 2.8-5.3 6.5-5.3s6.5 1.8 6.5 5.3ZM15.5 5.2a3.5 3.5 0 0 1 0 6.6M17.8 14.7c2.3.7 3.7 2.3 3.7 4.8',
);
/**
 * The hole's radius of 0.8 is less than half the line width of 1.7, so it shows as a solid dot.
 */
export const TagIcon = icon(
  'M11.5 4H5a1 1 0 0 0-1 1v6.5l8.3 8.3a1.5 1.5 0 0 0 2.1 0l5.4-5.4a1.5 1.5 0 0 0 0-2.1ZM9 8.2a.8.8 0 1 1-1.6 0 .8.8 0 0 1 1.6 0Z',
);
export const CardIcon = icon(
  'M5 5h14a1.5 1.5 0 0 1 1.5 1.5v11A1.5 1.5 0 0 1 19 19H5a1.5 1.5 0 0 1-1.5-1.5v-11A1.5 1.5 0 0 1 5 5ZM10.8 9.8a2 2 0 1 1-4 0 2 2 0 0 1 4 0ZM6 15.5c.3-1.5 1.4-2.2 2.8-2.2s2.5.7 2.8 2.2M14.5 9.5h3M14.5 13h3',
);
export const HeadsetIcon = icon(
  'M4.5 14v-2a7.5 7.5 0 0 1 15 0v5a3 3 0 0 1-3 3H13M4.5 13H7v5H6a1.5 1.5 0 0 1-1.5-1.5ZM19.5 13H17v5h1a1.5 1.5 0 0 0 1.5-1.5Z',
);

// Making and sending
export const QrIcon = icon(
  'M4.5 4.5H10V10H4.5ZM14 4.5h5.5V10H14ZM4.5 14H10v5.5H4.5ZM14 14h2v2h-2ZM19.5 14v2.5M17 19.5h2.5M14 19.5v-.5',
);
export const CameraIcon = icon(
  'M8.5 6.5L10 4.5h4l1.5 2H19A1.5 1.5 0 0 1 20.5 8v10a1.5 1.5 0 0 1-1.5 1.5H5A1.5 1.5 0 0 1 3.5 18V8A1.5 1.5 0 0 1 5 6.5ZM15.5 12.8a3.5 3.5 0 1 1-7 0 3.5 3.5 0 0 1 7 0Z',
);
export const ImageIcon = icon(
  'M5.5 4.5h13A1.5 1.5 0 0 1 20 6v12a1.5 1.5 0 0 1-1.5 1.5h-13A1.5 1.5 0 0 1 4 18V6a1.5 1.5 0 0 1 1.5-1.5ZM4.5 16.5L9 12l3.5 3.5 2.5-2.5 4.5 4.5M16.5 8.8a1.2 1.2 0 1 1-2.4 0 1.2 1.2 0 0 1 2.4 0Z',
);
/**
 * The frame is open at its upper left and lower right corners, where the slash passes.
 */
export const BrokenImageIcon = icon(
  'M8 4.5h10.5A1.5 1.5 0 0 1 20 6v10M4 8v10a1.5 1.5 0 0 0 1.5 1.5H16M5 16.5L9 12l3 3M4 4l16 16',
);
export const VideoIcon = icon(
  'M4.5 6.5h9A1.5 1.5 0 0 1 15 8v8a1.5 1.5 0 0 1-1.5 1.5h-9A1.5 1.5 0 0 1 3 16V8a1.5 1.5 0 0 1 1.5-1.5ZM15 10.8l6-3.3v9l-6-3.3Z',
);
export const MicIcon = icon(
  'M12 3.5a3 3 0 0 1 3 3V11a3 3 0 0 1-6 0V6.5a3 3 0 0 1 3-3ZM5.5 11a6.5 6.5 0 0 0 13 0M12 17.5v3M9 20.5h6',
);
/**
 * The three waves are 2.4, 6 and 9.4 units high, all centred on y 12.
 */
export const VoiceIcon = icon(
  'M21 12a9 9 0 1 1-18 0 9 9 0 0 1 18 0ZM8.5 10.8a2.8 2.8 0 0 1 0 2.4M11.3 9a6 6 0 0 1 0 6M14.2 7.3a9.5 9.5 0 0 1 0 9.4',
);
export const SpeakerIcon = icon(
  'M4 9.5h3.5L12 5.5v13l-4.5-4H4ZM15.5 9a4.3 4.3 0 0 1 0 6M18.2 6.5a8 8 0 0 1 0 11',
);
export const KeyboardIcon = icon(
  'M5 6h14a1.5 1.5 0 0 1 1.5 1.5v9A1.5 1.5 0 0 1 19 18H5a1.5 1.5 0 0 1-1.5-1.5v-9A1.5 1.5 0 0 1 5 6ZM7 9.7h.01M10.3 9.7h.01M13.7 9.7h.01M17 9.7h.01M7 12.5h.01M10.3 12.5h.01M13.7 12.5h.01M17 12.5h.01M9 15.3h6',
);
export const PhoneIcon = icon(
  'M5.2 4.5h3.3l1.7 4.2-2.1 1.6a12 12 0 0 0 5.6 5.6l1.6-2.1 4.2 1.7v3.3a1.7 1.7 0 0 1-1.8 1.7C10.5 20 4 13.5 3.5 6.3a1.7 1.7 0 0 1 1.7-1.8Z',
);
export const MobileIcon = icon(
  'M8.5 3h7A1.5 1.5 0 0 1 17 4.5v15a1.5 1.5 0 0 1-1.5 1.5h-7A1.5 1.5 0 0 1 7 19.5v-15A1.5 1.5 0 0 1 8.5 3ZM10.8 18h2.4',
);
export const LocationIcon = icon(
  'M12 21c-4.5-4.3-7-7.5-7-10.7a7 7 0 0 1 14 0C19 13.5 16.5 16.7 12 21ZM14.5 10.3a2.5 2.5 0 1 1-5 0 2.5 2.5 0 0 1 5 0Z',
);
export const FileIcon = icon(
  'M7 3.5h7l5 5V19a1.5 1.5 0 0 1-1.5 1.5H7A1.5 1.5 0 0 1 5.5 19V5A1.5 1.5 0 0 1 7 3.5ZM14 3.5v5h5M9 13h6M9 16.5h4',
);
/**
 * The arc starts beside the arrow's corner and runs clockwise the long way round, ending at y 14,
 * so the gap is at the left.
 */
export const HistoryIcon = icon('M4 6.5v4h4M4.3 10.5A8.2 8.2 0 1 1 4 14M12 8v4.5l3 1.7');
export const MassSendIcon = icon(
  'M4 10v4a1 1 0 0 0 1 1h2.5L17 19.5v-15L7.5 9H5a1 1 0 0 0-1 1ZM7.5 15l1.3 5H11l-1-4M19.8 9.5a4 4 0 0 1 0 5',
);

// Money and settings
export const WalletIcon = icon(
  'M18.5 8V6A1.5 1.5 0 0 0 17 4.5H5.5a2 2 0 0 0 0 4H19A1.5 1.5 0 0 1 20.5 10v8a1.5 1.5 0 0 1-1.5 1.5H5.5a2 2 0 0 1-2-2v-11M20.5 12H17a2 2 0 0 0 0 4h3.5',
);
export const BankCardIcon = icon(
  'M5 5.5h14A1.5 1.5 0 0 1 20.5 7v10a1.5 1.5 0 0 1-1.5 1.5H5A1.5 1.5 0 0 1 3.5 17V7A1.5 1.5 0 0 1 5 5.5ZM3.5 10h17M7 15h3.5',
);
/**
 * The flap's two curves stop at x 10 and 14, the sides of the circle, which has no fill to hide
 * them.
 */
export const RedPacketIcon = icon(
  'M7 3.5h10A1.5 1.5 0 0 1 18.5 5v14a1.5 1.5 0 0 1-1.5 1.5H7A1.5 1.5 0 0 1 5.5 19V5A1.5 1.5 0 0 1 7 3.5ZM5.5 7.5c1.8 1.6 3.2 2.3 4.5 2.6M18.5 7.5c-1.8 1.6-3.2 2.3-4.5 2.6M14 10.8a2 2 0 1 1-4 0 2 2 0 0 1 4 0Z',
);
/**
 * The lower arrow is the upper one turned by half a circle about (12, 12).
 */
export const TransferIcon = icon('M4 8.5h15.5L15.5 4.5M20 15.5H4.5L8.5 19.5');
/**
 * Six steps of 2 units form the torn edge and lead from x 18 back to x 6, where the path closes.
 */
export const BillIcon = icon('M6 3.5h12V20.5l-2-1.3-2 1.3-2-1.3-2 1.3-2-1.3-2 1.3ZM9 8h6M9 11.5h6M9 15h3.5');
export const GiftIcon = icon(
  'M4 8.5h16v3.5H4ZM5.5 12v8h13v-8M12 8.5V20M12 8.5C9 8.5 7.3 7.5 7.3 5.8 7.3 4.6 8.2 4 9.2 4 10.8 4 12 5.8 12 8.5ZM12 8.5c3 0 4.7-1 4.7-2.7C16.7 4.6 15.8 4 14.8 4 13.2 4 12 5.8 12 8.5Z',
);
export const CrownIcon = icon('M4 17.5L3 7.5l5 3.7L12 5l4 6.2 5-3.7-1 10ZM4.5 20.5h15');
/**
 * The hub's centre is at y 11.75 rather than 12, because the teeth reach from 3.5 to 20.
 */
export const SettingsIcon = icon(
  'M10.3 3.5h3.4l.5 2.5 1.7 1 2.4-.85 1.7 2.95-1.9 1.65v2l1.9 1.65-1.7 2.95-2.4-.85-1.7 1-.5 2.5h-3.4l-.5-2.5-1.7-1-2.4.85L4 14.4l1.9-1.65v-2L4 9.1l1.7-2.95L8.1 7l1.7-1ZM15 11.75a3 3 0 1 1-6 0 3 3 0 0 1 6 0Z',
);
/**
 * The empty first argument leaves out the stroke, which would make the shape fatter.
 */
export const PlayIcon = icon(
  '',
  'M7.5 5.2v13.6a1 1 0 0 0 1.52.85l11-6.8a1 1 0 0 0 0-1.7l-11-6.8a1 1 0 0 0-1.52.85Z',
);
/**
 * The bars reach from 6 to 10.6 and from 13.4 to 18, so the pair is centred on x 12.
 */
export const PauseIcon = icon(
  '',
  'M7 5h2.6a1 1 0 0 1 1 1v12a1 1 0 0 1-1 1H7a1 1 0 0 1-1-1V6a1 1 0 0 1 1-1ZM14.4 5H17a1 1 0 0 1 1 1v12a1 1 0 0 1-1 1h-2.6a1 1 0 0 1-1-1V6a1 1 0 0 1 1-1Z',
);
