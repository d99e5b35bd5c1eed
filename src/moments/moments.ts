/*
 * Holds the app's one store of moments and one set of comment drafts. Packets from the connection
 * go into the store, and both are cleared when a session ends.
 */
import { type JsonMap, useStore } from '@/base';
import { imApi } from '@/service';
import { imClient, onSessionEnd } from '@/session';
import { CommentDrafts } from './comment/CommentDrafts';
import { MomentStore } from './MomentStore';
import { momentIdOf } from './model/readMoment';

export const moments = new MomentStore(imApi);
imClient.onPacket(moments.onPacket);
export const commentDrafts = new CommentDrafts();
onSessionEnd(() => {
  moments.clear();
  commentDrafts.clear();
});

/** The moment as it is now. Repaints only when this one changes. */
export function useMoment(moment: JsonMap): JsonMap {
  // A moment the store doesn't know is shown as it was passed in.
  return useStore(moments, ({ known }) => known.get(momentIdOf(moment)) ?? moment);
}
