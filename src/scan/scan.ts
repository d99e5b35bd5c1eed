/*
 * Creates the one QrAddFriendService that the app shares and connects it to the real navigation,
 * session, clipboard and dialogs.
 */
import { ChatLinkOpener } from '@/browser';
import { inviteStore } from '@/membership';
import { nav } from '@/nav';
import { clipboard } from '@/platform';
import { imApi } from '@/service';
import { sessionController, sessionSlots } from '@/session';
import { askYesOrNo, VemoToast } from '@/ui';
import { QrAddFriendService } from './QrAddFriendService';

export const qrAddFriendService = new QrAddFriendService({
  nav,
  api: imApi,
  session: sessionController,
  invites: inviteStore,
  links: ChatLinkOpener,
  toast: (message) => VemoToast.show(message),
  // Looks the function up in sessionSlots at each call, so one that is put there later is still
  // used.
  blockIfMinorMode: (tell) => sessionSlots.blockIfMinorMode(tell),
  async showText(text) {
    const isCopying = await askYesOrNo({
      title: '扫码结果',
      message: text,
      confirmLabel: '复制',
      cancelLabel: '关闭',
    });
    // Closing the dialog leaves the clipboard untouched.
    if (!isCopying) return;
    await clipboard.writeText(text);
    VemoToast.show('已复制');
  },
});
