import { errorText, longToastMs } from '@/base';
import { clipboard } from '@/platform';
import type { ChatMessage } from '@/service';
import { featureFlags } from '@/session';
import { askYesOrNo, type IconView, type PressPoint, VemoToast } from '@/ui';
import { addToStickers } from './addToStickers';
import type { ComposerStore } from './ComposerStore';
import { actionsFor, type MessageAction, type MessageActionId, messageActions } from './messageActions';
import { showVemoMessageMenu } from './VemoMessageMenu';
import { menuIcons } from './VemoMessageMenuIcon';

type Run = (message: ChatMessage, composer: ComposerStore) => unknown;
type MessageActionRuns = Partial<Record<MessageActionId, Run>>;

const runs: Partial<Record<string, Run>> = {
  emoji: (message, { host }) => addToStickers(host.myUid, message),

  async copy({ text }) {
    await clipboard.writeText(text);
    VemoToast.show('已复制', 800);
  },
  recall: (message, { host }) =>
    host.canRecall(message) ? host.recall(message) : VemoToast.show('无法撤回该消息'),
  reply: (message, composer) => composer.quote(message),
  delete: ({ msgId }, { host }) => host.hideForMe([msgId]),

  async translate({ text }) {
    const isCopying = await askYesOrNo({
      title: '翻译',
      message: text,
      cancelLabel: '关闭',
      confirmLabel: '复制',
    });
    if (isCopying) await clipboard.writeText(text);
  },
};

/** An action without a run of its own here appears once the room that carries it out has registered it. */
export function registerMessageActions(more: MessageActionRuns): void {
  Object.assign(runs, more);
}

/** An action of one kind of message alone, which names it in its menu. */
export function addMessageAction(
  id: string,
  { run, icon, ...action }: MessageAction & { run: Run; icon: IconView },
): void {
  messageActions.set(id, action);
  menuIcons.set(id, icon);
  runs[id] = run;
}

/** The menu of a long press on a message. `pageRuns` are actions that only the page can carry out. */
export async function openMessageMenu(
  message: ChatMessage,
  press: PressPoint,
  composer: ComposerStore,
  pageRuns: MessageActionRuns = {},
): Promise<void> {
  const { host } = composer;
  const { isManager } = host.state.group;
  const runOf = (id: string): Run | undefined => pageRuns[id as MessageActionId] ?? runs[id];
  const ids = actionsFor(message, {
    isManager,
    isVisible: (feature) => featureFlags.visible(feature),
    canRecall: (candidate) => host.canRecall(candidate),
  }).filter(runOf);

  const uncover = composer.cover();
  const id = await showVemoMessageMenu(
    anchorOf(press),
    ids.map((id) => ({ id, label: messageActions.get(id)?.label ?? id })),
  );
  uncover();
  if (!id) return;
  const feature = messageActions.get(id)?.feature;
  const isFree = !feature || (id === 'recall' && isManager);
  if (!isFree && !featureFlags.allow(feature)) return;
  try {
    // Meanwhile it may have been sent, and have another id, or its sender has taken it back.
    const row = composer.rowOf(message) ?? message;
    if (host.isRecalled(row) && id !== 'delete') return VemoToast.show('消息已撤回');
    await runOf(id)!(row, composer);
  } catch (error) {
    VemoToast.show(errorText(error), longToastMs);
  }
}

/** The bubble, as far as it can be seen; a finger on one that fills the screen. */
function anchorOf({ x, y, rect }: PressPoint) {
  const isTall = rect.height > window.innerHeight / 2;
  return isTall
    ? { x, top: y, bottom: y }
    : { x: rect.left + rect.width / 2, top: rect.top, bottom: rect.bottom };
}
