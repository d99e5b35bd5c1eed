import { systemClock } from '@/base';
import { imApi } from '@/service';
import { featureFlags, sessionController } from '@/session';
import { showVemoConfirmDialog, VemoSnack } from '@/ui';
import { showMomentCommentBar } from './comment/showMomentCommentBar';
import { Vanishings } from './effects/Vanishings';
import { VemoSandShatter } from './effects/VemoSandShatter';
import { MomentActions } from './MomentActions';
import { commentDrafts, moments } from './moments';

/** What the user can do with moments, asked and told on the screen of a page. Each page has its own. */
export function createMomentActions(): MomentActions {
  return new MomentActions(moments, {
    api: imApi,
    features: featureFlags,
    me: () => sessionController.state.session,
    vanishings: new Vanishings(systemClock, VemoSandShatter.play),
    comments: commentDrafts,
    askComment: showMomentCommentBar,
    confirm: (message) =>
      showVemoConfirmDialog({ message, confirmLabel: '删除', confirmColor: 'var(--vemo-badge)' }),
    toast: VemoSnack.show,
  });
}
