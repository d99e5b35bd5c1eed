import { randomInt } from 'node:crypto';

/** Random shares of at least one fen each. Every share may reach twice what is the average of those still left. */
export function splitRedPacket(amountFen: number, count: number): number[] {
  let rest = amountFen;
  return Array.from({ length: count }, (_, taken) => {
    const left = count - taken;
    const most = Math.min(Math.floor((rest / left) * 2), rest - (left - 1));
    const fen = left === 1 ? rest : randomInt(1, most + 1);
    rest -= fen;
    return fen;
  });
}
