import type { ReactNode } from 'react';
import { type JsonMap, textOf } from '@/base';
import { Vanishing } from '../effects/Vanishing';
import { commentKey, type MomentActions } from '../MomentActions';
import { commentIdOf, reactionCounts } from '../model/readMoment';
import { VemoMomentCommentReact } from './VemoMomentCommentReact';

export interface CommentProps {
  comment: JsonMap;
  momentId: string;
  canDelete: boolean;
  actions: MomentActions;
}

/** What can be done with a comment, however it looks: held it takes an emoji or is deleted, and deleted it vanishes. */
export function CommentFrame(props: CommentProps & { children: ReactNode }) {
  const { comment, momentId, canDelete, actions, children } = props;
  const id = commentIdOf(comment);
  if (!id) return <div>{children}</div>;
  return (
    <Vanishing among={actions.vanishings} name={commentKey(id)}>
      <VemoMomentCommentReact
        counts={reactionCounts(comment)}
        myEmoji={textOf(comment.my_emoji)}
        onReact={(emoji) => void actions.react(momentId, id, emoji)}
        onPlainLongPress={canDelete ? () => void actions.deleteComment(momentId, id) : undefined}
      >
        {children}
      </VemoMomentCommentReact>
    </Vanishing>
  );
}
