/*
 * Tests the bank cards from a bank's look and the number on a photo to adding, revealing,
 * remarking and removing a card. The classes under test are real, while the service, clipboard,
 * dialogs and toasts are small fakes. Many fakes write into arrays, so that one comparison checks
 * both what happened and in which order. FakeClock moves the pause after typing by hand, and
 * settle lets promises that are under way finish.
 */
import { describe, expect, it, test } from 'vitest';
import { FakeClock, settle } from '@/base/testing';
import { ApiException } from '@/service';
import { AddBankCard } from './AddBankCard';
import { BankCardDetail } from './BankCardDetail';
import { BankCardItem } from './BankCardItem';
import { BankCardOcr } from './BankCardOcr';
import { BankCardStore } from './BankCardStore';
import { BankCards } from './BankCards';
import { BankCatalog } from './BankCatalog';

// The first row shows that a known code beats a name that says otherwise. "银行" is part of every
// full name, so the first bank of the table wins. The last two rows have no known bank: the code
// is only trimmed and put in lower case, and the mark is the name's first character, kept whole
// even as an emoji, or "卡" without a name.
test.each([
  [' ICBC ', '招商银行', 'icbc', '工'],
  ['comm', '', 'bocom', '交'],
  ['bob', '', 'boc', '中'],
  ['', '中国工商银行', 'icbc', '工'],
  ['', '上海浦东发展银行', 'spdb', '浦'],
  ['', '农商银行', 'xjrcb', '农'],
  ['', '银行', 'abc', '农'],
  ['XYZ', '🏦合作社', 'xyz', '🏦'],
  ['toString', '', 'tostring', '卡'],
])('the bank "%s" "%s" looks like %s', (code, name, known, abbr) => {
  expect(BankCatalog.resolve(code, name)).toMatchObject({ code: known, abbr });
});

it('reads cards as they come and drops those without an id', async () => {
  // The service may send numbers for strings: 7 must become "7" and 1234 the last four digits. The
  // string "true" doesn't count as true for can_query, and fields left out get their defaults.
  const bankCardList = async () => [{ id: 7, can_query: 'true', last4: 1234 }, { id: '' }];
  const [card, ...others] = await new BankCardStore({ bankCardList } as never).list();
  expect(others).toEqual([]);
  expect(card).toMatchObject({ id: '7', cardType: '储蓄卡', canQuery: false, isDefault: false, remark: '' });
  expect(BankCardItem.maskedNumber(card!)).toBe('**** **** **** 1234');
});

describe('the number on a photo', () => {
  // Gives the same lines both as whole text and as one block, the shape that recognizeCardNumber
  // passes on.
  const textOf = (...lines: string[]) => ({
    text: lines.join('\n'),
    blocks: [{ text: lines.join('\n'), lines: lines.map((text) => ({ text })) }],
  });
  // In the second case Z stands for 2, O for 0 and l for 1. The two lines of the fourth have 11
  // and 8 digits, which make a number of 19 only when joined. Twelve digits are too few to count.
  it.each([
    ['one among words', ['BANK OF X', '6222 0212 3456 7890 128', 'VALID 12/29'], '6222021234567890128'],
    ['one with letters for digits', ['6Z2Z O2l2 3456 789O lZ8'], '6222021234567890128'],
    [
      'a debit card before another',
      ['4111 1111 1111 1111', '6222 0212 3456 7890 128'],
      '6222021234567890128',
    ],
    ['one over two lines', ['62220212345', '67890128'], '6222021234567890128'],
    ['nothing in twelve digits', ['1234 5678 9012'], undefined],
    ['nothing in no text', [], undefined],
  ])('is %s', (_what, lines, number) => {
    expect(BankCardOcr.pickBestCardNumber(textOf(...lines))).toBe(number);
  });
});

describe('adding a card', () => {
  const number = '6228480123456789015';
  const other = '6225880123456783';

  // Builds a form whose bank lookups are answered from the given promises by card number. Toasts
  // and the closing share one array, which shows that the toast comes first.
  function newForm(answers: Record<string, Promise<object>>, nickname = '张三丰') {
    const clock = new FakeClock();
    const [asked, added, told]: [string[], string[], string[]] = [[], [], []];
    const form = new AddBankCard({
      clock,
      api: {
        identityInfo: async () => ({ auth_status: '2' }),
        identityQueryCardBin: (cardNo) => {
          asked.push(cardNo);
          return answers[cardNo] as never;
        },
      },
      store: {
        add: async ({ bankName, cardNo }) => {
          added.push(`${bankName} ${cardNo}`);
          return {} as never;
        },
        list: async () => [],
      },
      toast: (message) => told.push(message),
      nickname,
      takePhoto: async () => new Blob(),
      recognize: async () => number,
      closeAdded: () => told.push('closed'),
    });
    form.enter();
    return { clock, form, asked, added, told };
  }

  it('asks for the bank once the typing rests, and adds a number with no bank but its own', async () => {
    // A promise runs its function at once, so this placeholder has been replaced by the time
    // newForm is called.
    let answerFirst = (_bank: object) => {};
    const { clock, form, asked, added, told } = newForm({
      [number]: new Promise((resolve) => {
        answerFirst = resolve;
      }),
      [other]: Promise.resolve({ bank_name: ' 招商银行 ', bank_code: 'cmb' }),
    });
    await settle();
    // Eleven digits are too few to ask about, however long the typing rests. The next three
    // changes come without a pause, so only the last, with all 19 digits, leads to a question.
    form.setCardNo(number.slice(0, 11));
    await clock.advance(1000);
    for (const length of [12, 15, 19]) form.setCardNo(number.slice(0, length));
    await clock.advance(450);
    expect(asked).toEqual([number]);
    // The second number is asked about while the first question is still open. The first answer
    // then arrives last and must not replace the bank of the number now in the field.
    form.setCardNo(other);
    await clock.advance(450);
    answerFirst({ bank_name: '农业银行' });
    await settle();
    expect(form.state).toMatchObject({ bank: { name: '招商银行', cardType: '储蓄卡' }, isQuerying: false });
    // A changed number can't be submitted with the bank of the one before, so the form must wait
    // for a new lookup.
    form.setCardNo(number);
    expect(form.canSubmit).toBe(false);
    form.setCardNo(other);
    await clock.advance(450);
    await form.submit();
    expect(added).toEqual([`招商银行 ${other}`]);
    expect(told).toEqual(['已添加招商银行', 'closed']);
  });

  it('says why there is no bank, and forgets it all with the number', async () => {
    const { clock, form } = newForm({
      [number]: Promise.reject(new ApiException(400, '查询太频繁')),
      [other]: Promise.resolve({}),
    });
    // The scan fills in the number that recognize gives, and the bank is looked up as after
    // typing.
    await form.scan();
    await clock.advance(450);
    expect(form.state).toMatchObject({ cardNo: number, hint: '查询太频繁' });
    form.setCardNo(other);
    await clock.advance(450);
    // An answer without a bank's name is no failure, but it gets a hint of its own.
    expect(form.state.hint).toBe('未能识别银行');
    form.setCardNo('');
    expect(form.state).toMatchObject({ bank: undefined, hint: '' });
    // A number set just before leaving has started the pause, and leave must cancel that timer.
    form.setCardNo(number);
    form.leave();
    expect(clock.pendingTimers).toBe(0);
  });

  // One star stands for all between the first and last characters, however many there are, and two
  // characters stay as they are. The emoji takes two UTF-16 units, so plain indexing would cut it
  // in half.
  it.each([
    ['张三丰', '张*丰'],
    ['张三', '张三'],
    ['🌙a晚安', '🌙*安'],
    ['', '用户'],
  ])('names the owner %s as %s', (nickname, owner) => expect(newForm({}, nickname).form.owner).toBe(owner));
});

it('reveals a number after the password only, copies its digits, and leaves once unbound', async () => {
  // The fakes read password and reply anew at each call, so one detail goes through every stage by
  // changing these variables.
  const done: string[] = [];
  let password: string | undefined;
  let reply = {};
  const detail = new BankCardDetail(
    {
      store: {
        detail: async () => {
          done.push('asked');
          return reply;
        },
        setRemark: async (_id, remark) => void done.push(`remark "${remark}"`),
        remove: () => Promise.reject(new Error('offline')),
      },
      ensurePayPassword: async () => password,
      clipboard: { writeText: async (text) => void done.push(`copied ${text}`) },
      toast: (message) => done.push(message),
      askForRemark: async () => '',
      onRemark: () => {},
      confirmRemoval: async () => true,
      closeRemoved: () => done.push('closed'),
    },
    { id: 1, last4: '0128', remark: '工资卡' },
  );
  detail.enter();
  // Without a password the service isn't even asked.
  await detail.revealOrCopy();
  expect(done).toEqual([]);
  password = '123456';
  // The password is there, but the answer has no "card_no", so the user gets a message and the
  // number stays hidden.
  await detail.revealOrCopy();
  reply = { card_no: '6222-0212 34567890128' };
  // Now the number comes. It is shown in groups of four whatever its separators were, and the next
  // call copies the bare digits without asking the service again.
  await detail.revealOrCopy();
  expect(detail.displayCardNo).toBe('6222 0212 3456 7890 128');
  await detail.revealOrCopy();
  // An empty remark is an answer and is saved, which clears the old one.
  await detail.editRemark();
  // The removal fails, so its message is shown, "closed" is missing from the list below, and the
  // page is no longer busy.
  await detail.unbind();
  expect(done).toEqual([
    'asked',
    '暂无法查看完整卡号',
    'asked',
    'copied 6222021234567890128',
    '已复制卡号',
    'remark ""',
    'offline',
  ]);
  expect(detail.state).toMatchObject({ card: { remark: '' }, isBusy: false });
});

it('keeps a remark when the card is opened again', async () => {
  // Plays the service's record. The list gets a copy of it, so a new remark can reach the list
  // only through onRemark.
  const stored = { id: '7', remark: '' };
  const store = new BankCardStore({
    bankCardList: async () => [{ ...stored }],
    bankCardSetRemark: async (_id: string, remark: string) => Object.assign(stored, { remark }),
  } as never);
  const list = new BankCards(store);
  list.enter();
  await settle();
  const openAndWrite = async (write: (remark: string) => string) => {
    const [card] = list.state.cards;
    const detail = new BankCardDetail(
      {
        store,
        askForRemark: async (remark: string) => write(remark),
        onRemark: (remark: string) => list.changeRemark(card!.id, remark),
      } as never,
      BankCardItem.toJson(card!),
    );
    detail.enter();
    await detail.editRemark();
  };
  await openAndWrite(() => '饭钱卡');
  // Saves the remark just as it is shown. Had the list kept the old card, this would write the
  // empty remark back over the new one.
  await openAndWrite((shown) => shown);
  expect(stored.remark).toBe('饭钱卡');
});

it("doesn't take a failure for having no cards", async () => {
  // The list is empty after a failure too, so hasFailed alone tells the two apart.
  const cards = new BankCards({ list: () => Promise.reject(new Error('offline')) });
  cards.enter();
  await settle();
  expect(cards.state).toEqual({ cards: [], isLoading: false, hasFailed: true });
});

// The first two rows have the same code and differ in the message alone, so a 404 is not enough to
// count as removed. In the third the 404 is only the HTTP status.
it.each([
  ['银行卡不存在', true, 404],
  ['接口不存在', false, 404],
  ['服务器返回异常状态 404', false, -1, 404],
])('after "%s" a card counts as removed: %s', async (message, isRemoved, code, httpStatus = 0) => {
  const bankCardRemove = () => Promise.reject(new ApiException(code, message, false, httpStatus));
  // A removal that resolves gives true, and one whose error is passed on gives false.
  const removal = new BankCardStore({ bankCardRemove } as never).remove('1').then(() => true);
  expect(await removal.catch(() => false)).toBe(isRemoved);
});
