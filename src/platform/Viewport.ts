export interface ViewportState {
  /** Of the page, in CSS pixels. It ends above the on-screen keyboard. */
  width: number;
  height: number;
  /** What the keyboard covers of the window below the page; 0 where it makes the window shorter. */
  keyboardHeight: number;
  /** Who has a mouse writes on a keyboard of its own, and only the window itself makes the page shorter. */
  hasScreenKeyboard: boolean;
}

/** Can be read with `useStore`. */
export interface Viewport {
  readonly state: Readonly<ViewportState>;
  subscribe(listener: () => void): () => void;
}
