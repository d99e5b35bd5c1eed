import { useEffect, useState } from 'react';
import { minutesAndSeconds, useStore } from '@/base';
import { usePage } from '@/nav';
import { MediaUrl } from '@/service';
import { blackenSystemBars, Spinner, VemoAvatar, VemoToast } from '@/ui';
import type { CallController } from '../CallController';
import css from './CallPage.module.css';
import { IncomingActions, VideoControls, VoiceControls } from './controls';
import { statusLine } from './statusLine';
import { RemoteSound, SmallView, VideoView } from './streams';
import { VideoTopBar } from './VideoTopBar';

/** The call that is going on, on black in both themes. */
export function CallPage({ call }: { call: CallController }) {
  const page = usePage();
  const state = useStore(call, (current) => current);
  const { phase, isVideo, peerName, peerAvatar, localStream, remoteStream, cameraOff } = state;
  const [isSwapped, setIsSwapped] = useState(false);

  useEffect(blackenSystemBars, []);
  // Going back ends the call, and the end closes the page.
  useEffect(() => {
    page.setCloseGuard(() => {
      if (!call.isLive) return true;
      call.cancelOrHangup();
      return false;
    });
    return () => page.setCloseGuard(null);
  }, [page, call]);

  const isConnected = phase === 'connected';
  const isTalkingOnVideo = isVideo && isConnected;
  const remoteVideo = isTalkingOnVideo ? remoteStream : null;
  const localVideo = isVideo ? localStream : null;
  const isPulsing = !isConnected && phase !== 'ended';
  const tell = (text: string) => VemoToast.showSnackBar(text);
  const isOwnLarge = !remoteVideo || isSwapped;
  const large = isOwnLarge ? localVideo : remoteVideo;

  return (
    <div className={css.page} data-phase={phase}>
      {large ? (
        <VideoView stream={large} isMirrored={isOwnLarge} className={css.large} />
      ) : (
        <VoiceBackdrop avatar={peerAvatar} isPulsing={isPulsing} />
      )}
      <RemoteSound stream={remoteStream} />
      {remoteVideo && localVideo && (
        <SmallView
          stream={isSwapped ? remoteVideo : localVideo}
          isOwn={!isSwapped}
          isOff={!isSwapped && cameraOff}
          onTap={() => setIsSwapped(!isSwapped)}
        />
      )}
      <div className={css.front}>
        {isTalkingOnVideo ? (
          <VideoTopBar title={minutesAndSeconds(state.durationSec)} hint={state.linkHint} tell={tell} />
        ) : (
          (phase !== 'ended' || !isVideo) && (
            <div className={css.identity}>
              <span className={isPulsing ? css.pulsing : undefined}>
                <VemoAvatar name={peerName} avatar={peerAvatar} size={isConnected ? 120 : 96} />
              </span>
              <h1 className={css.name}>{peerName}</h1>
              {phase === 'connecting' && <Spinner size={20} color="#fff" />}
              <p className={css.status} role="status">
                {statusLine(state)}
              </p>
            </div>
          )
        )}
        <div className={css.controls}>
          {phase === 'incoming' ? (
            <IncomingActions call={call} />
          ) : isTalkingOnVideo ? (
            <VideoControls call={call} tell={tell} />
          ) : (
            <VoiceControls call={call} />
          )}
        </div>
      </div>
    </div>
  );
}

function VoiceBackdrop({ avatar, isPulsing }: { avatar: string; isPulsing: boolean }) {
  const address = MediaUrl.resolve(avatar);
  return (
    <div className={css.backdrop}>
      {address && (
        <img
          key={address}
          src={address}
          alt=""
          onError={({ currentTarget }) => {
            currentTarget.hidden = true;
          }}
        />
      )}
      {isPulsing && <span className={css.ring} />}
    </div>
  );
}
