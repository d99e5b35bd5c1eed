import { expect, test, vi } from 'vitest';
import { otherApps } from '@/platform';
import { AppConfig } from '@/service';
import { VemoToast } from '@/ui';
import { openFile } from './openFile';

test('a file opens at its whole address, one without an address not at all, and a failure is told', async () => {
  const open = vi.spyOn(otherApps, 'open').mockResolvedValueOnce().mockRejectedValueOnce(new Error());
  await openFile({ mediaUrl: '' });
  await openFile({ mediaUrl: 'uploads/im/a.pdf' });
  expect(open.mock.calls).toEqual([[`${AppConfig.apiBase}/api/uploads/im/a.pdf`]]);
  expect(VemoToast.state.shown).toBeNull();
  await openFile({ mediaUrl: 'javascript:alert(1)' });
  expect(open.mock.lastCall![0]).toMatch(/^http/);
  expect(VemoToast.state.shown?.content).toBe('无法打开文件');
  VemoToast.hide();
});
