/*
 * Joins the picture row, the bars and the sheets to one `ImageViewerStore`, which lives as long as
 * the page. Gestures come from `PictureRow` and taps from the bars; the handlers here pass them to
 * the store or leave the page. In the other direction, the page steers the row through the
 * controls it receives once the row is laid out. Forwarding, sharing and opening a code hand their
 * work to `page.close` as a callback.
 */
import { useEffect, useState } from 'react';
import { systemClock, useStore } from '@/base';
import { codeSlots } from '@/codes';
import { nav, usePage } from '@/nav';
import { imageStore, vibration } from '@/platform';
import type { ChatMessage } from '@/service';
import { isPending } from '@/session';
import { blackenSystemBars, shareSlots, type ToForward, VemoShareSheet, VemoToast } from '@/ui';
import { openImageEditor } from '../editor/openImageEditor';
import { ImagePreviewMoreSheet } from './ImagePreviewMoreSheet';
import css from './ImagePreviewPage.module.css';
import { imageQrDetector } from './ImageQrDetector';
import { ImageViewerStore, type ViewerPicture } from './ImageViewerStore';
import { PictureRow, type RowControls } from './PictureRow';
import { pictureFile, saveToGallery } from './savePicture';
import { ThumbnailSheet } from './ThumbnailSheet';
import { BottomTools, TopBar } from './ViewerBars';

interface ImagePreviewPageProps {
  pictures: readonly ViewerPicture[];
  start: number;
  chatMediaMessages?: readonly ChatMessage[];
  excludeConversationId?: string;
}

/** The full-screen picture viewer, on black in both themes. */
export default function ImagePreviewPage(props: ImagePreviewPageProps) {
  const { pictures, start, chatMediaMessages, excludeConversationId } = props;
  const page = usePage<() => Promise<void>>();
  // The initialiser runs once, so later changes to `pictures` or `start` don't reach the store.
  const [viewer] = useState(
    () =>
      new ImageViewerStore(pictures, start, {
        clock: systemClock,
        images: imageStore,
        detector: imageQrDetector,
        fileOf: pictureFile,
        save: saveToGallery,
        // An editor left without a result gives `undefined`, on which the store's `edit` ends
        // without saving or telling anything.
        edit: async (file) => (await openImageEditor(file))?.file,
        tell: (message, durationMs) => VemoToast.show(message, durationMs),
      }),
  );
  // Null until `PictureRow` has laid itself out, hence the `row?.` in the handlers.
  const [row, setRow] = useState<RowControls | null>(null);
  const sheetOpen = useStore(viewer, (state) => state.sheetOpen);

  useEffect(blackenSystemBars, []);
  useEffect(() => {
    // The picture itself comes first.
    const frame = requestAnimationFrame(() => viewer.lookAt(viewer.state.index));
    return () => {
      // If the page goes before the frame comes, the lookup never starts. After `close` the store
      // shows no more toasts and drops a code that is found late.
      cancelAnimationFrame(frame);
      viewer.close();
    };
  }, [viewer]);

  /** Forwards on the page below, with the viewer out of the way. */
  const forward = () => {
    // Read before the page closes, so the callback works with the picture that was on display at
    // the tap.
    const { currentMessage: message, currentUrl: url } = viewer;
    if (message && isPending(message)) return VemoToast.show('图片发送后才能转发');
    page.close(() => (message ? forwardTo({ messages: [message] }) : forwardTo({ imageUrls: [url] })));
  };

  const forwardTo = async (what: ToForward) => {
    await shareSlots.forward({ ...what, excludeConversationId });
  };

  const share = () => {
    // File names count from 1: index 0 gives `image_1.png`.
    const { currentMessage: message, currentUrl: imageUrl, state } = viewer;
    page.close(() =>
      VemoShareSheet.show({
        imageUrl,
        imageUrls: imageUrl ? [imageUrl] : [],
        fileName: `image_${state.index + 1}.png`,
        message,
        conversationId: excludeConversationId,
        onShareInApp: message ? undefined : () => forwardTo({ imageUrls: [imageUrl] }),
      }),
    );
  };

  const scan = async () => {
    // The page closes only when there is a text; otherwise the viewer stays open under the notice.
    const text = await viewer.findQr();
    if (text) page.close(() => codeSlots.openCode(text));
    else VemoToast.showSnackBar('未识别到二维码');
  };

  const showMore = () => {
    row?.cancelPress();
    // The options are built inside the callback, after the store has waited for the code. Built
    // earlier, they would miss a code found during the wait.
    return viewer.whileSheetOpen(() => {
      const hasPicture = viewer.currentUrl.trim() !== '';
      const message = viewer.currentMessage;
      return ImagePreviewMoreSheet.show({
        canEdit: hasPicture,
        canForward: hasPicture && !(message && isPending(message)),
        message,
        excludeConversationId,
        onEdit: () => viewer.edit(),
        onForward: forward,
        onSave: () => viewer.save(),
        onScanQr: viewer.currentQr ? scan : undefined,
      });
    });
  };

  const showAll = async () => {
    // With the chat's media at hand its own page opens; the sheet of thumbnails serves pictures
    // opened without it.
    if (chatMediaMessages?.length) {
      await nav.open('chat-media', {
        messages: chatMediaMessages,
        initialMessage: viewer.currentMessage,
        excludeConversationId,
      });
      return;
    }
    const { index } = viewer.state;
    const urls = pictures.map(({ url }) => url);
    const picked = await nav.show<number>(
      'sheet',
      (close) => <ThumbnailSheet urls={urls} current={index} onPick={close} />,
      { label: '聊天图片' },
    );
    // Compared with `undefined` because 0 is a valid pick. Picking the page already on display
    // does nothing.
    if (picked !== undefined && picked !== index) row?.jump(picked);
  };

  return (
    <div className={css.page} data-testid="image-viewer">
      <PictureRow
        viewer={viewer}
        controls={setRow}
        onTap={page.back}
        onPress={() => {
          vibration.vibrate(12);
          void showMore();
        }}
      />
      {!sheetOpen && (
        <>
          <TopBar onClose={page.back} />
          <BottomTools
            viewer={viewer}
            onOriginal={async () => {
              // Kept from before the load, because the user may turn the page meanwhile; the reset
              // must reach the page whose picture was replaced.
              const { index } = viewer.state;
              if (await viewer.loadOriginal()) row?.reset(index);
            }}
            onForward={() => (viewer.currentUrl.trim() ? forward() : share())}
            onGrid={showAll}
            onMore={showMore}
          />
        </>
      )}
    </div>
  );
}
