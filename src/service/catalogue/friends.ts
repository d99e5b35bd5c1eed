/*
 * Builds the requests about friends, friend requests, profile and privacy on a given ApiClient.
 * Most operations are a single call whose reader shapes the reply into users, maps or nothing.
 * Contact matching is the exception: it loads its own module when first needed and hands it both
 * the client and the user search defined here.
 */
import { type JsonMap, textOf } from '@/base';
import type { ApiClient } from '../ApiClient';
import { ApiException } from '../ApiException';
import { FriendUser } from '../FriendUser';
import { listOfMaps, listOfModels, mapResult, nothing, nothingInMap } from '../results';
import type { PhoneContact } from './matchContacts';

const users = listOfModels(FriendUser.fromJson);

/** Friends, friend requests, other users and the user's own settings. */
export const friendOperations = (api: ApiClient) => {
  // Stands outside the returned object because matchContacts passes it on as a plain function,
  // besides being offered to callers.
  const searchUsers = (keyword: string) => api.get('/api/im/user/search', { keyword }, users);

  return {
    friendList: () => api.get('/api/im/friend/list', {}, users),

    applyList: (direction: 'recv' | 'send') =>
      api.get('/api/im/friend/apply/list', { direction }, listOfMaps),

    // A groupId or source of blanks only becomes undefined, while the message is passed untouched,
    // even when empty.
    applyFriend: (toUid: number, message: string, { groupId = '', source = '' } = {}) =>
      api.post(
        '/api/im/friend/apply',
        {
          to_uid: toUid,
          message,
          group_id: groupId.trim() || undefined,
          source: source.trim() || undefined,
        },
        mapResult,
      ),

    /** Accepts the request. */
    handleApply: (applyId: string) =>
      api.post('/api/im/friend/apply/handle', { apply_id: applyId, action: 'accept' }, nothingInMap),

    remarkFriend: (friendId: number, remark: string) =>
      api.post('/api/im/friend/remark', { friend_id: friendId, remark }, nothing),

    /** What isn't given stays as it is. */
    setFriendPerm: (
      friendId: number,
      perm: { chatOnly?: boolean; hideMyMoments?: boolean; hideTheirMoments?: boolean; tags?: string },
    ) =>
      api.post(
        '/api/im/friend/perm',
        {
          friend_id: friendId,
          chat_only: perm.chatOnly ?? null,
          hide_my_moments: perm.hideMyMoments ?? null,
          hide_their_moments: perm.hideTheirMoments ?? null,
          tags: perm.tags ?? null,
        },
        mapResult,
      ),

    // One call works both ways: true puts the friend on the blacklist and false takes them off.
    blackFriend: (friendId: number, black: boolean) =>
      api.post('/api/im/friend/black', { friend_id: friendId, black }, nothing),

    deleteFriend: (friendId: number) => api.post('/api/im/friend/delete', { friend_id: friendId }, nothing),

    deleteFriendsBatch: (friendIds: number[]) =>
      api.post('/api/im/friend/delete/batch', { friend_ids: friendIds }, mapResult),

    zombieFans: () => api.get('/api/im/friend/zombie', {}, mapResult),

    searchUsers,

    userCard: (userId: number) => api.get('/api/im/user/card', { user_id: userId }, mapResult),

    /** The users who own these phone numbers, remarked with the contact's name. Only one page loads the code for it. */
    matchContacts: async (contacts: PhoneContact[]) => {
      // A module that fails to load is reported as an ApiException with code -1 and a text meaning
      // "network error", so callers can treat it like a failed request. The catch covers the
      // loading only; errors from the matching itself pass through unchanged.
      const { matchContacts } = await import('./matchContacts').catch(() => {
        throw new ApiException(-1, '网络异常', true);
      });
      return matchContacts(api, searchUsers, contacts);
    },

    privacyPrefs: () => api.get('/api/im/privacy/prefs', {}, mapResult),

    // The keys go out as given, so they must already be in the service's form. The same holds for
    // updateProfileExtra.
    updatePrivacyPrefs: (changes: JsonMap) => api.post('/api/im/privacy/prefs', changes, mapResult),

    profileExtra: () => api.get('/api/im/profile/extra', {}, mapResult),

    updateProfileExtra: (changes: JsonMap) => api.post('/api/im/profile/extra', changes, mapResult),

    // Picks the region out of the reply and gives it as text, not as a map.
    addressLastRegion: () =>
      api.get('/api/im/address/last_region', {}, (data) => textOf(mapResult(data).region)),
  };
};
