import { Store } from '@/base';
import type { ChatMessage } from '@/service';
import { rowKey } from '../rowKey';

/** `act` offers what can be done with the messages, `record` sends them as one record of the chat. */
export type SelectionPurpose = 'act' | 'record';

/** The first and the last of some rows, by their places in the list. */
export interface RowSpan {
  first: number;
  last: number;
}

interface SelectionState {
  /** Null while nothing is being selected. */
  purpose: SelectionPurpose | null;
  /** The `rowKey` of each message, in the order of selecting. A message that is sent meanwhile stays selected. */
  keys: readonly string[];
  /** Rows on the screen lie beyond the first or the last selected one: the selection can be led up to them. */
  reachesUp: boolean;
  reachesDown: boolean;
}

const nothing: SelectionState = { purpose: null, keys: [], reachesUp: false, reachesDown: false };

/** The messages of a chat that the user has marked. */
export class ChatSelection extends Store<SelectionState> {
  constructor(
    private readonly messages: () => readonly ChatMessage[],
    /** The rows on the screen, if any. */
    private readonly visible: () => RowSpan | undefined,
  ) {
    super(nothing);
  }

  get isOn(): boolean {
    return this.state.purpose !== null;
  }

  /** The marked messages that are still in the list, oldest first. */
  get chosen(): ChatMessage[] {
    const keys = new Set(this.state.keys);
    return this.messages().filter((message) => keys.has(rowKey(message)));
  }

  start(purpose: SelectionPurpose, first?: ChatMessage): void {
    this.update({ ...nothing, purpose, keys: first?.msgId ? [rowKey(first)] : [] });
    this.look();
  }

  stop(): void {
    this.update(nothing);
  }

  toggle(message: ChatMessage): void {
    if (!message.msgId) return;
    const { keys } = this.state;
    const key = rowKey(message);
    this.update({ keys: keys.includes(key) ? keys.filter((other) => other !== key) : [...keys, key] });
    this.look();
  }

  /** Marks everything up to the row at that end of the screen. */
  reach(end: 'up' | 'down'): void {
    const { chosen } = this;
    const visible = this.visible();
    const marked = this.spanOf(chosen);
    if (!marked || !visible) return;
    const from = end === 'up' ? visible.first : marked.first;
    const to = end === 'up' ? marked.last : visible.last;
    const range = this.messages()
      .slice(Math.min(from, to), Math.max(from, to) + 1)
      .flatMap((message) => (message.msgId ? rowKey(message) : []));
    this.update({ keys: [...new Set([...this.state.keys, ...range])] });
    this.look();
  }

  /** To be called when the list has moved or changed. */
  look(): void {
    const marked = this.isOn ? this.spanOf(this.chosen) : undefined;
    const visible = marked && this.visible();
    this.update({
      reachesUp: !!visible && visible.first < marked.first,
      reachesDown: !!visible && visible.last > marked.last,
    });
  }

  private spanOf(chosen: readonly ChatMessage[]): RowSpan | undefined {
    const messages = this.messages();
    const [first] = chosen;
    return first && { first: messages.indexOf(first), last: messages.indexOf(chosen.at(-1)!) };
  }
}
