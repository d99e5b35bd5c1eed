import { useStore } from '@/base';
import { type IconView, MicIcon, PhoneIcon, SpeakerIcon, VideoIcon } from '@/ui';
import type { CallController } from '../CallController';
import css from './CallPage.module.css';
import {
  EarIcon,
  FlipCameraIcon,
  HangUpIcon,
  MicOffIcon,
  PortraitIcon,
  SpeakerOffIcon,
  VideoOffIcon,
} from './icons';
import { statusLine } from './statusLine';

interface ControlsProps {
  call: CallController;
}

export function IncomingActions({ call }: ControlsProps) {
  return (
    <div className={css.evenly}>
      <HangUpButton label="拒绝" size={72} onPress={() => call.reject()} />
      <button type="button" className={css.labelled} onClick={() => void call.accept()}>
        <span className={css.accept}>
          <PhoneIcon size={30} />
        </span>
        接听
      </button>
    </div>
  );
}

/** Of a voice call, and of any call that isn't connected yet. */
export function VoiceControls({ call }: ControlsProps) {
  const state = useStore(call, (current) => current);
  const { phase, isVideo } = state;
  const isActive = phase === 'connected' || phase === 'connecting';
  const label = isVideo ? '取消' : '挂断';
  return (
    <>
      {isActive && !isVideo && (
        <div className={css.evenly}>
          <MicTool call={call} />
          <SpeakerTool call={call} offIcon={EarIcon} offLabel="听筒" />
        </div>
      )}
      {isActive && isVideo && <p className={css.smallStatus}>{statusLine(state)}</p>}
      <div className={css.labelled}>
        <HangUpButton label={isActive ? '挂断' : label} size={76} onPress={() => call.cancelOrHangup()} />
        {!isActive && label}
      </div>
    </>
  );
}

export function VideoControls({ call, tell }: ControlsProps & { tell: (text: string) => void }) {
  const cameraOff = useStore(call, (state) => state.cameraOff);
  return (
    <>
      <div className={css.evenly}>
        <MicTool call={call} />
        <SpeakerTool call={call} offIcon={SpeakerOffIcon} offLabel="扬声器已关" />
        <WhiteTool
          icon={cameraOff ? VideoOffIcon : VideoIcon}
          label={cameraOff ? '摄像头已关' : '摄像头已开'}
          onPress={() => call.toggleCamera()}
        />
      </div>
      <div className={css.edges}>
        <SideAction icon={PortraitIcon} label="背景虚化" onPress={() => tell('背景虚化即将上线')} />
        <HangUpButton label="挂断" size={76} onPress={() => call.cancelOrHangup()} />
        <SideAction icon={FlipCameraIcon} label="翻转摄像头" onPress={() => call.switchCamera()} />
      </div>
    </>
  );
}

function MicTool({ call }: ControlsProps) {
  const muted = useStore(call, (state) => state.muted);
  return (
    <WhiteTool
      icon={muted ? MicOffIcon : MicIcon}
      label={muted ? '麦克风已关' : '麦克风已开'}
      onPress={() => call.toggleMute()}
    />
  );
}

function SpeakerTool({ call, offIcon, offLabel }: ControlsProps & { offIcon: IconView; offLabel: string }) {
  const speakerOn = useStore(call, (state) => state.speakerOn);
  return (
    <WhiteTool
      icon={speakerOn ? SpeakerIcon : offIcon}
      label={speakerOn ? '扬声器已开' : offLabel}
      onPress={() => call.toggleSpeaker()}
    />
  );
}

interface ToolProps {
  icon: IconView;
  label: string;
  onPress: () => void;
}

function WhiteTool({ icon: Icon, label, onPress }: ToolProps) {
  return (
    <button type="button" className={css.labelled} onClick={onPress}>
      <span className={css.tool}>
        <Icon size={28} />
      </span>
      {label}
    </button>
  );
}

function SideAction({ icon: Icon, label, onPress }: ToolProps) {
  return (
    <button type="button" className={css.side} aria-label={label} onClick={onPress}>
      <Icon size={30} />
    </button>
  );
}

function HangUpButton({ label, size, onPress }: { label: string; size: number; onPress: () => void }) {
  return (
    <button
      type="button"
      className={css.hangUp}
      style={{ width: size, height: size }}
      aria-label={label}
      onClick={onPress}
    >
      <HangUpIcon size={size * 0.5} />
    </button>
  );
}
