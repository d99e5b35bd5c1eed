import { type Json, Refusal } from '../Service';

/** The address of a picture: an uploaded one's path, or a web address. An empty one is no picture. */
export function pictureIn(value: Json): string {
  const address = typeof value === 'string' ? value.trim() : 'none';
  if (address && (address.length > 500 || !/^(https?:\/\/|\/?(api|uploads)\/)/.test(address))) {
    throw new Refusal('图片地址无效');
  }
  return address;
}
