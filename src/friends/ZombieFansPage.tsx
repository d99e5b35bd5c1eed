/*
 * Shows the people who deleted or blocked the user, under two tabs, and lets them be deleted one
 * at a time or as a batch. All state lives in a ZombieFans model made once for the page; the tabs,
 * buttons and rows call its methods and are drawn again from what it then holds. The batch button
 * has two roles: the first tap begins the selection, the next one deletes what was selected.
 * ReloadableList wraps the rows, so that a pull loads both lists again.
 */
import { longToastMs, usePageState, useStore } from '@/base';
import { imApi } from '@/service';
import { sessionController } from '@/session';
import {
  AppBarButton,
  CheckIcon,
  EmptyNote,
  NoRows,
  Page,
  showVemoConfirmDialog,
  useLongPress,
  VemoAvatar,
  VemoCellGroup,
  VemoToast,
} from '@/ui';
import shared from './friends.module.css';
import { ReloadableList } from './ReloadableList';
import { SwipeRow } from './SwipeRow';
import { type OneWayFriend, ZombieFans } from './ZombieFans';
import css from './ZombieFansPage.module.css';

/**
 * Each kind is also the name of a list in the state, which is how a tab finds its count. The const
 * assertion keeps the literal types that this lookup and choose need.
 */
const kinds = [
  { kind: 'deleted_me', label: '删除我的人' },
  { kind: 'blocked_me', label: '拉黑我的人' },
] as const;

export default function ZombieFansPage() {
  const fans = usePageState(
    () =>
      new ZombieFans({
        api: imApi,
        session: sessionController,
        toast: (message) => VemoToast.show(message, longToastMs),
        // Both kinds of deletion ask through this one dialog, so its button can say the same for
        // each.
        confirm: (title, message) =>
          showVemoConfirmDialog({
            title,
            message,
            confirmLabel: '删除',
            confirmColor: 'var(--vemo-badge)',
          }),
      }),
  );
  const state = useStore(fans, (current) => current);
  const { kind: current, isSelecting, selected, loading, hasFailed } = state;
  // Only the chosen list is drawn. Its friends without a uid share the 0, so their row keys are
  // built from their position instead.
  const people = state[current];
  return (
    <Page
      title="清理僵尸粉"
      bodyClassName={css.body}
      actions={isSelecting && <AppBarButton onClick={() => fans.stopSelecting()}>取消</AppBarButton>}
    >
      <div className={css.kinds} role="tablist">
        {kinds.map(({ kind, label }) => (
          <button
            key={kind}
            type="button"
            role="tab"
            aria-selected={kind === current}
            onClick={() => fans.choose(kind)}
          >
            {state[kind].length > 0 ? `${label} ${state[kind].length}` : label}
          </button>
        ))}
      </div>
      <div className={css.actions}>
        <span>{isSelecting ? `已选 ${selected.length} 人` : '左滑删除'}</span>
        <button
          type="button"
          disabled={people.length === 0}
          onClick={() => (isSelecting ? void fans.deleteSelected() : fans.startSelecting())}
        >
          批量删除
        </button>
      </div>
      <div className={css.list}>
        <ReloadableList isLoading={loading} onReload={() => fans.load()} listed={current}>
          {people.length === 0 ? (
            <NoRows isLoading={loading} hasFailed={hasFailed} retry={() => void fans.load()}>
              <EmptyNote>暂无「{kinds.find(({ kind }) => kind === current)!.label}」</EmptyNote>
            </NoRows>
          ) : (
            <div className={isSelecting ? css.selecting : shared.people}>
              <VemoCellGroup margin="0">
                {people.map((friend, at) => (
                  <FriendRow key={friend.uid || `unknown ${at}`} friend={friend} fans={fans} />
                ))}
              </VemoCellGroup>
            </div>
          )}
        </ReloadableList>
      </div>
    </Page>
  );
}

/**
 * Outside the selection, a row is deleted by a swipe or its button, and a long press begins a
 * selection with this friend in it. During the selection the swipe is switched off by leaving out
 * onSwipe, and the mark or a long press toggles the friend. A friend with uid 0 can't be marked,
 * because the model ignores that uid.
 */
function FriendRow({ friend, fans }: { friend: OneWayFriend; fans: ZombieFans }) {
  const { uid, name, avatar } = friend;
  const isSelecting = useStore(fans, (state) => state.isSelecting);
  // Picks out a boolean for this row instead of the whole array, since the other rows' marks don't
  // matter to it.
  const isSelected = useStore(fans, (state) => state.selected.includes(uid));
  // The row keeps its press in both modes, so that the finger that began the selection doesn't also tap.
  const press = useLongPress(() => (isSelecting ? fans.toggle(uid) : fans.startSelecting(uid)));
  return (
    <SwipeRow label="删除" onSwipe={isSelecting ? undefined : () => void fans.deleteOne(friend)}>
      <div className={css.row} {...press}>
        {isSelecting && (
          <button
            type="button"
            className={css.mark}
            aria-label={name}
            aria-pressed={isSelected}
            onClick={() => fans.toggle(uid)}
          >
            {isSelected && <CheckIcon size={16} />}
          </button>
        )}
        <VemoAvatar name={name} avatar={avatar} size={44} />
        <span className={css.name}>{name}</span>
        {!isSelecting && (
          <button type="button" className={css.delete} onClick={() => void fans.deleteOne(friend)}>
            删除
          </button>
        )}
      </div>
    </SwipeRow>
  );
}
