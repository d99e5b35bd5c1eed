/*
 * Shows the share sheet and maps its four targets to the methods of one `ShareActions`. That
 * object does the work and closes the sheet; the component only decides which targets can be
 * tapped, from the content and the busy flag.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { useStore } from '@/base';
import { nav } from '@/nav';
import { gallery, share } from '@/platform';
import { AppLogo, DiscoverPullPicture } from '../brand/pictures';
import { DownloadIcon, MoreIcon } from '../icons';
import { ShareActions } from './ShareActions';
import css from './ShareSheet.module.css';
import { hasImage, type VemoShareContent } from './VemoShareContent';

export const VemoShareSheet = {
  /** The one sheet through which things leave their page. Ends when the sheet has closed. */
  async show(content: VemoShareContent): Promise<void> {
    // The inner arrow drops its arguments: the cancel button passes its click event to `close`,
    // which would otherwise become the sheet's result.
    await nav.show('sheet', (close) => <ShareSheet content={content} close={() => close()} />, {
      barrier: '#0000008a',
      label: '分享到',
    });
  },
};

function ShareSheet({ content, close }: { content: VemoShareContent; close: () => void }) {
  // Made once per sheet, since it holds the busy flag and the prepared picture. Content that
  // changes later isn't taken up.
  const [actions] = useState(() => new ShareActions(content, close, { share, gallery }));
  const isBusy = useStore(actions, (state) => state.isBusy);
  // False for content with only a `file` or a text: such things can go to other apps but not to
  // the album.
  const canSave = hasImage(content);
  useEffect(() => {
    // Not awaited: a tap that comes early waits for the same promise inside `ShareActions`.
    if (canSave) void actions.prepareImage();
  }, [actions, canSave]);

  // The same two cases that `toFriends` can serve; a picture alone leaves the target disabled.
  const canSend = Boolean(content.onShareInApp || content.message);
  return (
    <div className={css.sheet}>
      <h2 className={css.title}>分享到</h2>
      <div className={css.targets}>
        <Target label="澜朵好友" isOn={canSend && !isBusy} onTap={() => actions.toFriends()}>
          <AppLogo size={34} radius={7} />
        </Target>
        <Target label="澜朵圈" isOn={!isBusy} onTap={() => actions.toMoments()}>
          <DiscoverPullPicture size={36} />
        </Target>
        <Target label="保存本地" isOn={canSave && !isBusy} onTap={() => actions.saveLocal()}>
          <DownloadIcon size={30} color="var(--vemo-link-color)" />
        </Target>
        <Target label="更多" isOn={!isBusy} onTap={() => actions.toSystem()}>
          <MoreIcon size={30} color="var(--vemo-muted-text)" />
        </Target>
      </div>
      <button type="button" className={css.cancel} onClick={close}>
        取消分享
      </button>
    </div>
  );
}

interface TargetProps {
  label: string;
  isOn: boolean;
  onTap: () => void;
  children: ReactNode;
}

function Target({ label, isOn, onTap, children }: TargetProps) {
  return (
    <button type="button" className={css.target} disabled={!isOn} onClick={onTap}>
      <span className={css.tile}>{children}</span>
      <span className={css.label}>{label}</span>
    </button>
  );
}
