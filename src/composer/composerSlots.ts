import type { ComponentType } from 'react';
import type { ComposerStore } from './ComposerStore';

/** Voice notes, for the room that records them. Without it the bar has no voice button. */
export const composerSlots: {
  /** Stands in the field's place in voice mode. */
  HoldToTalk?: ComponentType<{ composer: ComposerStore }>;
  /** Lies above the bar while a note is being recorded. */
  RecordingCard?: ComponentType<{ composer: ComposerStore }>;
} = {};
