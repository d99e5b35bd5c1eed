/*
 * Builds the store behind a chat's composer by joining it to the app's shared services, and
 * supplies the dialogs and toasts it asks for. Each call makes a store and a bottom space of its
 * own, while the outbox, drafts and flags are shared by all chats.
 */
import { longToastMs, systemClock } from '@/base';
import { nav } from '@/nav';
import { viewport } from '@/platform';
import { chatDrafts, chatLocalPrefs, featureFlags, obstacleTexts, outbox, silenceOf } from '@/session';
import { askYesOrNo, VemoToast } from '@/ui';
import { BottomSpace } from './BottomSpace';
import type { ComposerHost } from './ComposerHost';
import { ComposerStore } from './ComposerStore';
import { pickMentions } from './MentionPicker';

/** The composer of one open chat. Dispose of it with the page. */
export function createComposer(host: ComposerHost): ComposerStore {
  return new ComposerStore(host, {
    clock: systemClock,
    outbox,
    drafts: chatDrafts,
    features: featureFlags,
    space: new BottomSpace(systemClock, viewport, chatLocalPrefs),
    pickMentions,
    explainMute: (host) => void explainMute(host),
    askForFriendVerify: () => VemoToast.show(obstacleTexts.stranger, longToastMs),
  });
}

/**
 * An ended group comes first: its reason is shown as a toast, without the dialog.
 */
async function explainMute({ state, target }: ComposerHost): Promise<void> {
  const { endedBecause } = state.group;
  if (endedBecause) return VemoToast.show(endedBecause, longToastMs);
  const isFine = await askYesOrNo({
    message: `${silenceOf(state.group) === 'all' ? '全体禁言中' : '你已被禁言'}，请联系群主或管理员`,
    cancelLabel: '投诉',
    confirmLabel: '知道了',
  });
  // Only an answer of exactly false goes on to the complaint page; confirming, or an undefined
  // answer, ends here.
  if (isFine !== false) return;
  void nav.open('complaint-guide', {
    targetKind: 'group',
    targetId: target.groupId ?? '',
    title: target.title,
    messages: state.messages.map((message) => message.toJson()),
  });
}
