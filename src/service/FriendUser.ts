import { firstOf, type JsonMap, lineOf, requiredInt, textOf } from '@/base';
import { assignGiven } from './assignGiven';

type FriendUserFields = Omit<FriendUser, 'displayName' | 'toJson' | 'copyWith'>;

/** Another user, as contact lists, searches and conversation rows carry them. */
export class FriendUser {
  readonly id: number = 0;
  readonly nickname: string = '';
  /** The account ID when the user has one, else the user name. */
  readonly username: string = '';
  readonly avatar: string = '';
  /** The viewer's private alias for this user. */
  readonly remark: string = '';
  /** "black" marks a user on the viewer's blacklist. */
  readonly status: string = 'normal';
  /** "none", "friend", "applying" or "file_helper". */
  readonly relation: string = 'none';
  readonly chatOnly: boolean = false;
  readonly hideMyMoments: boolean = false;
  readonly hideTheirMoments: boolean = false;
  readonly tags: string = '';

  constructor(...fields: Partial<FriendUserFields>[]) {
    assignGiven<FriendUserFields>(this, ...fields);
  }

  static fromJson(map: JsonMap): FriendUser {
    return new FriendUser({
      id: requiredInt(firstOf(map, 'id', 'friend_id') ?? 0, 'id'),
      nickname: lineOf(map.nickname),
      username: lineOf(firstOf(map, 'vemo_id', 'vemoId')).trim() || lineOf(map.username).trim(),
      avatar: textOf(map.avatar),
      remark: lineOf(map.remark),
      status: textOf(map.status, 'normal'),
      relation: textOf(map.relation, 'none'),
      chatOnly: map.chat_only === true,
      hideMyMoments: map.hide_my_moments === true,
      hideTheirMoments: map.hide_their_moments === true,
      tags: textOf(map.tags),
    });
  }

  toJson(): JsonMap {
    return {
      id: this.id,
      nickname: this.nickname,
      username: this.username,
      vemo_id: this.username,
      avatar: this.avatar,
      remark: this.remark,
      status: this.status,
      relation: this.relation,
      chat_only: this.chatOnly,
      hide_my_moments: this.hideMyMoments,
      hide_their_moments: this.hideTheirMoments,
      tags: this.tags,
    };
  }

  copyWith(changes: Partial<FriendUserFields>): FriendUser {
    return new FriendUser(this, changes);
  }

  get displayName(): string {
    return this.remark || this.nickname || this.username || (this.id > 0 ? `用户${this.id}` : '');
  }
}
