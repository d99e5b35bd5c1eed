import type { ReactNode } from 'react';
import { debugLog, failedUnasked, Store } from '@/base';
import { LazyPage, type PageModule } from './LazyPage';
import { fadingPages, type ParamsOf, type ResultOf, type RouteName, widePages } from './routes';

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
  /** Whether a page fills a wide window. */
  isWide?: boolean;
  /** Whether it comes by itself, as a call does. It then takes taps only when it has stood still for a moment. */
  isUnasked?: boolean;
  /** Whether it may close by itself. A tap that was meant for it reaches nothing below while it leaves. */
  mayEnd?: boolean;
  /** The name that a screen reader says for a sheet, dialog or popup. */
  label?: string;
}

/** Says whether the entry may close now. It may first ask the user, or close something within the page instead. */
type CloseGuard = () => boolean | Promise<boolean>;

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
  /**
   * Moving: on its way in, or under a finger. Leaving: closed, but still on its way out. Replaced: closed, and
   * waiting to be covered by the page that took its place.
   */
  readonly phase: 'moving' | 'settled' | 'leaving' | 'replaced';
}

interface Pending {
  resolve: (result: unknown) => void;
  guard: CloseGuard | null;
  isAsking: boolean;
  /** What the guard has opened to ask the user. */
  questionId?: number;
}

type ParamsArgument<Params> = undefined extends Params ? [params?: Params] : [params: Params];

/**
 * The stack of everything that lies over the root view. An entry's result is given the moment it closes; the
 * entry itself stays until its way out has been shown.
 */
export class Navigator extends Store<{ entries: readonly Entry[] }> {
  private readonly pages = new Map<RouteName, LazyPage>();
  private readonly pending = new Map<number, Pending>();
  private lastId = 0;
  /** Fetches the code behind a route. The app fills it in. */
  loadPage: (name: RouteName) => Promise<PageModule<never>> = async () => () => null;

  constructor() {
    super({ entries: [] });
  }

  /** How many entries lie over the root view, those on their way out left out. */
  get depth(): number {
    return this.pending.size;
  }

  /** Tells the topmost entry from any other there was or will be. 0 is the root view. */
  get topId(): number {
    return [...this.pending.keys()].at(-1) ?? 0;
  }

  /** Fetches a page's code ahead of the tap. */
  preload(name: RouteName): void {
    this.pageOf(name)
      .load()
      .catch((error) => {
        failedUnasked(error);
        debugLog('[nav]', `preloading "${name}" failed`, error);
      });
  }

  /** Opens a page and gives its result, or undefined when it was left without one. */
  open<Name extends RouteName>(
    name: Name,
    ...[params]: ParamsArgument<ParamsOf<Name>>
  ): Promise<ResultOf<Name> | undefined> {
    const page = this.pageOf(name);
    return this.push('page', () => ({ page, params }), {
      transition: fadingPages.has(name) ? 'fade' : 'slide',
      isWide: widePages.has(name),
    });
  }

  /**
   * Opens a page in place of the topmost one, and of what lies over that: back leads to where the replaced page was
   * opened from, and its opener gets `result` at once. Like `open` it gives the new page's result.
   */
  replace<Name extends RouteName>(
    name: Name,
    params: ParamsOf<Name>,
    result?: unknown,
  ): Promise<ResultOf<Name> | undefined> {
    const [page, ...above] = this.fromTopPage();
    const opened = this.open(name, ...([params] as ParamsArgument<ParamsOf<Name>>));
    this.close(above, undefined);
    if (page !== undefined) this.close([page], result, 'replaced');
    return opened;
  }

  /**
   * Brings a page that is open already to the front. What lies over it closes as by the back button, down to the
   * first one that refuses. False when there is no such page.
   */
  async reveal<Name extends RouteName>(
    name: Name,
    isWanted: (params: ParamsOf<Name>) => boolean,
  ): Promise<boolean> {
    const page = this.pages.get(name);
    const open = this.openEntries();
    const at = open.findLastIndex(
      ({ content }) =>
        'page' in content && content.page === page && isWanted(content.params as ParamsOf<Name>),
    );
    if (at === -1) return false;
    let free: number[] = [];
    for (const { id } of open.slice(at + 1).reverse()) {
      // A guard that only closed something within its page lets the page go the second time.
      let answer = this.mayLeave(id) || this.mayLeave(id);
      if (typeof answer !== 'boolean') {
        // What the guard asks about has to be seen.
        this.close(free, undefined);
        free = [];
        answer = await answer;
      }
      if (!answer) break;
      free.push(id);
    }
    this.close(free, undefined);
    return true;
  }

  /**
   * Tells later whether the same entry is topmost as now. What a tap has to wait for opens only then: its user has
   * neither gone on nor back meanwhile, and a second tap opens nothing more.
   */
  watchTop(): () => boolean {
    const { topId } = this;
    return () => topId === this.topId;
  }

  /**
   * Tells later whether the page that is topmost now is still open: words about an outcome are for who still sees it.
   * The root view always is.
   */
  watchTopPage(): () => boolean {
    const [id] = this.fromTopPage();
    return () => id === undefined || this.pending.has(id);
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
    const top = this.openEntries().at(-1);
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

  /** Whether a page lies over the entry. 0 is the root view. */
  isUnderPage(id: number): boolean {
    return this.openEntries().some((entry) => entry.id > id && entry.kind === 'page');
  }

  private pageOf(name: RouteName): LazyPage {
    const page = this.pages.get(name) ?? new LazyPage(() => this.loadPage(name));
    this.pages.set(name, page);
    return page;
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

  private openEntries(): Entry[] {
    return this.state.entries.filter((entry) => this.pending.has(entry.id));
  }

  /** The topmost page and what lies over it; none when no page is open. */
  private fromTopPage(): number[] {
    const open = this.openEntries();
    const at = open.findLastIndex((entry) => entry.kind === 'page');
    return at === -1 ? [] : open.slice(at).map((entry) => entry.id);
  }

  private leave(id: number): boolean {
    const answer = this.mayLeave(id);
    if (answer === true) this.close([id], undefined);
    if (typeof answer === 'boolean') return answer;
    void answer.then((mayClose) => {
      if (mayClose) this.close([id], undefined);
    });
    return false;
  }

  private mayLeave(id: number): boolean | Promise<boolean> {
    const pending = this.pending.get(id);
    if (!pending || pending.isAsking) return false;
    const { lastId } = this;
    const answer = pending.guard?.() ?? true;
    if (typeof answer === 'boolean') return answer;
    pending.isAsking = true;
    pending.questionId = this.lastId > lastId ? this.lastId : undefined;
    return answer
      .catch((error) => {
        debugLog('[nav]', 'a close guard failed', error);
        return false;
      })
      .finally(() => {
        pending.isAsking = false;
      });
  }

  private close(ids: number[], result: unknown, phase: 'leaving' | 'replaced' = 'leaving'): void {
    const closed = ids.flatMap((id) => this.pending.get(id) ?? []);
    if (closed.length === 0) return;
    for (const id of ids) this.pending.delete(id);
    this.setPhase(ids, phase);
    for (const { resolve, isAsking, questionId } of closed) {
      resolve(result);
      // A page that goes by itself leaves no question about it behind.
      if (isAsking && questionId !== undefined) this.close([questionId], undefined);
    }
  }

  /** What nobody sees has no way out to show, so it goes at once. */
  private setPhase(ids: number[], phase: Entry['phase']): void {
    const entries = this.state.entries.flatMap((entry, index, all) => {
      if (!ids.includes(entry.id) || isClosed(entry.phase) || entry.phase === phase) return entry;
      return isClosed(phase) && isCovered(all, index) ? [] : { ...entry, phase };
    });
    this.update({ entries: entries.filter((entry, index) => !isDone(entry, entries.slice(index + 1))) });
  }
}

function isClosed(phase: Entry['phase']): boolean {
  return phase === 'leaving' || phase === 'replaced';
}

/** A replaced page stays in sight only until the one over it has come in, or goes again. */
function isDone(entry: Entry, above: readonly Entry[]): boolean {
  return entry.phase === 'replaced' && above.find(({ kind }) => kind === 'page')?.phase !== 'moving';
}

/** Whether a page that stands still hides the entry. -1 is the root view. */
export function isCovered(entries: readonly Entry[], index: number): boolean {
  return entries.some((other, at) => at > index && other.kind === 'page' && other.phase === 'settled');
}
