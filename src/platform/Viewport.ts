export interface ViewportState {
  /** The part of the page that is free to see, in CSS pixels. */
  width: number;
  height: number;
  /** What the on-screen keyboard covers of the page; 0 while it is closed. */
  keyboardHeight: number;
}

/** Can be read with `useStore`. */
export interface Viewport {
  readonly state: Readonly<ViewportState>;
  subscribe(listener: () => void): () => void;
}
