import { useEffect } from 'react';
import { systemClock, usePageState, useStore } from '@/base';
import { nav, type ParamsOf, usePage } from '@/nav';
import { fileStore, preferences } from '@/platform';
import { chatImagePrepare, imApi, mostMomentPictures } from '@/service';
import { sessionController } from '@/session';
import { AppBarButton, Button, confirmLeave, LimitedField, PlusIcon, Spinner, VemoToast } from '@/ui';
import { moments } from '../moments';
import { MomentDrafts } from './MomentDrafts';
import css from './MomentPublishPage.module.css';
import { hasContent, isUploading, MomentPublishPageState, mayPublish } from './MomentPublishPageState';
import { pickPictures } from './pickPictures';
import { VemoUploadBrushThumb } from './VemoUploadBrushThumb';

const longestText = 1000;
const toast = (text: string) => VemoToast.showSnackBar(text);

/** Where the user writes a moment. It gives true once that is published. */
export default function MomentPublishPage(initial: ParamsOf<'moment-publish'>) {
  const page = usePage<boolean>();
  const moment = usePageState(
    () =>
      new MomentPublishPageState(initial, {
        clock: systemClock,
        api: imApi,
        images: chatImagePrepare,
        drafts: new MomentDrafts(preferences, fileStore, sessionController.myUid),
        toast,
        watchTop: () => nav.watchTop(),
        sent: () => moments.notePublished(),
        done: () => page.close(true),
      }),
  );
  const { text, submitting } = useStore(moment, (state) => state);
  const isBusy = useStore(moment, isUploading);
  const isReady = useStore(moment, mayPublish);

  useEffect(() => {
    page.setCloseGuard(() => !hasContent(moment.state) || mayLeave(moment));
    return () => page.setCloseGuard(null);
  }, [page, moment]);

  return (
    <div className={css.page}>
      <header className={css.top}>
        <AppBarButton onClick={page.back}>取消</AppBarButton>
        <Button
          className={css.publish}
          disabled={!isReady}
          isBusy={submitting}
          onClick={() => void moment.submit()}
        >
          {isBusy ? '上传中' : '发表'}
        </Button>
      </header>
      <div className={css.frame}>
        <div className={css.body} inert={submitting}>
          <LimitedField
            isMultiline
            className={css.text}
            aria-label="这一刻的想法"
            placeholder="这一刻的想法…"
            rows={4}
            max={longestText}
            value={text}
            onChange={(value) => moment.setText(value)}
          />
          <ImageGrid moment={moment} />
        </div>
        {submitting && (
          <div className={css.veil}>
            <Spinner />
          </div>
        )}
      </div>
    </div>
  );
}

function ImageGrid({ moment }: { moment: MomentPublishPageState }) {
  const items = useStore(moment, (state) => state.items);
  const pickImages = async () => {
    const room = mostMomentPictures - items.length;
    const files = await pickPictures(room > 1);
    if (files.length > room) toast(`最多 ${mostMomentPictures} 张图片`);
    moment.add(files);
  };
  return (
    <ul className={css.grid}>
      {items.map(({ id, file, url, progress, status }, at) => (
        <VemoUploadBrushThumb
          key={id}
          label={`图片 ${at + 1}`}
          file={file}
          url={url}
          progress={progress}
          uploading={status === 'pending' || status === 'uploading'}
          done={status === 'done'}
          failed={status === 'failed'}
          onRemove={() => moment.remove(id)}
          onRetry={() => void moment.uploadAt(id)}
        />
      ))}
      {items.length < mostMomentPictures && (
        <li>
          <button type="button" className={css.add} aria-label="添加图片" onClick={() => void pickImages()}>
            <PlusIcon size={36} />
          </button>
        </li>
      )}
    </ul>
  );
}

async function mayLeave(moment: MomentPublishPageState): Promise<boolean> {
  const isSure = await confirmLeave();
  if (isSure) moment.giveUp();
  return isSure;
}
