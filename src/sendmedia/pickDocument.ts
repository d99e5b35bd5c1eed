import type { JsonMap } from '@/base';
import { extensionOf, filePicker, type LocalFile } from '@/platform';
import { VemoToast } from '@/ui';

const documents = ['pdf', 'doc', 'docx', 'xls', 'xlsx', 'ppt', 'pptx', 'txt', 'zip', 'rar', '7z', 'apk'];

/** Lets the user choose a file, with what a message says of it. Tells when it is of no kind that can be sent. */
export async function pickDocument(): Promise<{ main: LocalFile; content: JsonMap } | undefined> {
  const accept = documents.map((extension) => `.${extension}`).join();
  const [main] = await filePicker.pickFiles({ accept });
  if (!main) return undefined;
  const ext = extensionOf(main.name).slice(1);
  if (documents.includes(ext)) return { main, content: { name: main.name, size: main.size, ext } };
  // Some browsers let the user choose anything.
  VemoToast.show('不支持发送该类型的文件');
  return undefined;
}
