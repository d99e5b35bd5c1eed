/*
 * Re-exports what the rest of the app may use of the service and builds the objects it shares.
 * They are made on import, in the order in which they need each other: storage, client, sign-in,
 * then the API. Only the code for preparing pictures waits behind a promise until a picture needs
 * it.
 */
import { httpTransport, preferences } from '@/platform';
import { ApiClient } from './ApiClient';
import { ApiException } from './ApiException';
import { AuthService } from './AuthService';
import type { ImagePrepare } from './ChatImagePrepare';
import { createImApi } from './ImApiService';
import { TokenStorage } from './TokenStorage';

export * from './ApiClient';
export * from './ApiException';
export * from './AppConfig';
export * from './AuthService';
export type { ImagePrepare } from './ChatImagePrepare';
export * from './ChatMessage';
export * from './ConversationItem';
export type { ConversationPref } from './catalogue/conversations';
export type { PhoneContact } from './catalogue/matchContacts';
export * from './FriendUser';
export * from './faces';
export * from './GroupInfo';
export * from './ImApiService';
export * from './limits';
export * from './MediaUrl';
export type { ChatMessageFields, MessageFacts } from './MessageFacts';
export * from './SavedAccount';
export * from './TokenStorage';
export * from './UserCardMessage';
export * from './UserSession';
export { registerPreview } from './wordsFor';

/**
 * The client and the sign-in get this same instance, so they work on the same tokens.
 */
export const tokenStorage = new TokenStorage(preferences);
export const apiClient = new ApiClient(httpTransport, tokenStorage);
export const authService = new AuthService(apiClient, tokenStorage);

/**
 * Holds the promise, not the result, so pictures begun at the same time share one import and one
 * instance.
 */
let preparing: Promise<ImagePrepare> | undefined;
/** Few sessions begin with a picture, so its code comes with the first. */
const loadPrepare = () => {
  preparing ??= import('./ChatImagePrepare').then(
    ({ ChatImagePrepare }) => new ChatImagePrepare(),
    () => {
      // Otherwise `??=` would keep the rejected promise and fail every later picture too.
      preparing = undefined;
      throw new ApiException(-1, '网络异常', true);
    },
  );
  return preparing;
};
/**
 * Hides the late loading: callers just await the usual methods.
 */
export const chatImagePrepare: ImagePrepare = {
  prepare: async (...picture) => (await loadPrepare()).prepare(...picture),
  prepareAvatar: async (picture) => (await loadPrepare()).prepareAvatar(picture),
  prepareCompressed: async (...picture) => (await loadPrepare()).prepareCompressed(...picture),
  prepareOriginalFile: async (...picture) => (await loadPrepare()).prepareOriginalFile(...picture),
};
export const imApi = createImApi(apiClient, chatImagePrepare);
