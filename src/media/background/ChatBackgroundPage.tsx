/*
 * Lets the user set a chat's background from a preset, the album or the camera, or go back to the
 * default. The changes run through `work`, which blocks the tiles, reports the outcome and closes
 * the page with true on success. What is stored goes through
 * `conversationList.updateConversationPref`: a preset's name, the address of an uploaded picture,
 * or the wish to clear.
 */
import { useState } from 'react';
import { errorText, textOf } from '@/base';
import { nav, usePage } from '@/nav';
import { filePicker, imageCodec, recodePicture } from '@/platform';
import { ApiException, type ConversationPref, imApi } from '@/service';
import { conversationList, sessionEpoch } from '@/session';
import { Page, Spinner, VemoSettingsGroup, VemoSettingsNavTile, VemoToast } from '@/ui';
import css from './ChatBackgroundPage.module.css';

/** Where the user chooses what lies behind the messages of a chat. */
export default function ChatBackgroundPage({ conversationId }: { conversationId: string }) {
  const page = usePage<boolean>();
  // The initializer runs only on mount, so later renders keep the same check instead of starting
  // another watch.
  const isOpen = useState(() => nav.watchTopPage())[0];
  const [isBusy, setBusy] = useState(false);

  /** Closes the page when it went well; `run` gives what to tell then, or nothing when the user left it. */
  const work = async (run: () => Promise<string | undefined>) => {
    setBusy(true);
    try {
      const done = await run();
      // No text means that nothing was changed, as when no file was picked; the page then stays
      // open without a message.
      if (!done || !isOpen()) return;
      VemoToast.showSnackBar(done);
      page.close(true);
    } catch (error) {
      if (isOpen()) VemoToast.showSnackBar(errorText(error));
    } finally {
      // Also reached after a failure or an early return, or the tiles would stay blocked.
      setBusy(false);
    }
  };

  const change = (pref: ConversationPref) => conversationList.updateConversationPref(conversationId, pref);

  const apply = async (value: string) => {
    const background = value.trim();
    // Thrown inside `work`, which shows it as a toast and leaves the page open.
    if (!background) throw new ApiException(-1, '背景无效');
    await change({ background });
    return '聊天背景已更新';
  };

  const pick = (camera: boolean) =>
    work(async () => {
      // Taken before the picker opens and compared after the upload, so a picture begun in one
      // session is not applied in the next.
      const epoch = sessionEpoch();
      const [picked] = await filePicker.pickFiles({ accept: 'image/*', camera });
      if (!picked) return undefined;
      const picture = await recodePicture(imageCodec, picked, { quality: 88, maxWidth: 1920 });
      const reply = await imApi.uploadImage(picture);
      if (epoch !== sessionEpoch()) return undefined;
      const value = textOf(reply.url ?? reply.path);
      if (!value) throw new ApiException(-1, '上传失败');
      return apply(value);
    });

  const choosePreset = async () => {
    const current = conversationList.findConversation(conversationId)?.background ?? '';
    const chosen = await nav.open('chat-background-presets', { current });
    // The busy state begins only after the choice, and leaving the presets without one changes
    // nothing.
    if (chosen && isOpen()) await work(() => apply(chosen));
  };

  const reset = () =>
    work(async () => {
      await change({ clearBackground: true });
      return '已恢复默认背景';
    });

  // While busy the tiles get no handler at all, so a second change can't start beside the first.
  const unlessBusy = (act: () => void) => (isBusy ? undefined : act);
  return (
    <Page title="聊天背景">
      <VemoSettingsGroup>
        <VemoSettingsNavTile title="选择背景图" onTap={unlessBusy(choosePreset)} />
      </VemoSettingsGroup>
      <VemoSettingsGroup topMargin={10}>
        <VemoSettingsNavTile title="从手机相册选择" onTap={unlessBusy(() => pick(false))} />
        <VemoSettingsNavTile title="拍一张" onTap={unlessBusy(() => pick(true))} />
      </VemoSettingsGroup>
      <VemoSettingsGroup topMargin={10}>
        <VemoSettingsNavTile title="恢复默认背景" onTap={unlessBusy(reset)} />
      </VemoSettingsGroup>
      {isBusy && <Spinner className={css.busy} color="var(--vemo-brand)" />}
    </Page>
  );
}
