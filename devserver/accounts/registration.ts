/*
 * Registers users by mobile number in steps: a free number gets a code, the code and a password
 * are exchanged for a ticket, and the ticket with a profile makes the account. The ticket row
 * carries the number, the password hash and the client from one request to the next. The code is
 * only checked when the ticket is issued and is spent once the account is made.
 */
import { randomBytes } from 'node:crypto';
import { intIn, textIn } from '../input';
import { bindInviter, inviterOf } from '../membership/invites';
import { row } from '../query';
import { type Call, type Family, Refusal, type Service } from '../Service';
import { checkNickname, checkPictureAddress, createUser, userById } from './accounts';
import { checkNewPassword, hashPassword } from './passwords';
import { setRegion } from './profileExtras';
import { hashSecret, startSignIn } from './signIns';
import { checkCode, checkMobile, sendCode, spendCode } from './smsCodes';

const purpose = 'register';
/**
 * Longer than the code's own 5 minutes: submitting looks at the ticket and not at the code again,
 * so the profile may be filled in slowly.
 */
const ticketLifetimeMs = 30 * 60_000;

interface Ticket {
  mobile: string;
  /**
   * Hashed before it is stored, so the plain password doesn't wait in the table for the profile.
   */
  password_hash: string;
  client: number;
  expires_at: number;
  /** The account made with this ticket, null until then. */
  uid: number | null;
}

export const registration: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS register_tickets (
      ticket_hash TEXT PRIMARY KEY,
      mobile TEXT NOT NULL,
      password_hash TEXT NOT NULL,
      client INTEGER NOT NULL,
      expires_at INTEGER NOT NULL,
      uid INTEGER
    );`,

  openOperations: {
    'POST /api/register/check-phone': (call) => {
      freeMobile(call);
      return {};
    },
    'POST /api/register/sms-code': (call) => sendCode(call.service, purpose, freeMobile(call)),
    'POST /api/register/verify-code': verify,
    'POST /api/register/submit': submit,
  },
};

/**
 * Shared by all the steps before the ticket, so a number that gets registered between two of them
 * is refused at the next.
 */
function freeMobile({ service, input }: Pick<Call, 'service' | 'input'>): string {
  if (textIn(input, 'country_code') !== '+86') throw new Refusal('当前仅支持中国大陆手机号注册');
  const mobile = checkMobile(textIn(input, 'mobile'));
  refuseTaken(service, mobile);
  return mobile;
}

function refuseTaken(service: Service, mobile: string): void {
  if (row(service.db, 'SELECT 1 FROM users WHERE mobile = ?', [mobile])) {
    throw new Refusal('该手机号已注册，请直接登录');
  }
}

/** The code stays good until the profile is submitted, so that a failed submission can be repeated. */
async function verify(call: Call) {
  const { service, input } = call;
  const mobile = freeMobile(call);
  const password = checkNewPassword(textIn(input, 'password'));
  checkCode(service, purpose, mobile, textIn(input, 'code'));
  service.db.run('DELETE FROM register_tickets WHERE expires_at <= ?', [service.now()]);
  const ticket = randomBytes(24).toString('hex');
  // Only the hash of the ticket is stored; the ticket itself exists in the answer alone. The
  // password is hashed before the insert runs, and the expiry is counted from after that.
  service.db.run('INSERT INTO register_tickets VALUES (?, ?, ?, ?, ?, NULL)', [
    hashSecret(ticket),
    mobile,
    await hashPassword(password),
    intIn(input, 'client'),
    service.now() + ticketLifetimeMs,
  ]);
  return { register_ticket: ticket };
}

/** Makes the account once; the same ticket again signs in to the same account. */
function submit({ service, input }: Call) {
  const key = hashSecret(textIn(input, 'register_ticket'));
  // Nothing in here awaits, so two submissions of one ticket can't both find its uid null. The
  // slow password hashing was already done in verify.
  return service.transaction(() => {
    const ticket = row<Ticket>(service.db, 'SELECT * FROM register_tickets WHERE ticket_hash = ?', [key]);
    // This also holds for a ticket that has made its account: after 30 minutes it can't be used to
    // sign in again.
    if (!ticket || ticket.expires_at <= service.now()) throw new Refusal('注册已超时，请重新获取验证码');
    // With a uid already set, the profile in the request is ignored and only a new sign-in is
    // started.
    const id = ticket.uid ?? register(service, ticket, input);
    service.db.run('UPDATE register_tickets SET uid = ? WHERE ticket_hash = ?', [id, key]);
    const { username, vemo_id } = userById(service, id);
    return { token: startSignIn(service, id, ticket.client), id, username, vemo_id };
  });
}

function register(service: Service, ticket: Ticket, input: Call['input']): number {
  // Checked again because the number may have been taken since the ticket was issued, for example
  // through a second ticket for the same number.
  refuseTaken(service, ticket.mobile);
  const id = createUser(service, {
    nickname: checkNickname(textIn(input, 'nickname')),
    avatar: checkPictureAddress(textIn(input, 'avatar').trim()),
    mobile: ticket.mobile,
    sign: textIn(input, 'sign', 200),
    password_hash: ticket.password_hash,
  });
  setRegion(service, id, textIn(input, 'region', 100).trim());
  // The code may come from a clipboard: one that is none must not stop anybody.
  const inviter = inviterOf(service, textIn(input, 'invite_code', 100));
  if (inviter) bindInviter(service, id, inviter);
  // Comes last, after everything that may refuse the profile.
  spendCode(service, purpose, ticket.mobile);
  return id;
}
