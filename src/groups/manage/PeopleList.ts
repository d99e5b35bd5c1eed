import { errorText, type JsonMap, longToastMs, PageState } from '@/base';
import { VemoToast } from '@/ui';

interface PeopleListState {
  /** None until the service has said. */
  people: readonly JsonMap[] | undefined;
  isLoading: boolean;
  /** A change is on its way to the service. */
  isChanging: boolean;
}

/** A list that the service gives as a whole, also in answer to each change of it. */
export class PeopleList extends PageState<PeopleListState> {
  constructor(
    private readonly load: () => Promise<readonly JsonMap[]>,
    private readonly toast = (message: string) => VemoToast.show(message, longToastMs),
  ) {
    super({ people: undefined, isLoading: true, isChanging: false });
  }

  override enter(): void {
    super.enter();
    this.reload();
  }

  reload = (): void => {
    this.update({ isLoading: true });
    void this.change(this.load);
  };

  /** One change at a time: a second tap would be about a list that is about to change. */
  async change(work: () => Promise<readonly JsonMap[] | undefined>): Promise<void> {
    if (this.state.isChanging) return;
    this.update({ isChanging: true });
    try {
      const people = await work();
      if (people) this.update({ people });
    } catch (error) {
      if (this.isShown) this.toast(errorText(error));
    }
    this.update({ isLoading: false, isChanging: false });
  }
}
