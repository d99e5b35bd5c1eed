import { type Clock, debugLog } from '@/base';
import type { SoundPlayer, Vibration } from '@/platform';
import type { IncomingMessage, NotificationPrefsStore } from '@/session';

const tone = '/sounds/message_tip.wav';
const volume = 0.85;
const shortestPauseMs = 650;
const lightTapMs = 15;

/** The short tone and tap for a message that arrives while the app is in front of the user. */
export class MessageTipPlayer {
  private lastMs = Number.NEGATIVE_INFINITY;
  private starting: Promise<void> | undefined;
  private stop = () => {};

  constructor(
    private readonly clock: Clock,
    private readonly sounds: SoundPlayer,
    private readonly vibration: Vibration,
    private readonly prefs: NotificationPrefsStore,
  ) {}

  async onIncomingMessage(incoming: IncomingMessage): Promise<void> {
    const { message, myUid, activeConversationId, muted, breaksThrough } = incoming;
    if (myUid <= 0 || message.fromUid === myUid || message.isSystem || message.isRecalled) return;
    if (!message.conversationId) return;
    await this.prefs.init();
    const { messageNotify, soundHint, vibrateHint, inChatNotify } = this.prefs.state;
    if (!messageNotify || !(soundHint || vibrateHint)) return;
    if (message.conversationId === activeConversationId && !inChatNotify) return;
    if ((muted && !breaksThrough) || incoming.callRunning || incoming.inBackground) return;
    const now = this.clock.now();
    // The distance, so that a clock set back doesn't silence the app.
    if (Math.abs(now - this.lastMs) < shortestPauseMs) return;
    this.lastMs = now;
    if (vibrateHint) this.vibration.vibrate(lightTapMs);
    if (soundHint) await this.playOnce();
  }

  /** A tone that is still being fetched serves every message that comes meanwhile. */
  private playOnce(): Promise<void> {
    this.starting ??= this.play().finally(() => {
      this.starting = undefined;
    });
    return this.starting;
  }

  private async play(): Promise<void> {
    try {
      this.stop();
      this.stop = await this.sounds.play(tone, { volume });
    } catch (error) {
      debugLog('[msg_tip]', 'play:', error);
      await this.sounds.beep().catch(() => {});
    }
  }
}
