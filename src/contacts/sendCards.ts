/*
 * Lets the user pick people and posts a contact card for each into a chat. pickAndSendCards takes
 * the candidates through the picker and a question, then hands the chosen ones to sendCards. That
 * posts them side by side, with sendCard falling back to a text where cards are unsupported, and
 * sums up the failures in one message.
 */
import { longToastMs } from '@/base';
import type { ComposerStore } from '@/composer';
import { userCardOf } from '@/directory';
import { nav } from '@/nav';
import { FriendUser, UserCardMessage, type UserSession } from '@/service';
import { friendList, type Outcome, sessionController, sessionEpoch } from '@/session';
import { askYesOrNo, VemoToast } from '@/ui';

/** Recommends the people that the user chooses to the chat. */
export async function pickAndSendCards(composer: ComposerStore): Promise<void> {
  if (!composer.mayPost()) return;
  const candidates = cardCandidates(sessionController.state.session, friendList.state.friends);
  if (candidates.length === 0) return say('暂无联系人可发送');
  // Remembered before the first wait. If the epoch has changed once the dialogs are done, nothing
  // is sent; if it changes during sending, the summary is not shown.
  const epoch = sessionEpoch();
  const ids = await nav.open('contact-picker', { title: '选择联系人', friends: candidates, maxSelect: 20 });
  // A picker closed without a choice gives an empty list, and an id that matches no candidate is
  // dropped.
  const chosen = (ids ?? []).flatMap((id) => candidates.find((one) => one.id === id) ?? []);
  const [first] = chosen;
  if (!first) return;
  const what = chosen.length > 1 ? `发送 ${chosen.length} 张名片` : `发送「${first.displayName}」的名片`;
  const isSure = await askYesOrNo({
    title: '发送名片',
    message: `${what}到当前聊天？`,
    confirmLabel: '发送',
  });
  if (!isSure || epoch !== sessionEpoch()) return;
  const summary = await sendCards(composer, chosen);
  if (summary && epoch === sessionEpoch()) say(summary);
}

/** The user first, then the friends who aren't blocked. */
export function cardCandidates(me: UserSession | null, friends: readonly FriendUser[]): FriendUser[] {
  // The user's own id is left out here because the user is put in front below; otherwise they
  // could be offered twice.
  const others = friends.filter(({ id, status }) => id > 0 && id !== me?.id && status !== 'black');
  if (!me || me.id < 1) return others;
  const { id, nickname, parleyId, avatar } = me;
  const self = new FriendUser({ id, nickname: nickname || '我', username: parleyId, avatar, remark: '我' });
  return [self, ...others];
}

/** All cards stand in the chat at once. What is to be told afterwards, or nothing when all have arrived. */
export async function sendCards(
  composer: Pick<ComposerStore, 'post'>,
  people: readonly FriendUser[],
): Promise<string | undefined> {
  const outcomes = await Promise.all(people.map((person) => sendCard(composer, person)));
  // Only a missing error counts as success. An empty text is kept by the ?? and so counts as a
  // failure.
  const errors = outcomes.flatMap(({ error }) => error ?? []);
  if (errors.length === 0) return undefined;
  const sent = people.length - errors.length;
  // With 3 people and 1 error this tells of 2/3. When nothing arrived the last error is told, and
  // if that is empty the caller shows no toast.
  return sent > 0 ? `已发送 ${sent}/${people.length} 张名片，部分失败` : errors.at(-1);
}

async function sendCard(composer: Pick<ComposerStore, 'post'>, person: FriendUser): Promise<Outcome> {
  const card = userCardOf(person);
  // When the composer gives back nothing, the post is treated as failed with an empty error.
  const post = (msgType: string, content: object): Promise<Outcome> =>
    composer.post(msgType, { ...content }, {}, { isRequest: true })?.outcome ??
    Promise.resolve({ error: '' });
  const outcome = await post('user_card', card);
  // Success and every other error are final; the text is tried for this one refusal alone, so a
  // card that arrived is not sent twice.
  if (!UserCardMessage.isUnsupportedUserCardError(outcome.error)) return outcome;
  // A service that knows no cards takes a text that carries one.
  return post('text', UserCardMessage.textEnvelope(card));
}

const say = (message: string): void => VemoToast.show(message, longToastMs);
