import { errorText, LatestAnswer, longToastMs, PageState } from '@/base';
import { VemoToast } from './VemoToast';

interface Loading {
  isLoading: boolean;
  /** The last answer never came: for pages that tell this from an empty one. */
  hasFailed?: boolean;
}

/** A page of what the service has. What can't be loaded is told, and what is shown stays. */
export abstract class LoadingState<State extends Loading> extends PageState<State> {
  private readonly answers = new LatestAnswer();

  abstract readonly load: () => Promise<boolean>;

  override enter(): void {
    super.enter();
    void this.load();
  }

  /**
   * Gives whether it was loaded, by this question or by a later one. A quiet one, which nobody asked for, shows nothing
   * but what is new.
   */
  protected async loadWith(fetch: () => Promise<Partial<State>>, { isQuiet = false } = {}): Promise<boolean> {
    const question = this.answers.ask();
    if (!isQuiet) this.change({ isLoading: true });
    try {
      const loaded = await fetch();
      // An earlier question may still wait for its answer, but nobody has to wait for that any more.
      if (this.answers.take(question) && this.isShown)
        this.update({ ...loaded, hasFailed: false, isLoading: false });
      return true;
    } catch (error) {
      if (this.answers.isOvertaken(question)) return true;
      if (isQuiet) return false;
      if (this.isShown) VemoToast.show(errorText(error), longToastMs);
      this.change({ hasFailed: true });
      return false;
    } finally {
      if (!isQuiet) this.change({ isLoading: false });
    }
  }

  private change(change: Partial<Loading>): void {
    this.update(change as Partial<State>);
  }
}
