import { usePageState } from '@/base';
import type { ParamsOf } from '@/nav';
import { imApi } from '@/service';
import { friendList } from '@/session';
import { VemoToast } from '@/ui';
import { moments } from '../moments';
import { AlbumView } from './AlbumView';
import css from './AlbumView.module.css';
import { MomentAlbum } from './MomentAlbum';

/** A friend's moments, unless the user doesn't see them. */
export default function FriendMomentsPage({ user }: ParamsOf<'friend-moments'>) {
  const album = usePageState(
    () =>
      new MomentAlbum({
        store: moments,
        isHidden: () => {
          const { hideTheirMoments, chatOnly } = friendList.findFriend(user.id) ?? user;
          return hideTheirMoments || chatOnly;
        },
        loadCover: () => imApi.getMomentCover(user.id),
        loadMoments: () => imApi.momentUser(user.id),
        toast: (text) => VemoToast.showSnackBar(text),
      }),
  );
  return (
    <AlbumView
      album={album}
      name={user.displayName}
      avatar={user.avatar}
      emptyText="暂无动态"
      wrap={(content) => <div className={css.scroller}>{content}</div>}
    />
  );
}
