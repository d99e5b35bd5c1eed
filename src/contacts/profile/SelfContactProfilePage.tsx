import { useEffect, useState } from 'react';
import { errorText, textOf, useStore } from '@/base';
import { nav } from '@/nav';
import { imApi } from '@/service';
import { chatOpen, sessionController, sessionEpoch } from '@/session';
import { AppBarButton, ChatsIcon, MoreIcon, Page, VemoSettingsGroup, VemoToast } from '@/ui';
import { momentPreviewUrls } from './momentPreviewUrls';
import { ProfileHeader } from './ProfileHeader';
import { SexMark } from './SexMark';
import { ActionTile, ContactProfileMomentsRow } from './tiles';

interface Extras {
  region: string;
  previews: readonly string[];
}

/** The user's own card, as others see it. */
export default function SelfContactProfilePage() {
  const session = useStore(sessionController, (state) => state.session);
  const [extras, setExtras] = useState<Extras>({ region: '', previews: [] });
  const [isLoading, setIsLoading] = useState(true);
  /** Loads anew with every change. */
  const [edits, setEdits] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: an edit changes what the service answers.
  useEffect(() => {
    let isWanted = true;
    setIsLoading(true);
    loadExtras((loaded) => isWanted && setExtras((extras) => ({ ...extras, ...loaded })))
      .catch((error) => isWanted && VemoToast.show(errorText(error), 4000))
      .finally(() => isWanted && setIsLoading(false));
    return () => {
      isWanted = false;
    };
  }, [edits]);

  if (!session) return null;
  const { id, nickname, username, avatar, parleyId, sex } = session;
  const edit = async () => {
    await nav.open('profile-edit');
    setEdits((count) => count + 1);
  };
  return (
    <Page
      actions={
        <AppBarButton aria-label="更多" onClick={() => void edit()}>
          <MoreIcon />
        </AppBarButton>
      }
    >
      <ProfileHeader name={nickname || username || '我'} avatar={avatar} mark={<SexMark sex={sex} />}>
        <p>澜朵号：{parleyId || id}</p>
        <p>地区：{extras.region.trim() || '未设置'}</p>
      </ProfileHeader>
      <VemoSettingsGroup topMargin={10}>
        <ContactProfileMomentsRow
          urls={extras.previews}
          onTap={isLoading ? undefined : () => void nav.open('my-moments')}
        />
      </VemoSettingsGroup>
      <VemoSettingsGroup topMargin={10}>
        <ActionTile icon={ChatsIcon} label="发消息" onTap={() => void openOwnChat()} />
      </VemoSettingsGroup>
    </Page>
  );
}

/** The region doesn't depend on the pictures that come after it. */
async function loadExtras(show: (loaded: Partial<Extras>) => void): Promise<void> {
  const { region } = await imApi.profileExtra();
  show({ region: textOf(region) });
  show({ previews: momentPreviewUrls(await imApi.momentMine(20)) });
}

/** The service makes the conversation with oneself when it is first wanted. */
async function openOwnChat(): Promise<void> {
  const { session } = sessionController.state;
  if (!session) return;
  const { id, nickname, username, avatar } = session;
  const epoch = sessionEpoch();
  const isShown = nav.watchTopPage();
  await imApi
    .openConversation(id)
    .then(() => sessionController.refreshHome())
    .catch(() => {});
  if (epoch === sessionEpoch() && isShown()) await chatOpen.openPrivate(id, nickname || username, avatar);
}
