import { Children, Fragment, isValidElement, type ReactNode } from 'react';

const blocks = new Set<unknown>(['div', 'p', 'li', 'ul', 'br']);

/** The text of plain elements, lines set apart by a space; empty for pictures and components. */
export function textOfSnack(content: ReactNode): string {
  return textOf(content).replace(/\n+/g, ' ').trim();
}

function textOf(node: ReactNode): string {
  if (typeof node === 'string' || typeof node === 'number') return String(node);
  if (Array.isArray(node)) return Children.toArray(node).map(textOf).join('');
  if (!isValidElement<{ children?: ReactNode }>(node)) return '';
  if (typeof node.type !== 'string' && node.type !== Fragment) return '';
  const text = textOf(node.props.children);
  return blocks.has(node.type) ? `\n${text}\n` : text;
}
