import { isMap, type JsonMap, textOf } from '@/base';
import { commentIdOf, uidOf } from './readMoment';

const longestChain = 32;
/** The newest ones. More can't be read in a card, and friends may write without end. */
const mostComments = 500;

/** A comment with all answers that belong to it, however deep the talk went. */
export class MomentCommentThread {
  readonly replies: JsonMap[] = [];

  constructor(readonly root: JsonMap) {}

  /** Makes threads of a moment's comments. They come in the order of their first comments. */
  static build(values: readonly unknown[]): MomentCommentThread[] {
    const comments = values.filter(isMap).slice(-mostComments);
    const byId = new Map(comments.map((comment) => [commentIdOf(comment), comment]));
    byId.delete('');
    const threads = new Map<string, MomentCommentThread>();
    const placed = new Set<string>();

    const begin = (comment: JsonMap) => {
      const id = commentIdOf(comment);
      if (threads.has(id)) return;
      threads.set(id, new MomentCommentThread(comment));
      placed.add(id);
    };

    for (const [at, comment] of comments.entries()) {
      const id = commentIdOf(comment);
      if (!id || placed.has(id)) continue;
      const answered =
        byId.get(answeredIdOf(comment)) ?? latestOf(uidOf(comment.reply_to_uid), comments.slice(0, at));
      const root = answered && rootOf(answered, byId);
      const rootId = root ? commentIdOf(root) : '';
      if (!root || !rootId || rootId === id) {
        begin(comment);
        continue;
      }
      begin(root);
      threads.get(rootId)!.replies.push(comment);
      placed.add(id);
    }
    return [...threads.values()];
  }
}

function answeredIdOf(comment: JsonMap): string {
  return textOf(comment.reply_to_comment_id).trim();
}

/** For an answer to a comment that is gone: what the answered person said last before it. */
function latestOf(uid: number, earlier: readonly JsonMap[]): JsonMap | undefined {
  return uid < 1 ? undefined : earlier.findLast((comment) => uidOf(comment.user_id) === uid);
}

/** Comments that answer each other in a circle have no root, so the one asked for has to do. */
function rootOf(comment: JsonMap, byId: ReadonlyMap<string, JsonMap>): JsonMap {
  let root = comment;
  for (let step = 0; step < longestChain; step++) {
    const answered = byId.get(answeredIdOf(root));
    if (!answered) return root;
    root = answered;
  }
  return comment;
}
