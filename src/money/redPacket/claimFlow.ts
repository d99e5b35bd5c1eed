/*
 * Builds the one claim flow the app shares, joining its steps to the real dialog, server call,
 * navigation and toasts that tests replace.
 */
import { nav } from '@/nav';
import { imApi } from '@/service';
import { VemoToast } from '@/ui';
import { askToOpen } from './askToOpen';
import { RedPacketClaimFlow } from './RedPacketClaimFlow';

export const redPacketClaimFlow = new RedPacketClaimFlow({
  askToOpen,
  claimRedPacket: imApi.claimRedPacket,
  openDetail: (packet) => nav.open('red-packet', packet),
  watchTop: () => nav.watchTop(),
  watchPage: () => nav.watchTopPage(),
  toast: (message, durationMs) => VemoToast.show(message, durationMs),
});
