import { firstOf, textOf } from '@/base';
import type { LocalFile } from '@/platform';
import type { ApiClient, OnSendProgress } from './ApiClient';
import { ApiException } from './ApiException';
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
  /** Uploads the face of a user or a group, and gives its address. */
  uploadAvatar: async (file: LocalFile) => {
    const address = textOf(firstOf(await api.uploadImage(await images.prepareAvatar(file)), 'url', 'path'));
    if (!address) throw new ApiException(-1, '上传失败');
    return address;
  },
  uploadFile: (file: LocalFile, name: string, onSendProgress?: OnSendProgress) =>
    api.uploadFile(file, name, onSendProgress),
  uploadVoice: (file: LocalFile, onSendProgress?: OnSendProgress) => api.uploadVoice(file, onSendProgress),
  uploadVideo: (file: LocalFile, onSendProgress?: OnSendProgress) => api.uploadVideo(file, onSendProgress),
});

export type ImApiService = ReturnType<typeof createImApi>;
