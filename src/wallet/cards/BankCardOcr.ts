import { luhnOk } from './luhn';

interface RecognizedText {
  text: string;
  blocks: readonly { text: string; lines: readonly { text: string }[] }[];
}

/** Letters for which digits on a card are taken. */
const lookAlikes: Readonly<Record<string, string>> = {
  O: '0',
  o: '0',
  Q: '0',
  D: '0',
  I: '1',
  l: '1',
  '|': '1',
  S: '5',
  s: '5',
  B: '8',
  G: '6',
  Z: '2',
  z: '2',
};

/** Finds the number of a bank card among the words of a photo. */
export const BankCardOcr = {
  /** Of 13 to 19 digits. */
  pickBestCardNumber({ text, blocks }: RecognizedText): string | undefined {
    const pieces = [
      text,
      ...blocks.flatMap((block) => [
        block.text,
        ...block.lines.map((line) => line.text),
        block.lines.map((line) => `${line.text} `).join(''),
      ]),
    ];
    const candidates = new Set(pieces.flatMap((piece) => candidatesIn(digitsOf(piece))));
    for (const run of runsIn(digitsOf(text))) candidates.add(run);
    const scored = [...candidates].map((number) => ({ number, score: scoreOf(number) }));
    return scored.sort((a, b) => b.score - a.score)[0]?.number;
  },
};

function digitsOf(text: string): string {
  return text.replace(/[OoQDIl|SsBGZz]/g, (letter) => lookAlikes[letter]!).replace(/\D/g, '');
}

/** A piece of a card number's length is taken as a whole. */
function candidatesIn(digits: string): string[] {
  return digits.length >= 13 && digits.length <= 19 ? [digits] : runsIn(digits);
}

/** The longest first. */
function runsIn(digits: string): string[] {
  return [19, 18, 17, 16, 15, 14, 13].flatMap((length) =>
    Array.from({ length: Math.max(0, digits.length - length + 1) }, (_, start) =>
      digits.slice(start, start + length),
    ),
  );
}

function scoreOf(number: string): number {
  const check = luhnOk(number) ? 100 : 0;
  const prefix = number.startsWith('62') ? 40 : /^[3-6]/.test(number) ? 25 : 0;
  const length = { 16: 20, 19: 20, 15: 10, 17: 10, 18: 10 }[number.length] ?? 0;
  return check + prefix + length;
}
