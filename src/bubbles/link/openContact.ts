import { clipboard } from '@/platform';
import { VemoToast } from '@/ui';

/** Opens the dialler or the mail app. A computer may have neither and wouldn't say so: there the text is copied. */
export async function openContact(kind: 'phone' | 'email', text: string): Promise<void> {
  if (matchMedia('(pointer: coarse)').matches) {
    location.assign(kind === 'phone' ? `tel:${text}` : `mailto:${text.replaceAll('%', '%25')}`);
    return;
  }
  try {
    await clipboard.writeText(text);
    VemoToast.showSnackBar(kind === 'phone' ? '号码已复制' : '邮箱已复制');
  } catch {
    VemoToast.showSnackBar('复制失败');
  }
}
