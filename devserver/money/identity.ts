/*
 * Ties a real name to an account, which checkVerified then demands for other operations. A client
 * starts a face check under a name, waits for it to pass, and submits the same name with its
 * token, a phone number and a debit card. The earlier verify calls test the form of the input and
 * store nothing. A row in identities is the whole mark of being verified, and clearing deletes it.
 */
import { randomUUID } from 'node:crypto';
import { intIn, textIn } from '../input';
import { row } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';
import { bankOf, debitCardIn } from './banks';
import { checkPayment } from './payPassword';

/** What clients know as "auth_status". */
const unverified = 0;
const verified = 2;

const faceCheckMs = 2000;
/**
 * Counted from the start of the check, not from when it passed.
 */
const faceLifetimeMs = 10 * 60_000;

/**
 * User 9 is left out on purpose of use: the tests need somebody with no verified name.
 */
const sampleNames: Record<number, string> = {
  1: '林小满',
  2: '陈屿',
  3: '苏晚晴',
  4: '周牧野',
  5: '顾南枝',
  6: '江川',
  7: '沈知夏',
  8: '王大山',
  10: '唐果果',
};

/**
 * Who people really are. Nobody here can ask the authorities, so whatever is well formed passes, and the face check
 * passes after a moment. Of it all only the name is kept.
 */
export const identity: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS identities (
      uid INTEGER PRIMARY KEY,
      name TEXT NOT NULL
    );
    CREATE TABLE IF NOT EXISTS face_checks (
      biz_token TEXT PRIMARY KEY,
      uid INTEGER NOT NULL,
      name TEXT NOT NULL,
      started_at INTEGER NOT NULL
    );`,
  seed: ({ db }) => {
    // Object keys come back as text, hence the Number around uid.
    for (const [uid, name] of Object.entries(sampleNames)) {
      db.run('INSERT INTO identities (uid, name) VALUES (?, ?)', [Number(uid), name]);
    }
  },
  operations: {
    'GET /api/im/identity/info': ({ service, uid }) => infoOf(service, uid),
    'GET /api/im/identity/peer_status': ({ service, input }) => ({
      id_bound: nameOfPerson(service, intIn(input, 'user_id')) !== undefined,
    }),
    'POST /api/im/identity/verify_id': ({ input }) => {
      personIn(input);
      return {};
    },
    'POST /api/im/identity/verify_bank': ({ input }) => {
      personIn(input);
      return { ...debitCardIn(input, 'bank_card').bank };
    },
    'POST /api/im/identity/query_card_bin': ({ input }) => ({
      ...bankOf(textIn(input, 'bank_card', 40).replace(/\D/g, '')),
    }),
    'POST /api/im/identity/face_start': ({ service, uid, input }) => {
      const biz_token = randomUUID();
      // Leaves one check for each person, so starting again makes an earlier token worthless.
      service.db.run('DELETE FROM face_checks WHERE uid = ?', [uid]);
      service.db.run('INSERT INTO face_checks VALUES (?, ?, ?, ?)', [
        biz_token,
        uid,
        nameAndCardIn(input),
        service.now(),
      ]);
      return { biz_token };
    },
    'POST /api/im/identity/face_result': (call) => {
      const { started_at } = faceCheckIn(call);
      return { status: call.service.now() - started_at < faceCheckMs ? 'pending' : 'passed' };
    },
    'POST /api/im/identity/submit': submit,
    'POST /api/im/identity/clear': async (call) => {
      const { service, uid } = call;
      // No money moves, so the amount is 0, but the password is still asked for.
      await checkPayment(call, 0);
      // The cards are in that name.
      if (row(service.db, 'SELECT 1 FROM bank_cards WHERE uid = ?', [uid]))
        throw new Refusal('请先解除绑定的银行卡');
      service.db.run('DELETE FROM identities WHERE uid = ?', [uid]);
      return infoOf(service, uid);
    },
  },
};

export function checkVerified(service: Service, uid: number): void {
  if (nameOfPerson(service, uid) === undefined) throw new Refusal('请先完成实名认证');
}

function infoOf(service: Service, uid: number): JsonMap {
  const name = nameOfPerson(service, uid);
  return {
    name: name ?? '',
    real_name_verified: name !== undefined,
    auth_status: name === undefined ? unverified : verified,
  };
}

/**
 * Undefined means not verified. The other functions test for exactly that.
 */
function nameOfPerson(service: Service, uid: number): string | undefined {
  return row<{ name: string }>(service.db, 'SELECT name FROM identities WHERE uid = ?', [uid])?.name;
}

function submit(call: Call): JsonMap {
  const { service, uid, input } = call;
  // Everything is checked again here, because nothing records that verify_id or verify_bank was
  // called before.
  const name = personIn(input);
  debitCardIn(input, 'bank_card');
  const check = faceCheckIn(call);
  // The name must be the one the face check was started with, or a check passed for one name could
  // verify another. Both failures give the same message.
  if (check.name !== name || service.now() - check.started_at < faceCheckMs)
    throw new Refusal('请先完成人脸核验');
  service.transaction(() => {
    // A uid that already has a name is ignored, which shows as 0 changes. The stored name
    // therefore stays until it is cleared, even if two submissions meet.
    const { changes } = service.db.run('INSERT OR IGNORE INTO identities (uid, name) VALUES (?, ?)', [
      uid,
      name,
    ]);
    if (changes === 0) throw new Refusal('已完成实名认证');
    service.db.run('DELETE FROM face_checks WHERE uid = ?', [uid]);
  });
  return infoOf(service, uid);
}

/**
 * Finds a check by token and owner together. One that is exactly ten minutes old has already
 * expired.
 */
function faceCheckIn({ service, uid, input }: Call): { name: string; started_at: number } {
  const check = row<{ name: string; started_at: number }>(
    service.db,
    'SELECT name, started_at FROM face_checks WHERE biz_token = ? AND uid = ? AND started_at > ?',
    [textIn(input, 'biz_token', 100), uid, service.now() - faceLifetimeMs],
  );
  if (!check) throw new Refusal('人脸核验已失效，请重新核验');
  return check;
}

/** Gives the name. */
function personIn(input: JsonMap): string {
  const name = nameAndCardIn(input);
  if (!/^1[3-9]\d{9}$/.test(textIn(input, 'phone'))) throw new Refusal('手机号不正确');
  return name;
}

/**
 * Spaces around the name are cut before it is tested and returned, so submit compares trimmed
 * names on both sides.
 */
function nameAndCardIn(input: JsonMap): string {
  const name = textIn(input, 'name', 40).trim();
  if (!/^[\p{Script=Han}·]{2,20}$/u.test(name)) throw new Refusal('请输入真实姓名');
  if (!isIdCard(textIn(input, 'id_card'))) throw new Refusal('身份证号不正确');
  return name;
}

/** Seventeen digits, a date of birth among them, and one that checks them. */
function isIdCard(text: string): boolean {
  // Without a match the empty array leaves year undefined, and the next line ends the test.
  const [, year, month, day] = /^[1-9]\d{5}(\d{4})(\d{2})(\d{2})\d{3}[\dXx]$/.exec(text) ?? [];
  if (!year) return false;
  const birth = new Date(`${year}-${month}-${day}T00:00:00Z`);
  // An impossible day such as 30 February either rolls over into March or gives no date, whose day
  // is NaN. Both differ from the day in the text.
  if (birth.getUTCDate() !== Number(day) || Number(year) < 1900 || birth.getTime() > Date.now()) return false;
  // The weights are powers of two modulo 11, from 7 for the first digit down to 2 for the
  // seventeenth.
  const sum = [...text.slice(0, 17)].reduce(
    (total, digit, at) => total + Number(digit) * (2 ** (17 - at) % 11),
    0,
  );
  // The remainder picks the expected last character. The tests' sample person has the sum 190, so
  // remainder 3, which picks 9. Remainder 2 picks X, and a small x is accepted for it.
  return '10X98765432'[sum % 11] === text[17]!.toUpperCase();
}
