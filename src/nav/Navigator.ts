import type { ReactNode } from 'react';
import { debugLog, Store } from '@/base';
import { LazyPage, type PageLoaders } from './LazyPage';
import type { ParamsOf, ResultOf, RouteName } from './routes';

/** A popup covers the screen with a layer that it fills itself: menus at a finger, viewers one can see through. */
export type EntryKind = 'page' | 'sheet' | 'dialog' | 'popup';

export interface ShowOptions {
  /** Whether a tap outside, or dragging a sheet down, closes it. Back always does, unless a guard refuses. */
  dismissible?: boolean;
  /** Whether a sheet follows the finger. */
  draggable?: boolean;
  /** The colour over what lies below. */
  barrier?: string;
  /** How a page comes and goes. */
  transition?: 'slide' | 'fade';
  /** The name that a screen reader says for a sheet, dialog or popup. */
  label?: string;
}

/** Says whether the entry may close now. It may first ask the user, or close something within the page instead. */
export type CloseGuard = () => boolean | Promise<boolean>;

/** What a page can do with itself. */
export interface PageControls<Result = unknown> {
  readonly isRoot: boolean;
  /** Closes this entry with its result, whatever the guard says. */
  close(result?: Result): void;
  /** Closes this entry as the back button does: the guard may refuse. True when it closed at once. */
  back(): boolean;
  /** At most one guard; null takes it away. */
  setCloseGuard(guard: CloseGuard | null): void;
}

export interface Entry {
  readonly id: number;
  readonly kind: EntryKind;
  readonly options: ShowOptions;
  readonly content: { render: () => ReactNode } | { page: LazyPage; params: object | undefined };
  readonly controls: PageControls;
  /** Moving: on its way in, or under a finger. Leaving: closed, but still on its way out. */
  readonly phase: 'moving' | 'settled' | 'leaving';
}

interface Pending {
  resolve: (result: unknown) => void;
  guard: CloseGuard | null;
  isAsking: boolean;
}

type ParamsArgument<Params> = undefined extends Params ? [params?: Params] : [params: Params];

/**
 * The stack of everything that lies over the root view. An entry's result is given the moment it closes; the
 * entry itself stays until its way out has been shown.
 */
export class Navigator extends Store<{ entries: readonly Entry[] }> {
  private readonly pages = new Map<string, LazyPage>();
  private readonly pending = new Map<number, Pending>();
  private lastId = 0;
  /** Tells the user that what was tapped isn't there yet. */
  onMissingPage = (): void => {};

  constructor() {
    super({ entries: [] });
  }

  /** How many entries lie over the root view, those on their way out left out. */
  get depth(): number {
    return this.pending.size;
  }

  register(loaders: PageLoaders): void {
    for (const [name, load] of Object.entries(loaders)) {
      this.pages.set(name, new LazyPage(load as ConstructorParameters<typeof LazyPage>[0]));
    }
  }

  /** Fetches a page's code ahead of the tap. */
  preload(name: RouteName): void {
    this.pages
      .get(name)
      ?.load()
      .catch((error) => debugLog('[nav]', `preloading "${name}" failed`, error));
  }

  /** Opens a page and gives its result, or undefined when it was left without one. */
  open<Name extends RouteName>(
    name: Name,
    ...[params]: ParamsArgument<ParamsOf<Name>>
  ): Promise<ResultOf<Name> | undefined> {
    const page = this.pages.get(name);
    if (!page) {
      debugLog('[nav]', `no page stands behind "${name}"`);
      this.onMissingPage();
      return Promise.resolve(undefined);
    }
    return this.push('page', () => ({ page, params }), {});
  }

  /** Opens something that has no route. `render` runs once; what changes belongs into a component of its own. */
  show<Result = undefined>(
    kind: EntryKind,
    render: (close: (result?: Result) => void) => ReactNode,
    options: ShowOptions = {},
  ): Promise<Result | undefined> {
    return this.push<Result>(kind, (close) => ({ render: () => render(close) }), options);
  }

  /** Does what the back button does. True when the top entry closed at once. */
  back(): boolean {
    const top = this.state.entries.findLast((entry) => entry.phase !== 'leaving');
    return !!top && this.leave(top.id);
  }

  /** Closes everything over the root view, guards or not. */
  popToRoot(): void {
    this.close([...this.pending.keys()], undefined);
  }

  /** A finger took hold of the entry: what lies below has to be seen again. */
  unsettle(id: number): void {
    this.setPhase([id], 'moving');
  }

  /** The entry's way in, or out, is done. */
  settle(id: number): void {
    const entry = this.state.entries.find((candidate) => candidate.id === id);
    if (entry?.phase === 'leaving') {
      this.update({ entries: this.state.entries.filter((candidate) => candidate !== entry) });
    } else if (entry) {
      this.setPhase([id], 'settled');
    }
  }

  private push<Result>(
    kind: EntryKind,
    makeContent: (close: (result?: Result) => void) => Entry['content'],
    options: ShowOptions,
  ): Promise<Result | undefined> {
    const id = ++this.lastId;
    const close = (result?: Result) => this.close([id], result);
    const controls: PageControls = {
      isRoot: false,
      close: close as PageControls['close'],
      back: () => this.leave(id),
      setCloseGuard: (guard) => {
        const pending = this.pending.get(id);
        if (pending) pending.guard = guard;
      },
    };
    const entry: Entry = { id, kind, options, controls, content: makeContent(close), phase: 'moving' };
    return new Promise((resolve) => {
      this.pending.set(id, { resolve: resolve as Pending['resolve'], guard: null, isAsking: false });
      this.update({ entries: [...this.state.entries, entry] });
    });
  }

  private leave(id: number): boolean {
    const pending = this.pending.get(id);
    if (!pending || pending.isAsking) return false;
    const answer = pending.guard?.() ?? true;
    if (answer === true) this.close([id], undefined);
    if (typeof answer === 'boolean') return answer;
    pending.isAsking = true;
    answer
      .then((mayClose) => {
        if (mayClose) this.close([id], undefined);
      })
      .catch((error) => debugLog('[nav]', 'a close guard failed', error))
      .finally(() => {
        pending.isAsking = false;
      });
    return false;
  }

  private close(ids: number[], result: unknown): void {
    const closed = ids.flatMap((id) => this.pending.get(id) ?? []);
    if (closed.length === 0) return;
    for (const id of ids) this.pending.delete(id);
    this.setPhase(ids, 'leaving');
    for (const { resolve } of closed) resolve(result);
  }

  /** What nobody sees has no way out to show, so it goes at once. */
  private setPhase(ids: number[], phase: Entry['phase']): void {
    const { entries } = this.state;
    this.update({
      entries: entries.flatMap((entry, index) => {
        if (!ids.includes(entry.id) || entry.phase === phase || entry.phase === 'leaving') return entry;
        return phase === 'leaving' && isCovered(entries, index) ? [] : { ...entry, phase };
      }),
    });
  }
}

/** Whether a page that stands still hides the entry. -1 is the root view. */
export function isCovered(entries: readonly Entry[], index: number): boolean {
  return entries.some((other, at) => at > index && other.kind === 'page' && other.phase === 'settled');
}
