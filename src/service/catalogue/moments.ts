/*
 * Turns every action on moments into one request through the client handed in, renaming arguments
 * to the snake_case fields of the service and picking a parser for the reply. The parser decides
 * how strict a call is: `requiredMap` fails on absent data, `listOfMaps` takes it as an empty
 * list, and `nothing` looks at none of it. No state is kept, so paging and refreshing lie with the
 * caller.
 */
import { type JsonValue, requiredMap, textOf } from '@/base';
import type { ApiClient } from '../ApiClient';
import { listOfMaps, mapResult, nothing } from '../results';

/**
 * Shared by reading and setting a cover, so both give the same kind of text; a reply without a
 * cover reads as ''.
 */
const cover = (data: JsonValue) => textOf(mapResult(data).cover);

export const momentOperations = (api: ApiClient) => ({
  // An empty `beforeId` is turned into undefined, so that the first page doesn't ask for what lies
  // before an empty id.
  momentFeed: (beforeId = '') =>
    api.get('/api/im/moment/feed', { limit: 30, before_id: beforeId || undefined }, listOfMaps),

  momentMine: (limit = 30) => api.get('/api/im/moment/mine', { limit }, listOfMaps),

  momentUser: (userId: number, limit = 30) =>
    api.get('/api/im/moment/user', { user_id: userId, limit }, listOfMaps),

  momentDetail: (momentId: string) => api.get('/api/im/moment/detail', { moment_id: momentId }, requiredMap),

  /** The pictures are addresses of uploaded ones. */
  publishMoment: (content: string, images: string[]) =>
    api.post(
      '/api/im/moment/publish',
      { content, images, location: '', visibility: 'friends', visible_uids: [] },
      requiredMap,
    ),

  deleteMoment: (momentId: string) => api.post('/api/im/moment/delete', { moment_id: momentId }, nothing),

  likeMoment: (momentId: string) => api.post('/api/im/moment/like', { moment_id: momentId }, requiredMap),

  unlikeMoment: (momentId: string) => api.post('/api/im/moment/unlike', { moment_id: momentId }, requiredMap),

  /** `replyToUid` is 0 for a comment that answers nobody. */
  commentMoment: (
    momentId: string,
    content: string,
    { image = '', replyToUid = 0, replyToCommentId = '' } = {},
  ) =>
    api.post(
      '/api/im/moment/comment',
      {
        moment_id: momentId,
        content,
        image: image.trim() || undefined,
        reply_to_uid: replyToUid,
        reply_to_comment_id: replyToCommentId || undefined,
      },
      requiredMap,
    ),

  reactMomentComment: (commentId: string, emoji: string) =>
    api.post('/api/im/moment/comment/react', { comment_id: commentId, emoji }, requiredMap),

  deleteMomentComment: (commentId: string) =>
    api.post('/api/im/moment/comment/delete', { comment_id: commentId }, nothing),

  momentInteractions: () => api.get('/api/im/moment/interactions', { limit: 80 }, listOfMaps),

  momentInteractionsUnread: () => api.get('/api/im/moment/interactions/unread', {}, mapResult),

  // Takes no ids, so it can't mark a single interaction.
  markMomentInteractionsRead: () => api.post('/api/im/moment/interactions/read', {}, nothing),

  /** The user's own cover without a user id. */
  getMomentCover: (userId = 0) =>
    api.get('/api/im/moment/cover', { user_id: userId > 0 ? userId : undefined }, cover),

  // Resolves to the cover in the reply, which needn't equal `address`.
  setMomentCover: (address: string) => api.post('/api/im/moment/cover', { cover: address }, cover),
});
