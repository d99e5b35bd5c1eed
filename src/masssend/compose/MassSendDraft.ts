import { Store } from '@/base';
import { startOfSymbolBefore } from '@/bubbles';
import type { NewItem } from '../sending/MassSender';
import { MassSendItem, type MassSendTarget } from '../sending/MassSendRecord';

export type Audience = 'friends' | 'groups';

interface TextSelection {
  start: number;
  end: number;
}

interface MassSendDraftState {
  /** Friends and groups are written to separately. Each have their own choice of targets. */
  audience: Audience;
  friends: readonly MassSendTarget[];
  groups: readonly MassSendTarget[];
  text: string;
  selection: TextSelection;
  /** What goes behind the text. */
  attachments: readonly NewItem[];
}

export interface DraftStart {
  items: readonly NewItem[];
  targets: readonly MassSendTarget[];
}

const textId = 'text';

/** A set of messages as it is being written. */
export class MassSendDraft extends Store<MassSendDraftState> {
  constructor({ items, targets }: DraftStart = { items: [], targets: [] }) {
    const written = items.find(({ id }) => id === textId);
    const text = typeof written?.content.text === 'string' ? written.content.text : '';
    super({
      audience: targets[0]?.groupId ? 'groups' : 'friends',
      friends: targets.filter(({ groupId }) => !groupId),
      groups: targets.filter(({ groupId }) => groupId),
      text,
      selection: { start: text.length, end: text.length },
      attachments: items.filter((item) => item !== written),
    });
  }

  get targets(): readonly MassSendTarget[] {
    return this.state[this.state.audience];
  }

  /** In the order in which they are sent. */
  get items(): NewItem[] {
    const content = { text: this.state.text.trim() };
    const preview = MassSendItem.previewOf('text', content);
    const written = content.text ? [{ id: textId, msgType: 'text', content, preview }] : [];
    return [...written, ...this.state.attachments];
  }

  turnTo(audience: Audience): void {
    this.update({ audience });
  }

  choose(audience: Audience, targets: readonly MassSendTarget[]): void {
    this.update({ [audience]: targets });
  }

  attach(items: readonly NewItem[]): void {
    this.update({ attachments: [...this.state.attachments, ...items] });
  }

  remove(id: string): void {
    this.update({ attachments: this.state.attachments.filter((item) => item.id !== id) });
  }

  readonly edited = (text: string, selection: TextSelection): void => {
    this.update({ text, selection });
  };

  readonly insert = (addition: string): void => this.replace(this.state.selection, addition);

  /** Deletes what is selected, or else the emoji or character before the cursor. */
  readonly deleteBack = (): void => {
    const { text, selection } = this.state;
    const { start, end } = selection;
    this.replace(start === end ? { start: startOfSymbolBefore(text, end), end } : selection, '');
  };

  private replace({ start, end }: TextSelection, addition: string): void {
    const { text } = this.state;
    const cursor = start + addition.length;
    this.edited(text.slice(0, start) + addition + text.slice(end), { start: cursor, end: cursor });
  }
}
