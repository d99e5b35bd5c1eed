import { LoadingState } from '@/ui';
import type { BankCardItem } from './BankCardItem';
import type { BankCardStore } from './BankCardStore';

interface Cards {
  cards: readonly BankCardItem[];
  isLoading: boolean;
  /** Whether there are cards is not known. */
  hasFailed: boolean;
}

export class BankCards extends LoadingState<Cards> {
  constructor(private readonly store: Pick<BankCardStore, 'list'>) {
    super({ cards: [], isLoading: true, hasFailed: false });
  }

  /** A card has another remark now, which the service knows. */
  changeRemark(cardId: string, remark: string): void {
    this.update({ cards: this.state.cards.map((card) => (card.id === cardId ? { ...card, remark } : card)) });
  }

  load = (): Promise<boolean> => this.loadWith(async () => ({ cards: await this.store.list() }));
}
