import {
  BellIcon,
  CheckCircleIcon,
  CommentIcon,
  CopyIcon,
  EmojiIcon,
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

const TranslateIcon = icon(
  'M3.5 6.5h10M8.5 4v2.5M11.5 6.5c-.8 3.7-3.3 6.3-7.5 8M6 9.5c1 2.3 2.7 4 5 5M12.5 20l4-9.5 4 9.5M14 17h5',
);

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
  ['emoji', EmojiIcon],
]);

/** The icon of a message's action, by the action's id. */
export function VemoMessageMenuIcon({ id, ...look }: IconProps & { id: string }) {
  const Icon = menuIcons.get(id);
  return Icon && <Icon {...look} />;
}
