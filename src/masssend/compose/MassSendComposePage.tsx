import { useEffect, useState } from 'react';
import { useStore } from '@/base';
import { VemoEmojiStickerPanel } from '@/bubbles';
import { EmojiField, ToolTile } from '@/composer';
import { usePage } from '@/nav';
import { sessionController, sessionEpoch } from '@/session';
import {
  Button,
  CameraIcon,
  CardIcon,
  ChevronRightIcon,
  EmojiIcon,
  FolderIcon,
  HistoryIcon,
  ImageIcon,
  KeyboardIcon,
  LocationIcon,
  Page,
  StarIcon,
  showVemoConfirmDialog,
} from '@/ui';
import { massSender } from '../sender';
import { AttachmentRow } from './AttachmentRow';
import { attachments, stickerItem } from './attachments';
import css from './MassSendComposePage.module.css';
import { type Audience, type DraftStart, MassSendDraft } from './MassSendDraft';
import { pickTargets } from './pickTargets';

const audiences: [Audience, string, string][] = [
  ['friends', '好友', '位好友'],
  ['groups', '群聊', '个群聊'],
];
const emojiHeight = 260;

const tools = [
  ['album', '相册', ImageIcon],
  ['camera', '拍摄', CameraIcon],
  ['file', '文件', FolderIcon],
  ['location', '位置', LocationIcon],
  ['card', '名片', CardIcon],
  ['favorite', '收藏', StarIcon],
  ['chatHistory', '聊天记录', HistoryIcon],
] as const;

/** Where a set of messages is written, and who gets it chosen. True when it was sent off. */
export function MassSendComposePage({ start }: { start?: DraftStart }) {
  const page = usePage<boolean>();
  const [draft] = useState(() => new MassSendDraft(start));
  const [hasEmoji, setEmoji] = useState(false);
  const { text, selection, attachments: attached } = useStore(draft, (state) => state);
  const isWritten = text.trim() !== '' || attached.length > 0;

  useEffect(() => {
    page.setCloseGuard(() => draft.items.length === 0 || confirmLeave());
    return () => page.setCloseGuard(null);
  }, [page, draft]);

  const attach = async (tool: keyof typeof attachments) => {
    setEmoji(false);
    const epoch = sessionEpoch();
    const items = await attachments[tool]();
    if (epoch === sessionEpoch()) draft.attach(items);
  };
  const send = () => {
    void massSender.send(draft.items, draft.targets);
    page.close(true);
  };

  return (
    <Page
      title="新建群发"
      footer={<Footer draft={draft} isWritten={isWritten} hasEmoji={hasEmoji} onSend={send} />}
    >
      <Recipients draft={draft} />
      <section className={css.card}>
        <div className={css.text}>
          <div>
            <EmojiField
              text={text}
              selection={selection}
              placeholder="输入消息"
              onEdit={draft.edited}
              onFocus={() => setEmoji(false)}
            />
          </div>
          <button
            type="button"
            aria-label={hasEmoji ? '收起表情' : '表情'}
            onClick={() => setEmoji(!hasEmoji)}
          >
            {hasEmoji ? <KeyboardIcon size={26} /> : <EmojiIcon size={26} />}
          </button>
        </div>
        {attached.length > 0 && (
          <ul className={css.attached}>
            {attached.map((item) => (
              <AttachmentRow key={item.id} item={item} onRemove={() => draft.remove(item.id)} />
            ))}
          </ul>
        )}
      </section>
      <div className={css.tools}>
        {tools.map(([tool, label, icon]) => (
          <ToolTile key={tool} label={label} icon={icon} onTap={() => void attach(tool)} />
        ))}
      </div>
    </Page>
  );
}

function Recipients({ draft }: { draft: MassSendDraft }) {
  const audience = useStore(draft, (state) => state.audience);
  const targets = useStore(draft, () => draft.targets);
  const [, kind, unit] = audiences.find(([one]) => one === audience)!;
  const pick = async () => {
    const epoch = sessionEpoch();
    const chosen = await pickTargets(audience, targets);
    if (chosen && epoch === sessionEpoch()) draft.choose(audience, chosen);
  };
  return (
    <section className={css.card}>
      <div className={css.audiences}>
        {audiences.map(([one, label]) => (
          <button key={one} type="button" aria-pressed={one === audience} onClick={() => draft.turnTo(one)}>
            {label}
          </button>
        ))}
      </div>
      <button type="button" className={css.recipients} onClick={() => void pick()}>
        <span>
          {targets.length > 0 ? `发送给 ${targets.length} ${unit}` : `选择${kind}`}
          {targets.length > 0 && <small>{targets.map(({ name }) => name).join('、')}</small>}
        </span>
        <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
      </button>
    </section>
  );
}

interface FooterProps {
  draft: MassSendDraft;
  isWritten: boolean;
  hasEmoji: boolean;
  onSend: () => void;
}

function Footer({ draft, isWritten, hasEmoji, onSend }: FooterProps) {
  const { length } = useStore(draft, () => draft.targets);
  return (
    <>
      <div className={css.send}>
        <Button disabled={!isWritten || length === 0} onClick={onSend}>
          {length > 0 ? `发送(${length})` : '发送'}
        </Button>
      </div>
      {hasEmoji && (
        <VemoEmojiStickerPanel
          height={emojiHeight}
          uid={sessionController.myUid}
          onEmoji={draft.insert}
          onBackspace={draft.deleteBack}
          onSticker={(sticker) => draft.attach([stickerItem(sticker)])}
        />
      )}
    </>
  );
}

const confirmLeave = () =>
  showVemoConfirmDialog({
    message: '放弃这次群发？',
    cancelLabel: '继续编辑',
    confirmLabel: '放弃',
    confirmColor: 'var(--vemo-badge)',
  });
