import type { LocalFile } from './LocalFile';

export interface Share {
  /** Whether the device has a share sheet that takes such content. */
  canShare(content: ShareContent): boolean;
  /** Whether the tap that asked is recent enough for `share`, which browsers allow only shortly after one. */
  readonly isAllowedNow: boolean;
  /** Hands the content to another app; a user who changes their mind is no failure. */
  share(content: ShareContent): Promise<void>;
}

interface ShareContent {
  title?: string;
  text?: string;
  file?: LocalFile;
}

export const share: Share = {
  canShare: (content) => Boolean(navigator.canShare?.(shareData(content))),

  get isAllowedNow() {
    return navigator.userActivation?.isActive ?? true;
  },

  async share(content) {
    try {
      await navigator.share(shareData(content));
    } catch (error) {
      if (!(error instanceof DOMException && error.name === 'AbortError')) throw error;
    }
  },
};

function shareData({ title, text, file }: ShareContent): ShareData {
  return {
    ...(title && { title }),
    ...(text && { text }),
    ...(file && { files: [new File([file.blob], file.name || 'file', { type: file.blob.type })] }),
  };
}
