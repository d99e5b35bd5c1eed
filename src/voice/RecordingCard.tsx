import { useStore } from '@/base';
import { VemoVoiceRecordOverlay } from './VemoVoiceRecordOverlay';
import { VemoVoiceTranscriptCard } from './VemoVoiceTranscriptCard';
import { voiceNotes } from './voice';

/** What a recording shows besides the bar that is held. */
export function RecordingCard() {
  const { recordStarted, voiceLevel, voiceSecondsLeft, voiceTickMs } = useStore(voiceNotes, (state) => state);
  const cancelling = voiceNotes.voiceCancelling;
  return recordStarted ? (
    <VemoVoiceTranscriptCard
      elapsedSec={voiceNotes.voiceGlowElapsedSec}
      level={voiceLevel}
      cancelling={cancelling}
    />
  ) : (
    <VemoVoiceRecordOverlay
      cancelling={cancelling}
      remainingSec={voiceSecondsLeft}
      level={voiceLevel}
      tickMs={voiceTickMs}
    />
  );
}
