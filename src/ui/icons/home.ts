/*
 * Builds the icons of the first load in the same way as the other sets, as constants shared by all
 * who draw them. The tab icons and the app logo's fallback come from here. The index exports every
 * set with a star, so a name may stand in just one of them, and an icon can move between sets
 * without changing imports that go through the index.
 */
import { dot, icon } from './icon';

// What is seen before any page is opened. A file is loaded whole, so the first load carries these icons alone.
export const AppsIcon = icon(
  'M4.5 4.5h5.5v5.5H4.5ZM14 4.5h5.5v5.5H14ZM4.5 14h5.5v5.5H4.5ZM14 14h5.5v5.5H14Z',
);
/**
 * Its arms span 7 units where the chevrons' span 6, so it is not a mirrored `ChevronRightIcon`.
 */
export const BackIcon = icon('M15 5l-7 7 7 7');
export const BellOffIcon = icon(
  'M6 16.5V10.5c0-1.2.35-2.3.95-3.25M9.5 5.05A6 6 0 0 1 18 10.5v3.5M4 16.5h12.5M10 19.5a2.2 2.2 0 0 0 4 0M4 4l16 16',
);
/**
 * Mirrors `ChevronUpIcon` about y 12: the tips are at 15.5 and 8.5.
 */
export const ChevronDownIcon = icon('M6 9.5l6 6 6-6');
export const ChevronRightIcon = icon('M9.5 6l6 6-6 6');
export const ChevronUpIcon = icon('M6 14.5l6-6 6 6');
export const NoNetworkIcon = icon(
  'M3 9.5A14 14 0 0 1 8 6.3M12 5.3c3.4 0 6.5 1.5 9 4.2M6.5 13.3a9 9 0 0 1 3.5-2.2M15.3 11.8a9 9 0 0 1 2.2 1.5M9.8 16.8a3.5 3.5 0 0 1 4.4 0M4 4l16 16',
  dot(12, 19.3, 1.1),
);
export const PlusCircleIcon = icon('M21 12a9 9 0 1 1-18 0 9 9 0 0 1 18 0ZM12 8v8M8 12h8');
/**
 * The large-arc flag takes the long way round and leaves the gap at the right for the arrowhead;
 * without it just a short bow would be drawn.
 */
export const RefreshIcon = icon('M19.5 9A8 8 0 1 0 20 13M20 4.5V9h-4.5');
export const SearchIcon = icon('M18 11a7 7 0 1 1-14 0 7 7 0 0 1 14 0ZM16 16l4.5 4.5');
export const WarningIcon = icon('M21 12a9 9 0 1 1-18 0 9 9 0 0 1 18 0ZM12 7.5v5.5', dot(12, 16.2, 1.1));
export const AddFriendIcon = icon(
  'M14 8a4 4 0 1 1-8 0 4 4 0 0 1 8 0ZM2.5 20c0-3.9 3.3-5.8 7.5-5.8 1.6 0 3.1.3 4.3.85M18.5 14v6M15.5 17h6',
);
export const ChatsIcon = icon(
  'M12 4c-5 0-9 3.2-9 7.3 0 2.4 1.3 4.5 3.4 5.8L5.7 20.3l3.7-1.9c.8.15 1.7.2 2.6.2 5 0 9-3.2 9-7.3S17 4 12 4Z',
);
export const ContactsIcon = icon(
  'M13 8a3.7 3.7 0 1 1-7.4 0 3.7 3.7 0 0 1 7.4 0ZM2.5 19.5c0-3.7 3-5.5 6.8-5.5s6.8 1.8 6.8 5.5ZM17 7.5h4.5M17 11.5h4.5M18.5 15.5h3',
);
export const DiscoverIcon = icon('M21 12a9 9 0 1 1-18 0 9 9 0 0 1 18 0ZM16 8l-2.3 5.7L8 16l2.3-5.7Z');
export const FolderIcon = icon(
  'M5 5h4.5l2 2.5H19A1.5 1.5 0 0 1 20.5 9v8.5A1.5 1.5 0 0 1 19 19H5a1.5 1.5 0 0 1-1.5-1.5v-11A1.5 1.5 0 0 1 5 5Z',
);
/**
 * The rear bubble is left open where the front one overlaps it, because neither has a fill.
 */
export const GroupChatIcon = icon(
  'M10.5 4C6.4 4 3 6.6 3 9.9c0 1.9 1.1 3.5 2.7 4.6L5.2 17l2.8-1.4M10.5 4c3.5 0 6.4 1.9 7.2 4.5M15.5 10.5c-3.2 0-5.8 2-5.8 4.5s2.6 4.5 5.8 4.5c.6 0 1.1-.05 1.7-.2l2.6 1.2-.5-2.2c1.3-.8 2-2 2-3.3 0-2.5-2.6-4.5-5.8-4.5Z',
);
export const MeIcon = icon('M16.2 8a4.2 4.2 0 1 1-8.4 0 4.2 4.2 0 0 1 8.4 0ZM4 20.3c0-4 3.5-6 8-6s8 2 8 6Z');
export const ScanIcon = icon(
  'M4 8.5V6a2 2 0 0 1 2-2h2.5M15.5 4H18a2 2 0 0 1 2 2v2.5M20 15.5V18a2 2 0 0 1-2 2h-2.5M8.5 20H6a2 2 0 0 1-2-2v-2.5M4 12h16',
);
export const ScreenIcon = icon(
  'M5 4.5h14A1.5 1.5 0 0 1 20.5 6v9a1.5 1.5 0 0 1-1.5 1.5H5A1.5 1.5 0 0 1 3.5 15V6A1.5 1.5 0 0 1 5 4.5ZM12 16.5V20M8 20h8',
);
export const EmojiIcon = icon(
  'M21 12a9 9 0 1 1-18 0 9 9 0 0 1 18 0ZM8 14c.9 1.6 2.2 2.4 4 2.4s3.1-.8 4-2.4M9 9.2v.8M15 9.2v.8',
);
