import type { JsonMap } from '@/base';
import { type ImApiService, imApi, unlessGone } from '@/service';
import { BankCardItem } from './BankCardItem';

type Api = Pick<
  ImApiService,
  'bankCardList' | 'bankCardAdd' | 'bankCardDetail' | 'bankCardSetRemark' | 'bankCardRemove'
>;

/** The user's cards live on the service; nothing of them is kept here. */
export class BankCardStore {
  constructor(private readonly api: Api) {}

  async list(): Promise<BankCardItem[]> {
    return (await this.api.bankCardList()).map(BankCardItem.fromJson).filter(({ id }) => id !== '');
  }

  async add(card: {
    bankCode: string;
    bankName: string;
    cardNo: string;
    cardType: string;
  }): Promise<BankCardItem> {
    return BankCardItem.fromJson(await this.api.bankCardAdd(card));
  }

  /** With "card_no" for those who have just given the pay password. */
  detail(cardId: string): Promise<JsonMap> {
    return this.api.bankCardDetail(cardId);
  }

  async setRemark(cardId: string, remark: string): Promise<void> {
    await this.api.bankCardSetRemark(cardId, remark);
  }

  remove(cardId: string): Promise<void> {
    return this.api.bankCardRemove(cardId).catch(unlessGone);
  }
}

export const bankCardStore = new BankCardStore(imApi);
