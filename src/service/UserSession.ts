import { type JsonMap, lineOf, ParseError, requiredInt, textOf } from '@/base';

interface UserFields {
  id: number;
  token: string;
  username?: string;
  nickname?: string;
  avatar?: string;
  sex?: string;
  mobile?: string;
  sign?: string;
  vemoId?: string;
  isProfileKnown?: boolean;
}

/** The signed-in user. Texts are empty while unknown. */
export class UserSession {
  readonly id: number;
  readonly token: string;
  readonly username: string;
  readonly nickname: string;
  readonly avatar: string;
  readonly sex: string;
  readonly mobile: string;
  readonly sign: string;
  /** The account ID that the user chose. */
  readonly vemoId: string;
  /** Whether the service has told all this. The device keeps the names and the face only. */
  readonly isProfileKnown: boolean;

  constructor(fields: UserFields) {
    this.id = fields.id;
    this.token = fields.token;
    this.username = fields.username ?? '';
    this.nickname = fields.nickname ?? '';
    this.avatar = fields.avatar ?? '';
    this.sex = fields.sex ?? '';
    this.mobile = fields.mobile ?? '';
    this.sign = fields.sign ?? '';
    this.vemoId = fields.vemoId ?? '';
    this.isProfileKnown = fields.isProfileKnown ?? false;
  }

  static fromLogin(reply: JsonMap, username: string): UserSession {
    if (typeof reply.token !== 'string') throw new ParseError('token is not a text');
    return new UserSession({ id: requiredInt(reply.id, 'id'), token: reply.token, username });
  }

  copyWithProfile(profile: JsonMap): UserSession {
    return new UserSession({
      id: this.id,
      token: this.token,
      username: lineOf(profile.username, this.username),
      nickname: lineOf(profile.nickname, this.nickname),
      avatar: textOf(profile.avatar, this.avatar),
      sex: textOf(profile.sex, this.sex),
      mobile: textOf(profile.mobile, this.mobile),
      sign: textOf(profile.sign, this.sign),
      vemoId: textOf(profile.vemoId ?? profile.vemo_id, this.vemoId),
      isProfileKnown: this.isProfileKnown,
    });
  }

  copyWith(change: Partial<UserFields>): UserSession {
    return new UserSession({ ...this, ...change });
  }

  /** Empty when there is none, and undefined while nobody knows. */
  get boundMobile(): string | undefined {
    return this.mobile.trim() || (this.isProfileKnown ? '' : undefined);
  }

  /** The account ID shown to the user. */
  get parleyId(): string {
    return this.vemoId.trim() || this.username;
  }
}
