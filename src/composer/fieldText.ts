import { ParleyEmojiCatalog, type ParleyEmojiDef } from '@/bubbles';
import type { TextSelection } from './ComposerStore';

/**
 * The text of an editable element as one string. Emoji are pictures in the element and tokens in the string. A line
 * break at the very end shows only with a <br> behind it, which isn't part of the text.
 */
export function readText(root: HTMLElement): string {
  return Array.from(root.childNodes, textOfNode).join('');
}

export function writeText(root: HTMLElement, text: string): void {
  const nodes: Node[] = [];
  let cursor = 0;
  for (const { def, start, end } of ParleyEmojiCatalog.findTokenHits(text)) {
    if (start > cursor) nodes.push(new Text(text.slice(cursor, start)));
    nodes.push(picture(def));
    cursor = end;
  }
  if (cursor < text.length) nodes.push(new Text(text.slice(cursor)));
  if (text.endsWith('\n')) nodes.push(document.createElement('br'));
  root.replaceChildren(...nodes);
}

/** Whether the element shows a token as text, as after typing one. */
export function hasPlainTokens(root: HTMLElement): boolean {
  return Array.from(root.childNodes).some(
    (node) => node instanceof Text && ParleyEmojiCatalog.findTokenHits(node.data).length > 0,
  );
}

/** Undefined while the selection lies elsewhere. */
export function readSelection(root: HTMLElement): TextSelection | undefined {
  const selection = document.getSelection();
  if (!selection?.rangeCount || !root.contains(selection.anchorNode)) return undefined;
  const { startContainer, startOffset, endContainer, endOffset } = selection.getRangeAt(0);
  return { start: toIndex(root, startContainer, startOffset), end: toIndex(root, endContainer, endOffset) };
}

/**
 * Brings a selection that reaches beyond the element back into it. Three quick taps on an empty field make one, and
 * the browser then types nothing.
 */
export function keepSelectionInside(root: HTMLElement): void {
  const selection = document.getSelection();
  if (!selection?.rangeCount) return;
  const range = selection.getRangeAt(0);
  const holdsStart = root.contains(range.startContainer);
  const holdsEnd = root.contains(range.endContainer);
  if (holdsStart === holdsEnd) return;
  const { length } = readText(root);
  writeSelection(root, {
    start: holdsStart ? toIndex(root, range.startContainer, range.startOffset) : 0,
    end: holdsEnd ? toIndex(root, range.endContainer, range.endOffset) : length,
  });
}

export function writeSelection(root: HTMLElement, { start, end }: TextSelection): void {
  const [anchor, anchorOffset] = toPoint(root, start);
  const [focus, focusOffset] = toPoint(root, end);
  document.getSelection()?.setBaseAndExtent(anchor, anchorOffset, focus, focusOffset);
}

function textOfNode(node: Node): string {
  if (node instanceof HTMLImageElement) return node.alt;
  if (node instanceof HTMLBRElement) return node.nextSibling ? '\n' : '';
  return node.textContent ?? '';
}

function toIndex(root: HTMLElement, container: Node, offset: number): number {
  const children = [...root.childNodes];
  const at = container === root ? offset : children.findIndex((child) => child.contains(container));
  const before = children.slice(0, at).map(textOfNode).join('').length;
  return container instanceof Text ? before + offset : before;
}

function toPoint(root: HTMLElement, index: number): [Node, number] {
  let left = index;
  for (const [at, child] of root.childNodes.entries()) {
    const { length } = textOfNode(child);
    if (child instanceof Text && left <= length) return [child, left];
    if (left < length || left === 0) return [root, at];
    left -= length;
  }
  return [root, root.childNodes.length];
}

function picture(emoji: ParleyEmojiDef): HTMLImageElement {
  const image = new Image();
  const addresses = [emoji.networkUrl, emoji.cdnFallbackUrl].filter(Boolean);
  image.alt = emoji.token;
  image.draggable = false;
  image.onerror = () => {
    const address = addresses.shift();
    if (address) image.src = address;
    else image.src = smile;
  };
  image.src = addresses.shift()!;
  return image;
}

/** Stands for a picture that can't be had. */
const smile = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" fill="none" stroke="#e8a317" stroke-width="1.7" stroke-linecap="round"><circle cx="12" cy="12" r="9"/><path d="M8 14a5 5 0 0 0 8 0M9 9.5v.5M15 9.5v.5"/></svg>',
)}`;
