import { clipboard } from '@/platform';
import { askYesOrNo, VemoToast } from '@/ui';

/** What is done with codes, by rooms above this one. */
export const codeSlots = {
  /** Opens what a code stands for. Until a room knows better, the user may copy its text. */
  async openCode(text: string): Promise<void> {
    const answer = await askYesOrNo({
      title: '识别结果',
      message: text,
      confirmLabel: '复制',
      cancelLabel: '关闭',
    });
    if (!answer) return;
    await clipboard.writeText(text);
    VemoToast.show('已复制');
  },
};
