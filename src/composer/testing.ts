/*
 * Stands in for a chat in tests of the composer, with all its messages and group data in one
 * store. The kind given to the constructor settles the flags, the target and the members. After
 * that a test steers it through `change`, `changeGroup` and `addPending`, and the questions about
 * names and recalled messages are answered from that same state.
 */
import { Store } from '@/base';
import type { ChatMessage } from '@/service';
import type { ComposerHost, ComposerHostState } from './ComposerHost';

const me = 1;
/**
 * The first of the mention names doubles as the shown name, so at least one has to be given.
 */
const member = (...mentionNames: string[]) => ({ name: mentionNames[0]!, avatar: '', mentionNames });

/** A chat of user 1 that keeps its messages to itself. */
export class FakeHost extends Store<ComposerHostState> implements ComposerHost {
  readonly myUid = me;
  readonly conversationId = 'c';
  readonly isGroup;
  readonly isFileHelper;
  readonly isSelfLike;
  readonly target;
  readonly isOpen = true;

  constructor(kind: 'private' | 'group' | 'helper') {
    const members = [member('阿明'), member('A'), member('AB', 'bee')];
    super({
      isFriend: true,
      group: {
        members: new Map(kind === 'group' ? members.map((member, index) => [index + 1, member]) : []),
        muteAll: false,
        meMuted: false,
        isManager: false,
        isOwner: false,
      },
      messages: [],
    });
    // Set only now, because `this` can't be touched before `super` returns. That is why the member
    // list above tests `kind` itself.
    this.isGroup = kind === 'group';
    this.isFileHelper = this.isSelfLike = kind === 'helper';
    this.target = {
      title: '聊天',
      ...(this.isGroup ? { groupId: 'g1' } : { peerUid: this.isSelfLike ? me : 7 }),
    };
  }

  change(change: Partial<ComposerHostState>): void {
    this.update(change);
  }

  changeGroup(change: Partial<ComposerHostState['group']>): void {
    // The group is replaced as a whole, so the fields that don't change have to be copied along.
    this.update({ group: { ...this.state.group, ...change } });
  }

  addPending(message: ChatMessage): void {
    this.update({ messages: [...this.state.messages, message] });
  }

  async hideForMe(msgIds: readonly string[]): Promise<void> {
    this.update({ messages: this.state.messages.filter(({ msgId }) => !msgIds.includes(msgId)) });
  }

  isRecalled({ msgId }: ChatMessage): boolean {
    return this.state.messages.some((row) => row.msgId === msgId && row.isRecalled);
  }

  canRecall(message: ChatMessage): boolean {
    return message.fromUid === me;
  }

  recall(message: ChatMessage): void {
    // A recalled message leaves the list, so `isRecalled` finds only rows that were put in with
    // their flag set.
    void this.hideForMe([message.msgId]);
  }

  displayNameFor(uid: number): string {
    return this.state.group.members.get(uid)?.name ?? '对方';
  }

  showMessage(): void {}
  patchMessage(): void {}
  openProfile(): void {}
  async refreshGroup(): Promise<void> {}
}
