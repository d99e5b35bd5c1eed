import { VemoToast } from '@/ui';

export const usageNote = '仅用于澜朵 APP和官网公示使用，再次复印无效';

export const addressOf = (picture: string) => `/certs/${picture}.svg`;

export function refuseToSave(): void {
  VemoToast.show('证照图片仅供公示，不支持保存或下载', 2000);
}
