/*
 * Fills the sample wallets and answers a user's questions about balance, ledger, payments and
 * preferences. The requests here only read wallets, and the bookkeeping itself is left to the
 * functions of accounts.
 */
import { limitIn } from '../input';
import { row } from '../query';
import type { Family } from '../Service';
import { balanceOf, ledgerOf, moneySchema, move, statusOfPayments } from './accounts';

/** Who pays small amounts without a password in the sample data. */
const passwordFreeUid = 6;
const sampleFen = 100_000;

export const wallet: Family = {
  schema: moneySchema,
  seed: (service) => {
    for (let uid = 1; uid <= 12; uid++) {
      // The first money is booked like any other, so that the ledger adds up to the balance, which
      // countMoney insists on.
      move(service, {
        uid,
        deltaFen: sampleFen,
        bizType: 'recharge',
        bizId: `sample-${uid}`,
        title: '零钱充值',
      });
    }
    service.db.run('UPDATE wallets SET password_free = 1 WHERE uid = ?', [passwordFreeUid]);
  },
  operations: {
    'GET /api/im/wallet/balance': ({ service, uid }) => ({ balance_fen: balanceOf(service, uid) }),
    'GET /api/im/wallet/ledger': ({ service, uid, input }) =>
      ledgerOf(service, uid, limitIn(input, 100, 500)),
    'POST /api/im/wallet/order/status': statusOfPayments,
    'GET /api/im/wallet/prefs': ({ service, uid }) => {
      const prefs = row<{ password_free: number; show_ledger: number }>(
        service.db,
        'SELECT password_free, show_ledger FROM wallets WHERE uid = ?',
        [uid],
      );
      // Without a wallet row the password is required and the ledger is shown.
      return { password_free: prefs?.password_free === 1, wallet_show_ledger: prefs?.show_ledger !== 0 };
    },
  },
};
