/*
 * Holds the edits to a friend's notes and saves them to two places: remark and tags go to the
 * server, while phones, memo and photo addresses stay on the device. `enter` loads the device's
 * part, and `initial` then serves as the base that tells whether something has changed. Photos
 * upload as soon as they are added, and `save` waits for those still running before it writes.
 */
import { errorText, isDeepEqual, PageState, textOf } from '@/base';
import type { LocalFile } from '@/platform';
import type { FriendUser, ImApiService } from '@/service';
import { type FriendList, sessionEpoch } from '@/session';
import { FriendStarUtil } from '../tags/tags';
import type { FriendExtra, FriendExtraStore } from './FriendExtraStore';

interface Notes extends FriendExtra {
  remark: string;
  tags: string;
}

interface FriendRemarkState extends Notes {
  /** A number that is still being typed. */
  phoneDraft: string;
  isLoading: boolean;
  isSaving: boolean;
  uploading: number;
}

interface FriendRemarkParts {
  api: Pick<ImApiService, 'remarkFriend' | 'setFriendPerm' | 'uploadImage'>;
  friends: Pick<FriendList, 'changeFriend'>;
  extras: Pick<FriendExtraStore, 'load' | 'save'>;
  refreshHome: () => Promise<void>;
  toast: (message: string) => void;
  /** Leaves the page, with what was saved. */
  close: () => void;
}

export const maxPhotos = 9;

/** What the user keeps about a friend, while it is being edited. */
export class FriendRemarkEditPageState extends PageState<FriendRemarkState> {
  private initial: Notes;
  /**
   * Only uploads still under way. One that failed before the save has already left the set and
   * doesn't hold it up.
   */
  private readonly uploads = new Set<Promise<boolean>>();

  constructor(
    private readonly friend: FriendUser,
    private readonly parts: FriendRemarkParts,
  ) {
    const { remark, tags } = friend;
    const notes = { remark, tags, phones: [], memo: '', photos: [] };
    super({ ...notes, phoneDraft: '', isLoading: true, isSaving: false, uploading: 0 });
    this.initial = notes;
  }

  override enter(): void {
    super.enter();
    if (this.state.isLoading) void this.load();
  }

  edit(change: Partial<Pick<FriendRemarkState, 'remark' | 'memo' | 'phoneDraft'>>): void {
    this.update(change);
  }

  /**
   * A typed number and a running upload count as changes, because `save` takes both in. During a
   * save the answer is false, which keeps a second one from starting.
   */
  get isDirty(): boolean {
    const { isSaving, phoneDraft, uploading } = this.state;
    const isChanged = !isDeepEqual(trimmed(this.state), trimmed(this.initial));
    return !isSaving && (isChanged || phoneDraft.trim() !== '' || uploading > 0);
  }

  commitPhoneDraft(): void {
    const phone = this.state.phoneDraft.trim();
    if (!phone) return;
    const { phones } = this.state;
    this.update({ phones: phones.includes(phone) ? phones : [...phones, phone], phoneDraft: '' });
  }

  removePhone(phone: string): void {
    this.update({ phones: this.state.phones.filter((other) => other !== phone) });
  }

  /** The star isn't among the tags that are picked, but stays. */
  setTags(tags: readonly string[]): void {
    const text = tags.join(',');
    // The joined text lacks the star, so it is merged back in if the friend had it when the page
    // opened.
    this.update({ tags: FriendStarUtil.isStar(this.friend) ? FriendStarUtil.mergeTags(text, true) : text });
  }

  addPhoto(photo: LocalFile): void {
    if (this.state.photos.length + this.state.uploading >= maxPhotos) return;
    this.update({ uploading: this.state.uploading + 1 });
    // The callback runs later, when `upload` has long been assigned. The set holds the promise
    // that includes this cleanup, so `save` goes on only after the counter has gone down.
    const upload = this.upload(photo).finally(() => {
      this.uploads.delete(upload);
      this.update({ uploading: this.state.uploading - 1 });
    });
    this.uploads.add(upload);
  }

  removePhoto(at: number): void {
    this.update({ photos: this.state.photos.filter((_, other) => other !== at) });
  }

  async save(): Promise<void> {
    if (!this.isDirty) return;
    // Remembers the session, to be compared after the requests. `FriendExtraStore` builds its key
    // from the uid at the time of the call, so going on in another session could file these notes
    // under the wrong account.
    const epoch = sessionEpoch();
    const { api, friends, extras, refreshHome, close } = this.parts;
    const { id } = this.friend;
    // Must come before the state is read below, or a number still in the input would be left out.
    this.commitPhoneDraft();
    this.update({ isSaving: true });
    try {
      // What was added belongs to what is saved. A failure has been told, and leaves the choice to the user.
      const uploads = await Promise.all(this.uploads);
      // `upload` answers false and doesn't reject, so a failed photo ends the save here, before
      // anything is written.
      if (uploads.includes(false)) return;
      const { remark, tags, phones, memo, photos } = trimmed(this.state);
      const initial = trimmed(this.initial);
      if (remark !== initial.remark)
        await friends.changeFriend(id, { remark }, () => api.remarkFriend(id, remark));
      if (epoch !== sessionEpoch()) return;
      if (tags !== initial.tags)
        await friends.changeFriend(id, { tags }, () => api.setFriendPerm(id, { tags }));
      if (epoch !== sessionEpoch()) return;
      await extras.save(id, { phones, memo, photos });
      await refreshHome();
      // The user may have left during the requests, and then there is no page to close.
      if (this.isShown) close();
    } catch (error) {
      if (this.isShown) this.parts.toast(errorText(error));
    } finally {
      // Also reached by the early returns, so the form can be edited again after a failed photo.
      this.update({ isSaving: false });
    }
  }

  private async load(): Promise<void> {
    const extra = await this.parts.extras.load(this.friend.id);
    // The base moves along with the state, or the notes just loaded would count as edits.
    this.initial = { ...this.initial, ...extra };
    this.update({ ...extra, isLoading: false });
  }

  private async upload(photo: LocalFile): Promise<boolean> {
    try {
      const reply = await this.parts.api.uploadImage(photo);
      const address = textOf(reply.url) || textOf(reply.path);
      if (!address) throw new Error('上传失败');
      // Reads the state after the wait, so photos added or removed meanwhile are respected. The
      // order is that in which uploads finish.
      this.update({ photos: [...this.state.photos, address] });
      return true;
    } catch (error) {
      if (this.isShown) this.parts.toast(errorText(error));
      return false;
    }
  }
}

/**
 * Picks only the notes out of the larger state, so flags and counters don't enter the comparison.
 * Spaces around a text don't count as a change.
 */
function trimmed({ remark, tags, phones, memo, photos }: Notes): Notes {
  return { remark: remark.trim(), tags: tags.trim(), phones, memo: memo.trim(), photos };
}
