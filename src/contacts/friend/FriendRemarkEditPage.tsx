/*
 * Draws the form for a friend's remark, phones, tags, memo and photos. All of its data lives in
 * one `FriendRemarkEditPageState`: the parts read `editor.state` while they render and hand
 * changes back to the editor's methods. The page itself does the subscribing, then waits for the
 * stored notes before it shows the form. Finishing saves through the editor, which closes the page
 * with `true`; cancelling closes it without a result.
 */
import type { ReactNode } from 'react';
import { compareText, longToastMs, usePageState, useStore } from '@/base';
import { type ParamsOf, usePage } from '@/nav';
import { filePicker, imageCodec, recodePicture } from '@/platform';
import { type FriendUser, imApi } from '@/service';
import { friendList, sessionController } from '@/session';
import {
  ChevronRightIcon,
  CloseIcon,
  LoadState,
  PlusIcon,
  Spinner,
  useLeaveQuestion,
  VemoCachedNetImage,
  VemoToast,
} from '@/ui';
import { splitTags, starTag } from '../tags/tags';
import { friendExtraStore } from './FriendExtraStore';
import css from './FriendRemarkEditPage.module.css';
import { FriendRemarkEditPageState, maxPhotos } from './FriendRemarkEditPageState';
import { pickFriendTags } from './FriendTagPickerSheet';

/** Edits what the user keeps about a friend; see the route. */
export default function FriendRemarkEditPage({ user }: ParamsOf<'friend-remark'>) {
  const page = usePage<boolean>();
  const editor = usePageState(
    () =>
      new FriendRemarkEditPageState(user, {
        api: imApi,
        friends: friendList,
        extras: friendExtraStore,
        refreshHome: () => sessionController.refreshHome(),
        toast: (message) => VemoToast.show(message, longToastMs),
        close: () => page.close(true),
      }),
  );
  // Selects the whole state although two fields are used. The parts below read `editor.state`
  // without subscribing, so they depend on this render; with a narrower selector the inputs would
  // stop following what is typed.
  const { isLoading, isSaving } = useStore(editor, (state) => state);
  // `isDirty` is false during a save, so saving has to be asked for separately here. For the same
  // reason the finish button needs only `isDirty` to be disabled in both cases.
  useLeaveQuestion(isSaving || editor.isDirty);
  // Loading writes phones, memo and photos over the state, so anything entered in those fields
  // before it ends would be lost.
  if (isLoading) return <LoadState />;
  return (
    <div className={css.page}>
      <header className={css.header}>
        <button type="button" className={css.cancel} disabled={isSaving} onClick={() => page.close()}>
          取消
        </button>
        <button
          type="button"
          className={css.finish}
          disabled={!editor.isDirty}
          onClick={() => void editor.save()}
        >
          {isSaving ? '保存中' : '完成'}
        </button>
      </header>
      <div className={css.body} inert={isSaving}>
        <h1>设置备注</h1>
        <Remark editor={editor} friend={user} />
        <Phones editor={editor} />
        <Tags editor={editor} />
        <Section label="备忘">
          <textarea
            rows={4}
            placeholder="添加文字"
            aria-label="备忘"
            value={editor.state.memo}
            onChange={(event) => editor.edit({ memo: event.target.value })}
          />
        </Section>
        <Photos editor={editor} />
      </div>
    </div>
  );
}

interface PartProps {
  editor: FriendRemarkEditPageState;
}

function Section({ label, children }: { label: string; children: ReactNode }) {
  return (
    <section className={css.section}>
      <h2>{label}</h2>
      {children}
    </section>
  );
}

function Remark({ editor, friend }: PartProps & { friend: FriendUser }) {
  // Blank names are dropped, and the set below merges equal ones: a nickname and a username that
  // are both `abc` after trimming give one suggestion. That also keeps the keys unique.
  const names = [friend.nickname.trim(), friend.username.trim()].filter(Boolean);
  return (
    <Section label="备注名">
      <input
        type="text"
        placeholder="添加备注"
        aria-label="备注名"
        value={editor.state.remark}
        onChange={(event) => editor.edit({ remark: event.target.value })}
      />
      {[...new Set(names)].map((name) => (
        <button
          key={name}
          type="button"
          className={css.suggestion}
          onClick={() => editor.edit({ remark: name })}
        >
          {name} ↖
        </button>
      ))}
    </Section>
  );
}

function Phones({ editor }: PartProps) {
  // `commitPhoneDraft` doesn't add a number twice, which lets the number itself serve as the key
  // and as what `removePhone` looks for.
  const { phones, phoneDraft } = editor.state;
  return (
    <Section label="电话">
      {phones.length > 0 && (
        <div className={css.chips}>
          {phones.map((phone) => (
            <span key={phone}>
              {phone}
              <button type="button" aria-label={`删除 ${phone}`} onClick={() => editor.removePhone(phone)}>
                <CloseIcon size={14} />
              </button>
            </span>
          ))}
        </div>
      )}
      <form
        onSubmit={(event) => {
          // Without this the browser would submit the form and load the document anew, and the
          // edits would be gone.
          event.preventDefault();
          editor.commitPhoneDraft();
        }}
      >
        <input
          type="tel"
          placeholder="添加电话"
          aria-label="添加电话"
          enterKeyHint="done"
          value={phoneDraft}
          onChange={(event) => editor.edit({ phoneDraft: event.target.value })}
        />
      </form>
    </Section>
  );
}

function Tags({ editor }: PartProps) {
  const chosen = ownTags(editor.state.tags);
  const label = chosen.join('，');
  const pick = async () => {
    const inUse = friendList.state.friends.flatMap(({ tags }) => ownTags(tags));
    // The chosen tags are added because one of them may not be on any friend yet. With a and b in
    // use and b and c chosen, the sheet offers a, b and c once each.
    const options = [...new Set([...inUse, ...chosen])].sort(compareText);
    const tags = await pickFriendTags(options, chosen);
    // An empty list is truthy, so unticking all tags does clear them. Only a sheet that ends
    // without a result leaves them as they were.
    if (tags) editor.setTags(tags);
  };
  return (
    <Section label="标签">
      <button type="button" className={label ? css.tags : css.noTags} onClick={() => void pick()}>
        <span>{label || '添加标签'}</span>
        <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
      </button>
      {label && (
        <button type="button" className={css.suggestion} onClick={() => void pick()}>
          {label} ↖
        </button>
      )}
    </Section>
  );
}

/** The star is set by its own switch. */
const ownTags = (tags: string) => splitTags(tags).filter((tag) => tag !== starTag);

function Photos({ editor }: PartProps) {
  // Running uploads take up places too: with 7 photos and 2 uploads the sum is 9, and the button
  // for adding goes away.
  const { photos, uploading } = editor.state;
  const add = async () => {
    // Without a picked file nothing happens.
    const [file] = await filePicker.pickFiles({ accept: 'image/*' });
    // The picture counts as uploading only after it has been recoded. Until then the button can
    // still be pressed, so `addPhoto` checks the limit once more.
    if (file) editor.addPhoto(await recodePicture(imageCodec, file, { quality: 85 }));
  };
  // The same address may occur twice, so the index is part of the key, and `removePhoto` goes by
  // the index as well.
  return (
    <Section label="照片">
      <div className={css.photos}>
        {photos.map((photo, at) => (
          <span key={`${at} ${photo}`} className={css.photo}>
            <VemoCachedNetImage url={photo} width={72} height={72} />
            <button type="button" aria-label="删除照片" onClick={() => editor.removePhoto(at)}>
              <CloseIcon size={14} />
            </button>
          </span>
        ))}
        {Array.from({ length: uploading }, (_, at) => (
          <span key={at} className={css.uploading}>
            <Spinner size={22} />
          </span>
        ))}
        {photos.length + uploading < maxPhotos && (
          <button type="button" className={css.addPhoto} onClick={() => void add()}>
            <PlusIcon size={22} />
            添加照片
          </button>
        )}
      </div>
    </Section>
  );
}
