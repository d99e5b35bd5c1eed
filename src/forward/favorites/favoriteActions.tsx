/*
 * Carries out what can be done with a favourite: the menu of a long press, forwarding and opening.
 * The menu asks for whatever an action needs, such as tags or a confirmation, and then leaves the
 * change to the `FavoritesStore`. Forwarding doesn't need the store, so the selection bar uses the
 * same function for several favourites.
 */
import { showVemoMessageMenu } from '@/composer';
import { nav } from '@/nav';
import { askForText, type PressPoint, showVemoConfirmDialog, VemoToast } from '@/ui';
import { FavoriteForward } from '../content/FavoriteForward';
import { openRecord } from '../record/openRecord';
import { ForwardActionSheet } from '../send/ForwardActionSheet';
import { ForwardHelper } from '../send/ForwardHelper';
import { FavoriteDetailPage } from './FavoriteDetailPage';
import type { FavoritesStore } from './FavoritesStore';
import { contentOf, type Favorite, kindOf, tagsOf } from './favorite';

/**
 * The ids are compared one by one in `openFavoriteMenu`; a new entry does nothing until it has a
 * line there.
 */
const actions = [
  { id: 'forward', label: '转发' },
  { id: 'star', label: '星标' },
  { id: 'edit_tag', label: '编辑标签' },
  { id: 'delete', label: '删除' },
  { id: 'multi', label: '多选' },
];

/** The menu of a long press on a favourite. */
export async function openFavoriteMenu(
  item: Favorite,
  { x, y }: PressPoint,
  favorites: FavoritesStore,
): Promise<void> {
  // The press is a point, so top and bottom are the same. An answer that is none of the ids
  // changes nothing.
  const id = await showVemoMessageMenu({ x, top: y, bottom: y }, actions);
  if (id === 'forward') await forwardFavorites([item]);
  if (id === 'star') await favorites.toggleStar(item);
  if (id === 'edit_tag') await editTags(item, favorites);
  if (id === 'delete') await askToDelete(item, favorites);
  if (id === 'multi') favorites.select(item);
}

async function editTags(item: Favorite, favorites: FavoritesStore): Promise<void> {
  const text = await askForText({
    title: '编辑标签',
    value: tagsOf(item).join(' '),
    hint: '多个标签用空格分隔',
    maxLength: 80,
    confirmLabel: '保存',
  });
  // Undefined means cancelled, whereas an empty text is saved and removes the tags.
  if (text !== undefined) await favorites.saveTags(item, text);
}

async function askToDelete(item: Favorite, favorites: FavoritesStore): Promise<void> {
  const isSure = await showVemoConfirmDialog({
    title: '删除收藏',
    message: '确定删除这条收藏吗？',
    confirmLabel: '删除',
    confirmColor: 'var(--vemo-badge)',
  });
  if (isSure) await favorites.delete(item);
}

export async function forwardFavorites(items: readonly Favorite[]): Promise<void> {
  if (items.length === 0) return;
  // Favourites that give no message are dropped here, and the choice below goes by what remains:
  // three favourites with one usable message open the sheet for a single one.
  const messages = items.flatMap((item) => FavoriteForward.toChatMessage(item) ?? []);
  const [first, ...others] = messages;
  if (!first) VemoToast.showSnackBar('该收藏无法转发（内容不完整或不支持）');
  else if (others.length === 0) await ForwardActionSheet.show(first);
  else await ForwardHelper.forwardMessagesWithModePicker(messages, '收藏的聊天记录');
}

export async function openFavorite(item: Favorite): Promise<void> {
  // A record opens in its own view, without avatars.
  if (kindOf(item) === 'chat_history') await openRecord(contentOf(item), { showAvatars: false });
  else await nav.show('page', () => <FavoriteDetailPage item={item} />);
}
