import type { Family } from '../Service';

/** No money can reach a wallet yet, so every wallet is empty. */
export const wallet: Family = {
  operations: {
    'GET /api/im/wallet/balance': () => ({ balance_fen: 0 }),
    'GET /api/im/wallet/ledger': () => [],
    'GET /api/im/wallet/prefs': () => ({ password_free: false, wallet_show_ledger: true }),
  },
};
