/*
 * Offers one message to the chats that last got a forward and starts the sending once the sheet
 * has closed. The sheet itself sends nothing: it reports a choice through `onChoose`, which is a
 * target, 'more', or nothing on cancel. `show` turns a target into a direct send and 'more' into
 * the full picker of `ForwardHelper`.
 */
import { useState } from 'react';
import { nav } from '@/nav';
import type { ChatMessage } from '@/service';
import { ShareIcon, VemoToast } from '@/ui';
import { filterForwardable } from '../content/FavoriteForward';
import { recentTargets } from '../targets/ForwardRecentStore';
import type { ForwardTarget } from '../targets/ForwardTarget';
import { TargetAvatar } from '../targets/TargetAvatar';
import { ForwardHelper } from './ForwardHelper';
import { forwardToTargets } from './forwardToTargets';
import css from './sheets.module.css';

interface SheetOptions {
  excludeConversationId?: string;
}

/** The quick way to forward one message: the latest chats, each a tap away. */
export const ForwardActionSheet = {
  /** Ends when the sheet has closed; the sending goes on by itself. */
  async show(message: ChatMessage, { excludeConversationId }: SheetOptions = {}): Promise<void> {
    // Checked before the sheet opens, so that nobody picks a chat for a message that can't go
    // there.
    if (filterForwardable([message]).length === 0) {
      VemoToast.showSnackBar(message.isVoice ? '语音消息不支持转发' : '当前消息无法转发');
      return;
    }
    const chosen = await nav.show<ForwardTarget | 'more'>(
      'sheet',
      (close) => <ActionSheet excludeConversationId={excludeConversationId} onChoose={close} />,
      { barrier: '#0000008a', label: '转发给' },
    );
    // Neither call is awaited, so the promise of `show` doesn't depend on what becomes of the
    // sending. A cancel gives undefined and falls through both branches.
    if (chosen === 'more') void ForwardHelper.forwardMessages([message], { excludeConversationId });
    else if (chosen) void forwardToTargets([message], [chosen]);
  },
};

function ActionSheet({
  excludeConversationId,
  onChoose,
}: SheetOptions & { onChoose: (choice?: ForwardTarget | 'more') => void }) {
  // The initializer reads the targets once per opening, so the strip keeps its order under the
  // user's finger even if the stored keys change meanwhile.
  const [targets] = useState(() => recentTargets(excludeConversationId));
  return (
    <div className={css.actions}>
      {targets.length > 0 && (
        <>
          <h2 className={css.caption}>转发给</h2>
          <div className={css.strip}>
            {targets.map((target) => (
              <button key={target.key} type="button" className={css.target} onClick={() => onChoose(target)}>
                <TargetAvatar target={target} size={52} />
                <span className={css.name}>{target.title}</span>
              </button>
            ))}
          </div>
        </>
      )}
      <button type="button" className={css.more} onClick={() => onChoose('more')}>
        <span className={css.tile}>
          <ShareIcon size={30} />
        </span>
        发送给朋友
      </button>
      <button type="button" className={css.cancel} onClick={() => onChoose()}>
        取消
      </button>
    </div>
  );
}
