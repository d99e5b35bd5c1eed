/*
 * Maps each operation on conversations, messages and favourites to one request on the ApiClient it
 * is given. An operation translates its camelCase arguments to the service's snake_case keys and
 * passes a reader that turns the reply into its result. Some readers build models, while others
 * hand on plain maps or drop the reply. Nothing is kept between calls, so callers must bring their
 * own copies up to date after a change.
 */
import { clamp, cutText, isMap, type JsonMap, type JsonValue, requiredMap, textOf } from '@/base';
import type { ApiClient } from '../ApiClient';
import { ChatMessage } from '../ChatMessage';
import { ConversationItem } from '../ConversationItem';
import { listOfMaps, listOfModels, mapOrEmpty, mapResult, model, nothing, nothingInMap } from '../results';

/**
 * The static fromJson is handed over without its class, here and in the two list readers below, so
 * it must not rely on "this".
 */
const conversation = model(ConversationItem.fromJson);
const conversations = listOfModels(ConversationItem.fromJson);
const messages = listOfModels(ChatMessage.fromJson);

/**
 * A reply without a list of ids reads as no ids, and empty ids are dropped: ['a', ''] becomes
 * ['a'].
 */
const messageIds = (data: JsonValue): string[] => {
  const ids = mapResult(data).msg_ids;
  return Array.isArray(ids) ? ids.map((id) => textOf(id)).filter((id) => id !== '') : [];
};

/**
 * A new preference needs a line here and one in setConversationPref, which names each key by hand.
 */
export interface ConversationPref {
  pinned?: boolean;
  muted?: boolean;
  deleted?: boolean;
  background?: string;
  clearBackground?: boolean;
  clearHistory?: boolean;
  folded?: boolean;
  groupRemark?: string;
  saved?: boolean;
  showMemberNick?: boolean;
  /** ISO-8601 in UTC. */
  noticeReadAt?: string;
  muteExceptAtMe?: boolean;
  muteExceptAtAll?: boolean;
  muteExceptNotice?: boolean;
  screenshotTip?: boolean;
  readReceipt?: boolean;
}

/** Conversations, messages and favourites. */
export const conversationOperations = (api: ApiClient) => ({
  conversationList: () => api.get('/api/im/conversation/list', {}, conversations),

  openConversation: (peerUid: number) =>
    api.post('/api/im/conversation/open', { peer_uid: peerUid }, conversation),

  // Uses the same endpoint and reader as openConversation. The file_helper flag marks the request,
  // and peer_uid is 0 because there is no peer to name.
  openFileHelper: () =>
    api.post('/api/im/conversation/open', { file_helper: true, peer_uid: 0 }, conversation),

  // Preferences that aren't given are passed on as undefined, not as null, while false is passed
  // as a real value. So { muted: false } carries an explicit false for muted and leaves pinned
  // undefined.
  setConversationPref: (conversationId: string, pref: ConversationPref) =>
    api.post(
      '/api/im/conversation/pref',
      {
        conversation_id: conversationId,
        pinned: pref.pinned,
        muted: pref.muted,
        deleted: pref.deleted,
        background: pref.background,
        clear_background: pref.clearBackground,
        clear_history: pref.clearHistory,
        folded: pref.folded,
        group_remark: pref.groupRemark,
        saved: pref.saved,
        show_member_nick: pref.showMemberNick,
        notice_read_at: pref.noticeReadAt,
        mute_except_at_me: pref.muteExceptAtMe,
        mute_except_at_all: pref.muteExceptAtAll,
        mute_except_notice: pref.muteExceptNotice,
        screenshot_tip: pref.screenshotTip,
        read_receipt: pref.readReceipt,
      },
      mapResult,
    ),

  // The conversation is named by its id alone, so peer_uid is null, as in markUnread.
  clearUnread: (conversationId: string) =>
    api.post('/api/im/conversation/read', { conversation_id: conversationId, peer_uid: null }, nothing),

  markUnread: (conversationId: string) =>
    api.post('/api/im/conversation/unread', { conversation_id: conversationId, peer_uid: null }, nothing),

  reportConversationScreenshot: (conversationId: string) =>
    api.post('/api/im/conversation/screenshot_report', { conversation_id: conversationId }, nothingInMap),

  reportGroupScreenshot: (groupId: string) =>
    api.post('/api/im/group/screenshot_report', { group_id: groupId }, nothingInMap),

  /** The time bounds are ISO-8601 in UTC. */
  conversationSearch: (search: {
    conversationId: string;
    /**
     * An empty category, keyword or time bound is turned into undefined, so a cleared search field
     * is not passed as an empty filter. One search asks for at most 50 entries.
     */
    category?: string;
    keyword?: string;
    timeFrom?: string;
    timeTo?: string;
  }) =>
    api.get(
      '/api/im/conversation/search',
      {
        conversation_id: search.conversationId,
        category: search.category || undefined,
        keyword: search.keyword || undefined,
        time_from: search.timeFrom || undefined,
        time_to: search.timeTo || undefined,
        limit: 50,
      },
      listOfMaps,
    ),

  // The ids in "of" choose the history. Empty text ids become undefined, but peerUid is passed as
  // it is, even when 0, and nothing here checks that one of them is given. The reply may be a bare
  // list or a map with the messages under "list"; a map without that key is read as null.
  messageHistory: (
    limit: number,
    of: { peerUid?: number; groupId?: string; conversationId?: string; aroundMsgId?: string },
  ) =>
    api.get(
      '/api/im/message/history',
      {
        peer_uid: of.peerUid,
        group_id: of.groupId || undefined,
        conversation_id: of.conversationId || undefined,
        around_msg_id: of.aroundMsgId || undefined,
        limit,
      },
      (data) => messages(isMap(data) ? (data.list ?? null) : data),
    ),

  hiddenMessageIds: (conversationId: string) =>
    api.get('/api/im/message/hidden', { conversation_id: conversationId }, messageIds),

  hideMessages: (conversationId: string, msgIds: string[]) =>
    api.post('/api/im/message/hide', { conversation_id: conversationId, msg_ids: msgIds }, nothing),

  messageReceipts: (msgId: string) => api.get('/api/im/message/receipts', { msg_id: msgId }, mapResult),

  /** Sends over REST and gives the message as the service stored it. */
  sendChatMessage: (message: {
    groupId?: string;
    /**
     * Only a positive uid is passed on: 42 stays 42, while 0 becomes undefined, so a group message
     * can leave it at 0.
     */
    toUid?: number;
    conversationId?: string;
    /**
     * The kind and the content travel as given, so the caller must make them match.
     */
    msgType: string;
    content: JsonMap;
    /**
     * An empty id is left undefined. The reply comes back as a plain map and must be one, so the
     * caller builds the message model itself.
     */
    clientMsgId?: string;
  }) =>
    api.post(
      '/api/im/chat/send',
      {
        group_id: message.groupId || undefined,
        to_uid: message.toUid && message.toUid > 0 ? message.toUid : undefined,
        conversation_id: message.conversationId || undefined,
        msg_type: message.msgType,
        content: message.content,
        client_msg_id: message.clientMsgId || undefined,
      },
      requiredMap,
    ),

  globalSearch: (keyword: string) => api.get('/api/im/search', { keyword, limit: 20 }, mapResult),

  // The limit is held between 1 and 100: 0 asks for 1 and 500 asks for 100.
  favoriteList: (limit = 50) => api.get('/api/im/favorite/list', { limit: clamp(limit, 1, 100) }, listOfMaps),

  // The preview is cut to 200 and the source name to 80 before sending, while the content goes
  // whole.
  addFavorite: (favorite: {
    msgId: string;
    msgType: string;
    content: JsonMap;
    fromUid: number;
    conversationId: string;
    preview: string;
    sourceName: string;
  }) =>
    api.post(
      '/api/im/favorite/add',
      {
        msg_id: favorite.msgId,
        msg_type: favorite.msgType,
        content: favorite.content,
        from_uid: favorite.fromUid,
        conversation_id: favorite.conversationId,
        preview: cutText(favorite.preview, 200),
        source_name: cutText(favorite.sourceName, 80),
      },
      mapOrEmpty,
    ),

  // An omitted starred or tags is passed as undefined. An empty tags list is passed as a list, so
  // it is not the same as leaving tags out.
  updateFavorite: (favId: string, { starred, tags }: { starred?: boolean; tags?: string[] }) =>
    api.post('/api/im/favorite/update', { fav_id: favId, starred, tags }, mapResult),

  // Takes the favourite's own id, not the id of the message that was saved.
  deleteFavorite: (favId: string) => api.post('/api/im/favorite/delete', { fav_id: favId }, nothing),
});
