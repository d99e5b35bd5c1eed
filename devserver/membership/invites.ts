import { textIn } from '../input';
import { row } from '../query';
import { type Family, Refusal, type Service } from '../Service';
import { rewardInviter } from './inviteRewards';

/** Scrambles user ids in codes that people pass on; clients know it too. No id below 2^31 equals it. */
const codeMask = 0xb7e15a3d;

/** Who brought whom. It is said once and for good. */
export const invites: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS inviters (
      uid INTEGER PRIMARY KEY,
      inviter_uid INTEGER NOT NULL,
      bound_at TEXT NOT NULL
    );`,
  seed: (service) => {
    for (const uid of [17, 18]) {
      service.db.run('INSERT INTO inviters VALUES (?, 1, ?)', [uid, service.timestamp()]);
    }
  },
  operations: {
    'POST /api/im/invite/bind': ({ service, uid, input }) => {
      const inviter = inviterOf(service, textIn(input, 'invite_code'));
      if (!inviter) throw new Refusal('邀请码无效');
      if (inviter === uid) throw new Refusal('不能填写自己的邀请码');
      if (!bindInviter(service, uid, inviter)) throw new Refusal('已绑定邀请人，不可更改');
      return { inviter_uid: inviter };
    },
  },
};

/** The user whose code this is, such as "ZR-B7E1-5A3C" of user 1. */
export function inviterOf(service: Service, code: string): number | undefined {
  const [, high, low] = /^ZR[-_]?([0-9A-F]{4})[-_]?([0-9A-F]{4})$/i.exec(code.trim()) ?? [];
  if (!high || !low) return undefined;
  const uid = (Number.parseInt(high + low, 16) ^ codeMask) >>> 0;
  return row<{ id: number }>(service.db, 'SELECT id FROM users WHERE id = ?', [uid])?.id;
}

/** False when the user has an inviter already. */
export function bindInviter(service: Service, uid: number, inviter: number): boolean {
  return service.transaction(() => {
    const { changes } = service.db.run('INSERT OR IGNORE INTO inviters VALUES (?, ?, ?)', [
      uid,
      inviter,
      service.timestamp(),
    ]);
    if (changes > 0) rewardInviter(service, uid, inviter);
    return changes > 0;
  });
}
