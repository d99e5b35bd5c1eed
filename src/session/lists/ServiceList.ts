import { FrameStore, Timer } from '@/base';
import type { ImApiService } from '@/service';
import { Refresher, type RefresherParts } from '../Refresher';
import { sessionEpoch } from '../sessionResets';
import { sessionSlots } from '../sessionSlots';

const quietMs = 2000;

export interface ListParts extends RefresherParts {
  api: ImApiService;
  /** 0 while nobody is signed in. */
  viewerUid: () => number;
}

/** A store that follows one list of the signed-in user on the service. */
export abstract class ServiceList<State extends object> extends FrameStore<State> {
  private readonly refresher: Refresher;
  private readonly quiet: Timer;
  /** All that the last answer had. */
  private faces: ReadonlySet<string> = new Set();

  constructor(
    /** For the log. */
    name: string,
    protected readonly parts: ListParts,
    private readonly empty: State,
  ) {
    super(parts.clock, empty);
    this.refresher = new Refresher(name, parts, (isCurrent) => this.load(isCurrent));
    this.quiet = new Timer(parts.clock);
  }

  /** Asks the service, and never fails. Done after an answer that was asked for after the call. */
  refresh(): Promise<void> {
    return this.parts.viewerUid() < 1 ? Promise.resolve() : this.refresher.refresh();
  }

  /** Refreshes two seconds after the last call. */
  refreshSoon(): void {
    this.quiet.start(quietMs, () => void this.refresh());
  }

  /** Begins anew for another user, or for nobody, with what the device has kept. */
  startOver(kept: Partial<State> = {}): void {
    this.quiet.cancel();
    this.refresher.startOver();
    this.faces = new Set();
    this.update({ ...this.empty, ...kept });
  }

  /** Brings the state up to date, or fails. After each wait, `isCurrent` tells whether the session is still the same. */
  protected abstract load(isCurrent: () => boolean): Promise<void>;

  /** Fetches the faces that an answer brings anew. There may be more in the list than memory has room for. */
  protected warmFaces(avatars: readonly string[]): void {
    const before = this.faces;
    this.faces = new Set(avatars);
    sessionSlots.warmAvatars([...this.faces].filter((avatar) => !before.has(avatar)));
  }

  protected guard(): () => boolean {
    const epoch = sessionEpoch();
    return () => epoch === sessionEpoch();
  }
}
