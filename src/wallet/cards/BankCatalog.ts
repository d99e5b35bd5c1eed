/*
 * Finds the colour and the one-character mark of a bank from whatever code and name a card brings.
 * The code is tried first, by way of the aliases, then the name, against full names and after them
 * keywords; if nothing fits, a neutral look is made up. The tables are searched from the top, so
 * their order decides between several matches.
 */
import { letterFor } from '@/ui';

interface BankCatalogItem {
  code: string;
  name: string;
  color: string;
  /** One character that stands for the bank. */
  abbr: string;
}

/** How a bank looks. The code may be one that the catalogue doesn't know, or empty. */
type BankCatalogMeta = Omit<BankCatalogItem, 'name'>;

const banks: readonly BankCatalogItem[] = (
  [
    ['abc', '农业银行', '#008566', '农'],
    ['icbc', '工商银行', '#c84d4d', '工'],
    ['ccb', '建设银行', '#003b8f', '建'],
    ['psbc', '邮储银行', '#007a3d', '邮'],
    ['boc', '中国银行', '#c8102e', '中'],
    ['cmb', '招商银行', '#e60012', '招'],
    ['bocom', '交通银行', '#1d2088', '交'],
    ['cmbc', '民生银行', '#1b8b3a', '民'],
    ['cib', '兴业银行', '#004ea2', '兴'],
    ['ceb', '光大银行', '#6b2d8e', '光'],
    ['spdb', '浦发银行', '#003b8f', '浦'],
    ['citic', '中信银行', '#c8102e', '信'],
    ['hxb', '华夏银行', '#c8161d', '华'],
    ['pab', '平安银行', '#f05a23', '平'],
    ['cgb', '广发银行', '#c8161d', '广'],
    ['xjrcb', '新疆农商银行', '#008b9f', '农'],
  ] as const
).map(([code, name, color, abbr]) => ({ code, name, color, abbr }));

/**
 * Keys must be in lower case, as byCode looks them up after normalizeCode.
 */
const aliases: Readonly<Record<string, string>> = { bcm: 'bocom', comm: 'bocom', bob: 'boc' };

/** What banks are called besides, in the order of looking. */
const keywords = (
  '农行 abc,农业 abc,工行 icbc,工商 icbc,建行 ccb,建设 ccb,邮储 psbc,邮政 psbc,中行 boc,中国银行 boc,招行 cmb,' +
  '招商 cmb,交行 bocom,交通 bocom,民生 cmbc,兴业 cib,光大 ceb,浦发 spdb,浦东发展 spdb,上海浦东发展 spdb,中信 citic,' +
  '华夏 hxb,平安 pab,广发 cgb,新疆农商 xjrcb,农商 xjrcb'
)
  .split(',')
  .map((pair) => pair.split(' ') as [keyword: string, code: string]);

/** The banks whose look the app knows. */
export const BankCatalog = {
  normalizeCode: (code: string): string => code.trim().toLowerCase(),

  byCode(code: string): BankCatalogItem | undefined {
    const wanted = BankCatalog.normalizeCode(code);
    // Without hasOwn the code "constructor" would find a function inherited from Object.
    const known = Object.hasOwn(aliases, wanted) ? aliases[wanted] : wanted;
    return banks.find((bank) => bank.code === known);
  },

  byName(name: string): BankCatalogItem | undefined {
    const wanted = name.trim();
    // An empty string is part of every name and would match the first bank.
    if (!wanted) return undefined;
    // Either may contain the other: "中国工商银行" contains "工商银行", while "农商银行" is part of "新疆农商银行". A
    // match here wins over a keyword.
    const known = banks.find((bank) => wanted.includes(bank.name) || bank.name.includes(wanted));
    const keyword = keywords.find(([word]) => wanted.includes(word));
    return known ?? (keyword && BankCatalog.byCode(keyword[1]));
  },

  resolve(code: string, name: string): BankCatalogMeta {
    const known = BankCatalog.byCode(code) ?? BankCatalog.byName(name);
    // The code given back is the catalogue's own, so "comm" comes out as "bocom".
    if (known) return { code: known.code, color: known.color, abbr: known.abbr };
    const abbr = name.trim() ? letterFor(name) : '卡';
    return { code: BankCatalog.normalizeCode(code), color: '#5b8ff9', abbr };
  },

  colorOf: (code: string, name: string): string => BankCatalog.resolve(code, name).color,
};
