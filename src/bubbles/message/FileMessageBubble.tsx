import { cutFileName, textOf } from '@/base';
import css from './cards.module.css';
import { FileTypeBadge } from './FileTypeBadge';
import { formatFileSize } from './formatFileSize';
import type { BubbleProps } from './messageKinds';
import { UploadVeil } from './UploadVeil';

interface FileMessageBubbleProps {
  name: string;
  /** In bytes. */
  size: number;
  /** The extension that the message states; may be empty. */
  ext: string;
  outgoing: boolean;
  onTap?: () => void;
}

export function FileMessageBubble({ name, size, ext, outgoing, onTap }: FileMessageBubbleProps) {
  const sizeText = formatFileSize(size);
  const className = `${css.file} ${outgoing ? css.outgoing : css.incoming}`;
  const content = (
    <>
      <span className={css.fileText}>
        <span className={css.fileName}>{cutFileName(name.trim(), mostInTwoLines(name)) || '文件'}</span>
        {sizeText && <span className={css.fileSize}>{sizeText}</span>}
      </span>
      <FileTypeBadge ext={FileMessageBubble.extOf(name, ext)} />
    </>
  );
  if (!onTap) return <div className={className}>{content}</div>;
  return (
    <button type="button" className={className} onClick={onTap}>
      {content}
    </button>
  );
}

const mostInTwoLines = (name: string) => (/[\u2e80-\uffff]/.test(name) ? 20 : 36);

/** The extension in lower case without its dot: the stated one, or else the name's. */
FileMessageBubble.extOf = (name: string, stated: string): string => {
  const ext = stated.trim().toLowerCase();
  return ext ? ext.replace(/^\./, '') : (/\.([^.]+)$/.exec(name.trim().toLowerCase())?.[1] ?? '');
};

/** The row opens the file, as it does with pictures. */
export function FileBubble({ message, isMine }: BubbleProps) {
  const { fileName, fileSize, content } = message;
  return (
    <span className={css.fileFrame}>
      <FileMessageBubble name={fileName} size={fileSize} ext={textOf(content.ext)} outgoing={isMine} />
      <UploadVeil message={message} />
    </span>
  );
}
