import { type Clock, clamp, Store } from '@/base';
import { type LocalFile, localFile, type Vibration } from '@/platform';
import { type FeatureFlags, sessionEpoch } from '@/session';
import type { VoiceRecorder, VoiceTake } from './VoiceRecorder';

const limitMs = 60_000;
const tickEveryMs = 100;
const cancelAbovePx = 80;
const lightTapMs = 15;
const selectionClickMs = 8;

/** What a voice note asks of the composer it is spoken into. */
export interface VoiceNoteComposer {
  /** Says why not. */
  mayPost(): boolean;
  setRecording(recording: boolean): void;
  post(msgType: 'voice', content: { duration: number }, files: { main: LocalFile }): unknown;
}

interface Offset {
  x: number;
  y: number;
}

interface VoiceNotesState {
  recording: boolean;
  /** The recorder really runs. */
  recordStarted: boolean;
  recordStartedAt: number | null;
  /** How far the finger is from where it was put down. */
  holdDragOffset: Offset | null;
  /** 0 to 1. */
  voiceLevel: number;
  voiceSecondsLeft: number;
  /** Epoch milliseconds of the latest tick: the phase of the waves. */
  voiceTickMs: number;
}

interface VoiceNotesParts {
  clock: Clock;
  recorder: VoiceRecorder;
  vibration: Vibration;
  features: Pick<FeatureFlags, 'allow'>;
  toast(message: string): void;
  /** What is being played falls silent, or it would be on the recording, which ends when something else is heard. */
  takeFocus(lose: () => void): void;
}

const idle: VoiceNotesState = {
  recording: false,
  recordStarted: false,
  recordStartedAt: null,
  holdDragOffset: null,
  voiceLevel: 0,
  voiceSecondsLeft: limitMs / 1000,
  voiceTickMs: 0,
};

/** The voice note that is being recorded, for as long as a finger holds the bar. */
export class VoiceNotes extends Store<VoiceNotesState> {
  /** The composer under the finger; null as soon as the finger has left. */
  private holding: VoiceNoteComposer | null = null;
  /** The microphone was asked for and hasn't answered. */
  private isStarting = false;
  private take: VoiceTake | null = null;
  private cancelTick = (): void => {};

  constructor(private readonly parts: VoiceNotesParts) {
    super(idle);
  }

  get voiceCancelling(): boolean {
    return (this.state.holdDragOffset?.y ?? 0) < -cancelAbovePx;
  }

  get voiceGlowElapsedSec(): number {
    const { recordStartedAt } = this.state;
    if (recordStartedAt === null) return 0;
    return clamp(Math.floor((this.parts.clock.now() - recordStartedAt) / 1000), 0, limitMs / 1000);
  }

  onHoldTalkLongPressStart(composer: VoiceNoteComposer): void {
    if (!this.parts.features.allow('chat_voice') || this.isStarting || this.state.recording) return;
    if (!composer.mayPost()) return;
    // A call may come at any time, and what is said then isn't meant for the chat.
    this.parts.takeFocus(() => this.onHoldTalkLongPressCancel());
    this.holding = composer;
    void this.startRecord(composer);
  }

  onHoldTalkLongPressMove(holdDragOffset: Offset): void {
    if (!this.state.recording) return;
    const wasCancelling = this.voiceCancelling;
    this.update({ holdDragOffset });
    if (!wasCancelling && this.voiceCancelling) this.parts.vibration.vibrate(selectionClickMs);
  }

  onHoldTalkLongPressEnd(): void {
    void this.stopRecord(!this.voiceCancelling);
  }

  /** The finger was taken away, or what it held is gone. */
  onHoldTalkLongPressCancel(): void {
    void this.stopRecord(false);
  }

  private async startRecord(composer: VoiceNoteComposer): Promise<void> {
    const { clock, recorder, vibration, toast } = this.parts;
    this.isStarting = true;
    try {
      const take = await recorder.start((level) => this.hear(level));
      // Whoever had to answer the browser's question has lifted the finger for it.
      if (this.holding !== composer) return take.discard();
      this.take = take;
      const now = clock.now();
      this.update({
        recording: true,
        recordStarted: true,
        recordStartedAt: now,
        holdDragOffset: { x: 0, y: 0 },
        voiceLevel: 0.15,
        voiceTickMs: now,
      });
      composer.setRecording(true);
      this.cancelTick = clock.after(tickEveryMs, () => this.tick());
      vibration.vibrate(lightTapMs);
    } catch (error) {
      toast(messageOf(error));
    } finally {
      this.isStarting = false;
    }
  }

  private hear(level: number): void {
    if (this.state.recording) this.update({ voiceLevel: clamp((level + 45) / 45, 0.05, 1) });
  }

  private tick(): void {
    const now = this.parts.clock.now();
    const elapsedMs = now - this.state.recordStartedAt!;
    const leftMs = clamp(limitMs - elapsedMs, 0, limitMs);
    this.update({ voiceSecondsLeft: Math.ceil(leftMs / 1000), voiceTickMs: now });
    if (leftMs === 0) void this.stopRecord(true);
    else this.cancelTick = this.parts.clock.after(tickEveryMs, () => this.tick());
  }

  private async stopRecord(send: boolean): Promise<void> {
    const { holding: composer, take } = this;
    const { recordStartedAt } = this.state;
    this.holding = this.take = null;
    if (!composer || !take || recordStartedAt === null) return;
    this.cancelTick();
    this.update(idle);
    composer.setRecording(false);
    if (!send) return take.discard();

    const { clock, toast } = this.parts;
    const seconds = Math.max(1, Math.floor((clock.now() - recordStartedAt) / 1000));
    if (seconds * 1000 > limitMs) toast('语音最长 60 秒');
    const epoch = sessionEpoch();
    try {
      const main = localFile(await take.finish(), `voice_${recordStartedAt}.m4a`);
      if (epoch !== sessionEpoch()) return;
      composer.post('voice', { duration: Math.min(seconds, limitMs / 1000) }, { main });
    } catch (error) {
      toast(messageOf(error));
    }
  }
}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error));
