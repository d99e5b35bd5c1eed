/*
 * Holds the draft of a group's notice and check-in settings, and saves the parts that differ from
 * the draft it began with. On submit it asks for the group's present state, uses that to find
 * locks, then saves the notice and the check-in in separate calls. Values the user didn't touch
 * are taken from that fresh state, so that a change made elsewhere in the meantime isn't undone.
 * The page is closed only when everything wanted was saved.
 */
import { errorText, longToastMs, PageState, type Toast } from '@/base';
import type { GroupInfo, ImApiService } from '@/service';

export const defaultPrompt = '我来签到听课了！';

/** What can be edited. The prompt is a message that goes out for whoever checks in. */
interface Draft {
  notice: string;
  checkinEnabled: boolean;
  promptEnabled: boolean;
  prompt: string;
}

interface NoticeEditState extends Draft {
  isSaving: boolean;
}

export type NoticeSource = Pick<
  GroupInfo,
  'notice' | 'checkinEnabled' | 'checkinPromptEnabled' | 'checkinSuccessPrompt'
>;

interface Parts {
  api: Pick<ImApiService, 'groupInfo' | 'updateGroupProfile'>;
  toast: Toast;
  close: (isSaved: boolean) => void;
}

const lockedTexts = {
  both: '群公告与签到已被平台锁定，无法修改',
  notice: '群公告已被平台锁定，无法修改',
  checkin: '开课签到已被平台锁定，无法修改',
};

/** The notice of a group and its check-in, being edited. */
export class GroupNoticeEdit extends PageState<NoticeEditState> {
  /**
   * The baseline for telling what was touched. It doesn't follow later changes of the group.
   */
  private readonly before: Draft;

  constructor(
    private readonly groupId: string,
    source: NoticeSource,
    private readonly parts: Parts,
  ) {
    const draft = draftOf(source);
    super({ ...draft, isSaving: false });
    this.before = draft;
  }

  /**
   * An arrow property, so that it can be handed over as an event handler without losing "this".
   */
  setNotice = (notice: string): void => this.update({ notice });
  setPrompt = (prompt: string): void => this.update({ prompt });

  toggleCheckin(): void {
    // Saving reads the state after awaiting the service, so a toggle in between would alter what
    // is sent.
    if (!this.state.isSaving) this.update({ checkinEnabled: !this.state.checkinEnabled });
  }

  togglePrompt(): void {
    if (!this.state.isSaving) this.update({ promptEnabled: !this.state.promptEnabled });
  }

  get canSave(): boolean {
    return !this.state.isSaving && this.hasChanged;
  }

  get hasChanged(): boolean {
    return this.hasNoticeChanged || this.hasCheckinChanged;
  }

  /** The notice goes first and stays saved when the check-in is refused. */
  async submit(): Promise<void> {
    if (!this.canSave) return;
    // Decided once, before the first await, so that the lock checks and both saves go by the same
    // answer.
    const { hasNoticeChanged, hasCheckinChanged } = this;
    this.update({ isSaving: true });
    try {
      // A failed lookup doesn't stop the save: with no group nothing counts as locked, and the
      // update call is left to succeed or fail.
      const group = await this.parts.api.groupInfo(this.groupId).catch(() => undefined);
      const isNoticeLocked = hasNoticeChanged && group?.isLocked('notice') === true;
      const isCheckinLocked = hasCheckinChanged && group?.isLocked('checkin') === true;
      if (isNoticeLocked) throw new Error(isCheckinLocked ? lockedTexts.both : lockedTexts.notice);
      if (hasNoticeChanged) await this.save({ notice: this.state.notice.trim() });
      // Thrown only now, so that a lock on the check-in doesn't hold back the notice.
      if (isCheckinLocked) throw new Error(lockedTexts.checkin);
      if (hasCheckinChanged) await this.saveCheckin(group);
      if (!this.isShown) return;
      this.parts.toast('群公告已更新', longToastMs);
      this.parts.close(true);
    } catch (error) {
      if (this.isShown) this.parts.toast(errorText(error), longToastMs);
    } finally {
      this.update({ isSaving: false });
    }
  }

  private get hasNoticeChanged(): boolean {
    return this.isTouched('notice');
  }

  private get hasCheckinChanged(): boolean {
    return this.isTouched('checkinEnabled') || this.isTouched('promptEnabled') || this.isTouched('prompt');
  }

  private isTouched(name: keyof Draft): boolean {
    const [now, before] = [this.state[name], this.before[name]];
    // Surrounding spaces don't count: " 旧 " against "旧" is no change, while "" against "旧" is one.
    return typeof now === 'string' ? now.trim() !== String(before).trim() : now !== before;
  }

  /** All three values travel together, so what the user left alone is sent as the group has it now. */
  private async saveCheckin(group: GroupInfo | undefined): Promise<void> {
    const fresh = group ? draftOf(group) : this.before;
    // If only the switch was toggled and the group's prompt has since become "到！", the new switch
    // value goes out together with "到！". A prompt that the user emptied is touched, and the save
    // then puts the default in its place.
    const wanted = <Name extends keyof Draft>(name: Name): Draft[Name] =>
      this.isTouched(name) ? this.state[name] : fresh[name];
    await this.save({
      checkinEnabled: wanted('checkinEnabled'),
      checkinPromptEnabled: wanted('promptEnabled'),
      checkinSuccessPrompt: wanted('prompt').trim() || defaultPrompt,
    });
  }

  private save(profile: Parameters<ImApiService['updateGroupProfile']>[1]): Promise<unknown> {
    return this.parts.api.updateGroupProfile(this.groupId, profile);
  }
}

/**
 * A blank prompt becomes the default here, for the baseline and the shown draft alike, so filling
 * it in doesn't count as a change.
 */
function draftOf(source: NoticeSource): Draft {
  return {
    notice: source.notice,
    checkinEnabled: source.checkinEnabled,
    promptEnabled: source.checkinPromptEnabled,
    prompt: source.checkinSuccessPrompt.trim() ? source.checkinSuccessPrompt : defaultPrompt,
  };
}
