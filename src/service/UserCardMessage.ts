import { intOf, isMap, type JsonMap, lineOf, textOf } from '@/base';

/** A recommended user, in the form in which a message carries it. */
export type UserCard = { user_id: number; nickname: string; username: string; avatar: string };

/**
 * The content of a message that recommends a user. Where the service doesn't take the "user_card" kind, the card
 * travels inside a text message, and clients that know cards still show it as one.
 */
export const UserCardMessage = {
  normalizeCard(map: JsonMap): UserCard {
    return {
      user_id: intOf(map.user_id),
      nickname: lineOf(map.nickname).trim(),
      username: lineOf(map.username).trim(),
      avatar: textOf(map.avatar),
    };
  },

  parseFromContent(content: JsonMap, msgType: string): UserCard | undefined {
    if (msgType === 'user_card') return UserCardMessage.normalizeCard(content);
    return isMap(content.user_card) ? UserCardMessage.normalizeCard(content.user_card) : undefined;
  },

  previewName(card: JsonMap): string {
    return lineOf(card.nickname).trim() || lineOf(card.username).trim();
  },

  textEnvelope(card: JsonMap): { text: string; user_card: UserCard } {
    const user_card = UserCardMessage.normalizeCard(card);
    return { text: `[名片]${UserCardMessage.previewName(user_card)}`, user_card };
  },

  /** Whether the service refused the card kind, so that the text form is worth a try. */
  isUnsupportedUserCardError(error: unknown): boolean {
    const text = String(error);
    return text.includes('unsupported msg_type') && text.includes('user_card');
  },
};
