import { isDeepEqual, isMap, type JsonMap, Store } from '@/base';
import { type ImApiService, isGone } from '@/service';
import { sessionEpoch } from '@/session';
import type { MomentPlace } from './MomentActions';
import { momentIdOf } from './model/readMoment';

interface MomentsState {
  /** What is known of each moment. It never changes itself; a newer one takes its place. */
  readonly known: ReadonlyMap<string, JsonMap>;
  /** Deleted, or kept from the user since. */
  readonly gone: ReadonlySet<string>;
  /** Grows with each new moment of the user or a friend. */
  readonly published: number;
}

const nothing: MomentsState = { known: new Map(), gone: new Set(), published: 0 };

/**
 * All moments that one user has seen, by their ids. The feed, the albums and a moment's own page keep which moments
 * they show and in what order; what these are like stands here alone, so a change shows everywhere at once.
 */
export class MomentStore extends Store<MomentsState> implements MomentPlace {
  private turn = 0;
  /** The turn in which something was found out about a moment last. */
  private readonly turns = new Map<string, number>();
  /** Moments that only a card in a chat has told of. Their authors may be no friends of this user. */
  private readonly heardOf = new Set<string>();

  constructor(private readonly api: Pick<ImApiService, 'momentDetail'>) {
    super(nothing);
  }

  /**
   * Asks the service, and takes in what it answers. What has changed here since it was asked is newer than the answer.
   * Gives the moments as they are now, in the answer's order, without those that have gone meanwhile.
   */
  async ask(question: () => Promise<readonly JsonMap[]>): Promise<JsonMap[]> {
    const turn = ++this.turn;
    const epoch = sessionEpoch();
    const answer = await question();
    // Another user's moments are no business of this one.
    if (epoch !== sessionEpoch()) return [];
    const known = new Map(this.state.known);
    const gone = new Set(this.state.gone);
    const current = answer.flatMap((moment): JsonMap[] => {
      const id = momentIdOf(moment);
      if (!id) return [moment];
      const ours = known.get(id);
      if ((this.turns.get(id) ?? 0) > turn) return ours ? [ours] : [];
      this.turns.set(id, turn);
      this.heardOf.delete(id);
      gone.delete(id);
      // What hasn't changed stays the same object, and isn't painted anew.
      if (ours && isDeepEqual(ours, moment)) return [ours];
      known.set(id, moment);
      return [moment];
    });
    const hasReturned = gone.size < this.state.gone.size;
    this.update({ known, ...(hasReturned && { gone }) });
    return current;
  }

  /** Asks for one moment anew. Fails when the service does; one that the user may not see any more goes everywhere. */
  async reload(id: string): Promise<void> {
    const epoch = sessionEpoch();
    try {
      await this.ask(async () => [await this.api.momentDetail(id)]);
    } catch (error) {
      // What the user was never shown doesn't exist for them, and so isn't known to be deleted.
      if (epoch === sessionEpoch() && isGone(error) && !this.heardOf.has(id)) this.remove(id);
      throw error;
    }
  }

  /** Takes what the device knows of moments, unless more is known already. */
  introduce(moments: readonly JsonMap[]): void {
    const known = new Map(this.state.known);
    for (const moment of moments) {
      const id = momentIdOf(moment);
      if (id && !known.has(id) && !this.state.gone.has(id)) known.set(id, moment);
    }
    if (known.size > this.state.known.size) this.update({ known });
  }

  /** Takes what a card in a chat tells of a moment, unless more is known already. */
  hearOf(moment: JsonMap): void {
    const id = momentIdOf(moment);
    if (this.find(id)) return;
    this.introduce([moment]);
    if (this.find(id)) this.heardOf.add(id);
  }

  find(id: string): JsonMap | undefined {
    return this.state.known.get(id);
  }

  change(id: string, edit: (moment: JsonMap) => JsonMap): void {
    const moment = this.find(id);
    if (!moment) return;
    this.turns.set(id, ++this.turn);
    this.update({ known: new Map(this.state.known).set(id, edit(moment)) });
  }

  remove(id: string): void {
    if (!id || this.state.gone.has(id)) return;
    this.turns.set(id, ++this.turn);
    const known = new Map(this.state.known);
    known.delete(id);
    this.update({ known, gone: new Set(this.state.gone).add(id) });
  }

  refused(id: string, error: unknown): void {
    // Somebody has deleted it or a comment on it, or the answer to our own deletion was lost.
    if (isGone(error)) void this.reload(id).catch(() => {});
  }

  /** The service tells about which moment something is new. One that nobody knows here has just been published. */
  readonly onPacket = ({ type, data }: JsonMap): void => {
    const id = type === 'moment.interaction' && isMap(data) ? momentIdOf(data) : '';
    if (!id) return;
    if (this.find(id)) void this.reload(id).catch(() => {});
    else this.notePublished();
  };

  notePublished(): void {
    this.update({ published: this.state.published + 1 });
  }

  /** For the next user. */
  clear(): void {
    this.turns.clear();
    this.heardOf.clear();
    this.update(nothing);
  }
}
