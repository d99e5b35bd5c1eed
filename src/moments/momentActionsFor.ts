/*
 * Builds the `MomentActions` of one place from the app's shared service, session and feature
 * flags, together with the comment bar, confirm dialog and toast that speak to the user. Each call
 * makes a new object with its own `Vanishings`.
 */
import { systemClock } from '@/base';
import { imApi } from '@/service';
import { featureFlags, sessionController } from '@/session';
import { showVemoConfirmDialog, VemoSnack } from '@/ui';
import { showMomentCommentBar } from './comment/showMomentCommentBar';
import { Vanishings } from './effects/Vanishings';
import { VemoSandShatter } from './effects/VemoSandShatter';
import { MomentActions, type MomentPlace } from './MomentActions';

/** What the user can do with the moments of a place, asked and told on the screen. */
export function momentActionsFor(place: MomentPlace): MomentActions {
  return new MomentActions(place, {
    api: imApi,
    features: featureFlags,
    // Reads the session at each call, so a later sign-in or sign-out is noticed.
    me: () => sessionController.state.session,
    vanishings: new Vanishings(systemClock, VemoSandShatter.play),
    askComment: showMomentCommentBar,
    confirm: (message) =>
      showVemoConfirmDialog({ message, confirmLabel: '删除', confirmColor: 'var(--vemo-badge)' }),
    toast: VemoSnack.show,
  });
}
