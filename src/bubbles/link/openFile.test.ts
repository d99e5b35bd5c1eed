/*
 * Checks openFile through a spy on otherApps.openWebFile, so no file is really opened. The steps
 * share that spy and depend on their order: the list of calls is compared before the failing call
 * joins it.
 */
import { expect, test, vi } from 'vitest';
import { otherApps } from '@/platform';
import { AppConfig, ChatMessage } from '@/service';
import { VemoToast } from '@/ui';
import { openFile } from './openFile';

const fileAt = (url: string, more = {}) =>
  ChatMessage.fromJson({ msg_type: 'file', content: { url, ...more } });

test('a file opens under its own name, one without an address not at all, and a failure is told', async () => {
  const open = vi.spyOn(otherApps, 'openWebFile').mockResolvedValue();
  await openFile(fileAt(''));
  await openFile(fileAt('uploads/im/41e4.docx', { name: '合同终稿.docx', size: 7 }));
  // No name is given here, so the extension is taken from the path of the address, which leaves
  // "?v=1" out of it.
  await openFile(fileAt('uploads/im/41e4.docx?v=1'));
  expect(open.mock.calls).toEqual([
    [{ url: `${AppConfig.apiBase}/api/uploads/im/41e4.docx`, name: '合同终稿.docx', size: 7 }],
    [{ url: `${AppConfig.apiBase}/api/uploads/im/41e4.docx?v=1`, name: '文件.docx', size: 0 }],
  ]);
  expect(VemoToast.state.shown).toBeNull();
  open.mockRejectedValueOnce(new Error());
  await openFile(fileAt('javascript:alert(1)'));
  expect(open.mock.lastCall![0].url).toMatch(/^http/);
  expect(VemoToast.state.shown?.content).toBe('无法打开文件');
  VemoToast.hide();
});
