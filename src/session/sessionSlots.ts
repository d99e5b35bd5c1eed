import type { ChatMessage } from '@/service';

/** What the alerts need to know about an incoming message besides the message. */
export interface IncomingMessage {
  message: ChatMessage;
  myUid: number;
  activeConversationId: string | null;
  inBackground: boolean;
  muted: boolean;
  /** The message may alert although its conversation is muted. */
  breaksThrough: boolean;
  callRunning: boolean;
}

/** What the session asks of higher rooms. Each answer is harmless until its room fills it. */
export const sessionSlots = {
  isCallRunning: (): boolean => false,
  hangUp: (): void => {},

  /** Fetches avatars into the picture cache. */
  warmAvatars: (_addresses: readonly string[]): void => {},
  /** Fetches the pictures of a conversation's newest messages. */
  warmMessageMedia: (_messages: readonly ChatMessage[]): void => {},

  alertIncoming: (_incoming: IncomingMessage): void => {},
  cancelAlerts: (_conversationId: string): void => {},
  cancelAllAlerts: (): void => {},

  toast: (_message: string, _durationMs: number): void => {},
  /** True or false for the buttons, undefined when dismissed. */
  ask: async (_question: Question): Promise<boolean | undefined> => undefined,

  /**
   * Keeps (or with an empty text removes) the background of a conversation on the device. Gives what brings the
   * former one back.
   */
  setChatBackground:
    (_uid: number, _conversationId: string, _background: string): (() => void) =>
    () => {},
  /** Whether the account is set to a minor's use, which rules out money and publishing. */
  isMinorMode: async (): Promise<boolean> => false,
  /** True when it rules out what the user wants, who is told so by `tell`. */
  blockIfMinorMode: async (_tell: (message: string) => void): Promise<boolean> => false,
  friendAccepted: (_uid: number): void => {},
  /** Money of the user has moved, or may have: the service's answer can be lost. */
  paid: (): void => {},
};

interface Question {
  title: string;
  message: string;
  yes: string;
  no: string;
  dismissible: boolean;
}

/** A store's part in signing in. */
export interface SignInStep {
  /**
   * Runs at once, beside the other steps. Never fails, and gives false when the service should have answered and
   * hasn't: the step then runs again later, and with it those that can't tell.
   */
  reload?(): Promise<boolean | undefined>;
  /** Runs after the reloads of all steps that run with this one. */
  reloaded?(uid: number): void;
}

const steps: SignInStep[] = [];

export function onSignIn(step: SignInStep): void {
  steps.push(step);
}

export function signInSteps(): readonly SignInStep[] {
  return steps;
}
