/** A notice of the system. All its texts are plain text. */
export interface Notice {
  id: number;
  /** Together with the id it names the notice: a notice with both the same replaces the earlier one. */
  tag: string;
  title: string;
  body: string;
  /** Comes back when the user taps or dismisses the notice. */
  payload: string;
  /** Address of a picture beside the text. */
  icon?: string;
  timeMs?: number;
  /** No sound, no vibration, no banner. */
  isSilent?: boolean;
  /** What the user has switched off for notices that do alert. */
  isSoundOff?: boolean;
  isVibrationOff?: boolean;
  /** Notices of one group are stacked where the system can. */
  group?: string;
  /** Stands for its group; systems without groups don't show it. */
  isSummary?: boolean;
  /** The lines of a summary, and what it says about the rest. */
  lines?: string[];
  subText?: string;
  /** The number that launchers show on the app's icon. */
  badgeCount?: number;
  /** Stays until it is answered, over the lock screen too where the system lets it. */
  isCall?: boolean;
  /** Buttons. The payload of the pressed one comes back in place of the notice's own. */
  actions?: { title: string; payload: string }[];
  /** A sound that the host brings along, in place of the system's own. */
  sound?: string;
  /** Milliseconds on, off, on, … in place of the system's own pattern. */
  vibrationMs?: number[];
  /** Android lets the user set up each kind of notice by its channel. */
  channel?: NoticeChannel;
}

interface NoticeChannel {
  id: string;
  name: string;
  description: string;
}

export interface Notifications {
  /** Whether notices may be shown now, without asking. */
  readonly isAllowed: boolean;
  /** Asks the user unless that is settled. Browsers want this to follow a touch. */
  requestPermission(): Promise<boolean>;
  /** Fails when notices are not allowed. */
  show(notice: Notice): Promise<void>;
  cancel(id: number, tag: string): Promise<void>;
  cancelAll(): Promise<void>;
  /** Also tells of the tap that started the app. */
  onTap(listener: (payload: string) => void): () => void;
  onDismiss(listener: (payload: string) => void): () => void;
}
