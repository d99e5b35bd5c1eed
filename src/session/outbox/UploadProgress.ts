import { Store } from '@/base';

/** In place of a share, while the device is still keeping the files. */
export const beingKept = -1;

/** How much of the files of each message has been uploaded, between 0 and 1, by client id. */
export class UploadProgress extends Store<{ shares: Readonly<Partial<Record<string, number>>> }> {
  constructor() {
    super({ shares: {} });
  }

  set(clientMsgId: string, share: number): void {
    this.update({ shares: { ...this.state.shares, [clientMsgId]: share } });
  }

  forget(clientMsgId: string): void {
    if (!(clientMsgId in this.state.shares)) return;
    const { [clientMsgId]: _, ...shares } = this.state.shares;
    this.update({ shares });
  }

  clear(): void {
    this.update({ shares: {} });
  }
}
