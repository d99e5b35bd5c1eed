/*
 * Checks what MomentActions does to a moment before, during and after the service's answer: likes,
 * comments, reactions and deletions. Each test opens its own moment and records the requests in a
 * list, then answers or fails them by hand, so it can change the moment while a request is on its
 * way. settle lets the waiting promises run between such steps. The recurring rule is that a
 * failure takes back its own change and leaves alone what has happened meanwhile.
 */
import { expect, test, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock, settle } from '@/base/testing';
import { localFile } from '@/platform';
import { ApiException, UserSession } from '@/service';
import { endSession } from '@/session/testing';
import { CommentDrafts } from './comment/CommentDrafts';
import { type Shatter, Vanishings } from './effects/Vanishings';
import { MomentActions } from './MomentActions';

const me = new UserSession({ id: 5, token: 't', username: 'me' });

/** One moment with one comment, and a service whose answers a test gives by hand. */
function open(shatter: Shatter = async () => false) {
  // Edits replace this variable instead of changing the object, so tests read it through the
  // function moment() that open returns.
  let moment: JsonMap | undefined = {
    moment_id: 'm',
    like_count: 1,
    like_users: [{ id: 1 }],
    comments: [{ comment_id: 'c', reactions: [] }],
  };
  const calls: {
    name: string;
    given: unknown[];
    answer: (value: JsonMap) => void;
    fail: (error?: Error) => void;
  }[] = [];
  // Makes an API method that records its call and stays pending. Promise<never> fits the result
  // type of whichever method it is used for, at the price of the cast on resolve.
  const call =
    (name: string) =>
    (...given: unknown[]) =>
      new Promise<never>((resolve, reject) => {
        calls.push({
          name,
          given,
          answer: resolve as never,
          // Without an argument it is a plain Error, not an ApiException, so it carries no status
          // from the service.
          fail: (error = new Error('网络异常')) => reject(error),
        });
      });
  const toast = vi.fn();
  const allow = vi.fn(() => true);
  type Ask = ConstructorParameters<typeof MomentActions>[1]['askComment'];
  // The blanks around the text and the picture matter: tests look for the trimmed text in the
  // request, the untrimmed one in the draft, and an upload before the comment.
  const askComment = vi.fn<Ask>(async () => ({
    text: ' 你好 ',
    image: localFile(new Blob(['x']), 'a.jpg'),
  }));
  const clock = new FakeClock();
  const place = {
    find: () => moment,
    change: (_: string, edit: (moment: JsonMap) => JsonMap) => {
      if (moment) moment = edit(moment);
    },
    remove: () => {
      moment = undefined;
    },
    refused: vi.fn(),
    reload: vi.fn(async () => {}),
  };
  const actions = new MomentActions(place, {
    api: {
      likeMoment: call('like'),
      unlikeMoment: call('unlike'),
      uploadImage: call('upload'),
      commentMoment: call('comment'),
      reactMomentComment: call('react'),
      deleteMoment: call('delete'),
      deleteMomentComment: call('deleteComment'),
    },
    features: { allow },
    me: () => me,
    vanishings: new Vanishings(clock, shatter),
    comments: new CommentDrafts(),
    askComment,
    confirm: async () => true,
    toast,
  });
  return { askComment, actions, calls, toast, allow, clock, place, moment: () => moment };
}

test('quick taps on the heart reach the service one after the other, and the last one counts', async () => {
  const { actions, calls, moment } = open();
  // Four taps end where they began, and the fifth makes it a like again. Only the first has sent a
  // request, since that one is still unanswered.
  for (let taps = 0; taps < 4; taps++) actions.toggleLike('m');
  actions.toggleLike('m');
  expect(calls.map(({ name }) => name)).toEqual(['like']);
  // The sixth tap wants no like, the opposite of what the pending request will bring, so one
  // "unlike" has to follow its answer. Six taps thus cost two requests.
  actions.toggleLike('m');
  calls[0]!.answer({ moment_id: 'm', liked: true, like_count: 2 });
  await settle();
  expect(calls.map(({ name }) => name)).toEqual(['like', 'unlike']);
  calls[1]!.answer({ moment_id: 'm', liked: false, like_count: 1 });
  await settle();
  expect(moment()).toMatchObject({ liked: false, like_count: 1 });
  expect(calls).toHaveLength(2);
});

test('a like that fails takes back only itself', async () => {
  const { actions, calls, moment, place, toast } = open();
  actions.toggleLike('m');
  expect(moment()).toMatchObject({ liked: true, like_count: 2 });
  // News arrive between the tap and the failure. Putting back a copy of the whole moment would
  // lose them.
  place.change('m', (before) => ({ ...before, comments: ['new'] }));
  calls[0]!.fail();
  await settle();
  // The count returns from 2 to 1 and the user is gone from the likes, while the new comment
  // stays.
  expect(moment()).toMatchObject({ like_count: 1, like_users: [{ id: 1 }], comments: ['new'] });
  expect(moment()!.liked).toBeFalsy();
  expect(toast).toHaveBeenCalledWith('网络异常');
});

test('what is switched off changes nothing', () => {
  const { actions, allow, moment } = open();
  allow.mockReturnValue(false);
  expect(actions.toggleLike('m')).toBe(false);
  expect(moment()!.like_count).toBe(1);
});

test('a comment appears with the answer, and not twice when the news were faster', async () => {
  const { actions, calls, moment, place } = open();
  const sending = actions.comment('m', { comment_id: 'c', user_id: '7', user: { nickname: '阿七' } });
  await settle();
  // The picture goes first: request 0 is the upload, and its path becomes part of request 1, the
  // comment.
  calls[0]!.answer({ path: 'uploads/im/a.jpg' });
  await settle();
  expect(calls[1]).toMatchObject({
    name: 'comment',
    given: ['m', '你好', { replyToUid: 7, replyToCommentId: 'c', image: expect.stringContaining('/a.jpg') }],
  });
  // The comment arrives as news before its own answer. Both carry the id "d", so the answer must
  // not add it again.
  place.change('m', (before) => ({ ...before, comments: [{ comment_id: 'd' }] }));
  calls[1]!.answer({ comment_id: 'd' });
  await sending;
  expect(moment()!.comments).toHaveLength(1);
});

test('a comment that could not be sent waits where it was written', async () => {
  const { actions, calls, askComment, toast } = open();
  const comment = async (answered?: JsonMap) => {
    const sending = actions.comment('m', answered);
    await settle();
    // Each attempt has a picture, so the request that fails here is the upload; the comment itself
    // is never sent.
    calls.at(-1)!.fail();
    await sending;
    // The second argument of askComment is the draft that the writer finds on opening, so this
    // tells what was kept from earlier attempts.
    return askComment.mock.lastCall![1];
  };
  expect(await comment()).toBeUndefined();
  expect(toast).toHaveBeenCalledWith('网络异常');
  // An answer to comment "c" has a draft of its own and doesn't find the words meant for the
  // moment.
  expect(await comment({ comment_id: 'c' })).toBeUndefined();
  // Back at the moment itself, the text is there as it was typed, blanks included, together with
  // its picture.
  expect(await comment()).toMatchObject({ text: ' 你好 ', image: { name: 'a.jpg' } });
});

test('a comment that was left is there again, beside one that failed', async () => {
  const { actions, askComment, calls } = open();
  /** Whoever writes finds the first text and makes the second one of it. */
  const write = async (text: string, isSent = false) => {
    let found = '';
    // Notes the draft that is offered, reports the new text as an edit, and then either sends it
    // or leaves. Without a picture, sending goes straight to the comment request.
    askComment.mockImplementationOnce(async (_, draft, onEdit) => {
      found = draft?.text ?? '';
      onEdit({ text });
      return isSent ? { text } : undefined;
    });
    // Not awaited, since a sent comment stays pending until the test answers its request.
    void actions.comment('m');
    await settle();
    return found;
  };
  // "一" is on its way while "二" is written and left, so two texts have to be kept when the first
  // one fails.
  await write('一', true);
  await write('二');
  calls[0]!.fail();
  await settle();
  // The failed text is offered first. Emptying it gives it up, and the next opening finds "二",
  // which had been left.
  expect(await write('', false)).toBe('一');
  expect(await write('二', true)).toBe('二');
  // "二" is on its way now, so it is not offered a second time.
  expect(await write('')).toBe('');

  // Nobody waits for the news of words that were given up.
  expect(await write('一', true)).toBe('');
  // "一" is there twice: once as the request that failed, and once written anew after it was given
  // up.
  expect(calls.map(({ given }) => given[1])).toEqual(['一', '二', '一']);
});

/** A number from the contacts, with signs around it that nobody sees. */
const copied = '\u202d138\u202c';

test.each([
  ['without an answer that has arrived is not sent again', { user_id: 5, content: copied }, 1],
  ['without an answer is sent again, whatever others say', { user_id: 6, content: copied }, 2],
  [
    'at which the service failed is not sent again when it has arrived',
    { user_id: 5, content: copied },
    1,
    new ApiException(500, '服务器开小差了'),
  ],
  [
    'whose answer a proxy has replaced is not sent again when it has arrived',
    { user_id: 5, content: copied },
    1,
    new ApiException(-1, '服务器返回异常状态 403', false, 403),
  ],
  [
    'that was refused is sent again, though another tab has sent the same',
    { user_id: 5, content: copied },
    2,
    new ApiException(400, '不行'),
  ],
])('a comment %s', async (_, news, sent, failure?: Error) => {
  const { actions, calls, askComment, place, moment } = open();
  askComment.mockResolvedValue({ text: copied });
  const first = actions.comment('m');
  await settle();
  // Rows without a failure pass undefined, so the default plain Error applies.
  calls[0]!.fail(failure);
  await first;
  // What became of the first attempt shows only after a reload, which puts the row's news in the
  // place of the comments.
  place.reload.mockImplementation(async () =>
    place.change('m', (before) => ({ ...before, comments: [{ comment_id: 'd', ...news }] })),
  );
  const again = actions.comment('m');
  await settle();
  // One request means that the retry recognised the user's own comment, by user 5 with the same
  // content, as the one that seemed lost. Two mean that it was sent again.
  expect(calls).toHaveLength(sent);
  // In the rows with a single request there is no second one to answer.
  calls[1]?.answer({ comment_id: 'e' });
  await again;
  expect(moment()!.comments).toHaveLength(sent);

  // Who says the same once more means it.
  void actions.comment('m');
  await settle();
  // The matching comment in the list must not swallow this one: the earlier attempt is settled, so
  // nothing is in doubt any more.
  expect(calls).toHaveLength(sent + 1);
});

test('a comment whose picture is still on its way is not sent in the name of the next user', async () => {
  const { actions, calls, toast } = open();
  const sending = actions.comment('m');
  await settle();
  // The session ends between the upload and the comment, which would otherwise go out under
  // whoever signs in next.
  endSession('switch');
  calls[0]!.answer({ path: 'uploads/im/a.jpg' });
  await sending;
  // Only the upload was requested, and the next user hears nothing of it.
  expect(calls).toHaveLength(1);
  expect(toast).not.toHaveBeenCalled();
});

test('a reaction that fails leaves the rest of the comment as it has become', async () => {
  const { actions, calls, moment, place } = open();
  const reacting = actions.react('m', 'c', '👍');
  // The emoji is there before the service has answered.
  expect(moment()!.comments).toMatchObject([{ my_emoji: '👍' }]);
  place.change('m', (before) => ({
    ...before,
    comments: (before.comments as JsonMap[]).map((comment) => ({ ...comment, content: 'neu' })),
  }));
  calls[0]!.fail();
  await reacting;
  // The new content survives and the emoji is gone. toEqual passes over undefined keys, so
  // my_emoji may be either missing or undefined.
  expect(moment()!.comments).toEqual([{ comment_id: 'c', reactions: [], content: 'neu' }]);
});

test('a deleted comment goes when its sand has flown and its space has closed; one that stays is seen again', async () => {
  // Replaced each time the effect starts, so a call ends the sand that flew last.
  let endSand = () => {};
  const { actions, calls, moment, clock } = open((_, hide) => {
    hide();
    return new Promise((resolve) => {
      endSand = () => resolve(true);
    });
  });
  const { vanishings } = actions;
  // The element needs nothing but its height, which comes back below as the space that closes.
  vanishings.hold('comment-c', { offsetHeight: 40 } as HTMLElement);

  const failing = actions.deleteComment('m', 'c');
  await settle();
  expect(vanishings.state.hidden.has('comment-c')).toBe(true);
  // The comment was hidden before the answer came, so a failure has to make it visible again once
  // the sand has ended.
  calls[0]!.fail();
  endSand();
  await failing;
  expect(vanishings.state.hidden.size).toBe(0);

  const deleting = actions.deleteComment('m', 'c');
  await settle();
  calls[1]!.answer({});
  endSand();
  await settle();
  // Between the sand and the removal the space of 40 closes. The comment must stay in the moment
  // until then, or the list would jump.
  expect(vanishings.state.closing.get('comment-c')).toBe(40);
  expect(moment()!.comments).toHaveLength(1);
  // Ends the closing, after which the comment is removed and no trace of it stays in the
  // vanishings.
  await clock.advance(300);
  await deleting;
  expect(moment()!.comments).toEqual([]);
  expect(vanishings.state).toEqual({ hidden: new Set(), closing: new Map() });
});

test('a comment isn’t said to be deleted when it is its moment that can’t be seen any more', async () => {
  const { actions, calls, place, toast } = open();
  // The 404 for the comment alone could mean that it is already deleted; the reload shows that the
  // whole moment is out of reach, and its message is the one to tell.
  place.reload.mockRejectedValue(new ApiException(404, '动态不存在'));
  const deleting = actions.deleteComment('m', 'c');
  await settle();
  calls[0]!.fail(new ApiException(404, '评论不存在'));
  await deleting;
  expect(toast).toHaveBeenCalledWith('动态不存在');
});
