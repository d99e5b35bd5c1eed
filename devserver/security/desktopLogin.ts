import { randomBytes } from 'node:crypto';
import { desktopClient, endSignIns, hashSecret, startSignIn } from '../accounts/signIns';
import { textIn } from '../input';
import { row, rows } from '../query';
import { type Call, type Family, Refusal, type Service } from '../Service';

const ticketLifetimeMs = 3 * 60_000;
const expired = '二维码已失效，请在电脑上刷新后重新扫码';

interface Ticket {
  ticket_hash: string;
  device_name: string;
  /** The sign-in that has let the computer in; null until then. */
  sign_in_id: string | null;
}

interface Device {
  id: string;
  client: number;
  device_name: string;
  created_at: string;
}

/**
 * Signing in on a computer. It shows a ticket as a code, which a signed-in phone confirms. Anybody may see the code, so
 * what it leads to is handed out for a secret that only the computer has.
 */
export const desktopLogin: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS desktop_tickets (
      ticket_hash TEXT PRIMARY KEY,
      secret_hash TEXT NOT NULL,
      device_name TEXT NOT NULL,
      expires_at INTEGER NOT NULL,
      sign_in_id TEXT
    );`,

  openOperations: {
    'POST /api/login/pcTicket': ({ service, input }) => {
      const [ticket, secret] = [randomBytes(16).toString('hex'), randomBytes(24).toString('hex')];
      service.db.run('DELETE FROM desktop_tickets WHERE expires_at <= ?', [service.now()]);
      service.db.run('INSERT INTO desktop_tickets VALUES (?, ?, ?, ?, NULL)', [
        hashSecret(ticket),
        hashSecret(secret),
        textIn(input, 'device_name', 50).trim() || 'Windows 电脑',
        service.now() + ticketLifetimeMs,
      ]);
      const expires_in = ticketLifetimeMs / 1000;
      return { ticket, secret, qr_code: `corvane://pc_login?ticket=${ticket}`, expires_in };
    },
    'POST /api/login/pcResult': ({ service, input }) => {
      const ticket = liveTicket(service, 'secret_hash', textIn(input, 'secret'));
      if (!ticket.sign_in_id) return { status: 'waiting' };
      // Spent, so that the secret can't bring back a computer that was signed out.
      service.db.run('DELETE FROM desktop_tickets WHERE ticket_hash = ?', [ticket.ticket_hash]);
      // Whoever was signed out meanwhile, perhaps by a new password, lets nobody in.
      const host = row<{ uid: number }>(
        service.db,
        'SELECT uid FROM sign_ins WHERE id = ? AND end_reason IS NULL',
        [ticket.sign_in_id],
      );
      if (!host) throw new Refusal(expired);
      const token = startSignIn(service, host.uid, desktopClient, ticket.device_name);
      return { status: 'confirmed', id: host.uid, token };
    },
  },

  operations: {
    'GET /api/login/pcTicket': ({ service, input }) => ({
      device_name: waitingTicket(service, textIn(input, 'ticket')).device_name,
    }),
    'POST /api/login/pcConfirm': ({ service, token, input }) => {
      const { ticket_hash } = waitingTicket(service, textIn(input, 'ticket'));
      service.db.run('UPDATE desktop_tickets SET sign_in_id = ? WHERE ticket_hash = ?', [token, ticket_hash]);
    },
    'GET /api/login/pcSession': ({ service, uid }) => {
      const device = devicesOf(service, uid).find(({ client }) => client === desktopClient);
      return { online: device !== undefined, device_name: device?.device_name ?? '' };
    },
    'POST /api/login/pcLogout': ({ service, uid }) =>
      endSignIns(service, uid, '已在手机上退出电脑登录', { client: desktopClient }),
    'GET /api/login/devices': ({ service, uid, token }: Call) =>
      devicesOf(service, uid).map(({ id, client, device_name, created_at }) => ({
        device_name,
        is_desktop: client === desktopClient,
        is_current: id === token,
        signed_in_at: created_at,
      })),
  },
};

function liveTicket(service: Service, column: 'ticket_hash' | 'secret_hash', secret: string): Ticket {
  const ticket = row<Ticket>(
    service.db,
    `SELECT ticket_hash, device_name, sign_in_id FROM desktop_tickets WHERE ${column} = ? AND expires_at > ?`,
    [hashSecret(secret), service.now()],
  );
  if (!ticket) throw new Refusal(expired);
  return ticket;
}

function waitingTicket(service: Service, secret: string): Ticket {
  const ticket = liveTicket(service, 'ticket_hash', secret);
  if (ticket.sign_in_id) throw new Refusal('该二维码已被使用，请在电脑上刷新后重新扫码');
  return ticket;
}

/** Where the user is signed in, the latest first. */
function devicesOf(service: Service, uid: number): Device[] {
  return rows<Device>(
    service.db,
    `SELECT id, client, device_name, created_at FROM sign_ins
     WHERE uid = ? AND end_reason IS NULL ORDER BY created_at DESC`,
    [uid],
  );
}
