import { move } from '../money/accounts';
import type { Service } from '../Service';

/** One fen to and fro, as often as it takes. */
export function addBills(service: Service, uid: number, count: number): void {
  service.transaction(() => {
    for (let at = 0; at < count; at++) {
      const [deltaFen, bizType] = at % 2 ? ([-1, 'qr_pay'] as const) : ([1, 'qr_receive'] as const);
      const peerUid = (at % 10) + 2;
      move(service, { uid, deltaFen, bizType, bizId: `sample-${at}`, title: `第 ${at + 1} 笔`, peerUid });
    }
  });
}
