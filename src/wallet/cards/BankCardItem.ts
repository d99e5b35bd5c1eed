/*
 * Defines a bank card as the app uses it and converts it from and to the service's JSON. Pages
 * pass cards to each other in that JSON form, so fromJson and toJson have to agree on every key.
 * The other functions derive the title, masked number, colour and pay channel from a card without
 * changing it.
 */
import { type JsonMap, textOf } from '@/base';
import { BankCatalog } from './BankCatalog';
import type { PayChannel } from './PayChannel';

/** One of the user's bank cards. No text is ever absent. */
export interface BankCardItem {
  readonly id: string;
  readonly bankCode: string;
  readonly bankName: string;
  readonly last4: string;
  readonly cardType: string;
  readonly canQuery: boolean;
  readonly isDefault: boolean;
  readonly remark: string;
}

/**
 * Shares its name with the interface above: one is a type and the other a value, so a single
 * import brings both.
 */
export const BankCardItem = {
  // The flags are true only for a real true in the JSON. A 1, a 'true' or a missing key gives
  // false.
  fromJson: (json: JsonMap): BankCardItem => ({
    id: textOf(json.id),
    bankCode: textOf(json.bank_code),
    bankName: textOf(json.bank_name),
    last4: textOf(json.last4),
    cardType: textOf(json.card_type, '储蓄卡'),
    canQuery: json.can_query === true,
    isDefault: json.is_default === true,
    remark: textOf(json.remark),
  }),

  // A field added to the card has to be added here as well as in fromJson, or it is lost on the
  // way to the next page.
  toJson: (card: BankCardItem): JsonMap => ({
    id: card.id,
    bank_code: card.bankCode,
    bank_name: card.bankName,
    last4: card.last4,
    card_type: card.cardType,
    can_query: card.canQuery,
    is_default: card.isDefault,
    remark: card.remark,
  }),

  title: ({ bankName, cardType }: BankCardItem): string => bankName + cardType,
  // The stars are the same for every card and say nothing of how long its number is.
  maskedNumber: ({ last4 }: BankCardItem): string => `**** **** **** ${last4}`,
  color: ({ bankCode, bankName }: BankCardItem): string => BankCatalog.colorOf(bankCode, bankName),

  // The bank's name fills both name and bankName. The card type, remark and flags aren't carried
  // over.
  toPayChannel: (card: BankCardItem): PayChannel => ({
    id: card.id,
    name: card.bankName,
    last4: card.last4,
    bankCode: card.bankCode,
    bankName: card.bankName,
  }),
};
