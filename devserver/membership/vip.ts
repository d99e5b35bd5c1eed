import { row } from '../query';
import type { Family, Service } from '../Service';

/** Who has paid for a membership, and until when. */
export const vip: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS memberships (
      uid INTEGER PRIMARY KEY,
      plan TEXT NOT NULL,
      expires_at INTEGER NOT NULL
    );`,
  seed: (service) => {
    const year = 365 * 24 * 3600_000;
    service.db.run("INSERT INTO memberships VALUES (1, 'year', ?)", [service.now() + year]);
  },
  operations: {
    'GET /api/im/vip/status': ({ service, uid }) => {
      const membership = membershipOf(service, uid);
      return {
        is_vip: membership !== undefined,
        plan: membership?.plan ?? '',
        expire_at: membership ? new Date(membership.expires_at).toISOString() : '',
      };
    },
  },
};

export function isVip(service: Service, uid: number): boolean {
  return membershipOf(service, uid) !== undefined;
}

function membershipOf(service: Service, uid: number) {
  return row<{ plan: string; expires_at: number }>(
    service.db,
    'SELECT plan, expires_at FROM memberships WHERE uid = ? AND expires_at > ?',
    [uid, service.now()],
  );
}
