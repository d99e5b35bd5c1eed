import { row, rows } from '../query';
import type { Service } from '../Service';

/** All money that is anywhere, in wallets, in open packets and on its way. Every wallet has to agree with its ledger. */
export function countMoney({ db }: Service): number {
  const uneven = rows(
    db,
    `SELECT w.uid FROM wallets w JOIN ledger l ON l.uid = w.uid
     GROUP BY w.uid HAVING sum(l.delta_fen) <> w.balance_fen OR w.balance_fen < 0`,
  );
  if (uneven.length) throw new Error(`wallets differ from their ledgers: ${JSON.stringify(uneven)}`);
  return row<{ fen: number }>(
    db,
    `SELECT (SELECT sum(balance_fen) FROM wallets)
       + (SELECT coalesce(sum(s.fen), 0) FROM red_packet_shares s JOIN red_packets p ON p.id = s.packet_id
          WHERE s.uid IS NULL AND p.status = 'pending')
       + (SELECT coalesce(sum(amount_fen), 0) FROM transfers WHERE status = 'pending') AS fen`,
  )!.fen;
}
