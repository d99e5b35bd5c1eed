/*
 * Keeps one row of extra settings for each user, three short texts and a JSON object of privacy
 * switches, and serves them for reading and changing. Reading fills in defaults where no row
 * exists, so none has to be made beforehand; the first save creates it. Every write goes through
 * one upsert that touches a single column.
 */
import { textIn } from '../input';
import { row } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';
import { vemoIdQuota } from './accounts';

/** The privacy switches, with what holds until the user changes them. */
const privacyDefaults: JsonMap = {
  need_verify: true,
  group_invite_confirm: false,
  add_by_account: true,
  find_by_group: true,
  find_by_qr: true,
  find_by_card: true,
  find_by_other: true,
  stranger_ten_moments: false,
  moments_range: 'all',
};

/** What users say about themselves beside their profile, and what others may find or do. */
export const profileExtras: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS profile_extras (
      uid INTEGER PRIMARY KEY,
      region TEXT NOT NULL DEFAULT '',
      pat TEXT NOT NULL DEFAULT '',
      ringtone TEXT NOT NULL DEFAULT '',
      privacy TEXT NOT NULL DEFAULT '{}'
    );`,

  operations: {
    'GET /api/im/profile/extra': ({ service, uid }) => extras(service, uid),
    'POST /api/im/profile/extra': ({ service, uid, input }) => {
      // The fields are saved one by one, and the transaction makes them change together or not at
      // all. A field left out of the request keeps its value.
      service.transaction(() => {
        for (const field of ['region', 'pat', 'ringtone']) {
          if (field in input) save(service, uid, field, textIn(input, field, 500));
        }
      });
      return extras(service, uid);
    },
    'GET /api/im/address/last_region': ({ service, uid }) => ({ region: extras(service, uid).region }),
    'GET /api/im/privacy/prefs': ({ service, uid }) => privacyPrefs(service, uid),
    'POST /api/im/privacy/prefs': changePrivacy,
  },
};

export function privacyPrefs(service: Service, uid: number): JsonMap {
  const stored = row<{ privacy: string }>(service.db, 'SELECT privacy FROM profile_extras WHERE uid = ?', [
    uid,
  ]);
  // Stored switches are spread last and win over the defaults, so a switch missing from the stored
  // JSON still gets a value.
  return { ...privacyDefaults, ...(JSON.parse(stored?.privacy ?? '{}') as JsonMap) };
}

export function setRegion(service: Service, uid: number, region: string): void {
  save(service, uid, 'region', region);
}

function changePrivacy({ service, uid, input }: Call): JsonMap {
  const prefs = privacyPrefs(service, uid);
  for (const [key, value] of Object.entries(input)) {
    // Only the table's own keys count, so an inherited name such as constructor is refused. Saving
    // waits until the loop is through, so one bad entry leaves all the switches unchanged.
    if (!Object.hasOwn(privacyDefaults, key) || typeof value !== typeof privacyDefaults[key]) {
      throw new Refusal('参数错误');
    }
    prefs[key] = value;
  }
  // The merged set is stored, defaults included: a later change to a default no longer reaches
  // this user.
  save(service, uid, 'privacy', JSON.stringify(prefs));
  return prefs;
}

function extras(service: Service, uid: number) {
  const stored = row<{ region: string; pat: string; ringtone: string }>(
    service.db,
    'SELECT region, pat, ringtone FROM profile_extras WHERE uid = ?',
    [uid],
  );
  const quota = vemoIdQuota(service, uid);
  return {
    ...(stored ?? { region: '', pat: '', ringtone: '' }),
    vemo_id_changed_at: quota.lastAt,
    vemo_id_can_change: quota.remaining > 0,
    vemo_id_change_remain: quota.remaining,
    vemo_id_changes_per_year: quota.yearly,
    vemo_id_change_count: quota.used,
  };
}

/**
 * The column name becomes part of the SQL text, since names can't be bound as parameters. Pass
 * only fixed names, as the callers here do, and never request input.
 */
function save(service: Service, uid: number, column: string, value: string): void {
  service.db.run(
    `INSERT INTO profile_extras (uid, ${column}) VALUES (?, ?)
     ON CONFLICT (uid) DO UPDATE SET ${column} = excluded.${column}`,
    [uid, value],
  );
}
