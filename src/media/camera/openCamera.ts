import { nav } from '@/nav';
import type { LocalFile } from '@/platform';

export interface ChatCameraCapture {
  readonly file: LocalFile;
  readonly isVideo: boolean;
  /** Whole seconds of a video, at least 1; 0 for a photo. */
  readonly seconds: number;
}

/** Lets the user take a photo or a short video. Nothing when they leave without. */
export function openCamera(): Promise<ChatCameraCapture | undefined> {
  return nav.open('camera');
}
