export type Listener = () => void;

/**
 * An observable object. Its state is one immutable value: a change replaces the fields it touches, so that a
 * reader can compare by identity. Subclasses hold the rules; React reads it through `useStore`.
 */
export abstract class Store<State extends object> {
  private readonly listeners = new Set<Listener>();

  protected constructor(private current: Readonly<State>) {}

  get state(): Readonly<State> {
    return this.current;
  }

  readonly subscribe = (listener: Listener): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  /** Replaces the given fields and tells the listeners, unless every field already has that value. */
  protected update(change: Partial<State>): void {
    const keys = Object.keys(change) as (keyof State)[];
    if (keys.every((key) => Object.is(this.current[key], change[key]))) return;
    this.current = { ...this.current, ...change };
    this.notify();
  }

  protected notify(): void {
    for (const listener of [...this.listeners]) listener();
  }
}
