/*
 * Keeps one account as an immutable record that converts to and from a JSON map; a missing userId
 * reads as 0, which the reader in TokenStorage then filters out.
 */
import { type JsonMap, lineOf, requiredInt, textOf } from '@/base';

/** An account that the switcher offers. */
export class SavedAccount {
  constructor(
    readonly userId: number,
    readonly token: string,
    readonly username = '',
    readonly nickname = '',
    readonly avatar = '',
  ) {}

  static fromJson(map: JsonMap): SavedAccount {
    return new SavedAccount(
      requiredInt(map.userId ?? 0, 'userId'),
      textOf(map.token),
      lineOf(map.username),
      lineOf(map.nickname),
      textOf(map.avatar),
    );
  }

  toJson(): JsonMap {
    const { userId, token, username, nickname, avatar } = this;
    return { userId, token, username, nickname, avatar };
  }

  /**
   * The token must be given anew. An omitted text keeps its old value, but an empty one replaces
   * it.
   */
  copyWith(change: { token: string; username?: string; nickname?: string; avatar?: string }): SavedAccount {
    const { username = this.username, nickname = this.nickname, avatar = this.avatar } = change;
    return new SavedAccount(this.userId, change.token, username, nickname, avatar);
  }
}
