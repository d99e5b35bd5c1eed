import { Store } from '@/base';
import type { ChatView } from '@/bubbles';
import type { SoundFocus } from '@/platform';
import { type ChatMessage, MediaUrl } from '@/service';

type Sound = Pick<HTMLAudioElement, 'play' | 'pause' | 'onended' | 'onerror'>;

interface VoicePlayerParts {
  focus: SoundFocus;
  open(url: string): Sound;
  /** The recording itself, while the note is still on its way. */
  localFile(message: ChatMessage): Promise<Blob | undefined>;
  toast(message: string): void;
}

/** Plays the voice notes of the chats, one at a time. */
export class VoicePlayer extends Store<{ playing: ChatMessage | null }> {
  private sound: Sound | null = null;
  private localUrl = '';
  private leaveChat = (): void => {};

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

  /** A second tap on the note that is playing stops it, and so does leaving the chat. */
  async playVoice(message: ChatMessage, chat: Pick<ChatView, 'isOpen' | 'subscribe'>): Promise<void> {
    if (this.isPlaying(message)) return this.stop();
    const file = await this.parts.localFile(message);
    if (!chat.isOpen) return;
    const url = file ? URL.createObjectURL(file) : MediaUrl.resolve(message.mediaUrl);
    if (!url || !this.parts.focus.take(() => this.stop())) return;
    if (file) this.localUrl = url;
    const sound = this.parts.open(url);
    this.sound = sound;
    this.update({ playing: message });
    this.leaveChat = chat.subscribe(() => {
      if (!chat.isOpen) this.stop();
    });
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
    this.leaveChat();
    URL.revokeObjectURL(this.localUrl);
    this.localUrl = '';
    this.update({ playing: null });
  }
}
