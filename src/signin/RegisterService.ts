/*
 * Sends the four requests of a registration: check the number, send a code, trade the code for a
 * ticket, submit the profile with that ticket. The class keeps no state between them, so the
 * caller has to carry the ticket over and keep the order.
 */
import { type JsonMap, requiredMap } from '@/base';
import { type ApiClient, apiClient, clientKind } from '@/service';

interface Profile {
  ticket: string;
  nickname: string;
  avatar: string;
  region: string;
  inviteCode: string;
}

/** Only mainland numbers can register. */
const country_code = '+86';

export class RegisterService {
  constructor(private readonly api: Pick<ApiClient, 'post'>) {}

  /** Fails when the number may not register. */
  async checkPhone(mobile: string): Promise<void> {
    await this.post('check-phone', { country_code, mobile });
  }

  sendSms(mobile: string, voice: boolean): Promise<JsonMap> {
    return this.post('sms-code', { country_code, mobile, voice });
  }

  /** Exchanges the code for a registration ticket. */
  verifyCode(mobile: string, code: string, password: string): Promise<JsonMap> {
    // The password travels with the code here; submit sends no password, just the ticket.
    return this.post('verify-code', { country_code, mobile, code, password, client: clientKind });
  }

  submit({ ticket, nickname, avatar, region, inviteCode }: Profile): Promise<JsonMap> {
    // Blank optional texts go out as undefined, not as an empty string: a region of '  ' trims to
    // '' and falls through the ||.
    return this.post('submit', {
      register_ticket: ticket,
      nickname,
      avatar,
      sign: '',
      region: region.trim() || undefined,
      invite_code: inviteCode.trim() || undefined,
    });
  }

  private post(operation: string, body: object): Promise<JsonMap> {
    // The operation completes the path, so 'submit' goes to /api/register/submit.
    return this.api.post(`/api/register/${operation}`, body, requiredMap);
  }
}

export const registerService = new RegisterService(apiClient);
