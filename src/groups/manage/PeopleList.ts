import { errorText, type JsonMap, PageState } from '@/base';
import { VemoToast } from '@/ui';

interface PeopleListState {
  people: readonly JsonMap[];
  isLoading: boolean;
}

/** A list that the service gives as a whole, also in answer to each change of it. */
export class PeopleList extends PageState<PeopleListState> {
  constructor(
    private readonly load: () => Promise<readonly JsonMap[]>,
    private readonly toast = (message: string) => VemoToast.show(message, 4000),
  ) {
    super({ people: [], isLoading: true });
  }

  override enter(): void {
    super.enter();
    void this.change(this.load);
  }

  async change(work: () => Promise<readonly JsonMap[] | undefined>): Promise<void> {
    try {
      const people = await work();
      if (people) this.update({ people });
    } catch (error) {
      if (this.isShown) this.toast(errorText(error));
    }
    this.update({ isLoading: false });
  }
}
