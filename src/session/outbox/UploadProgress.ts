import { Store } from '@/base';

/** In place of a fraction, while the device is still keeping the files. */
export const beingKept = -1;

/** How much of the files of each message has been uploaded, between 0 and 1, by client id. */
export class UploadProgress extends Store<{ fractions: Readonly<Partial<Record<string, number>>> }> {
  constructor() {
    super({ fractions: {} });
  }

  set(clientMsgId: string, fraction: number): void {
    this.update({ fractions: { ...this.state.fractions, [clientMsgId]: fraction } });
  }

  forget(clientMsgId: string): void {
    if (!(clientMsgId in this.state.fractions)) return;
    const { [clientMsgId]: _, ...fractions } = this.state.fractions;
    this.update({ fractions });
  }

  clear(): void {
    this.update({ fractions: {} });
  }
}
