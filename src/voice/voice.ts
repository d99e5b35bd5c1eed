import { systemClock } from '@/base';
import { soundFocus, vibration } from '@/platform';
import { featureFlags, outbox } from '@/session';
import { VemoToast } from '@/ui';
import { BrowserVoiceRecorder } from './BrowserVoiceRecorder';
import { VoiceNotes } from './VoiceNotes';
import { VoicePlayer } from './VoicePlayer';
import type { VoiceRecorder } from './VoiceRecorder';

const toast = (message: string) => VemoToast.show(message);

export const voiceRecorder: VoiceRecorder = new BrowserVoiceRecorder();

export const voicePlayer = new VoicePlayer({
  focus: soundFocus,
  open: (url) => new Audio(url),
  localFile: (message) => outbox.fileOf(message, 'main'),
  toast,
});

export const voiceNotes = new VoiceNotes({
  clock: systemClock,
  recorder: voiceRecorder,
  vibration,
  features: featureFlags,
  toast,
  takeFocus: (lose) => soundFocus.take(lose),
});
