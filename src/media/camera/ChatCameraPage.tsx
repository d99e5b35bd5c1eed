/*
 * Shows one of two views of a CameraStore: the finder with its shutter or, once a shot is pending,
 * that shot to send or take again. The page makes the store at its first render, boots it once
 * mounted and closes it on leaving. Taps go to the store, whose changed state then swaps the
 * views; sending hands the pending shot to page.close. Being on top matters twice: the store
 * learns when the page is covered, and a recorded clip plays again when it no longer is.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { systemClock, useStore } from '@/base';
import { useIsTop, usePage } from '@/nav';
import { lifecycle, soundFocus } from '@/platform';
import {
  AppBarButton,
  addressOf,
  blackenSystemBars,
  CheckIcon,
  CloseButton,
  CloseIcon,
  RefreshIcon,
  Spinner,
  VemoToast,
} from '@/ui';
import { camera, videoCover } from '../media';
import type { OpenCamera } from './Camera';
import { CameraStore } from './CameraStore';
import css from './ChatCameraPage.module.css';
import type { ChatCameraCapture } from './openCamera';
import { ShutterButton } from './ShutterButton';

/** The camera of the chats, on black in both themes. */
export default function ChatCameraPage() {
  const page = usePage<ChatCameraCapture>();
  const [store] = useState(
    () =>
      new CameraStore({
        clock: systemClock,
        camera,
        lifecycle,
        lengthOf: (clip) => videoCover.durationSec(clip),
        toast: (text) => VemoToast.show(text),
      }),
  );
  const pending = useStore(store, (state) => state.pending);

  const isTop = useIsTop();

  useEffect(blackenSystemBars, []);
  useEffect(holdUpright, []);
  // On the first pass this runs before boot, when setCovered(false) finds nothing to reopen and so
  // opens nothing.
  useEffect(() => store.setCovered(!isTop), [store, isTop]);
  useEffect(() => {
    void store.boot();
    return () => store.close();
  }, [store]);

  return (
    <div className={css.page} data-testid="camera">
      {pending ? (
        <Confirm capture={pending} onRetake={() => void store.retake()} onSend={() => page.close(pending)} />
      ) : (
        <Finder store={store} onClose={page.back} />
      )}
    </div>
  );
}

function Finder({ store, onClose }: { store: CameraStore; onClose: () => void }) {
  // While a recording starts, isBusy and isHolding are both true, so no veil covers the picture
  // and the shutter stays enabled. Taking a photo or ending a recording sets isBusy without
  // isHolding, which brings the veil and disables the shutter.
  const { camera, cameras, error, isBusy, isRecording, isHolding } = useStore(store, (state) => state);
  return (
    <>
      {camera ? (
        <Live camera={camera} />
      ) : (
        <div className={css.message}>{error || <Spinner color="#ffffffb3" />}</div>
      )}
      {isBusy && !isHolding && <div className={css.veil} />}
      <header className={css.top}>
        <CloseButton size={28} disabled={isRecording} onClick={onClose} />
        {cameras.length > 1 && (
          <AppBarButton
            aria-label="切换摄像头"
            disabled={isRecording || isBusy}
            onClick={() => void store.switchCamera()}
          >
            <RefreshIcon size={28} />
          </AppBarButton>
        )}
      </header>
      <footer className={css.bottom}>
        <p>{isRecording ? '松开结束' : '轻触拍照，按住摄像'}</p>
        <ShutterButton
          isActive={isRecording || isHolding}
          isRecording={isRecording}
          isEnabled={camera !== null && (!isBusy || isRecording || isHolding)}
          onTap={() => void store.takePhoto()}
          onHoldStart={() => void store.startVideo()}
          onHoldEnd={() => void store.stopVideo()}
        />
      </footer>
    </>
  );
}

function Live({ camera: { stream } }: { camera: OpenCamera }) {
  const video = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    // srcObject takes the stream itself, not an address, so it is set once the element exists and
    // again for each new stream.
    video.current!.srcObject = stream;
  }, [stream]);
  // People know themselves from mirrors.
  const isMirrored = stream.getVideoTracks()[0]?.getSettings().facingMode === 'user';
  // A stream without a video track or a reported facingMode is shown unmirrored. Muted, it may
  // start by itself, and the microphone isn't heard back.
  return <video ref={video} className={isMirrored ? css.mirror : css.picture} autoPlay muted playsInline />;
}

interface ConfirmProps {
  capture: ChatCameraCapture;
  onRetake: () => void;
  onSend: () => void;
}

/**
 * When the preview can't be loaded, a text takes its place, but both buttons stay: the shot can
 * still be sent.
 */
function Confirm({ capture: { file, isVideo }, onRetake, onSend }: ConfirmProps) {
  const address = addressOf(file.blob);
  const [isBroken, setBroken] = useState(false);
  const clip = useRef<HTMLVideoElement>(null);
  // The outer function is the initializer and the inner one the value kept, so that soundFocus
  // gets the same function at each play.
  const [silence] = useState(() => () => clip.current?.pause());
  const isTop = useIsTop();

  // A call silences the clip, which goes on when the call's page has closed.
  useEffect(() => {
    // For a photo clip.current is null and the whole chain is skipped. play rejects when the
    // browser refuses it, which leaves the clip paused.
    if (isTop) clip.current?.play().catch(() => {});
  }, [isTop]);

  return (
    <>
      {isBroken ? (
        <p className={css.message}>无法预览</p>
      ) : isVideo ? (
        // biome-ignore lint/a11y/useMediaCaption: nobody has written down what was just recorded.
        <video
          ref={clip}
          className={css.picture}
          src={address}
          loop
          playsInline
          onPlay={() => {
            // Also when the browser, which pauses it in the background, lets it go on.
            if (!soundFocus.take(silence)) silence();
          }}
          onError={() => setBroken(true)}
        />
      ) : (
        <img className={css.picture} src={address} alt="拍摄的照片" onError={() => setBroken(true)} />
      )}
      <footer className={css.choice}>
        <ConfirmAction label="重拍" colour="#3a3a3a" icon={<CloseIcon size={32} />} onClick={onRetake} />
        <ConfirmAction label="发送" colour="#07c160" icon={<CheckIcon size={32} />} onClick={onSend} />
      </footer>
    </>
  );
}

interface ConfirmActionProps {
  label: string;
  colour: string;
  icon: ReactNode;
  onClick: () => void;
}

function ConfirmAction({ label, colour, icon, onClick }: ConfirmActionProps) {
  return (
    <button type="button" className={css.action} onClick={onClick}>
      <span style={{ background: colour }}>{icon}</span>
      {label}
    </button>
  );
}

/** Where the device allows it. */
function holdUpright(): () => void {
  const orientation = screen.orientation as ScreenOrientation & { lock?: (to: string) => Promise<void> };
  // Browsers without orientation or lock skip the call, and those that refuse it reject the
  // promise, which changes nothing here.
  void orientation?.lock?.('portrait').catch(() => {});
  // The effect calls this when the page goes, so that the rest of the app can turn again.
  return () => {
    try {
      orientation?.unlock();
    } catch {
      // It was never locked.
    }
  };
}
