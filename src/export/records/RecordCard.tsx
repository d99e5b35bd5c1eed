/*
 * Draws one exported record as a card whose large button opens it, with edit, share and more
 * buttons below. Giving isSelected a value turns the card into an entry to be marked: the large
 * button then calls records.toggle and the row of buttons goes away. Outside that mode a tap runs
 * act and a long press offers the menu of showMore, so the work itself is done in recordActions.
 */
import { AppLogo, CheckCircleIcon, EditIcon, MoreIcon, ShareIcon, useLongPress } from '@/ui';
import { type ChatExportFormat, formats } from '../draft/ChatExportDraft';
import { ThumbPreview } from '../form/ThumbPreview';
import type { CourseRecord } from './CourseRecord';
import type { ExportRecords } from './ExportRecords';
import css from './RecordCard.module.css';
import { act, showMore } from './recordActions';

interface RecordCardProps {
  record: CourseRecord;
  records: ExportRecords;
  /** Undefined while nothing is being marked. */
  isSelected: boolean | undefined;
}

export function RecordCard({ record, records, isSelected }: RecordCardProps) {
  // False still means managing, so the test is against undefined and not for truth. Outside this
  // mode aria-pressed gets undefined and React leaves the attribute out.
  const isManaging = isSelected !== undefined;
  const more = () => void showMore(record, records);
  // Hooks must run on every render, so the mode changes the argument and not whether the hook is
  // called.
  const longPress = useLongPress(isManaging ? undefined : more);
  // Remarks of spaces alone become empty here and add no line to the card.
  const remarks = record.remarks.trim();
  return (
    <article className={css.card}>
      <button
        type="button"
        className={css.main}
        aria-pressed={isSelected}
        onClick={() => (isManaging ? records.toggle(record) : void act('open', record, records))}
        {...longPress}
      >
        {isManaging && (
          <span className={`${css.mark} ${isSelected ? css.marked : ''}`}>
            {isSelected && <CheckCircleIcon size={24} />}
          </span>
        )}
        <span className={css.thumb}>
          <ThumbPreview
            source={record.listThumbUrl || undefined}
            fallback={<Placeholder format={record.format} />}
          />
        </span>
        <span className={css.words}>
          <span className={css.heading}>
            <span className={css.title}>{record.displayTitle}</span>
            {remarks && <span className={css.remarks}>{remarks}</span>}
          </span>
          <time className={css.time}>{record.createdAtLabel}</time>
        </span>
      </button>
      {!isManaging && (
        <div className={css.actions}>
          <button type="button" onClick={() => void act('edit', record, records)}>
            <EditIcon size={18} />
            编辑
          </button>
          <button type="button" onClick={() => void act('share', record, records)}>
            <ShareIcon size={18} />
            分享
          </button>
          <button type="button" className={css.more} aria-label="更多" onClick={more}>
            <MoreIcon size={20} />
          </button>
        </div>
      )}
    </article>
  );
}

/**
 * The satisfies clause demands a colour for each ChatExportFormat, so a new format doesn't compile
 * until it has one here.
 */
const colors = { word: '#2b579a', pdf: '#e74c3c', history: '#07c160' } satisfies Record<
  ChatExportFormat,
  string
>;

function Placeholder({ format }: { format: ChatExportFormat }) {
  return (
    <>
      <AppLogo size={36} radius={6} />
      <small className={css.badge} style={{ background: colors[format] }}>
        {formats[format].shortLabel}
      </small>
    </>
  );
}
