import { errorText, PageState } from '@/base';
import type { BankCardItem } from './BankCardItem';
import type { BankCardStore } from './BankCardStore';

interface Cards {
  cards: readonly BankCardItem[];
  isLoading: boolean;
  /** Whether there are cards is not known. */
  hasFailed: boolean;
}

export class BankCards extends PageState<Cards> {
  constructor(
    private readonly store: Pick<BankCardStore, 'list'>,
    private readonly toast: (message: string) => void,
  ) {
    super({ cards: [], isLoading: true, hasFailed: false });
  }

  override enter(): void {
    super.enter();
    void this.load();
  }

  /** A card has another remark now, which the service knows. */
  changeRemark(cardId: string, remark: string): void {
    this.update({ cards: this.state.cards.map((card) => (card.id === cardId ? { ...card, remark } : card)) });
  }

  load = async (): Promise<void> => {
    this.update({ isLoading: true });
    try {
      this.update({ cards: await this.store.list(), isLoading: false, hasFailed: false });
    } catch (error) {
      if (this.isShown) this.toast(errorText(error));
      this.update({ isLoading: false, hasFailed: true });
    }
  };
}
