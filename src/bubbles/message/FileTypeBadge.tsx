/**
 * Draws the badge for a file's type, with the label and color that its extension has in a table.
 * Related formats such as doc and docx share one look, and an empty extension reads FILE.
 */
const grey = '#8e8e93';
/**
 * Keys are in lower case without a dot, as FileMessageBubble.extOf returns them.
 */
const looks: Record<string, readonly [label: string, color: string]> = {
  pdf: ['PDF', '#e64340'],
  doc: ['DOC', '#2b579a'],
  docx: ['DOC', '#2b579a'],
  xls: ['XLS', '#217346'],
  xlsx: ['XLS', '#217346'],
  ppt: ['PPT', '#c43e1c'],
  pptx: ['PPT', '#c43e1c'],
  zip: ['ZIP', '#c49255'],
  rar: ['RAR', '#c49255'],
  '7z': ['7Z', '#c49255'],
  '': ['FILE', grey],
};

/** A sheet of paper with a folded corner that names the type of a file. */
export function FileTypeBadge({ ext }: { ext: string }) {
  // Object.hasOwn keeps an extension like "constructor" from finding an inherited property. One
  // that isn't listed becomes its first four characters on grey: "torrent" reads TORR.
  const look = Object.hasOwn(looks, ext) ? looks[ext]! : ([ext.slice(0, 4).toUpperCase(), grey] as const);
  const [label, color] = look;
  return (
    <svg
      width="40"
      height="48"
      viewBox="0 0 40 48"
      style={{ flex: 'none', filter: `drop-shadow(0 1px 1.5px ${color}47)` }}
      aria-hidden="true"
    >
      <path d="M2 1H29L39 11V47H2Z" fill={color} />
      <path d="M29 1V11H39Z" fill="#ffffff4d" />
      <text
        x="20"
        y="41.5"
        fill="#fff"
        fontSize="11"
        fontWeight="800"
        letterSpacing="0.2"
        textAnchor="middle"
      >
        {label}
      </text>
    </svg>
  );
}
