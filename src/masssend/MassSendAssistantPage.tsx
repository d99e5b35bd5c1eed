import { useEffect, useMemo } from 'react';
import { errorText, useStore } from '@/base';
import { nav } from '@/nav';
import { sessionEpoch } from '@/session';
import { Button, MassSendIcon, Page, VemoEmpty, VemoToast } from '@/ui';
import { MassSendComposePage } from './compose/MassSendComposePage';
import type { DraftStart } from './compose/MassSendDraft';
import { massSendStore } from './index';
import css from './MassSendAssistantPage.module.css';
import { RecordCard } from './RecordCard';
import { massSender } from './sender';
import { decodeRecord, type MassSendRecord } from './sending/MassSendRecord';

const compose = (start?: DraftStart) => nav.show('page', () => <MassSendComposePage start={start} />);

/** What the user has sent to many at once, and the way to send more. */
export default function MassSendAssistantPage() {
  const stored = useStore(massSendStore, (state) => state.records);
  const records = useMemo(() => stored.flatMap((record) => decodeRecord(record) ?? []), [stored]);

  useEffect(() => {
    void massSendStore.ensureLoaded().then(() => massSender.run());
  }, []);

  return (
    <Page
      title="群发助手"
      footer={
        <div className={css.footer}>
          <Button onClick={() => void compose()}>新建群发</Button>
        </div>
      }
    >
      {records.length === 0 && (
        <VemoEmpty icon={MassSendIcon} title="还没有群发记录" sub="把同一组消息依次发给多位好友或多个群聊" />
      )}
      {records.map((record) => (
        <RecordCard key={record.id} record={record} onCompose={() => void composeAgain(record)} />
      ))}
    </Page>
  );
}

/** The same messages for the same people, all of which may be changed first. */
async function composeAgain(record: MassSendRecord): Promise<void> {
  const epoch = sessionEpoch();
  try {
    const items = await massSender.itemsOf(record);
    if (epoch === sessionEpoch()) await compose({ items, targets: record.targets });
  } catch (error) {
    VemoToast.show(errorText(error));
  }
}
