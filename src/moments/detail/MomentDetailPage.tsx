import { useEffect, useState } from 'react';
import { clamp, type JsonMap, textOf, usePageState, useStore } from '@/base';
import { ParleyEmojiText } from '@/bubbles';
import { type ParamsOf, usePage } from '@/nav';
import { viewport } from '@/platform';
import { sessionController } from '@/session';
import {
  AppBarButton,
  ContactsIcon,
  EmojiIcon,
  GroupIcon,
  ImageIcon,
  LockIcon,
  MoreIcon,
  Page,
  Spinner,
  TrashIcon,
  VemoAvatar,
  VemoPullRefresh,
} from '@/ui';
import { VemoMomentActionBar } from '../card/VemoMomentActionBar';
import { VemoMomentImageGrid } from '../card/VemoMomentImageGrid';
import { createMomentActions } from '../createMomentActions';
import { Vanishing } from '../effects/Vanishing';
import { type MomentActions, momentKey } from '../MomentActions';
import { postTime } from '../model/momentTimes';
import { authorUid, displayName, isTrue, momentIdOf, picturesOf, userIn } from '../model/readMoment';
import { moments } from '../moments';
import { openMomentUser } from '../openMomentUser';
import { MomentDetail } from './MomentDetail';
import css from './MomentDetailPage.module.css';
import { MomentInteractions } from './MomentInteractions';
import { showMoreSheet } from './showMoreSheet';

const visibilityIcons: Record<string, typeof LockIcon> = { private: LockIcon, partial: GroupIcon };

export default function MomentDetailPage({ momentId, moment: known }: ParamsOf<'moment-detail'>) {
  const page = usePage();
  const detail = usePageState(() => new MomentDetail(momentId, known, moments));
  const [actions] = useState(createMomentActions);
  const { isLoading, error } = useStore(detail, (state) => state);
  const moment = useStore(moments, (state) => state.known.get(momentId) ?? null);
  const myUid = useStore(sessionController, ({ session }) => session?.id ?? 0);
  useEffect(() => {
    void detail.load();
  }, [detail]);

  const isMine = moment !== null && myUid > 0 && authorUid(moment) === myUid;
  const remove = async () => {
    if (moment && (await actions.deleteMoment(moment, '删除这条动态？'))) page.close();
  };
  return (
    <Page
      title="详情"
      background="var(--vemo-cell-bg)"
      bodyClassName={css.body}
      actions={
        <AppBarButton
          aria-label="更多"
          disabled={!moment}
          onClick={() => moment && void showMoreSheet(moment, isMine ? () => void remove() : undefined)}
        >
          <MoreIcon />
        </AppBarButton>
      }
      footer={moment && <CommentBar onTap={() => void actions.comment(momentId)} />}
    >
      {moment ? (
        <VemoPullRefresh onRefresh={() => detail.load()}>
          <div className={css.content}>
            <Vanishing among={actions.vanishings} name={momentKey(momentIdOf(moment))}>
              <Moment moment={moment} actions={actions} onDelete={isMine ? () => void remove() : undefined} />
            </Vanishing>
            <MomentInteractions moment={moment} isMine={isMine} myUid={myUid} actions={actions} />
          </div>
        </VemoPullRefresh>
      ) : (
        <div className={css.nothing}>{isLoading ? <Spinner /> : error || '动态不存在'}</div>
      )}
    </Page>
  );
}

interface MomentProps {
  moment: JsonMap;
  actions: MomentActions;
  /** Given for the user's own moment. */
  onDelete?: () => void;
}

function Moment({ moment, actions, onDelete }: MomentProps) {
  const width = useStore(viewport, () => document.body.clientWidth);
  const id = momentIdOf(moment);
  const author = userIn(moment.user);
  const name = displayName(author, moment.user_id);
  const text = textOf(moment.content);
  const openAuthor = () => void openMomentUser(author, authorUid(moment));
  const VisibilityIcon = visibilityIcons[textOf(moment.visibility)] ?? ContactsIcon;
  return (
    <article className={css.moment}>
      <button type="button" className={css.avatar} aria-label={name} onClick={openAuthor}>
        <VemoAvatar name={name} avatar={textOf(author.avatar)} size={42} />
      </button>
      <div className={css.column}>
        <button type="button" className={css.author} onClick={openAuthor}>
          {name}
        </button>
        {text && (
          <p className={css.text}>
            <ParleyEmojiText text={text} />
          </p>
        )}
        <VemoMomentImageGrid pictures={picturesOf(moment)} gridWidth={clamp(width - 32 - 52, 120, 520)} />
        <div className={css.foot}>
          <time>{postTime(textOf(moment.created_at))}</time>
          <VisibilityIcon size={16} />
          {onDelete && (
            <button type="button" className={css.delete} aria-label="删除" onClick={onDelete}>
              <TrashIcon size={18} />
            </button>
          )}
          <VemoMomentActionBar
            isLiked={isTrue(moment.liked)}
            onLike={() => actions.toggleLike(id)}
            onComment={() => void actions.comment(id)}
          />
        </div>
      </div>
    </article>
  );
}

/** Looks like a field and opens the real one. */
function CommentBar({ onTap }: { onTap: () => void }) {
  return (
    <div className={css.bar}>
      <button type="button" className={css.field} onClick={onTap}>
        发表评论：
      </button>
      <button type="button" aria-label="表情" onClick={onTap}>
        <EmojiIcon size={26} />
      </button>
      <button type="button" aria-label="图片" onClick={onTap}>
        <ImageIcon size={26} />
      </button>
      <span>发送</span>
    </div>
  );
}
