/*
 * Lets users bind, list, annotate and remove the debit cards of their own. Requests that name a
 * card find it through `cardIn`, which looks among the caller's cards alone. The whole number is
 * stored sealed and is opened in two places: to spot a card bound twice, and to show it after a
 * confirmation. Which card is the default isn't stored but follows from its place in `cardsOf`.
 */
import { spendConfirmation } from '../accounts/signIns';
import { textIn } from '../input';
import { row, rows } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';
import { seal, unseal } from '../sealing';
import { debitCardIn } from './banks';
import { checkVerified } from './identity';

interface BankCard {
  id: number;
  uid: number;
  bank_code: string;
  bank_name: string;
  card_type: string;
  /**
   * Kept apart from the sealed number, so that a list needs no unsealing.
   */
  last4: string;
  /** The whole number, sealed. */
  card_no: string;
  remark: string;
}

const mostCards = 10;

/** Where withdrawals go. The card that was bound first is the default one. */
export const bankCards: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS bank_cards (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      uid INTEGER NOT NULL,
      bank_code TEXT NOT NULL,
      bank_name TEXT NOT NULL,
      card_type TEXT NOT NULL,
      last4 TEXT NOT NULL,
      card_no TEXT NOT NULL,
      remark TEXT NOT NULL DEFAULT ''
    );
    CREATE INDEX IF NOT EXISTS bank_cards_by_user ON bank_cards(uid, id);`,
  // Goes straight to `addCard`, past `checkVerified`, but the numbers still have to pass
  // `debitCardIn`.
  seed: (service) => {
    addCard(service, 1, '6222021234567890128');
    addCard(service, 1, '6225880123456783');
  },
  operations: {
    'GET /api/im/bank_card/list': ({ service, uid }) => cardsOf(service, uid).map(cardJson),
    'POST /api/im/bank_card/add': ({ service, uid, input }) => {
      checkVerified(service, uid);
      return addCard(service, uid, textIn(input, 'card_no', 40));
    },
    // The whole number is for those who have just given the pay password.
    'GET /api/im/bank_card/detail': (call) => {
      const { service } = call;
      // Comes first, so that an unknown card ends the request before a confirmation is asked for.
      const card = cardIn(call);
      const isConfirmed = spendConfirmation(call, 'card_number', ['pay']);
      // Maps the whole list because `cardJson` tells the default card by its position.
      const shown = cardsOf(service, card.uid)
        .map(cardJson)
        .find(({ id }) => id === String(card.id));
      // Without a confirmation the spread of `false` adds nothing: "card_no" is absent, not empty.
      return { ...shown, ...(isConfirmed && { card_no: unseal(service, card.card_no) }) };
    },
    'POST /api/im/bank_card/remark': (call) => {
      const { service, input } = call;
      const remark = textIn(input, 'remark').trim();
      if ([...remark].length > 20) throw new Refusal('备注不能超过 20 个字');
      // `cardIn` has checked the owner before the update runs, so the id alone is enough in the
      // condition.
      service.db.run('UPDATE bank_cards SET remark = ? WHERE id = ?', [remark, cardIn(call).id]);
    },
    'POST /api/im/bank_card/remove': (call) => {
      // If this was the default card, the one with the next id takes its place without an update.
      call.service.db.run('DELETE FROM bank_cards WHERE id = ?', [cardIn(call).id]);
    },
  },
};

/** The user's cards, the default one first. */
export function cardsOf(service: Service, uid: number): BankCard[] {
  return rows<BankCard>(service.db, 'SELECT * FROM bank_cards WHERE uid = ? ORDER BY id', [uid]);
}

function addCard(service: Service, uid: number, card_no: string): JsonMap {
  const { cardNo, bank } = debitCardIn({ card_no }, 'card_no');
  const cards = cardsOf(service, uid);
  // Looks at this user's cards only, so two users may bind the same one. It precedes the limit, so
  // somebody with ten cards who repeats one hears that it is bound already.
  if (cards.some((card) => unseal(service, card.card_no) === cardNo)) throw new Refusal('该银行卡已绑定');
  if (cards.length >= mostCards) throw new Refusal(`最多绑定 ${mostCards} 张银行卡`);
  service.db.run(
    `INSERT INTO bank_cards (uid, bank_code, bank_name, card_type, last4, card_no) VALUES (?, ?, ?, ?, ?, ?)`,
    [uid, bank.bank_code, bank.bank_name, bank.card_type, cardNo.slice(-4), seal(service, cardNo)],
  );
  // Ids rise, so the new card is the last. It is taken from the full list to get `is_default`
  // right, which is true if it is the first card.
  return cardsOf(service, uid).map(cardJson).at(-1)!;
}

/**
 * `at` is the index that `map` passes, so this must run over the complete result of `cardsOf`. Of
 * cards 4 and 7, 4 is the default; once it is removed, 7 moves to index 0.
 */
function cardJson({ id, bank_code, bank_name, card_type, last4, remark }: BankCard, at: number): JsonMap {
  return {
    id: String(id),
    bank_code,
    bank_name,
    last4,
    card_type,
    can_query: false,
    is_default: at === 0,
    remark,
  };
}

function cardIn({ service, uid, input }: Call): BankCard {
  const card = row<BankCard>(service.db, 'SELECT * FROM bank_cards WHERE id = ? AND uid = ?', [
    textIn(input, 'card_id'),
    uid,
  ]);
  // Somebody else's card gets the same answer as one that doesn't exist.
  if (!card) throw new Refusal('银行卡不存在', 404);
  return card;
}
