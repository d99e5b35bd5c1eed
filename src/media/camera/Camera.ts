export interface CameraInfo {
  readonly id: string;
  /** Looks away from the user. */
  readonly isBack: boolean;
}

export interface Recording {
  /** Ends the recording and gives the clip. */
  stop(): Promise<Blob>;
}

export interface OpenCamera {
  /** What it sees, for a video element. */
  readonly stream: MediaStream;
  /** A JPEG of what is seen now. */
  takePicture(): Promise<Blob>;
  /** Done when the recording really runs. */
  startRecording(): Promise<Recording>;
  release(): void;
}

/** The device's cameras. */
export interface Camera {
  /** Both ask the user when need be. */
  requestCamera(): Promise<boolean>;
  requestMicrophone(): Promise<boolean>;
  list(): Promise<readonly CameraInfo[]>;
  open(id: string): Promise<OpenCamera>;
}
