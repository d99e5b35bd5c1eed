import { leadsTo, parseAppLink, valueIn } from './AppLink';

export interface PcLoginQrPayload {
  /** Names the computer that waits to be signed in. */
  ticket: string;
}

const shortestTicket = 8;

export function parsePcLoginQrPayload(text: string): PcLoginQrPayload | undefined {
  const link = parseAppLink(text);
  const ticket = link && leadsTo(link, 'pc_login') ? (valueIn(link, 'ticket') ?? '').trim() : '';
  return ticket.length < shortestTicket ? undefined : { ticket };
}
