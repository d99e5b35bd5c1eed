/*
 * Tells the issuing bank and the kind of card from the leading digits of a card number. The lookup
 * tries the debit table before the credit table and gives undefined when no prefix fits. On top of
 * it, debitCardIn checks what a client typed, and refuses a number that is malformed, of an
 * unknown bank or of a credit card.
 */
import { textIn } from '../input';
import { type JsonMap, Refusal } from '../Service';

export interface Bank {
  bank_code: string;
  bank_name: string;
  card_type: string;
}

const names: Record<string, string> = {
  abc: '农业银行',
  icbc: '工商银行',
  ccb: '建设银行',
  psbc: '邮储银行',
  boc: '中国银行',
  cmb: '招商银行',
  bocom: '交通银行',
  cmbc: '民生银行',
  cib: '兴业银行',
  ceb: '光大银行',
  spdb: '浦发银行',
  citic: '中信银行',
  hxb: '华夏银行',
  pab: '平安银行',
  cgb: '广发银行',
};

/** The first digits of a card's number tell who has issued it. */
const debitPrefixes: Record<string, string> = {
  abc: '622848 622845 622846 622849 95599 622841 623052',
  icbc: '622202 621226 622208 621225 622200 955880 621281',
  ccb: '621700 622700 436742 621284 623668',
  psbc: '621799 622188 621098 622150',
  boc: '621661 621660 456351 601382 621785 621790',
  cmb: '622588 621483 622580 622609 621486',
  bocom: '622262 622260 622261 621069 405512',
  cmbc: '622622 622615 622617 621691',
  cib: '622908 622909 622902 438588',
  ceb: '622660 622662 622663 621490',
  spdb: '622521 622522 621792 622518',
  citic: '622690 622691 622696 621771',
  hxb: '622630 622631 622632 621222',
  pab: '622155 622156 621626 622298',
  cgb: '622568 621462 622556',
};
const creditPrefixes: Record<string, string> = {
  icbc: '622230 625858 427020',
  ccb: '622166 436728 625955',
  cmb: '622575 622576 622577 439225 518710',
  boc: '622752 409666 625905',
  bocom: '622252 458123',
};

export function bankOf(cardNo: string): Bank | undefined {
  return findBank(debitPrefixes, cardNo, '储蓄卡') ?? findBank(creditPrefixes, cardNo, '信用卡');
}

function findBank(prefixes: Record<string, string>, cardNo: string, card_type: string): Bank | undefined {
  // The key of the first list with a fitting prefix becomes the bank's code. That key must also
  // stand in names, or bank_name would be undefined in spite of its type.
  const found = Object.entries(prefixes).find(([, list]) =>
    list.split(' ').some((prefix) => cardNo.startsWith(prefix)),
  );
  return found && { bank_code: found[0], bank_name: names[found[0]]!, card_type };
}

/** A debit card's number with its bank. Credit cards take no money from here. */
export function debitCardIn(input: JsonMap, key: string): { cardNo: string; bank: Bank } {
  const cardNo = textIn(input, key, 40).replace(/\s/g, '');
  if (!/^\d{12,23}$/.test(cardNo) || !hasCheckDigit(cardNo)) throw new Refusal('银行卡号不正确');
  // This looks at credit prefixes too, so a known credit card is refused for its kind and not as
  // an unknown bank.
  const bank = bankOf(cardNo);
  if (!bank) throw new Refusal('暂不支持该银行');
  if (bank.card_type !== '储蓄卡') throw new Refusal('仅支持储蓄卡');
  return { cardNo, bank };
}

/**
 * Counts from the right and doubles every second digit, less 9 where the result passes 9: a 7
 * becomes 14, then 5. The sum must end in 0. An empty text would sum to 0 and pass, which is why
 * debitCardIn tests the length first.
 */
function hasCheckDigit(digits: string): boolean {
  const sum = [...digits].reverse().reduce((total, digit, at) => {
    const value = Number(digit) * (at % 2 === 1 ? 2 : 1);
    return total + (value > 9 ? value - 9 : value);
  }, 0);
  return sum % 10 === 0;
}
