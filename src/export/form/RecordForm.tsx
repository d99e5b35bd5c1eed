/*
 * Draws the fields of an export's record and holds no state of its own. Values come in through the
 * props, and each edit goes back through onChange as a partial change, which the owner has to
 * merge. The switches are passed in as children, for which FormSwitch gives a row. The form itself
 * doesn't validate; obstacleIn does that for whoever keeps the values.
 */
import type { ReactNode } from 'react';
import { AppLogo } from '@/ui';
import type { Thumbnail } from '../draft/ChatExportDraft';
import { pickThumbnail } from './pickThumbnail';
import css from './RecordForm.module.css';
import { ThumbPreview } from './ThumbPreview';

export interface RecordValues {
  title: string;
  remarks: string;
  /**
   * Choosing public only hides the password field. What was typed stays in the values, so go by
   * this flag and not by whether a password is there.
   */
  isPublic: boolean;
  /** As typed. */
  password: string;
  /** Whether the record can't be sent into chats. */
  isLocked: boolean;
  /**
   * Without one the form shows the app's logo.
   */
  thumbnail?: Thumbnail;
}

interface RecordFormProps {
  values: RecordValues;
  /**
   * A change may hold a key with the value undefined, as when the picture is removed. The merge
   * must take that over, as a spread does; skipping undefined would leave the old picture.
   */
  onChange: (change: Partial<RecordValues>) => void;
  /**
   * Disables only the thumbnail button; the other fields can still be edited.
   */
  isBusy: boolean;
  /** Pictures of the chat, to choose from, and what the choice is called. */
  pictures: readonly string[];
  /**
   * The picker adds the count to it, as in '图片（3）' for three pictures.
   */
  picturesLabel: string;
  thumbnailNote?: string;
  /** The switches. */
  children: ReactNode;
}

/** What the user says about an export, before it is made and afterwards. */
export function RecordForm(props: RecordFormProps) {
  const { values, onChange, isBusy, pictures, picturesLabel, thumbnailNote, children } = props;
  const { title, remarks, isPublic, password, thumbnail } = values;
  const changeThumbnail = async () => {
    const picked = await pickThumbnail(thumbnail, pictures, picturesLabel);
    // The picker tells two kinds of nothing apart: undefined means leave the picture, so no change
    // is reported, and null means have none, which is stored as undefined.
    if (picked !== undefined) onChange({ thumbnail: picked ?? undefined });
  };
  return (
    <div className={css.form}>
      <label className={css.field}>
        标题:
        <input value={title} onChange={(event) => onChange({ title: event.target.value })} />
      </label>
      <label className={css.field}>
        课程备注 (选填)
        <input
          value={remarks}
          placeholder="请输入备注"
          onChange={(event) => onChange({ remarks: event.target.value })}
        />
      </label>
      <div className={css.field}>
        缩略图:
        <button
          type="button"
          className={css.tile}
          aria-label="修改缩略图"
          disabled={isBusy}
          onClick={() => void changeThumbnail()}
        >
          <ThumbPreview source={thumbnail} fallback={<AppLogo size={48} radius={6} />} />
          <span className={css.strip}>修改</span>
        </button>
        {thumbnailNote && <small>{thumbnailNote}</small>}
      </div>
      <fieldset className={css.field}>
        <legend>隐私:</legend>
        <div className={css.cells}>
          {[true, false].map((choice) => (
            <label key={String(choice)} className={css.cell}>
              {choice ? '公开' : '设置密码'}
              <input
                type="radio"
                name="privacy"
                checked={isPublic === choice}
                onChange={() => onChange({ isPublic: choice })}
              />
            </label>
          ))}
        </div>
        {!isPublic && (
          <input
            type="password"
            autoComplete="new-password"
            value={password}
            placeholder="请输入密码"
            aria-label="请输入密码"
            onChange={(event) => onChange({ password: event.target.value })}
          />
        )}
      </fieldset>
      {children}
    </div>
  );
}

interface FormSwitchProps {
  title: string;
  note?: string;
  value: boolean;
  /**
   * Gets the state after the click, not the event.
   */
  onChange: (value: boolean) => void;
}

export function FormSwitch({ title, note, value, onChange }: FormSwitchProps) {
  return (
    <div>
      <label className={`${css.cells} ${css.cell}`}>
        {title}
        <input
          type="checkbox"
          role="switch"
          aria-checked={value}
          checked={value}
          onChange={(event) => onChange(event.target.checked)}
        />
      </label>
      {note && <p className={css.note}>{note}</p>}
    </div>
  );
}

/** What has to be mended before the values can be kept. */
export function obstacleIn(
  { title, isPublic, password }: RecordValues,
  hasPassword = false,
): string | undefined {
  // One message at a time, the title's first. A title of spaces counts as missing.
  if (!title.trim()) return '请填写标题';
  // With isPublic false and the password '  ', the result is '请设置访问密码'; with hasPassword true it
  // is undefined, so a record that has a password already may leave the field blank.
  return isPublic || hasPassword || password.trim() ? undefined : '请设置访问密码';
}
