/*
 * Maps the ids of message actions to icons and draws the one asked for. Most icons are shared
 * ones; two are drawn here. The map is exported and can grow: adding an action for a new kind of
 * message puts its icon in, and the component looks the id up at each render, so later entries are
 * found too.
 */
import {
  BellIcon,
  CheckCircleIcon,
  CommentIcon,
  CopyIcon,
  FolderIcon,
  type IconProps,
  type IconView,
  icon,
  QuoteIcon,
  SearchIcon,
  ShareIcon,
  StarIcon,
  TagIcon,
  TrashIcon,
  UndoIcon,
  UploadIcon,
} from '@/ui';

/**
 * Strokes only, given as one path to the shared icon helper.
 */
const TranslateIcon = icon(
  'M3.5 6.5h10M8.5 4v2.5M11.5 6.5c-.8 3.7-3.3 6.3-7.5 8M6 9.5c1 2.3 2.7 4 5 5M12.5 20l4-9.5 4 9.5M14 17h5',
);

/** A solid face, whose eyes and mouth show the menu behind it. */
function FaceIcon({ size }: IconProps) {
  // The group is scaled about the centre of the box, at 12, so the face shrinks without shifting:
  // its radius of 10 becomes 8.4 and leaves a margin of 3.6 on each side.
  return (
    <svg width={size} height={size} viewBox="0 0 24 24" fill="none" aria-hidden="true">
      <g transform="translate(12 12) scale(0.84) translate(-12 -12)">
        <circle cx="12" cy="12" r="10" fill="currentColor" />
        <g fill="#4c4c4c">
          <circle cx="9.2" cy="10.5" r="1.35" />
          <circle cx="14.8" cy="10.5" r="1.35" />
        </g>
        <path
          d="M15.43 14.8A3.5 2.75 0 0 1 8.57 14.8"
          stroke="#4c4c4c"
          strokeWidth="1.8"
          strokeLinecap="round"
        />
      </g>
    </svg>
  );
}

/**
 * Several ids may share an icon, but each id has one; setting an id again replaces its icon.
 */
export const menuIcons = new Map<string, IconView>([
  ['forward', ShareIcon],
  ['fav', FolderIcon],
  ['recall', UndoIcon],
  ['delete', TrashIcon],
  ['multi', CheckCircleIcon],
  ['reply', CommentIcon],
  ['remind', BellIcon],
  ['fav_star', StarIcon],
  ['star', StarIcon],
  ['group_fav', StarIcon],
  ['edit_tag', TagIcon],
  ['tag', TagIcon],
  ['copy', CopyIcon],
  ['share', UploadIcon],
  ['translate', TranslateIcon],
  ['search', SearchIcon],
  ['quote', QuoteIcon],
  ['emoji', FaceIcon],
]);

/** The icon of a message's action, by the action's id. */
export function VemoMessageMenuIcon({ id, ...look }: IconProps & { id: string }) {
  const Icon = menuIcons.get(id);
  // Without an icon the label keeps its place.
  return Icon ? <Icon {...look} /> : <span style={{ width: look.size, height: look.size }} />;
}
