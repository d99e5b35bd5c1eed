export interface ViewportState {
  /** Of the page, in CSS pixels. It ends above the on-screen keyboard. */
  width: number;
  height: number;
  /** What the keyboard covers of the window below the page; 0 where it makes the window shorter. */
  keyboardHeight: number;
}

/** Can be read with `useStore`. */
export interface Viewport {
  readonly state: Readonly<ViewportState>;
  subscribe(listener: () => void): () => void;
}
