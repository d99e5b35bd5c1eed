import { type Clock, type JsonMap, Store } from '@/base';
import { startOfSymbolBefore } from '@/bubbles';
import type { ChatMessage } from '@/service';
import {
  type ChatDrafts,
  type FeatureFlags,
  type Outbox,
  type Posted,
  type PostFiles,
  type PostOptions,
  silenceOf,
} from '@/session';
import type { BottomSpace } from './BottomSpace';
import type { ComposerHost, ComposerMember } from './ComposerHost';
import { everyone, mentionTrigger, parseMentions } from './mentions';
import { quotePayload } from './quote';

export interface TextSelection {
  start: number;
  end: number;
}

interface ComposerState {
  text: string;
  selection: TextSelection;
  /** The message that the next text quotes. */
  quoting: ChatMessage | null;
  sheet: 'emoji' | 'tools' | null;
  /** The bar shows the area to hold for talking in place of the field. */
  voiceMode: boolean;
  /** A voice note is being recorded. */
  recording: boolean;
}

export interface MentionChoice {
  atAll: boolean;
  members: readonly { uid: number; name: string }[];
}

/** A picture of the user's own collection. */
interface SentSticker {
  url: string;
  path?: string | null;
  name?: string | null;
  size?: number | null;
}

interface InputField {
  focus(): void;
  blur(): void;
}

interface ComposerParts {
  clock: Clock;
  outbox: Pick<Outbox, 'post'>;
  drafts: ChatDrafts;
  features: Pick<FeatureFlags, 'allow'>;
  space: BottomSpace;
  /** Undefined when the user left without a choice. */
  pickMentions(host: ComposerHost): Promise<MentionChoice | undefined>;
  explainMute(host: ComposerHost): void;
  askForFriendVerify(): void;
}

const draftDelayMs = 300;
const doubleTapMs = 300;
/** Nobody has read a draft sooner. */
const unreadMs = 600;

/** What the user is writing in a chat, and what lies below the input bar meanwhile. */
export class ComposerStore extends Store<ComposerState> {
  private field: InputField | null = null;
  private hasFocus = false;
  /** The text has changed since it was last looked through for an "@". */
  private hasNews = false;
  private isPickingMentions = false;
  /** Names by which members were mentioned that the group's list doesn't know. */
  private readonly usedNames = new Map<number, string>();
  private cancelFocusing: (() => void)[] = [];
  private cancelSaving: (() => void) | undefined;
  private sentAtMs = Number.NEGATIVE_INFINITY;
  private invitedAtMs = Number.NEGATIVE_INFINITY;
  private readonly unsubscribe: () => void;

  constructor(
    readonly host: ComposerHost,
    private readonly parts: ComposerParts,
  ) {
    const text = parts.drafts.read(host.myUid, host.conversationId);
    super({
      text,
      selection: { start: text.length, end: text.length },
      quoting: null,
      sheet: null,
      voiceMode: false,
      recording: false,
    });
    this.unsubscribe = host.subscribe(() => {
      const { sheet, quoting } = this.state;
      if (this.isBlocked && sheet) this.closeSheet();
      // Nobody repeats what its sender has taken back.
      if (quoting && host.isRecalled(this.rowOf(quoting) ?? quoting)) this.dropQuote();
    });
    this.subscribe(() => this.keepDraft());
  }

  get space(): BottomSpace {
    return this.parts.space;
  }

  dispose(): void {
    this.saveDraft();
    this.unsubscribe();
    this.stopFocusing();
    this.parts.space.dispose();
  }

  // The field on the screen

  readonly attach = (field: InputField | null): void => {
    this.field = field;
    // A field that disappears says no goodbye.
    if (!field) this.fieldBlurred();
  };

  readonly fieldFocused = (): void => {
    this.hasFocus = true;
    this.parts.space.setTyping(true);
    if (this.parts.space.hasScreenKeyboard) this.leaveSheet();
  };

  /** The user goes on to write. */
  readonly leaveSheet = (): void => {
    if (this.state.sheet) this.parts.space.makeWayForKeyboard();
    else this.parts.space.uncover();
    this.update({ sheet: null });
  };

  readonly fieldBlurred = (): void => {
    this.hasFocus = false;
    this.parts.space.setTyping(false);
  };

  /** The user changed the text or moved the cursor. While a word is being composed, an "@" isn't final. */
  readonly edited = (text: string, selection: TextSelection, isComposing = false): void => {
    this.hasNews ||= text !== this.state.text;
    if (this.hasNews) this.invitedAtMs = Number.NEGATIVE_INFINITY;
    this.update({ text, selection });
    if (isComposing || !this.hasNews) return;
    this.hasNews = false;
    if (!this.host.isGroup || selection.start !== selection.end) return;
    const at = mentionTrigger(text, selection.end);
    if (at !== undefined) void this.openMentionPicker(at);
  };

  readonly insert = (text: string): void => {
    this.replace(this.state.selection, text);
  };

  /** Deletes what is selected, or else the emoji or character before the cursor. */
  readonly deleteBack = (): void => {
    const { text, selection } = this.state;
    const { start, end } = selection;
    this.replace(start === end ? { start: startOfSymbolBefore(text, end), end } : selection, '');
  };

  // What lies below the bar

  toggleEmoji(): void {
    if (!this.parts.features.allow('chat_emoji')) return;
    if (this.state.sheet === 'emoji') this.focus();
    else this.openSheet('emoji');
  }

  /** The keyboard doesn't come back when the tools close. */
  toggleTools(isSecondTap = false): void {
    // Their button takes the place of the one that sends, and so the second tap of somebody who taps twice.
    if (isSecondTap && this.parts.clock.now() - this.sentAtMs < doubleTapMs) return;
    if (this.state.sheet === 'tools') this.closeSheet();
    else this.openSheet('tools');
  }

  toggleVoiceMode(): void {
    if (!this.parts.features.allow('chat_voice') || this.state.recording) return;
    if (this.state.voiceMode) {
      this.parts.space.makeWayForKeyboard();
      this.update({ voiceMode: false, sheet: null });
      this.focus();
    } else {
      this.field?.blur();
      this.closeSheet();
      this.update({ voiceMode: true });
    }
  }

  closeSheet(): void {
    this.parts.space.release();
    this.parts.space.closeSheet();
    this.update({ sheet: null });
  }

  /** For the back button, which closes one thing at a time. False when no sheet was open. */
  closeOpenSheet(): boolean {
    if (!this.state.sheet) return false;
    this.closeSheet();
    return true;
  }

  /** Closes the sheet or the keyboard, as a tap on the messages does. */
  dismiss(): void {
    this.stopFocusing();
    if (this.parts.space.hasScreenKeyboard) this.field?.blur();
    this.closeSheet();
  }

  focus(): void {
    this.leaveSheet();
    this.takeFocus();
  }

  /** Who has a keyboard at hand begins to write at once. A phone's would cover half of the messages. */
  invite(): void {
    if (this.parts.space.hasScreenKeyboard) return;
    this.invitedAtMs = this.parts.clock.now();
    this.field?.focus();
  }

  /** Whatever had the focus may take a moment to let go of it. */
  private takeFocus(): void {
    this.stopFocusing();
    if (this.hasFocus) return;
    const tryFocus = () => {
      if (!this.hasFocus) this.field?.focus();
    };
    tryFocus();
    this.cancelFocusing = [0, 80, 200].map((delayMs) => this.parts.clock.after(delayMs, tryFocus));
  }

  /**
   * To be called before something covers the chat for a moment: the messages stay where they are, although the
   * keyboard may leave. The returned function, called afterwards, brings back what was open.
   */
  cover(): () => void {
    const { hasFocus } = this;
    if (hasFocus) this.parts.space.holdWhileCovered();
    return () => {
      if (!hasFocus) return;
      this.parts.space.uncover();
      this.takeFocus();
    };
  }

  setRecording(recording: boolean): void {
    this.update({ recording });
  }

  // Writing

  /** In a group the user may be silenced, or no member any more. */
  get isBlocked(): boolean {
    const { group } = this.host.state;
    return this.host.isGroup && (!!group.endedBecause || silenceOf(group) !== undefined);
  }

  explainMute(): void {
    this.parts.explainMute(this.host);
  }

  quote(message: ChatMessage): void {
    this.update({ quoting: message, voiceMode: false });
    this.focus();
  }

  dropQuote(): void {
    this.update({ quoting: null });
  }

  readonly send = (): void => {
    const { host, parts } = this;
    const { quoting, sheet, voiceMode } = this.state;
    const text = this.state.text.trim();
    // Who opens a chat by Enter, and presses it twice, doesn't mean the draft.
    if (!text || parts.clock.now() - this.invitedAtMs < unreadMs) return;
    if (this.isBlocked) return this.explainMute();

    const quote = quoting ? quotePayload(this.rowOf(quoting) ?? quoting, host) : undefined;
    const mentions = host.isGroup ? parseMentions(text, this.mentionable, host.myUid) : undefined;
    parts.outbox.post(host.target, 'text', {
      text,
      ...(mentions && { at_all: mentions.atAll, at_uids: mentions.atUids }),
      ...(quote && { quote }),
    });
    this.sentAtMs = parts.clock.now();
    this.update({ text: '', selection: { start: 0, end: 0 }, quoting: null });
    this.saveDraft();
    if (sheet !== 'emoji' && !voiceMode) this.focus();
  };

  /**
   * Sends anything but a text into this chat. Says why, and gives nothing, when the user may not write here. Tools
   * are closed, since what they were opened for is done.
   */
  post(msgType: string, content: JsonMap, files?: PostFiles, options?: PostOptions): Posted | undefined {
    if (!this.mayPost()) return undefined;
    if (this.state.sheet === 'tools') this.closeSheet();
    return this.parts.outbox.post(this.host.target, msgType, content, files, options);
  }

  /** To be asked before the user goes to any trouble, such as picking or recording. Says why not. */
  mayPost(): boolean {
    if (this.isBlocked) this.explainMute();
    else if (this.needsFriendVerify) this.parts.askForFriendVerify();
    else return true;
    return false;
  }

  readonly sendSticker = ({ url, path = null, name = null, size = null }: SentSticker): void => {
    if (url.trim()) this.post('image', { url: url.trim(), path, name, size });
  };

  /** What has become of a message. One that was on its way has another id since, by which the others know it. */
  rowOf({ msgId, clientMsgId, fromUid }: ChatMessage): ChatMessage | undefined {
    return this.host.state.messages.find(
      (row) =>
        row.msgId === msgId ||
        (clientMsgId !== '' && row.clientMsgId === clientMsgId && row.fromUid === fromUid),
    );
  }

  /** A private chat whose peer isn't a friend any more takes nothing until the peer has agreed. */
  private get needsFriendVerify(): boolean {
    const { host } = this;
    return !host.isGroup && !host.isSelfLike && !host.state.isFriend;
  }

  /** A long press on a sender's picture. */
  mention(uid: number, givenName: string): void {
    const { host } = this;
    if (!host.isGroup || this.isBlocked || uid < 1 || uid === host.myUid) return;
    const member = host.state.group.members.get(uid);
    if (member?.hasLeft) return;
    const names = [givenName, member?.name ?? '', ...(member?.mentionNames ?? [])];
    const name = names.map((candidate) => candidate.trim()).find(Boolean) ?? '用户';
    this.usedNames.set(uid, name);
    this.insert(`@${name} `);
    this.update({ voiceMode: false });
    this.focus();
  }

  private keepDraft(): void {
    this.cancelSaving ??= this.parts.clock.after(draftDelayMs, () => this.saveDraft());
  }

  private saveDraft(): void {
    this.cancelSaving?.();
    this.cancelSaving = undefined;
    this.parts.drafts.write(this.host.myUid, this.host.conversationId, this.state.text);
  }

  private get mentionable(): ReadonlyMap<number, Pick<ComposerMember, 'mentionNames'>> {
    const members = new Map<number, Pick<ComposerMember, 'mentionNames'>>(this.host.state.group.members);
    for (const [uid, name] of this.usedNames)
      members.set(uid, { mentionNames: [...(members.get(uid)?.mentionNames ?? []), name] });
    return members;
  }

  private async openMentionPicker(at: number): Promise<void> {
    if (this.isPickingMentions) return;
    this.isPickingMentions = true;
    const uncover = this.cover();
    try {
      const choice = await this.parts.pickMentions(this.host);
      const members = choice?.members ?? [];
      for (const { uid, name } of members) this.usedNames.set(uid, name);
      const names = choice?.atAll ? [everyone] : members.map(({ name }) => name);
      const end = this.state.text[at] === '@' ? at + 1 : at;
      this.replace({ start: at, end }, names.map((name) => `@${name} `).join(''));
    } finally {
      this.isPickingMentions = false;
      uncover();
    }
  }

  private replace({ start, end }: TextSelection, text: string): void {
    const cursor = start + text.length;
    const before = this.state.text;
    this.update({
      text: before.slice(0, start) + text + before.slice(end),
      selection: { start: cursor, end: cursor },
    });
  }

  private openSheet(sheet: 'emoji' | 'tools'): void {
    if (this.isBlocked) return this.explainMute();
    // Before the keyboard leaves, so that the sheet takes exactly its room.
    this.parts.space.openSheet();
    this.update({ sheet, voiceMode: false });
    if (!this.parts.space.hasScreenKeyboard) return this.takeFocus();
    this.stopFocusing();
    this.field?.blur();
  }

  private stopFocusing(): void {
    for (const cancel of this.cancelFocusing) cancel();
    this.cancelFocusing = [];
  }
}
