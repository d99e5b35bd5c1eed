/*
 * Sells memberships for a month or a year and tells which limits apply to a user. A purchase runs
 * through `takePayment`, whose callback takes the money and writes the new expiry together.
 * Whether somebody is a member is not stored: `membershipOf` compares the expiry with the
 * service's clock, and both the status and the limits build on it.
 */
import { requiredText } from '../input';
import { move, takePayment } from '../money/accounts';
import { row } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';

const dayMs = 24 * 3600_000;

const plans = new Map([
  ['month', { title: '月度会员', priceFen: 1800, days: 31 }],
  ['year', { title: '年度会员', priceFen: 16_800, days: 366 }],
]);

/** How many people a user's groups and friends may be. */
const limits = {
  member: { group_members: 1000, friends: 10_000 },
  others: { group_members: 500, friends: 5000 },
};

/** Who has paid for a membership, and until when. */
export const vip: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS memberships (
      uid INTEGER PRIMARY KEY,
      plan TEXT NOT NULL,
      expires_at INTEGER NOT NULL
    );`,
  seed: (service) => {
    service.db.run("INSERT INTO memberships VALUES (1, 'year', ?)", [service.now() + 365 * dayMs]);
  },
  operations: {
    'GET /api/im/vip/status': ({ service, uid }) => statusOf(service, uid),
    'POST /api/im/vip/activate': activate,
  },
};

export function isVip(service: Service, uid: number): boolean {
  return membershipOf(service, uid) !== undefined;
}

export function limitsOf(service: Service, uid: number) {
  return isVip(service, uid) ? limits.member : limits.others;
}

/** The paid time follows what is left of an earlier payment. */
async function activate(call: Call): Promise<JsonMap> {
  const { service, uid, input } = call;
  const name = requiredText(input, 'plan', '请选择会员套餐');
  const plan = plans.get(name);
  // An unknown plan is refused before any payment starts.
  if (!plan) throw new Refusal('会员套餐不存在');
  const { title, priceFen, days } = plan;
  const { isNew } = await takePayment(call, { kind: 'vip', amountFen: priceFen, to: name }, () => {
    // A running membership is extended from its end, a lapsed or absent one starts now. A year
    // bought right after a month thus ends 31 + 366 = 397 days after the first purchase.
    const from = membershipOf(service, uid)?.expires_at ?? service.now();
    const bizId = `${uid}-${from}`;
    move(service, { uid, deltaFen: -priceFen, bizType: 'vip', bizId, title: `开通${title}` });
    // There is one row per user, so the new plan's name replaces the former one at once, even
    // while time paid under the former is still left.
    service.db.run('INSERT OR REPLACE INTO memberships VALUES (?, ?, ?)', [uid, name, from + days * dayMs]);
    return bizId;
  });
  // The status is read after the payment, so a repeated request too reports the membership as it
  // stands.
  return { ...statusOf(service, uid), is_repeated: !isNew };
}

function statusOf(service: Service, uid: number): JsonMap {
  const membership = membershipOf(service, uid);
  return {
    is_vip: membership !== undefined,
    plan: membership?.plan ?? '',
    expire_at: membership ? new Date(membership.expires_at).toISOString() : '',
    limits: limitsOf(service, uid),
    member_limits: limits.member,
    plans: [...plans].map(([plan, { title, priceFen }]) => ({ plan, title, price_fen: priceFen })),
  };
}

function membershipOf(service: Service, uid: number) {
  // Lapsed rows stay in the table and are passed over here. At the very millisecond of expiry the
  // membership has already ended.
  return row<{ plan: string; expires_at: number }>(
    service.db,
    'SELECT plan, expires_at FROM memberships WHERE uid = ? AND expires_at > ?',
    [uid, service.now()],
  );
}
