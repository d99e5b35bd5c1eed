import { usePageState, useStore } from '@/base';
import { fileStore, imageStore, preferences } from '@/platform';
import { findLeftovers } from '@/session';
import { Button, LoadState, Page, VemoSettingsGroup, VemoToast } from '@/ui';
import { StorageCleanup, sizeText } from './StorageCleanup';
import css from './settings.module.css';

/** Shows what takes room on the device and may go. */
export default function StorageCleanupPage() {
  const storage = usePageState(
    () =>
      new StorageCleanup({
        pictures: imageStore,
        leftovers: {
          find: () =>
            findLeftovers(fileStore, async () => (await preferences.storedEntries()).map(([key]) => key)),
          sizeOf: async (key) => (await fileStore.get(key))?.size ?? 0,
          remove: (key) => fileStore.remove(key),
        },
        toast: (message, durationMs) => VemoToast.show(message, durationMs),
      }),
  );
  const { isLoading, isBusy, cacheBytes, temporaryBytes } = useStore(storage, (state) => state);
  if (isLoading)
    return (
      <Page title="存储空间">
        <LoadState />
      </Page>
    );
  const row = (title: string, bytes: number, clear: () => Promise<void>) => (
    <div className={css.storage}>
      <div>
        {title}
        <small>约 {sizeText(bytes)}</small>
      </div>
      <Button look="text" aria-label={`清理${title}`} disabled={isBusy} onClick={() => void clear()}>
        清理
      </Button>
    </div>
  );
  return (
    <Page title="存储空间">
      <VemoSettingsGroup topMargin={10}>
        {row('缓存（图片等）', cacheBytes, () => storage.clearCache())}
        {row('临时文件（语音录音等）', temporaryBytes, () => storage.clearTemporary())}
      </VemoSettingsGroup>
      <p className={css.note}>清理缓存不会删除聊天记录。聊天记录清空请到「聊天记录管理」或会话详情中操作。</p>
    </Page>
  );
}
