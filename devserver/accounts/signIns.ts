import { createHash, randomBytes } from 'node:crypto';
import { row, rows } from '../query';
import type { Call, Service } from '../Service';

/** `confirmations` are the passwords that were given again, each with the one thing that it opens. */
export const signInsSchema = `
  CREATE TABLE IF NOT EXISTS sign_ins (
    id TEXT PRIMARY KEY,
    uid INTEGER NOT NULL,
    client INTEGER NOT NULL,
    end_reason TEXT,
    created_at TEXT NOT NULL,
    device_name TEXT NOT NULL DEFAULT ''
  );
  CREATE INDEX IF NOT EXISTS sign_ins_by_uid ON sign_ins(uid);
  CREATE TABLE IF NOT EXISTS confirmations (
    sign_in_id TEXT NOT NULL REFERENCES sign_ins(id) ON DELETE CASCADE,
    password TEXT NOT NULL,
    purpose TEXT NOT NULL,
    confirmed_at INTEGER NOT NULL,
    PRIMARY KEY (sign_in_id, password, purpose)
  ) WITHOUT ROWID;`;

const phoneClient = 6;
export const desktopClient = 2;
/** The kinds of client that a user is signed in with on a single device at a time. */
const singleClients = [phoneClient, desktopClient];

interface SignIn {
  id: string;
  uid: number;
  end_reason: string | null;
}

/** Tokens are stored as hashes: whoever reads the database can't sign in with it. */
export function hashSecret(secret: string): string {
  return createHash('sha256').update(secret).digest('hex');
}

/** Gives a new token, and ends the user's earlier sign-in with the same kind of client. */
export function startSignIn(service: Service, uid: number, client: number, deviceName = ''): string {
  const token = randomBytes(24).toString('hex');
  service.transaction(() => {
    service.db.run('DELETE FROM sign_ins WHERE uid = ? AND end_reason IS NOT NULL', [uid]);
    if (singleClients.includes(client)) endSignIns(service, uid, '账号已在其它设备登录', { client });
    service.db.run('INSERT INTO sign_ins (id, uid, client, created_at, device_name) VALUES (?, ?, ?, ?, ?)', [
      hashSecret(token),
      uid,
      client,
      service.timestamp(),
      deviceName,
    ]);
  });
  if (client === desktopClient) {
    service.push(uid, { type: 'sys', data: { event: 'pc_online', device_name: deviceName } });
  }
  return token;
}

export function findSignIn(service: Service, token: string): SignIn | undefined {
  return row(service.db, 'SELECT id, uid, end_reason FROM sign_ins WHERE id = ?', [hashSecret(token)]);
}

/** An ended sign-in keeps its reason, so that its next call can say why it is refused. */
export function endSignIns(
  service: Service,
  uid: number,
  reason: string,
  only: { client?: number; except?: string } = {},
): void {
  const ended = rows<{ id: string; client: number }>(
    service.db,
    `UPDATE sign_ins SET end_reason = ?
     WHERE uid = ? AND end_reason IS NULL AND id <> ? AND client = coalesce(?, client) RETURNING id, client`,
    [reason, uid, only.except ?? '', only.client ?? null],
  );
  for (const { id } of ended) {
    service.disconnect(id, { type: 'sys', data: { event: 'force_logout', reason } });
  }
  if (ended.some(({ client }) => client === desktopClient)) tellDesktopLeft(service, uid);
}

export function signOut(service: Service, id: string): void {
  const ended = row<{ uid: number; client: number }>(
    service.db,
    'DELETE FROM sign_ins WHERE id = ? RETURNING uid, client',
    [id],
  );
  service.disconnect(id);
  if (ended?.client === desktopClient) tellDesktopLeft(service, ended.uid);
}

function tellDesktopLeft(service: Service, uid: number): void {
  service.push(uid, { type: 'sys', data: { event: 'pc_offline' } });
}

type Password = 'login' | 'pay';
/** What a password that is given again may open. Payments carry theirs along, and open nothing else. */
const purposes = ['vemo_id', 'pay_password', 'card_number'] as const;

/** Keeps that the user has given a password again, for the purpose that the request names. */
export function confirm({ service, token, input }: Call, password: Password): void {
  const purpose = purposes.find((one) => one === input.purpose);
  if (!purpose) return;
  service.db.run('INSERT OR REPLACE INTO confirmations VALUES (?, ?, ?, ?)', [
    token,
    password,
    purpose,
    service.now(),
  ]);
}

/** Uses up what was confirmed for this purpose, with one of the passwords that it accepts. */
export function spendConfirmation(
  { service, token }: Pick<Call, 'service' | 'token'>,
  purpose: (typeof purposes)[number],
  accepted: readonly Password[],
): boolean {
  const given = rows<{ password: Password; confirmed_at: number }>(
    service.db,
    'DELETE FROM confirmations WHERE sign_in_id = ? AND purpose = ? RETURNING password, confirmed_at',
    [token, purpose],
  );
  const since = service.now() - 10 * 60_000;
  return given.some(({ password, confirmed_at }) => accepted.includes(password) && confirmed_at > since);
}
