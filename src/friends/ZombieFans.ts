/*
 * Holds the two lists of one-way friends, the selection made in them and the ways to delete from
 * them. Entering the page loads both lists at once, and choose only switches which is shown. A
 * deletion asks for confirmation, calls the service, refreshes the home data and only then takes
 * the rows out of the state. Loading and deleting both run through attempt, which turns an error
 * into a toast and a false result.
 */
import { errorText, firstOf, intOf, isMap, type JsonMap, lineOf, PageState, textOf } from '@/base';
import type { ImApiService } from '@/service';
import type { SessionController } from '@/session';

export interface OneWayFriend {
  /** 0 when the service sent none. */
  uid: number;
  name: string;
  avatar: string;
}

/**
 * The names are also those of the state's two lists, so a kind can be used as the key to its list.
 */
type Kind = 'deleted_me' | 'blocked_me';

interface ZombieFansState {
  loading: boolean;
  hasFailed: boolean;
  isSelecting: boolean;
  kind: Kind;
  deleted_me: readonly OneWayFriend[];
  blocked_me: readonly OneWayFriend[];
  /** In the order of selection. */
  selected: readonly number[];
}

interface ZombieFansParts {
  api: Pick<ImApiService, 'zombieFans' | 'deleteFriend' | 'deleteFriendsBatch'>;
  session: Pick<SessionController, 'refreshHome'>;
  toast: (message: string) => void;
  confirm: (title: string, message: string) => Promise<boolean>;
}

/** Friends who have deleted or blocked the user, to be deleted in turn. */
export class ZombieFans extends PageState<ZombieFansState> {
  constructor(private readonly parts: ZombieFansParts) {
    super({
      loading: true,
      hasFailed: false,
      isSelecting: false,
      kind: 'deleted_me',
      deleted_me: [],
      blocked_me: [],
      selected: [],
    });
  }

  override enter(): void {
    super.enter();
    void this.load();
  }

  async load(): Promise<void> {
    this.update({ loading: true });
    const isLoaded = await this.attempt(async () => {
      const { deleted_me, blocked_me } = await this.parts.api.zombieFans();
      // The selection is emptied because the new lists may no longer contain the people in it.
      this.update({ deleted_me: friendsOf(deleted_me), blocked_me: friendsOf(blocked_me), selected: [] });
    });
    // After a failure the former lists stay in the state, and hasFailed tells an empty list from
    // one that didn't load.
    this.update({ loading: false, hasFailed: !isLoaded });
  }

  choose(kind: Kind): void {
    // People selected under one kind would be out of sight under the other, yet would still be
    // deleted with the rest.
    this.update({ kind, selected: [] });
  }

  startSelecting(...selected: number[]): void {
    this.update({ isSelecting: true, selected: selected.filter((uid) => uid > 0) });
  }

  stopSelecting(): void {
    this.update({ isSelecting: false, selected: [] });
  }

  toggle(uid: number): void {
    const { selected } = this.state;
    if (uid < 1) return;
    this.update({
      selected: selected.includes(uid) ? selected.filter((other) => other !== uid) : [...selected, uid],
    });
  }

  async deleteOne({ uid, name }: OneWayFriend): Promise<void> {
    const { api, session, confirm, toast } = this.parts;
    // Without a uid there is nothing to send to the service, so such a friend isn't even asked
    // about.
    if (uid < 1 || !(await confirm('删除好友', `确定删除「${name}」？删除后将从通讯录移除。`))) return;
    await this.attempt(async () => {
      await api.deleteFriend(uid);
      await session.refreshHome();
      // The deletion is done by now, but a page that was left gets neither a state change nor a
      // toast.
      if (!this.isShown) return;
      this.remove([uid]);
      toast('已删除');
    });
  }

  async deleteSelected(): Promise<void> {
    const { api, session, confirm, toast } = this.parts;
    // Taken before the question, so the number confirmed, the uids sent and the rows removed are
    // the same people.
    const { selected } = this.state;
    if (selected.length === 0) return toast('请先选择要删除的人');
    if (!(await confirm('批量删除', `确定删除选中的 ${selected.length} 人？`))) return;
    await this.attempt(async () => {
      const { ok } = await api.deleteFriendsBatch([...selected]);
      await session.refreshHome();
      if (!this.isShown) return;
      this.remove(selected);
      this.stopSelecting();
      toast(`已删除 ${Number.isInteger(ok) ? ok : selected.length} 人`);
    });
  }

  private remove(uids: readonly number[]): void {
    const { deleted_me, blocked_me, selected } = this.state;
    const stays = ({ uid }: OneWayFriend) => !uids.includes(uid);
    this.update({
      deleted_me: deleted_me.filter(stays),
      blocked_me: blocked_me.filter(stays),
      selected: selected.filter((uid) => !uids.includes(uid)),
    });
  }

  /** True when it was done. */
  private async attempt(work: () => Promise<void>): Promise<boolean> {
    try {
      await work();
      return true;
    } catch (error) {
      if (this.isShown) this.parts.toast(errorText(error));
      return false;
    }
  }
}

function friendsOf(list: unknown): OneWayFriend[] {
  return (Array.isArray(list) ? list : []).filter(isMap).map((map) => ({
    uid: intOf(firstOf(map, 'friend_id', 'id')),
    name: nameOf(map),
    avatar: textOf(map.avatar),
  }));
}

/**
 * Blank names give way to the next field, but firstOf stops at a nickname that is present and
 * empty: with nickname '' and username 'li' the name is ''.
 */
function nameOf(map: JsonMap): string {
  return (
    lineOf(map.display_name).trim() ||
    lineOf(map.remark).trim() ||
    lineOf(firstOf(map, 'nickname', 'username', 'id'))
  );
}
