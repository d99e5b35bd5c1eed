import { errorText } from '@/base';
import type { GroupInfo } from '@/service';
import {
  chatMemberCache,
  conversationList,
  groupConversationId,
  groupInfoCache,
  groupList,
  sessionEpoch,
} from '@/session';
import { avatarCache, VemoSnack } from '@/ui';
import { gridName, memberAvatar, memberUid } from '../members';
import { OpenGroup } from '../OpenGroup';
import { knownGroup } from './knownGroup';

/** The group behind the page of a group chat: first what the device knows, then what the service says. */
export class GroupSettings extends OpenGroup {
  readonly conversationId: string;
  /** The friends whom the user last wanted to bring in, when that failed: they stay chosen. */
  unaddedIds: readonly number[] = [];
  private isFromService = false;

  constructor(groupId: string) {
    const group = knownGroup(groupId);
    super(groupId, group);
    this.conversationId = group.conversationId || groupConversationId(groupId);
  }

  override enter(): void {
    super.enter();
    void this.openCaches();
  }

  get group(): GroupInfo {
    return this.state.group!;
  }

  get name(): string {
    return this.group.name;
  }

  /** Also lets the home know. */
  override async change(work: () => Promise<unknown>): Promise<boolean> {
    const isDone = await super.change(work);
    if (isDone) await refreshGroups();
    return isDone;
  }

  /** What the device knows stays in sight, so there is nothing to say. */
  override async load(): Promise<void> {
    await this.ask().catch(() => {});
  }

  /** Shows the group as the service has just given it. */
  adopt(group: GroupInfo): void {
    if (this.isShown) this.take(group);
  }

  protected override tell(error: unknown): void {
    if (this.isShown) VemoSnack.show(errorText(error));
  }

  protected override take(group: GroupInfo): void {
    super.take(group);
    this.isFromService = true;
    const epoch = sessionEpoch();
    // With a thousand members this takes its time, so the page is painted first.
    setTimeout(() => {
      if (epoch === sessionEpoch()) this.remember(group);
    });
  }

  private remember(group: GroupInfo): void {
    void groupInfoCache.save(group);
    const showsNicknames = conversationList.findConversation(this.conversationId)?.showMemberNick ?? true;
    const members = group.members.filter((member) => memberUid(member) > 0);
    void chatMemberCache.save(
      this.conversationId,
      new Map(members.map((member) => [memberUid(member), gridName(member, showsNicknames)])),
      new Map(members.map((member) => [memberUid(member), memberAvatar(member)])),
    );
    avatarCache.warmAll([group.avatar, ...members.map(memberAvatar)]);
  }

  private async openCaches(): Promise<void> {
    this.warmAvatars();
    await Promise.all([
      groupInfoCache.ensureDiskLoaded(this.groupId),
      chatMemberCache.ensureDiskLoaded(this.conversationId),
    ]);
    if (!this.isShown || this.isFromService) return;
    this.update({ group: knownGroup(this.groupId) });
    this.warmAvatars();
  }

  private warmAvatars(): void {
    avatarCache.warmAll([this.group.avatar, ...this.group.members.map(memberAvatar)]);
  }
}

/** After a change that the home shows as well. */
export async function refreshGroups(): Promise<void> {
  await Promise.all([groupList.refresh(), conversationList.refresh()]);
}
