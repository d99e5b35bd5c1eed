const colors = [
  '#5b8ff9',
  '#61ddaa',
  '#f6bd16',
  '#7262fd',
  '#78d3f8',
  '#9661bc',
  '#f6903d',
  '#008685',
  '#f08bb4',
  '#65789b',
  '#e8684a',
  '#3ba272',
  '#5470c6',
  '#91cc75',
  '#ee6666',
] as const;

/** The same name has the same colour everywhere. */
export function colorFor(name: string): string {
  const trimmed = name.trim();
  let hash = 0;
  // Below 2^31 × 31 every step is exact.
  for (let at = 0; at < trimmed.length; at++) hash = (hash * 31 + trimmed.charCodeAt(at)) % 2 ** 31;
  return colors[hash % colors.length]!;
}

const segmenter = new Intl.Segmenter('zh', { granularity: 'grapheme' });

/** What stands in a face without a picture: the name's first character as people see it, emoji included. */
export function letterFor(name: string): string {
  const [first] = segmenter.segment(name.trim());
  return first?.segment.toUpperCase() ?? '?';
}
