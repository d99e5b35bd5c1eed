/** The drawing of documents without the app around it, which export.bench.ts measures in a real browser. */
import { PageCapture } from '@/export/pages/PageCapture';
import { ChatMessage } from '@/service';

function messages(count: number, pictures: readonly string[]): ChatMessage[] {
  // Spreads the pictures evenly: 100 messages and 4 pictures give a step of 25, so they stand at
  // 0, 25, 50 and 75. With 10 messages the step is 2, and message 8 finds no fifth picture and
  // becomes text. An empty list gives only texts.
  const every = Math.floor(count / pictures.length);
  return Array.from({ length: count }, (_, at) => {
    const url = at % every === 0 ? pictures[at / every] : undefined;
    return new ChatMessage({
      msgId: String(at),
      fromUid: 1 + (at % 2),
      msgType: url ? 'image' : 'text',
      content: url ? { url } : { text: `第 ${at} 条：周末一起去爬山吧，早上八点在地铁站见[微笑]😀` },
    });
  });
}

const harness = {
  /** The size in bytes of the document. */
  draw: (count: number, pictures: readonly string[]) =>
    new Promise<number>((resolve, reject) => {
      const draft = {
        messages: messages(count, pictures),
        conversationTitle: '登山',
        format: 'pdf',
        memberNames: new Map(),
        memberAvatars: new Map(),
        myUid: 1,
        peerAvatar: '',
        isGroup: false,
        title: '登山',
        remarks: '',
        isPublic: true,
        syncEssence: false,
        forbidShare: false,
      } as const;
      // The callback uses capture itself, so it can run only after the constructor has returned.
      // It leaves the capture in either case, before the promise is settled.
      const capture = new PageCapture({ ...draft }, (captured) => {
        capture.leave();
        if (captured === 'failed') reject(new Error('not drawn'));
        else resolve(captured.file.size);
      });
      capture.enter();
    }),
};

export type Harness = typeof harness;

Object.assign(window, { harness });
