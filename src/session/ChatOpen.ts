import { debugLog } from '@/base';
import { nav, type ParamsOf } from '@/nav';
import type { ImApiService } from '@/service';
import type { ChatMemberCache } from './caches/ChatMemberCache';
import type { ChatMessageCache } from './caches/ChatMessageCache';
import { groupConversationId, groupIdOf, privateConversationId } from './conversationIds';
import { FileTransferHelper } from './fileTransfer';
import type { ConversationList } from './lists/ConversationList';
import type { SessionController } from './SessionController';
import { sessionEpoch } from './sessionResets';
import { sessionSlots } from './sessionSlots';

/** Opens chats with their messages, members and pictures already at hand. */
export class ChatOpen {
  private wishes = 0;

  constructor(
    private readonly session: SessionController,
    private readonly conversations: ConversationList,
    private readonly messages: ChatMessageCache,
    private readonly members: ChatMemberCache,
    private readonly api: ImApiService,
  ) {}

  privateCid(peerUid: number): string {
    return privateConversationId(this.session.myUid, peerUid);
  }

  groupCid(groupId: string): string {
    return groupConversationId(groupId);
  }

  /** Reads a conversation from the device into memory. A device that can't read keeps no chat from opening. */
  async warmDisk(conversationId: string): Promise<void> {
    if (!conversationId) return;
    await Promise.all([
      this.messages.ensureDiskLoaded(conversationId),
      groupIdOf(conversationId) && this.members.ensureDiskLoaded(conversationId),
    ]).catch((error) => debugLog('[im]', 'warming failed:', error));
  }

  warmMediaInBackground(conversationId: string, avatar: string): void {
    const members = [...this.members.loadSync(conversationId).values()];
    const avatars = [this.session.state.session?.avatar ?? '', avatar, ...members.map((face) => face.avatar)];
    sessionSlots.warmAvatars(avatars.slice(0, 16));
    sessionSlots.warmMessageMedia(conversationId ? this.messages.loadSync(conversationId).slice(-8) : []);
  }

  /** What the user wishes to open from now on. Tells later whether they have wished for no other chat since. */
  wish(): () => boolean {
    const wish = ++this.wishes;
    return () => wish === this.wishes;
  }

  async openPrivate(peerUid: number, title: string, avatar = '', locateMsgId = ''): Promise<void> {
    await this.open(this.privateCid(peerUid), { peerUid, title, avatar, locateMsgId });
  }

  async openGroup(
    groupId: string,
    title: string,
    { groupAvatar = '', locateMsgId = '', replace = false } = {},
  ): Promise<void> {
    if (!groupId) return;
    await this.open(this.groupCid(groupId), { groupId, title, locateMsgId }, groupAvatar, replace);
  }

  async openFileHelper(locateMsgId = ''): Promise<void> {
    const { myUid } = this.session;
    if (myUid < 1) return;
    const conversationId = FileTransferHelper.conversationIdFor(myUid);
    if (!this.conversations.findConversation(conversationId))
      void this.api
        .openFileHelper()
        .then(() => this.conversations.refresh())
        .catch(() => {});
    const { title } = FileTransferHelper;
    await this.open(conversationId, { peerUid: myUid, conversationId, title, locateMsgId });
  }

  private async open(
    conversationId: string,
    params: ParamsOf<'chat'>,
    avatar = params.avatar,
    /** The chat takes the place of the page that asks. */
    replace = false,
  ): Promise<void> {
    const isLastWish = this.wish();
    const epoch = sessionEpoch();
    const isAskerOpen = nav.watchTopPage();
    // A chat that is open already comes to the front, unless it is to start at another message.
    if (!params.locateMsgId && (await this.reveal(conversationId))) return;
    await this.warmDisk(conversationId);
    // A double tap opens one chat; whoever has signed out or left the page that asked opens none.
    if (!isLastWish() || epoch !== sessionEpoch() || !isAskerOpen()) return;
    this.warmMediaInBackground(conversationId, avatar ?? '');
    await (replace ? nav.replace('chat', params) : nav.open('chat', params));
  }

  private reveal(conversationId: string): Promise<boolean> {
    return nav.reveal('chat', ({ groupId, peerUid, conversationId: ownId }) => {
      const openId = ownId || (groupId ? this.groupCid(groupId) : this.privateCid(peerUid ?? 0));
      return openId === conversationId;
    });
  }
}
