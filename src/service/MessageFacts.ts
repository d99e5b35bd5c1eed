/*
 * Gives typed readings of a chat message whose content is an open JSON map. The constructor lays
 * the given fields over the defaults, and the getters work out their answers from those fields at
 * each access and store nothing. Several content keys serve more than one kind of message, such as
 * name for files and locations or thumb for media and shared moments, so a getter's answer has
 * meaning only once the kind is known. The user card is the exception: it is looked for in the
 * content as well as by kind.
 */
import { cutFileName, firstOf, intOf, type JsonMap, type JsonValue, lineOf, textOf } from '@/base';
import { assignGiven } from './assignGiven';
import { MediaUrl } from './MediaUrl';
import { type UserCard, UserCardMessage } from './UserCardMessage';

/**
 * The stored fields without the getters. The constructor takes any part of them, and a whole
 * message fits too, which is what makes copying work.
 */
export interface ChatMessageFields {
  readonly msgId: string;
  readonly fromUid: number;
  readonly toUid: number;
  readonly conversationId: string;
  readonly msgType: string;
  readonly content: JsonMap;
  readonly chatType: string;
  readonly groupId: string;
  readonly status: string;
  readonly createdAt: string;
  readonly clientMsgId: string;
  readonly visibleUids: readonly number[];
  readonly readUids: readonly number[];
  readonly readCount: number;
  readonly receiverCount: number;
}

/** What a chat message of any kind says, read from its content. */
export class MessageFacts implements ChatMessageFields {
  readonly msgId: string = '';
  readonly fromUid: number = 0;
  readonly toUid: number = 0;
  readonly conversationId: string = '';
  readonly msgType: string = 'text';
  readonly content: JsonMap = { text: '' };
  /** "private" or "group". */
  readonly chatType: string = 'private';
  readonly groupId: string = '';
  /** "sent", "sending", "failed", "recalled" and whatever the service sends. */
  readonly status: string = 'sent';
  readonly createdAt: string = '';
  /** The id that the sending client chose. Unique per sender only. */
  readonly clientMsgId: string = '';
  /** Who may see the message; empty means everyone. */
  readonly visibleUids: readonly number[] = [];
  readonly readUids: readonly number[] = [];
  readonly readCount: number = 0;
  readonly receiverCount: number = 0;

  /** Later fields win over earlier ones, so a changed copy is `new ChatMessage(message, { msgId })`. */
  constructor(...fields: Partial<ChatMessageFields>[]) {
    // The defaults above are already set when this runs, so an undefined field keeps its default:
    // { msgId: 'a', status: undefined } leaves status at 'sent'. A subclass that gives one of
    // these fields its own initial value would set it after this call and lose the given one.
    // Copies share content and the uid lists with their source.
    assignGiven<ChatMessageFields>(this, ...fields);
  }

  get isImage(): boolean {
    return this.msgType === 'image';
  }
  get isVideo(): boolean {
    return this.msgType === 'video';
  }
  get isVoice(): boolean {
    return this.msgType === 'voice';
  }
  get isFile(): boolean {
    return this.msgType === 'file';
  }
  get isLocation(): boolean {
    return this.msgType === 'location';
  }
  get isRedPacket(): boolean {
    return this.msgType === 'red_packet';
  }
  get isTransfer(): boolean {
    return this.msgType === 'transfer';
  }
  get isMomentShare(): boolean {
    return this.msgType === 'moment_share';
  }
  get isChatHistory(): boolean {
    return this.msgType === 'chat_history';
  }
  get isCall(): boolean {
    return this.msgType === 'call';
  }
  get isSystem(): boolean {
    return this.msgType === 'system';
  }
  get isRecalled(): boolean {
    return this.status === 'recalled';
  }
  get isGroup(): boolean {
    return this.chatType === 'group';
  }
  /** The message is gone, and the viewer neither sent nor recalled it. */
  isRecallOfOthers(viewerUid: number): boolean {
    // With viewer 7 and a recalled message from 5, recall_by 5 gives true, while recall_by 7 gives
    // false because the viewer recalled it.
    return this.isRecalled && this.fromUid !== viewerUid && intOf(this.content.recall_by) !== viewerUid;
  }

  get text(): string {
    return textOf(this.content.text);
  }
  get systemEvent(): string {
    return textOf(this.content.event);
  }
  get atAll(): boolean {
    // Only the boolean true counts; 1 or "true" does not.
    return this.content.at_all === true;
  }
  get atUids(): number[] {
    return userIds(this.content.at_uids);
  }

  get mediaUrl(): string {
    return textOf(firstOf(this.content, 'url', 'path'));
  }
  get mediaThumbUrl(): string {
    // An image can stand in for its own missing thumbnail. Other kinds give an empty text, since
    // their media URL need not be a picture.
    return textOf(firstOf(this.content, 'thumb', 'cover', 'poster')) || (this.isImage ? this.mediaUrl : '');
  }
  get mediaOriginUrl(): string {
    return textOf(firstOf(this.content, 'origin_url', 'origin', 'origin_path')).trim();
  }
  /** Whether a separate original picture exists. One file reached through two hosts is not one. */
  get hasOriginalImage(): boolean {
    const origin = this.mediaOriginUrl;
    const shown = this.mediaUrl.trim();
    // An origin without a shown URL still counts as an original. Otherwise the cache keys decide,
    // and an origin without a key counts as different, because two empty keys would compare as
    // equal.
    if (!origin || origin === shown) return false;
    if (!shown) return true;
    const key = MediaUrl.cacheKey(origin);
    return !key || key !== MediaUrl.cacheKey(shown);
  }
  get mediaWidth(): number {
    return intOf(firstOf(this.content, 'width', 'w'));
  }
  get mediaHeight(): number {
    return intOf(firstOf(this.content, 'height', 'h'));
  }
  get durationSec(): number {
    return intOf(this.content.duration);
  }

  get fileName(): string {
    return cutFileName(textOf(this.content.name, '文件'), 240);
  }
  get fileSize(): number {
    return intOf(this.content.size);
  }

  get locationName(): string {
    return lineOf(firstOf(this.content, 'name', 'title')).trim();
  }
  get locationAddress(): string {
    return lineOf(this.content.address).trim();
  }
  get locationLat(): number {
    return realOf(firstOf(this.content, 'lat', 'latitude'));
  }
  get locationLng(): number {
    return realOf(firstOf(this.content, 'lng', 'longitude'));
  }

  get moneyFen(): number {
    return intOf(this.content.amount);
  }
  get moneyStatus(): string {
    // This is the state of the money inside the content, apart from the message's own status
    // field.
    return textOf(this.content.status, 'pending');
  }

  get momentShareId(): string {
    return textOf(this.content.moment_id).trim();
  }
  get momentShareText(): string {
    return lineOf(this.content.content).trim();
  }
  get momentShareNick(): string {
    return lineOf(this.content.nickname).trim();
  }
  get momentShareThumb(): string {
    return textOf(firstOf(this.content, 'thumb', 'cover')).trim();
  }
  get momentShareImageCount(): number {
    return intOf(this.content.image_count);
  }

  get userCardData(): UserCard | undefined {
    // Parsed anew at each access, so two reads give different objects with equal values.
    return UserCardMessage.parseFromContent(this.content, this.msgType);
  }
  get isUserCard(): boolean {
    // Asks for the card, not the kind: a message of kind "text" with a user_card map in its
    // content is a user card too.
    return this.userCardData !== undefined;
  }
}

export function userIds(value: JsonValue | undefined): number[] {
  // Anything but a list gives an empty list, and ids below 1 are dropped: [3, 0, -1] becomes [3].
  // Order and duplicates stay.
  return Array.isArray(value) ? value.map((item) => intOf(item)).filter((uid) => uid > 0) : [];
}

function realOf(value: JsonValue | undefined): number {
  // Text that is no finite number gives 0, so a coordinate of 0 may also mean that none could be
  // read.
  const number = Number(textOf(value));
  return Number.isFinite(number) ? number : 0;
}
