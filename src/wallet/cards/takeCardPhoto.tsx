/*
 * Gets a picture of a card from the camera or the photo library, and gives undefined whenever the
 * user backs out, refuses the camera or brings a video.
 */
import { longToastMs } from '@/base';
import { camera, openCamera } from '@/media';
import { deviceRefusal, filePicker, imageCodec, recodePicture } from '@/platform';
import { CameraIcon, ImageIcon, VemoToast } from '@/ui';
import { showChoices } from '../showChoices';

/** Lets the user take a photo or choose one. */
export async function takeCardPhoto(): Promise<Blob | undefined> {
  const source = await showChoices({
    title: '拍照识别银行卡号',
    choices: [
      { id: 'camera', label: '拍照', icon: <CameraIcon size={22} color="#576b95" /> },
      { id: 'library', label: '从相册选择', icon: <ImageIcon size={22} color="#576b95" /> },
    ],
    hasCancel: true,
  });
  if (source === 'library') {
    // Picking nothing leaves picture undefined, which is then the result.
    const [picture] = await filePicker.pickFiles({ accept: 'image/*' });
    return picture && (await recodePicture(imageCodec, picture, { quality: 92, maxWidth: 1920 })).blob;
  }
  // Stands before the request for the camera, so that cancelling the choice never asks for
  // permission.
  if (source !== 'camera') return undefined;
  if (!(await camera.requestCamera())) {
    VemoToast.show(deviceRefusal('需要相机权限才能拍照识别'), longToastMs);
    return undefined;
  }
  const taken = await openCamera();
  return taken && !taken.isVideo ? taken.file.blob : undefined;
}
