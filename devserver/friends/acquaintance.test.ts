/*
 * Checks which ways of meeting let one user see more of another than name and face. Each case
 * starts from two users who share only a group, lets them meet in one way, and then compares three
 * answers that show the other user.
 */
import { afterAll, beforeEach, expect, it } from 'vitest';
import { signedIn, startTestService } from '../testing';

const service = await startTestService();
// Without this, a friendship or request from one case would count in the next.
beforeEach(() => service.call('/__control/reset', {}));
afterAll(() => service.close());

type User = Awaited<ReturnType<typeof signedIn>>;
const stranger = 19;
/**
 * Sent by a friend of user 11 it counts as a meeting, sent by the asker it doesn't.
 */
const card = { msg_type: 'user_card', content: { user_id: 11, nickname: '许青山' } };

/** User 19 and user 11 share one group, which user 11 can't be found by. */
async function strangers(): Promise<{ asker: User; other: User }> {
  const other = await signedIn(service, 11);
  // `hasMet` accepts a shared group unless this preference is off, so even the case "nothing"
  // would see more.
  await other.api('privacy/prefs', { find_by_group: false });
  return { asker: await signedIn(service, stranger), other };
}

// The flag says whether the meeting counts. Requests count in one direction: from the other user
// to the asker.
it.each<[string, boolean, (people: { asker: User; other: User }) => Promise<unknown>]>([
  ['nothing', false, async () => {}],
  ['an open group', true, ({ other }) => other.api('privacy/prefs', { find_by_group: true })],
  ['a find', true, ({ asker }) => asker.api('user/search?keyword=demo11')],
  ['their request', true, ({ other }) => other.api('friend/apply', { to_uid: stranger, source: 'qr' })],
  ['a request of the own', false, ({ asker }) => asker.api('friend/apply', { to_uid: 11, source: 'qr' })],
  [
    'a card from a common friend',
    true,
    async ({ asker }) => {
      // `hasCard` wants a sender among user 11's friends, so user 2 must already be one; only the
      // friendship with the asker is made here.
      const friend = await signedIn(service, 2);
      await asker.api('friend/apply', { to_uid: 2, source: 'qr' });
      const [request] = await friend.api('friend/apply/list');
      await friend.api('friend/apply/handle', { apply_id: request.apply_id, action: 'accept' });
      await friend.api('chat/send', { ...card, to_uid: stranger });
    },
  ],
  [
    'a card that the asker wrote',
    false,
    ({ asker }) => asker.api('chat/send', { ...card, conversation_id: `fh_${stranger}` }),
  ],
])('after %s, a stranger sees more than name and face: %s', async (_way, seesMore, meet) => {
  const people = await strangers();
  await meet(people);
  const seen = await people.asker.api('user/card?user_id=11');
  expect(seen).toMatchObject({ id: 11, nickname: '许青山', avatar: expect.stringContaining('11') });
  const row = await people.asker.api('conversation/open', { peer_uid: 11 });
  // Most cases send no request, and the one with the common friend sends it to user 2, so this
  // answer is checked only when it concerns user 11.
  const [sent] = await people.asker.api('friend/apply/list?direction=send');
  for (const user of [seen, row.peer, ...(sent?.to_uid === 11 ? [sent.user] : [])]) {
    // One match is enough to count as more, so a stranger's view must hold none of the three.
    expect(/demo11|qingshan|妩媚/.test(JSON.stringify(user))).toBe(seesMore);
  }
});
