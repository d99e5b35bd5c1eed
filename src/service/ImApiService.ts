import type { LocalFile } from '@/platform';
import type { ApiClient, OnSendProgress } from './ApiClient';
import type { ImagePrepare } from './ChatImagePrepare';
import { conversationOperations } from './catalogue/conversations';
import { friendOperations } from './catalogue/friends';
import { groupOperations } from './catalogue/groups';
import { momentOperations } from './catalogue/moments';
import { otherOperations } from './catalogue/others';
import { walletOperations } from './catalogue/wallet';

/**
 * Every operation of the service, one function each. A key that the service must not get is undefined in the
 * request; one that it must get as "unchanged" is null.
 */
export const createImApi = (api: ApiClient, images: ImagePrepare) => ({
  ...conversationOperations(api),
  ...friendOperations(api),
  ...groupOperations(api),
  ...momentOperations(api),
  ...walletOperations(api),
  ...otherOperations(api),

  /** Uploads a picture within the limits of the service; `uploadImageFile` takes it as it is. */
  uploadImage: async (file: LocalFile, onSendProgress?: OnSendProgress) =>
    api.uploadImage((await images.prepare(file)).file, onSendProgress),
  uploadImageFile: (file: LocalFile, onSendProgress?: OnSendProgress) =>
    api.uploadImage(file, onSendProgress),
  uploadFile: (file: LocalFile, name: string, onSendProgress?: OnSendProgress) =>
    api.uploadFile(file, name, onSendProgress),
  uploadVoice: (file: LocalFile, onSendProgress?: OnSendProgress) => api.uploadVoice(file, onSendProgress),
  uploadVideo: (file: LocalFile, onSendProgress?: OnSendProgress) => api.uploadVideo(file, onSendProgress),
});

export type ImApiService = ReturnType<typeof createImApi>;
