/*
 * Records what users earn by inviting others and lets them spin a wheel and withdraw. One table
 * holds it all: a row with an invitee is a reward, a row with invitee 0 is a turn taken. Balance,
 * invited count and turns left are sums over those rows, so no counter has to be kept in step. The
 * seed reads `inviters`, so that table must exist and be filled first.
 */
import { randomInt, randomUUID } from 'node:crypto';
import { limitIn } from '../input';
import { balanceOf, move } from '../money/accounts';
import { row, rows } from '../query';
import { type Family, type JsonMap, Refusal, type Service } from '../Service';

const rewardFen = 200;

/** The fields of the wheel, in their order, with how often each comes up in a hundred turns. */
const prizes = [
  { title: '0.88 元', amountFen: 88, chance: 30 },
  { title: '谢谢参与', amountFen: 0, chance: 30 },
  { title: '1.88 元', amountFen: 188, chance: 20 },
  { title: '0.18 元', amountFen: 18, chance: 15 },
  { title: '8.88 元', amountFen: 888, chance: 4 },
  { title: '18.88 元', amountFen: 1888, chance: 1 },
];

/** What people earn by bringing others: money for each of them, and a turn of the wheel. */
export const inviteRewards: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS invite_rewards (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      uid INTEGER NOT NULL,
      /** Who came; 0 for a turn of the wheel. */
      invitee_uid INTEGER NOT NULL,
      amount_fen INTEGER NOT NULL,
      is_withdrawn INTEGER NOT NULL DEFAULT 0
    );
    CREATE INDEX IF NOT EXISTS invite_rewards_by_user ON invite_rewards(uid);
    CREATE UNIQUE INDEX IF NOT EXISTS invite_rewards_once ON invite_rewards(invitee_uid) WHERE invitee_uid > 0;`,
  seed: (service) => {
    // Seeded inviters are inserted straight into their table, past `bindInviter`, so their rewards
    // have to be made up for here.
    for (const { uid, inviter_uid } of rows<{ uid: number; inviter_uid: number }>(
      service.db,
      'SELECT uid, inviter_uid FROM inviters',
    )) {
      rewardInviter(service, uid, inviter_uid);
    }
  },
  operations: {
    'GET /api/im/invite/summary': ({ service, uid }) => summaryOf(service, uid),
    'GET /api/im/invite/list': ({ service, uid, input }) =>
      rows<JsonMap>(
        service.db,
        `SELECT u.id AS uid, coalesce(nullif(u.nickname, ''), u.username) AS nickname, u.avatar,
           i.bound_at AS created_at, r.amount_fen AS reward_fen
         FROM inviters i JOIN users u ON u.id = i.uid JOIN invite_rewards r ON r.invitee_uid = i.uid
         WHERE i.inviter_uid = ? ORDER BY r.id DESC LIMIT ?`,
        [uid, limitIn(input, 100, 500)],
      ),
    'GET /api/im/invite/wheel/status': ({ service, uid }) => wheelOf(service, uid),
    'POST /api/im/invite/wheel/spin': ({ service, uid }) =>
      service.transaction(() => {
        // The check shares a transaction with the insert below, so two spins at once cannot both
        // use the last turn.
        if (turnsOf(service, uid) < 1) throw new Refusal('抽奖次数已用完，邀请好友可再得一次');
        const prize_index = draw();
        const { title, amountFen } = prizes[prize_index]!;
        // A prize of 0 is stored as well, since the row itself is what uses up the turn.
        addReward(service, uid, 0, amountFen);
        return { prize_index, title, amount_fen: amountFen, turns: turnsOf(service, uid) };
      }),
    'POST /api/im/invite/withdraw': ({ service, uid }) =>
      service.transaction(() => {
        const { balance_fen } = summaryOf(service, uid);
        if (balance_fen < 1) throw new Refusal('暂无可提现的奖励');
        // The balance has to be read before this, because afterwards it sums to 0. Rewards of 200
        // and a prize of 88 pay out 288 once; a second request finds 0 and is refused above.
        service.db.run('UPDATE invite_rewards SET is_withdrawn = 1 WHERE uid = ?', [uid]);
        const payout = { bizType: 'invite_reward', bizId: randomUUID(), title: '邀请奖励提现' } as const;
        move(service, { ...payout, uid, deltaFen: balance_fen });
        return { amount_fen: balance_fen, wallet_balance_fen: balanceOf(service, uid) };
      }),
  },
};

/**
 * The unique index on `invitee_uid` makes a second reward for the same newcomer fail, whoever the
 * inviter is.
 */
export function rewardInviter(service: Service, uid: number, inviter: number): void {
  addReward(service, inviter, uid, rewardFen);
}

function addReward(service: Service, uid: number, invitee: number, amountFen: number): void {
  service.db.run('INSERT INTO invite_rewards (uid, invitee_uid, amount_fen) VALUES (?, ?, ?)', [
    uid,
    invitee,
    amountFen,
  ]);
}

function summaryOf(service: Service, uid: number) {
  // Withdrawn rows count as 0 in the balance but stay in the total. A sum over no rows is null in
  // SQL, hence the `coalesce`; an aggregate without grouping still returns one row, hence the `!`.
  const sums = row<{ balance_fen: number; total_fen: number; invited_count: number }>(
    service.db,
    `SELECT coalesce(sum(amount_fen * (1 - is_withdrawn)), 0) AS balance_fen,
       coalesce(sum(amount_fen), 0) AS total_fen, coalesce(sum(invitee_uid > 0), 0) AS invited_count
     FROM invite_rewards WHERE uid = ?`,
    [uid],
  )!;
  return { ...sums, reward_fen: rewardFen };
}

function wheelOf(service: Service, uid: number): JsonMap {
  // Clients get the titles in the order of `prizes`, which is what gives the `prize_index` of a
  // spin its meaning.
  return { turns: turnsOf(service, uid), prizes: prizes.map(({ title }) => ({ title })) };
}

/** One for everybody who came, less those taken. */
function turnsOf(service: Service, uid: number): number {
  return row<{ turns: number }>(
    service.db,
    'SELECT coalesce(sum(iif(invitee_uid > 0, 1, -1)), 0) AS turns FROM invite_rewards WHERE uid = ?',
    [uid],
  )!.turns;
}

function draw(): number {
  // The ticket runs from 0 to 99, and the first field whose chance takes it below 0 wins. Ticket
  // 65 goes to 35, then 5, then -15, which is index 2. The upper bound is excluded, so the last
  // field is reached at the latest and -1 cannot come back.
  let ticket = randomInt(prizes.reduce((sum, { chance }) => sum + chance, 0));
  return prizes.findIndex(({ chance }) => {
    ticket -= chance;
    return ticket < 0;
  });
}
