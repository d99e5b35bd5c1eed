/*
 * Keeps one group's data current for a page. Entering the page starts listening for packets and
 * then loads; both load and the packet-driven follow go through ask, which fetches the group,
 * drops an outdated answer and hands a current one to take. The change method runs a piece of work
 * and then loads again, so the state shows what the service holds. Subclasses adapt the flow by
 * overriding load, take or tell.
 */
import { errorText, isMap, LatestAnswer, longToastMs, PageState, type Toast, textOf } from '@/base';
import { type GroupInfo, type ImApiService, imApi } from '@/service';
import { type ImClient, imClient, type Packet, sessionController } from '@/session';
import { VemoToast } from '@/ui';
import { isManager, isOwner } from './members';

export interface GroupParts {
  api: ImApiService;
  im: Pick<ImClient, 'onPacket'>;
  myUid: () => number;
  toast: Toast;
}

export const groupParts: GroupParts = {
  api: imApi,
  im: imClient,
  // A function, so that each check reads the uid of that moment and not the one at import.
  myUid: () => sessionController.myUid,
  toast: (message, durationMs) => VemoToast.show(message, durationMs),
};

interface OpenGroupState {
  /** None until it is known. */
  group: GroupInfo | undefined;
  isLoading: boolean;
}

/** The group that a page is about. It follows what others change while the page is shown. */
export class OpenGroup extends PageState<OpenGroupState> {
  private stopListening = (): void => {};
  private readonly answers = new LatestAnswer();
  private isFollowing = false;
  private hasChanged = false;

  constructor(
    readonly groupId: string,
    group?: GroupInfo,
    protected readonly parts: GroupParts = groupParts,
  ) {
    super({ group, isLoading: true });
  }

  override enter(): void {
    super.enter();
    this.stopListening = this.parts.im.onPacket((packet) => {
      if (tellsOf(packet, this.groupId)) void this.follow();
    });
    void this.load();
  }

  override leave(): void {
    super.leave();
    this.stopListening();
  }

  get isOwner(): boolean {
    const { group } = this.state;
    return group !== undefined && isOwner(group, this.parts.myUid());
  }

  get isManager(): boolean {
    const { group } = this.state;
    return group !== undefined && isManager(group, this.parts.myUid());
  }

  /** Asks the service. What is known stays when that fails. */
  async load(): Promise<void> {
    this.update({ isLoading: true });
    await this.ask().catch((error) => this.tell(error));
    this.update({ isLoading: false });
  }

  /** Changes something in the group and shows how it is then. True when that went well. */
  async change(work: () => Promise<unknown>): Promise<boolean> {
    try {
      await work();
    } catch (error) {
      this.tell(error);
      return false;
    }
    await this.load();
    // False also when the page was left meanwhile, so a caller doesn't go on as if it were in
    // sight. A failed reload alone doesn't make it false, since load handles its own errors.
    return this.isShown;
  }

  protected take(group: GroupInfo): void {
    this.update({ group });
  }

  protected tell(error: unknown): void {
    if (this.isShown) this.parts.toast(errorText(error), longToastMs);
  }

  protected fetch(): Promise<GroupInfo> {
    return this.parts.api.groupInfo(this.groupId);
  }

  protected async ask(): Promise<void> {
    // A load and a follow can overlap, so the question is taken before the fetch and decides
    // afterwards whether this answer still counts.
    const question = this.answers.ask();
    const group = await this.fetch();
    if (this.isShown && this.answers.take(question)) this.take(group);
  }

  /** However many packets come at once, there is one request at a time. */
  private async follow(): Promise<void> {
    // Three packets in a row cost two requests when the last two arrive during the first: they set
    // this flag and return, and the running loop asks once more.
    this.hasChanged = true;
    if (this.isFollowing) return;
    this.isFollowing = true;
    while (this.hasChanged && this.isShown) {
      this.hasChanged = false;
      await this.ask().catch(() => {});
    }
    this.isFollowing = false;
  }
}

function tellsOf({ type, data }: Packet, groupId: string): boolean {
  if (type !== 'group.update' || !isMap(data)) return false;
  const group = isMap(data.group) ? data.group : {};
  return [textOf(data.group_id), textOf(group.group_id)].includes(groupId);
}
