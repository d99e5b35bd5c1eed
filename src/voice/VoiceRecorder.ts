export interface VoiceRecorder {
  /** Fetches what recording needs ahead of time. */
  warmUp(): void;
  /**
   * Turns the microphone on, after asking the user where needed; that may take as long as the user likes.
   * `onLevel` hears the level every 80 ms, in decibels below the loudest. Fails with a message for the user.
   */
  start(onLevel: (level: number) => void): Promise<VoiceTake>;
}

/** A recording that is going on. The microphone is off as soon as either is called. */
export interface VoiceTake {
  /** Gives the recording as an MPEG-4 audio file. */
  finish(): Promise<Blob>;
  discard(): void;
}
