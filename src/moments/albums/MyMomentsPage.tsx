import { usePageState, useStore } from '@/base';
import { imApi } from '@/service';
import { sessionController } from '@/session';
import { VemoPullRefresh, VemoToast } from '@/ui';
import { moments } from '../moments';
import { AlbumView } from './AlbumView';
import { MomentAlbum } from './MomentAlbum';

/** The user's own moments. */
export default function MyMomentsPage() {
  const me = useStore(sessionController, ({ session }) => session);
  const album = usePageState(
    () =>
      new MomentAlbum({
        store: moments,
        isHidden: () => false,
        loadCover: () => imApi.getMomentCover(),
        loadMoments: () => imApi.momentMine(),
        toast: (text) => VemoToast.showSnackBar(text),
      }),
  );
  return (
    <AlbumView
      album={album}
      name={me ? me.nickname || me.username : '我'}
      avatar={me?.avatar ?? ''}
      emptyText="还没有发表过动态"
      wrap={(content) => <VemoPullRefresh onRefresh={() => album.load()}>{content}</VemoPullRefresh>}
    />
  );
}
