/*
 * Draws the scanner and connects ScanPageState to the real camera, file picker and code reader.
 * The state object starts the camera, reads codes and closes the page, while the buttons here only
 * call its methods. The album and the user's own code can be reached both from the controls and
 * from a sheet.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { longToastMs, systemClock, usePageState, useStore } from '@/base';
import { codeReader } from '@/codes';
import { nav, usePage } from '@/nav';
import { filePicker, lifecycle, vibration } from '@/platform';
import { blackenSystemBars, CloseIcon, ImageIcon, MoreIcon, QrIcon, Spinner, VemoToast } from '@/ui';
import { BrowserCodeCamera } from './CodeCamera';
import css from './ScanPage.module.css';
import { ScanPageState } from './ScanPageState';
import { qrAddFriendService } from './scan';
import { TorchIcon, TorchLitIcon } from './TorchIcon';

/** The scanner, on black in both themes. */
export default function ScanPage() {
  // The page may close with 'my_qr' as its result, which leaves it to the opener to show the
  // user's code.
  const page = usePage<'my_qr'>();
  // The initialiser keeps one camera across renders; the scanner and the view on the page have to
  // share the same one.
  const [camera] = useState(() => new BrowserCodeCamera());
  const scanner = usePageState(
    () =>
      new ScanPageState({
        clock: systemClock,
        camera,
        lifecycle,
        vibration,
        codes: qrAddFriendService,
        // An empty list gives undefined, which pickAlbum takes as leaving without a choice.
        pickPicture: async () => (await filePicker.pickFiles({ accept: 'image/*' }))[0],
        readPicture: (picture) => codeReader.read(picture),
        toast: (message) => VemoToast.show(message, longToastMs),
        close: page.close,
      }),
  );
  // isBusy covers only the album. While a camera code is being handled the buttons stay enabled,
  // and the scanner's own checks turn their calls away.
  const { isBusy, isTorchOn } = useStore(scanner, (state) => state);
  // Given as the effect itself, so a function it returns would run as the clean-up on leaving.
  useEffect(blackenSystemBars, []);

  return (
    <div className={css.page} data-testid="scanner">
      <CameraView view={camera.view} />
      <div className={css.shade} />
      <div className={css.sweep} />
      <button type="button" aria-label="关闭" className={css.close} disabled={isBusy} onClick={page.back}>
        <CloseIcon />
      </button>
      <button
        type="button"
        aria-label="更多"
        className={css.more}
        disabled={isBusy}
        onClick={() => void showMore(scanner)}
      >
        <MoreIcon />
      </button>
      <div className={css.controls}>
        <button
          type="button"
          className={css.torch}
          aria-pressed={isTorchOn}
          disabled={isBusy}
          onClick={() => void scanner.toggleTorch()}
        >
          {isTorchOn ? <TorchLitIcon size={32} /> : <TorchIcon size={32} />}
          轻触照亮
        </button>
        <div className={css.row}>
          <button type="button" className={css.mine} disabled={isBusy} onClick={() => scanner.openMyQr()}>
            <QrIcon size={28} />
            <span>
              我的二维码
              <small>添加朋友, 收照片, 收红包</small>
            </span>
          </button>
          <button
            type="button"
            aria-label="相册"
            className={css.album}
            disabled={isBusy}
            onClick={() => void scanner.pickAlbum()}
          >
            <ImageIcon size={26} />
          </button>
        </div>
      </div>
      <h1 className={css.bar}>扫一扫</h1>
      {isBusy && (
        <div className={css.busy}>
          <Spinner color="#07c160" />
        </div>
      )}
    </div>
  );
}

/**
 * Puts the camera's own video element into the page. React does not know this child, so the div
 * must stay without children in JSX.
 */
function CameraView({ view }: { view: HTMLVideoElement }) {
  const box = useRef<HTMLDivElement>(null);
  // A layout effect attaches the video before the browser paints, so no frame shows the box empty.
  useLayoutEffect(() => box.current!.append(view), [view]);
  return <div ref={box} className={css.camera} />;
}

async function showMore(scanner: ScanPageState): Promise<void> {
  // The sheet closes with the chosen function as its result instead of running it, so the action
  // starts once the sheet is done.
  const choose = await nav.show<() => void>(
    'sheet',
    (close) => (
      <div className={css.sheet}>
        <button type="button" onClick={() => close(() => void scanner.pickAlbum())}>
          <ImageIcon /> 从相册识别
        </button>
        <button type="button" onClick={() => close(() => scanner.openMyQr())}>
          <QrIcon /> 我的二维码
        </button>
      </div>
    ),
    { label: '更多' },
  );
  // Leaving the sheet without a choice gives nothing to run.
  choose?.();
}
