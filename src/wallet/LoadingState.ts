import { errorText, PageState } from '@/base';
import { VemoToast } from '@/ui';

/** A page of what the service has. What can't be loaded is told, and what is shown stays. */
export abstract class LoadingState<State extends { isLoading: boolean }> extends PageState<State> {
  /** Gives whether it was loaded. */
  protected async loadWith(fetch: () => Promise<Partial<State>>): Promise<boolean> {
    this.update({ isLoading: true } as Partial<State>);
    try {
      const loaded = await fetch();
      if (this.isShown) this.update(loaded);
      return true;
    } catch (error) {
      if (this.isShown) VemoToast.show(errorText(error), 4000);
      return false;
    } finally {
      this.update({ isLoading: false } as Partial<State>);
    }
  }
}
