/*
 * Draws the sign of a file from its extension: archives get a box with a zip, the others a sheet
 * with a folded corner and a label.
 */
import css from './FileTypeBadge.module.css';

const colors = new Map([
  ['pdf', '#e64340'],
  ['doc', '#2b579a'],
  ['docx', '#2b579a'],
  ['xls', '#217346'],
  ['xlsx', '#217346'],
  ['ppt', '#d24726'],
  ['pptx', '#d24726'],
]);
const archives = ['zip', 'rar', '7z'];

/** A sheet in the colour of its program, or a box with a zip. `ext` is in lower case. */
export function FileTypeBadge({ ext }: { ext: string }) {
  if (archives.includes(ext)) return <ZipIcon />;
  // `markdown` becomes MARK, and no extension at all becomes FILE. An unknown one gets the grey
  // sheet.
  const label = colors.has(ext) ? ext : ext.slice(0, 4) || 'file';
  return (
    <svg width={56} height={64} viewBox="0 0 56 64" className={css.badge} aria-hidden="true">
      <path d="M4 2H40L54 16V62H4Z" fill={colors.get(ext) ?? '#8e8e93'} />
      <path d="M40 2V16H54Z" fill="#ffffff" fillOpacity="0.28" />
      <text x="29" y="56" className={css.label}>
        {label.toUpperCase()}
      </text>
    </svg>
  );
}

/**
 * Later shapes cover earlier ones, so the slider comes last and hides most of the first tooth. The
 * seventh tooth starts at 14.3 + 5.6 × 6 = 47.9 and ends at 51.3, just above the end of the line
 * at 52.
 */
function ZipIcon() {
  return (
    <svg width={56} height={64} viewBox="0 0 56 64" className={css.badge} aria-hidden="true">
      <rect x="3" y="8" width="50" height="52" rx="5" fill="#d2a66a" />
      <rect x="3" y="8" width="50" height="16" rx="5" fill="#c49255" />
      {[0, 1, 2, 3, 4, 5, 6].map((tooth) => (
        <rect key={tooth} x="23.5" y={14.3 + 5.6 * tooth} width="9" height="3.4" rx="0.8" fill="#ffffff" />
      ))}
      <path d="M28 14V52" stroke="#ffffff" strokeOpacity="0.95" strokeWidth="1.6" strokeLinecap="round" />
      <rect x="24" y="10.5" width="8" height="7" rx="1.5" fill="#f5f5f5" />
    </svg>
  );
}
