import { usePageState, useStore } from '@/base';
import { nav, usePage } from '@/nav';
import { filePicker, imageCodec, recodePicture } from '@/platform';
import { imApi } from '@/service';
import { friendList } from '@/session';
import {
  BrokenImageIcon,
  Button,
  CameraIcon,
  ChevronRightIcon,
  LimitedField,
  Page,
  Spinner,
  useLeaveQuestion,
  VemoCachedNetImage,
  VemoToast,
} from '@/ui';
import { ComplaintForm, categories, maxPictures, type Target } from './ComplaintForm';
import css from './ComplaintSubmitPage.module.css';

/** Takes a complaint. True once the service has it. */
export function ComplaintSubmitPage(target: Target) {
  const page = usePage<boolean>();
  const form = usePageState(
    () =>
      new ComplaintForm(target, {
        api: imApi,
        upload: async (file) => imApi.uploadImage(await recodePicture(imageCodec, file, { quality: 85 })),
        toast: (message, durationMs) => VemoToast.show(message, durationMs),
        watchTop: () => nav.watchTop(),
        pickMessages: (messages, chosenIds) =>
          nav.open('message-picker', { messages, chosenIds, ...peerOf(target) }),
        close: () => page.close(true),
      }),
  );
  const { category, description, pictures, uploading, pickedIds, isSubmitting } = useStore(
    form,
    (state) => state,
  );
  useLeaveQuestion(description.trim() !== '' || pictures.length + uploading > 0);
  const addPicture = async () => {
    const [file] = await filePicker.pickFiles({ accept: 'image/*' });
    if (file) await form.addPicture(file);
  };

  return (
    <Page
      title="投诉"
      footer={
        <div className={css.footer}>
          <Button
            className={css.submit}
            isBusy={isSubmitting}
            disabled={!form.canSubmit}
            onClick={() => void form.submit()}
          >
            提交
          </Button>
        </div>
      }
    >
      <fieldset className={css.card}>
        <legend>选择违规条目：</legend>
        <div className={css.categories}>
          {categories.map((label) => (
            <label key={label}>
              <input
                type="radio"
                name="category"
                checked={label === category}
                onChange={() => form.edit({ category: label })}
              />
              {label}
            </label>
          ))}
        </div>
      </fieldset>
      <button
        type="button"
        className={`${css.card} ${css.evidence}`}
        onClick={() => void form.pickMessages()}
      >
        <span>聊天记录 (选填)</span>
        <span className={css.picked} data-chosen={pickedIds.length > 0 || undefined}>
          {pickedIds.length > 0 ? `已选${pickedIds.length}条` : '请选择'}
        </span>
        <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
      </button>
      <section className={css.card}>
        <h2>图片取证 (选填)</h2>
        <div className={css.pictures}>
          {pictures.map((picture, at) => (
            <VemoCachedNetImage
              key={`${at} ${picture}`}
              url={picture}
              width={76}
              height={76}
              error={
                <span className={css.picture}>
                  <BrokenImageIcon size={26} />
                </span>
              }
            />
          ))}
          {Array.from({ length: uploading }, (_, at) => (
            <span key={at} className={css.picture}>
              <Spinner size={22} label="上传中" />
            </span>
          ))}
          {pictures.length + uploading < maxPictures && (
            <button type="button" className={css.picture} onClick={() => void addPicture()}>
              <CameraIcon size={26} />
              添加图片
            </button>
          )}
        </div>
      </section>
      <section className={css.card}>
        <h2>描述 (必填)</h2>
        <LimitedField
          isMultiline
          rows={5}
          max={500}
          placeholder="请描述违规情况"
          aria-label="描述"
          value={description}
          onChange={(description) => form.edit({ description })}
        />
      </section>
    </Page>
  );
}

/** Who wrote what the user didn't. A friend goes by the name that the user gave them. */
function peerOf({ targetKind, targetId, title }: Target) {
  const friend = targetKind === 'user' ? friendList.findFriend(Number(targetId)) : undefined;
  return { peerName: friend?.displayName || title, peerAvatar: friend?.avatar ?? '' };
}
