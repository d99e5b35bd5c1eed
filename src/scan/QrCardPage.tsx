import { domToBlob } from 'modern-screenshot';
import { type ReactNode, useRef } from 'react';
import { longToastMs, systemClock, usePageState, useStore } from '@/base';
import { nav } from '@/nav';
import { clipboard, gallery } from '@/platform';
import { AppBarButton, MoreIcon, Page, useLongPress, VemoSnack, VemoStyledQr, VemoToast } from '@/ui';
import { QrCard, qrColours } from './QrCard';
import css from './QrCardPage.module.css';

interface QrCardPageProps {
  title: string;
  /** What the code says. Without it the code is closed, and nothing can be copied or saved. */
  payload: string | undefined;
  shareText: string;
  /** Stands in place of the code, the hint and the share text while the code is closed. */
  closed?: { notice: string; hint: string; shareText: string };
  /** The card's upper part: whose code it is. */
  owner: ReactNode;
  /** In the middle of the code. */
  logo: ReactNode;
  fileName: string;
  /** The first row of the sheet behind the three dots. */
  onScan?: () => void;
}

const codeSize = 220;

/** Two ways of passing something on: a text to copy, and a card with a code to save. */
export function QrCardPage({
  title,
  payload,
  shareText,
  closed,
  owner,
  logo,
  fileName,
  onScan,
}: QrCardPageProps) {
  const box = useRef<HTMLDivElement>(null);
  const card = usePageState(
    () =>
      new QrCard({
        gallery,
        capture: async () => {
          if (!box.current) throw new Error('截图失败');
          return domToBlob(box.current, { scale: 3, font: false });
        },
        fileName: () => `${fileName}_${systemClock.now()}`,
        toast: (message, durationMs) => VemoToast.show(message, durationMs),
      }),
  );
  const { styleIndex, isSaving } = useStore(card, (state) => state);
  const isOpen = payload !== undefined;
  const copy = () => copyInviteText(shareText);
  const press = useLongPress(isOpen ? copy : undefined);

  return (
    <Page
      title={title}
      actions={
        <AppBarButton aria-label="更多" disabled={!isOpen} onClick={() => void showMore(copy, onScan)}>
          <MoreIcon />
        </AppBarButton>
      }
      footer={
        <div className={css.buttons}>
          <button type="button" disabled={!isOpen} onClick={() => card.changeStyle()}>
            换一换
          </button>
          <button
            type="button"
            className={css.save}
            disabled={!isOpen || isSaving}
            onClick={() => void card.saveImage()}
          >
            {isSaving ? '保存中…' : '保存到相册'}
          </button>
        </div>
      }
      bodyClassName={css.body}
    >
      <h2 className={css.chip}>方式一：口令</h2>
      <p className={css.hint}>{isOpen ? '长按复制口令，分享给好友' : closed?.hint}</p>
      <button type="button" className={css.text} disabled={!isOpen} onClick={copy} {...press}>
        {isOpen ? shareText : closed?.shareText}
      </button>
      <h2 className={css.chip}>方式二：二维码</h2>
      <div ref={box} className={css.card} data-theme="light" data-testid="qr-card">
        <div className={css.owner}>{owner}</div>
        {isOpen ? (
          <VemoStyledQr data={payload} color={qrColours[styleIndex]!} size={codeSize} logo={logo} />
        ) : (
          <p className={css.closed}>{closed?.notice}</p>
        )}
        <p className={css.slogan}>【澜朵：聊天与群组管理，让沟通协作更方便。】</p>
      </div>
    </Page>
  );
}

async function copyInviteText(text: string): Promise<void> {
  try {
    await clipboard.writeText(text);
    VemoSnack.show('口令已复制');
  } catch {
    VemoToast.show('复制失败', longToastMs);
  }
}

async function showMore(copy: () => void, onScan?: () => void): Promise<void> {
  const choose = await nav.show<() => void>(
    'sheet',
    (close) => (
      <div className={css.sheet}>
        {onScan && (
          <button type="button" onClick={() => close(onScan)}>
            扫一扫
          </button>
        )}
        <button type="button" onClick={() => close(copy)}>
          复制口令
        </button>
        <button type="button" className={css.cancel} onClick={() => close()}>
          取消
        </button>
      </div>
    ),
    { label: '更多' },
  );
  choose?.();
}
