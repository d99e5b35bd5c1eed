import { type Clock, debugLog, withTimeLimit } from '@/base';
import type { HostBridge, Notice, Notifications } from '@/platform';
import { type ConversationItem, type Face, type FriendUser, MediaUrl } from '@/service';
import {
  type AppIconBadge,
  type ChatOpenRequest,
  type IncomingMessage,
  type NotificationPrefsStore,
  sessionEpoch,
} from '@/session';
import { noticeAvatar, noticeBody, noticeTitle } from './noticeText';

const appName = '澜朵';
const group = 'ostrel_chat_stack';
const summaryId = 93999;
const summaryPayload = '__stack_summary__';
const callPayload = 'incoming_call';
const channel = {
  id: 'chat_message_v4',
  name: '新消息通知',
  description: '私聊与群聊新消息（桌面横幅）',
};
const iconLimitMs = 3000;

interface StackedNotice {
  conversationId: string;
  title: string;
  body: string;
  avatar: string;
  timeMs: number;
}

interface MessageBarNotifierParts {
  clock: Clock;
  notifications: Notifications;
  host: HostBridge;
  prefs: NotificationPrefsStore;
  badge: Pick<AppIconBadge, 'currentCount' | 'syncNow'>;
  openRequest: ChatOpenRequest;
  conversations: { findConversation(conversationId: string): ConversationItem | undefined };
  friends: { readonly state: { readonly friends: readonly FriendUser[] } };
  members: { loadSync(conversationId: string): ReadonlyMap<number, Face> };
  /** The picture in a form that the system can show; none when it can't be had. */
  loadIcon: (avatar: string) => Promise<string | undefined>;
}

/** Tells of messages that arrive while the app is in the background: one notice for each conversation. */
export class MessageBarNotifier {
  /** The notices on screen by conversation. */
  private readonly stack = new Map<string, StackedNotice>();
  private readonly icons = new Map<string, Promise<string | undefined>>();
  private starting: Promise<void> | undefined;
  /** Ends when every operation asked for so far has ended. */
  private last: Promise<void> = Promise.resolve();

  constructor(private readonly parts: MessageBarNotifierParts) {}

  init(): Promise<void> {
    this.starting ??= this.start().catch((error) => debugLog('[msg_bar]', 'init:', error));
    return this.starting;
  }

  async onIncomingMessage(incoming: IncomingMessage): Promise<void> {
    const { message, myUid, activeConversationId, muted, breaksThrough } = incoming;
    const { conversationId } = message;
    const { prefs, conversations, friends, members, clock } = this.parts;
    if (myUid <= 0 || message.fromUid === myUid || message.isSystem || message.isRecalled) return;
    if (!conversationId || incoming.callRunning || !incoming.inBackground) return;
    const epoch = sessionEpoch();
    await prefs.init();
    if (!prefs.state.messageNotify || (muted && !breaksThrough)) return;
    if (conversationId === activeConversationId) return;

    const context = {
      myUid,
      row: conversations.findConversation(conversationId),
      friends: friends.state.friends,
      faces: members.loadSync(conversationId),
    };
    const notice = {
      conversationId,
      title: noticeTitle(message, context),
      body: noticeBody(message, context, prefs.state),
      avatar: noticeAvatar(message, context),
      timeMs: clock.now(),
    };
    await this.inTurn(async () => {
      // The next user must not see what was meant for the last one.
      if (epoch !== sessionEpoch()) return;
      const alone = this.stack.size === 1 ? [...this.stack.values()][0] : undefined;
      this.stack.set(conversationId, notice);
      await this.init();
      // The notice that stood alone so far joins the group.
      if (alone && this.stack.size === 2) await this.publish(alone, false);
      await this.publish(notice, true);
      await this.publishSummary();
      await this.parts.badge.syncNow(true);
    });
  }

  async cancelConversation(conversationId: string): Promise<void> {
    if (!conversationId) return;
    await this.remove(conversationId, true);
    await this.parts.badge.syncNow(true);
  }

  async cancelAll(): Promise<void> {
    await this.inTurn(async () => {
      this.stack.clear();
      await this.init();
      await this.parts.notifications.cancelAll().catch(() => {});
      await this.parts.badge.syncNow(true);
    });
  }

  private async start(): Promise<void> {
    const { notifications } = this.parts;
    notifications.onTap((payload) => this.onTap(payload.trim()));
    notifications.onDismiss((payload) => this.onDismiss(payload.trim()));
    // A shell may ask at once. Browsers want a touch first, see `askAtTouch`.
    if (notifications.isAllowed) void notifications.requestPermission().catch(() => {});
  }

  private onTap(payload: string): void {
    if (payload.startsWith(callPayload)) return;
    const conversationId = payload === summaryPayload ? this.newestFirst()[0]?.conversationId : payload;
    if (conversationId) void this.open(conversationId);
  }

  private onDismiss(payload: string): void {
    if (payload === summaryPayload) this.stack.clear();
    else if (payload) void this.remove(payload, false);
  }

  private async open(conversationId: string): Promise<void> {
    const { host, openRequest } = this.parts;
    if (host.has('brento/call')) {
      await host
        .invoke('brento/call', 'bringToFront', undefined)
        .catch((error) => debugLog('[call_notify]', 'bringToFront:', error));
    }
    openRequest.open(conversationId);
    await this.cancelConversation(conversationId);
  }

  /** `cancels` is off when the notice has gone already. */
  private remove(conversationId: string, cancels: boolean): Promise<void> {
    return this.inTurn(async () => {
      const wasStacked = this.stack.delete(conversationId);
      await this.init();
      // A notice of an earlier run isn't in the stack, but may still be on screen.
      if (cancels) await this.cancel(noticeId(conversationId), conversationId);
      if (wasStacked || this.stack.size < 2) await this.publishSummary();
      const [alone] = this.stack.values();
      if (wasStacked && alone && this.stack.size === 1) await this.publish(alone, false);
    });
  }

  private async publish(notice: StackedNotice, alerts: boolean): Promise<void> {
    const { conversationId, title, body, timeMs } = notice;
    const { soundHint, vibrateHint } = this.parts.prefs.state;
    const isGrouped = this.stack.size > 1;
    const icon = await this.icon(notice.avatar);
    await this.show('android child failed:', {
      id: noticeId(conversationId),
      tag: conversationId,
      title,
      body,
      payload: conversationId,
      icon,
      timeMs,
      isSilent: !alerts,
      isSoundOff: !soundHint,
      isVibrationOff: !vibrateHint,
      group: isGrouped ? group : undefined,
    });
  }

  private async publishSummary(): Promise<void> {
    const notices = this.newestFirst();
    const [newest] = notices;
    if (!newest || notices.length < 2) return this.cancel(summaryId, '');
    await this.show('summary failed:', {
      id: summaryId,
      tag: '',
      title: appName,
      body: newest.body,
      payload: summaryPayload,
      timeMs: newest.timeMs,
      isSilent: true,
      group,
      isSummary: true,
      lines: notices.slice(0, 7).map(({ title, body }) => `${title}: ${body}`),
      subText: `还有 ${notices.length - 1} 条`,
    });
  }

  private async show(failure: string, notice: Notice): Promise<void> {
    const { notifications, badge } = this.parts;
    try {
      await notifications.show({ ...notice, channel, badgeCount: Math.min(badge.currentCount, 99) });
    } catch (error) {
      debugLog('[msg_bar]', failure, error);
    }
  }

  private async cancel(id: number, tag: string): Promise<void> {
    await this.parts.notifications.cancel(id, tag).catch(() => {});
  }

  private newestFirst(): StackedNotice[] {
    return [...this.stack.values()].sort((a, b) => b.timeMs - a.timeMs);
  }

  /** Each picture is asked for once. A slow one doesn't hold up the notice, but is there for the next. */
  private async icon(avatar: string): Promise<string | undefined> {
    const url = MediaUrl.resolve(avatar);
    if (!url) return undefined;
    let icon = this.icons.get(url);
    if (!icon) {
      icon = this.parts.loadIcon(url).catch((error) => {
        debugLog('[msg_bar]', 'android avatar:', error);
        return undefined;
      });
      this.icons.set(url, icon);
    }
    return withTimeLimit(this.parts.clock, iconLimitMs, icon, undefined);
  }

  /** One operation at a time, so that the notices on screen always follow the stack. */
  private inTurn(operation: () => Promise<void>): Promise<void> {
    const done = this.last.then(operation);
    this.last = done.catch(() => {});
    return done;
  }
}

/** The same in every run, so that a notice of an earlier one can still be taken away. */
export function noticeId(conversationId: string): number {
  let hash = 0;
  for (const character of conversationId) hash = (Math.imul(hash, 31) + character.codePointAt(0)!) | 0;
  const id = 93000 + (hash & 0xfff);
  return id === summaryId ? 97094 : id;
}
