import { debugLog } from '@/base';
import { deviceRefusal } from '@/platform';
import captureSound from './captureSound.js?url&no-inline';
import type { VoiceRecorder, VoiceTake } from './VoiceRecorder';

const sampleRate = 44_100;
const levelEveryFrames = 0.08 * sampleRate;

/** The encoder is large, and few open a chat to talk. */
const loadFile = () => import('./M4aFile');

export class BrowserVoiceRecorder implements VoiceRecorder {
  warmUp(): void {
    loadFile().catch((error) => debugLog('[voice]', 'no encoder yet:', error));
  }

  async start(onLevel: (level: number) => void): Promise<VoiceTake> {
    const microphone = await openMicrophone();
    const context = new AudioContext({ sampleRate });
    const turnOff = () => {
      for (const track of microphone.getTracks()) track.stop();
      void context.close();
    };
    try {
      await context.audioWorklet.addModule(captureSound);
      if (context.state !== 'running') await context.resume();
      const capture = new AudioWorkletNode(context, 'capture-sound', {
        numberOfOutputs: 0,
        channelCount: 2,
        channelCountMode: 'explicit',
      });
      context.createMediaStreamSource(microphone).connect(capture);

      const file = loadFile().then(({ M4aFile }) => M4aFile.create(sampleRate));
      // What is heard before the encoder has arrived waits in the queue.
      let written: Promise<unknown> = file;
      // Its failure shows when the note is finished.
      file.catch(() => {});
      const levels = new LevelMeter(onLevel);
      capture.port.onmessage = ({ data }: MessageEvent<Float32Array<ArrayBuffer>>) => {
        levels.add(data);
        written = written.then(async () => (await file).add(data));
        written.catch(() => {});
      };
      const stop = () => {
        capture.port.onmessage = null;
        turnOff();
      };
      return {
        async finish() {
          stop();
          await written;
          return (await file).finish();
        },
        discard() {
          stop();
          written
            .catch(() => {})
            .then(async () => (await file).discard())
            .catch(() => {});
        },
      };
    } catch (error) {
      turnOff();
      throw error;
    }
  }
}

async function openMicrophone(): Promise<MediaStream> {
  try {
    return await navigator.mediaDevices.getUserMedia({
      audio: { channelCount: 2, autoGainControl: false, echoCancellation: false, noiseSuppression: false },
    });
  } catch (error) {
    debugLog('[voice]', 'no microphone:', error);
    const isRefused = error instanceof DOMException && error.name === 'NotAllowedError';
    throw new Error(deviceRefusal(isRefused ? '需要麦克风权限才能发语音' : '无法使用麦克风，请检查后重试'));
  }
}

/** Tells how loud it was since it last told. */
class LevelMeter {
  private squares = 0;
  private frames = 0;

  constructor(private readonly onLevel: (level: number) => void) {}

  add(samples: Float32Array): void {
    for (const sample of samples) this.squares += sample * sample;
    this.frames += samples.length / 2;
    if (this.frames < levelEveryFrames) return;
    this.onLevel(10 * Math.log10(this.squares / (2 * this.frames)));
    this.squares = this.frames = 0;
  }
}
