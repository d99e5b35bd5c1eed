import { debugLog } from '@/base';
import { deviceRefusal } from '@/platform';

/** Asks the user for what the call needs. Gives why it can't be, or nothing when all is allowed. */
export async function ensurePerms(isVideo: boolean): Promise<string> {
  if (!(await isAllowed('microphone', { audio: true }))) return deviceRefusal('需要麦克风权限才能通话');
  if (isVideo && !(await isAllowed('camera', { video: true }))) return '需要摄像头权限才能视频通话';
  return '';
}

async function isAllowed(device: 'microphone' | 'camera', wish: MediaStreamConstraints): Promise<boolean> {
  try {
    // Not every browser knows these names.
    const known = await navigator.permissions
      .query({ name: device as PermissionName })
      .catch(() => undefined);
    if (known?.state === 'granted') return true;
    const stream = await navigator.mediaDevices.getUserMedia(wish);
    for (const track of stream.getTracks()) track.stop();
    return true;
  } catch (error) {
    debugLog('[call]', `no ${device}:`, error);
    return false;
  }
}
