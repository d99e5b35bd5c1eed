/*
 * Shows the title, format, size and remarks of a record and offers to open, share or download its
 * file. The footer buttons and the menu both go through run, which looks the action up by name,
 * marks the page busy and turns any error into a short message. The actions can therefore simply
 * throw.
 */
import { useState } from 'react';
import { errorText } from '@/base';
import { otherApps } from '@/platform';
import { AppBarButton, Button, MoreIcon, Page, VemoToast } from '@/ui';
import { formats } from '../draft/ChatExportDraft';
import { copyToDownloads, fileExists, fileIsMissing, openFile } from '../file/exportFiles';
import { showChoices } from '../form/showChoices';
import css from './ChatExportFilePreviewPage.module.css';
import type { CourseRecord } from './CourseRecord';
import { openShareSheet } from './shareRecord';

const actions = {
  async open(record: CourseRecord): Promise<void> {
    const file = await openFile(record);
    // A false result isn't handled as an error; the message sends the user to the downloads
    // instead.
    if (!otherApps.openFile(file)) VemoToast.showSnackBar('已保存到下载，可从那里打开');
  },
  async share(record: CourseRecord): Promise<void> {
    // Checked first, so that a missing file gives its own message and the share sheet doesn't
    // open.
    if (!(await fileExists(record))) throw new Error(fileIsMissing);
    await openShareSheet(record);
  },
  async download(record: CourseRecord): Promise<void> {
    VemoToast.showSnackBar(`已下载至 ${await copyToDownloads(record)}`);
  },
};

/** What is known of an exported file, and the ways out of the app for it. */
export function ChatExportFilePreviewPage({ record }: { record: CourseRecord }) {
  const [isBusy, setIsBusy] = useState(false);
  // The name must be a key of actions, so a new action needs an entry there before a button or
  // menu item can use it.
  const run = async (action: keyof typeof actions) => {
    if (isBusy) return;
    setIsBusy(true);
    try {
      await actions[action](record);
    } catch (error) {
      VemoToast.showSnackBar(errorText(error));
    }
    // Reached after a failure too, since the catch doesn't throw again; otherwise the buttons
    // would stay disabled.
    setIsBusy(false);
  };
  const showMore = async () => {
    const action = await showChoices<keyof typeof actions>('更多', [
      { value: 'open', label: '用其他应用打开' },
      { value: 'share', label: '分享' },
      { value: 'download', label: '下载到本地' },
    ]);
    // Closing the menu without a choice does nothing.
    if (action) await run(action);
  };
  // Remarks of spaces alone become empty and get no paragraph below.
  const remarks = record.remarks.trim();
  return (
    <Page
      title="文件预览"
      actions={
        <AppBarButton aria-label="更多" disabled={isBusy} onClick={() => void showMore()}>
          <MoreIcon />
        </AppBarButton>
      }
      footer={
        <div className={css.buttons}>
          <Button disabled={isBusy} onClick={() => void run('open')}>
            {isBusy ? '处理中…' : '打开文件'}
          </Button>
          <Button look="plain" disabled={isBusy} onClick={() => void run('download')}>
            下载到本地
          </Button>
          <Button look="text" disabled={isBusy} onClick={() => void run('share')}>
            分享
          </Button>
        </div>
      }
    >
      <div className={css.facts}>
        <DocumentPicture isPdf={record.format === 'pdf'} />
        <h2>{record.title}</h2>
        <p>
          {formats[record.format].shortLabel} · {record.fileSizeLabel}
        </p>
        {remarks && <p>{remarks}</p>}
      </div>
    </Page>
  );
}

/** A sheet of paper with its corner folded. */
function DocumentPicture({ isPdf }: { isPdf: boolean }) {
  // The outline cuts the corner from (64, 8) to (80, 24), and the paler triangle inside that cut
  // is the fold. Any format but pdf gets the blue sheet marked DOC.
  return (
    <svg width="88" height="104" viewBox="0 0 88 104" fill={isPdf ? '#e74c3c' : '#2b579a'} aria-hidden="true">
      <path d="M8 8H64L80 24V96H8Z" />
      <path d="M64 8V24H80Z" fill="#ffffff" opacity="0.25" />
      <text x="44" y="65" fill="#ffffff" fontSize="22" fontWeight="700" textAnchor="middle">
        {isPdf ? 'PDF' : 'DOC'}
      </text>
    </svg>
  );
}
