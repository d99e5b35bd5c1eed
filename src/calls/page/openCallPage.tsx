import { nav } from '@/nav';
import type { CallController } from '../CallController';
import { CallPage } from './CallPage';

/** Opens the page of the running call and gives what closes this very page and no other. */
export function openCallPage(call: CallController): { left: Promise<unknown>; close(): void } {
  const left = nav.show('page', () => <CallPage call={call} />, {
    transition: 'fade',
    isWide: true,
    mayEnd: true,
    isUnasked: call.state.phase === 'incoming',
    label: '通话',
  });
  const { controls } = nav.state.entries.at(-1)!;
  return { left, close: () => controls.close() };
}
