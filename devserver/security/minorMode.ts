import { hashPassword } from '../accounts/passwords';
import { checkPin, pinColumns } from '../accounts/pins';
import { requiredText, textIn } from '../input';
import { row } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';

const guardians = {
  table: 'guardians',
  unset: '未成年人模式未开启',
  wrong: '监护人密码错误',
};

/**
 * The accounts that are set to a minor's use. The guardian's PIN stays on the device: what arrives is a secret that was
 * derived from it with the salt, which is kept for the user's other devices.
 */
export const minorMode: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS guardians (${pinColumns},
      salt TEXT NOT NULL
    );`,
  operations: {
    'GET /api/im/minor_mode': ({ service, uid }) => stateOf(service, uid),
    'POST /api/im/minor_mode/check': ({ service, uid, input }) =>
      checkPin(service, guardians, uid, textIn(input, 'secret')),
    // Another PIN takes the place of the first only for those who know that.
    'POST /api/im/minor_mode/on': async ({ service, uid, input }: Call) => {
      const salt = requiredText(input, 'salt');
      const hash = await hashPassword(requiredText(input, 'secret'));
      const current = textIn(input, 'current_secret');
      if (current) await checkPin(service, guardians, uid, current);
      const { changes } = service.db.run(
        `INSERT OR ${current ? 'REPLACE' : 'IGNORE'} INTO guardians (uid, hash, salt) VALUES (?, ?, ?)`,
        [uid, hash, salt],
      );
      if (changes === 0) throw new Refusal('此前已开启，监护人密码没有改变');
      return stateOf(service, uid);
    },
    'POST /api/im/minor_mode/off': async ({ service, uid, input }) => {
      await checkPin(service, guardians, uid, textIn(input, 'secret'));
      service.db.run('DELETE FROM guardians WHERE uid = ?', [uid]);
      return stateOf(service, uid);
    },
  },
};

/** Keeps minors from paying and publishing. */
export function refuseMinors(service: Service, uid: number): void {
  if (stateOf(service, uid).is_on) throw new Refusal('未成年人模式下不可使用此功能', 403);
}

function stateOf(service: Service, uid: number): JsonMap {
  const guardian = row<{ salt: string }>(service.db, 'SELECT salt FROM guardians WHERE uid = ?', [uid]);
  return { is_on: guardian !== undefined, salt: guardian?.salt ?? '' };
}
