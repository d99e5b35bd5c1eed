import { Store } from '@/base';
import { type ChatMessage, MediaUrl } from '@/service';

type Sound = Pick<HTMLAudioElement, 'play' | 'pause' | 'onended' | 'onerror'>;

interface VoicePlayerParts {
  open(url: string): Sound;
  /** The recording itself, while the note is still on its way. */
  localFile(message: ChatMessage): Blob | undefined;
  toast(message: string): void;
}

/** Plays the voice notes of the chats, one at a time. */
export class VoicePlayer extends Store<{ playing: ChatMessage | null }> {
  private sound: Sound | null = null;
  private localUrl = '';

  constructor(private readonly parts: VoicePlayerParts) {
    super({ playing: null });
  }

  /** A note keeps playing when the service gives it an id. */
  isPlaying({ msgId, clientMsgId, fromUid }: ChatMessage): boolean {
    const { playing } = this.state;
    if (!playing) return false;
    return clientMsgId
      ? playing.clientMsgId === clientMsgId && playing.fromUid === fromUid
      : playing.msgId === msgId;
  }

  /** A second tap on the note that is playing stops it. */
  async playVoice(message: ChatMessage): Promise<void> {
    if (this.isPlaying(message)) return this.stop();
    const file = this.parts.localFile(message);
    const url = file ? URL.createObjectURL(file) : MediaUrl.resolve(message.mediaUrl);
    if (!url) return;
    this.stop();
    if (file) this.localUrl = url;
    const sound = this.parts.open(url);
    this.sound = sound;
    this.update({ playing: message });
    const fail = () => {
      if (this.sound !== sound) return;
      this.stop();
      this.parts.toast('语音播放失败，请重试');
    };
    sound.onended = () => this.stop();
    sound.onerror = fail;
    await sound.play().catch(fail);
  }

  stop(): void {
    const { sound } = this;
    if (!sound) return;
    this.sound = sound.onended = sound.onerror = null;
    sound.pause();
    URL.revokeObjectURL(this.localUrl);
    this.localUrl = '';
    this.update({ playing: null });
  }
}
