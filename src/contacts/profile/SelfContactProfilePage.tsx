/*
 * Shows the signed-in user's own card. Names and picture come from the session, while the region
 * and the moment previews come from two requests, made on mount and again after each return to the
 * page. The tile at the bottom opens the user's chat with themselves and doesn't wait for those
 * requests.
 */
import { useEffect, useState } from 'react';
import { errorText, longToastMs, textOf, useStore } from '@/base';
import { nav, useReturn } from '@/nav';
import { imApi } from '@/service';
import { chatOpen, sessionController } from '@/session';
import { AppBarButton, ChatsIcon, MoreIcon, Page, VemoSettingsGroup, VemoToast } from '@/ui';
import { momentPreviewUrls } from './momentPreviewUrls';
import { ProfileHeader } from './ProfileHeader';
import { SexMark } from './SexMark';
import { ActionTile, ContactProfileMomentsRow } from './tiles';

interface Extras {
  /** Undefined until the service has told it. */
  region?: string;
  previews: readonly string[];
}

/** The user's own card, as others see it. */
export default function SelfContactProfilePage() {
  const session = useStore(sessionController, (state) => state.session);
  const [extras, setExtras] = useState<Extras>({ previews: [] });
  const [isLoading, setIsLoading] = useState(true);
  /** What lay over the card may have changed what it shows. */
  const [returns, setReturns] = useState(0);
  useReturn(() => setReturns((count) => count + 1));

  // biome-ignore lint/correctness/useExhaustiveDependencies: each return asks the service again.
  useEffect(() => {
    // Turned off by the cleanup when a newer load starts or the page goes away, so late answers
    // and errors of the old run change nothing.
    let isWanted = true;
    // Merged into the newest extras, so that the two answers don't overwrite each other, whichever
    // comes first.
    loadExtras((loaded) => isWanted && setExtras((extras) => ({ ...extras, ...loaded })))
      .catch((error) => isWanted && VemoToast.show(errorText(error), longToastMs))
      .finally(() => isWanted && setIsLoading(false));
    return () => {
      isWanted = false;
    };
  }, [returns]);

  // Stands after the hooks, which React needs in the same order on each render.
  if (!session) return null;
  const { id, nickname, username, avatar, parleyId, sex } = session;
  return (
    <Page
      actions={
        <AppBarButton aria-label="更多" onClick={() => void nav.open('profile-edit')}>
          <MoreIcon />
        </AppBarButton>
      }
    >
      <ProfileHeader name={nickname || username || '我'} avatar={avatar} mark={<SexMark sex={sex} />}>
        <p>澜朵号：{parleyId || id}</p>
        <p>地区：{extras.region}</p>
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

/** Neither the region nor the pictures wait for the other. */
async function loadExtras(show: (loaded: Partial<Extras>) => void): Promise<void> {
  // The first failure rejects the whole, which shows one message and ends the loading. The other
  // request runs on, and its answer is still shown when it comes.
  await Promise.all([
    imApi.profileExtra().then(({ region }) => show({ region: textOf(region).trim() || '未设置' })),
    imApi.momentMine(20).then((moments) => show({ previews: momentPreviewUrls(moments) })),
  ]);
}

/** The service makes the conversation with oneself when it is first wanted. */
async function openOwnChat(): Promise<void> {
  const { session } = sessionController.state;
  if (!session) return;
  const { id, nickname, username, avatar } = session;
  // Taken before the requests and asked after them, so that the chat doesn't open when the user
  // has moved on meanwhile.
  const isStillWanted = nav.watchTop();
  // Home is refreshed only once the conversation exists. A failure of either step is swallowed,
  // and the chat opens all the same.
  await imApi
    .openConversation(id)
    .then(() => sessionController.refreshHome())
    .catch(() => {});
  if (isStillWanted()) await chatOpen.openPrivate(id, nickname || username, avatar);
}
