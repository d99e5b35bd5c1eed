import { debugLog, errorText } from '@/base';
import type { HostBridge, Preferences } from '@/platform';
import type { ImApiService } from '@/service';
import { sessionEpoch } from '@/session';
import { buildInviteCode, parseInviteUid } from './invitePayload';

interface Parts {
  preferences: Preferences;
  api: Pick<ImApiService, 'inviteBind'>;
  host: HostBridge;
  /** The address by which a browser opened the app. */
  startAddress: () => string;
  /** May fail. */
  peekClipboard: () => Promise<string>;
}

const storageKey = 'ostrel_pending_inviter_uid_v1';

/** Who brought the user here. The service is told at the next sign-in, once and for good. */
export class InviteStore {
  /** The inviter whom the service doesn't know yet; 0 for none. */
  pendingUid = 0;
  /** Why the last inviter was not bound. */
  refusal = '';
  private loading?: Promise<void>;
  private capturing?: Promise<void>;

  constructor(private readonly parts: Parts) {}

  ensureLoaded(): Promise<void> {
    this.loading ??= this.load();
    return this.loading;
  }

  async savePending(uid: number): Promise<void> {
    if (uid < 1) return;
    await this.ensureLoaded();
    this.pendingUid = uid;
    await this.parts.preferences.set(storageKey, uid).catch(() => {});
  }

  async clearPending(): Promise<void> {
    await this.ensureLoaded();
    this.pendingUid = 0;
    await this.parts.preferences.remove(storageKey).catch(() => {});
  }

  /** Looks where an invitation may have come from, once in the app's life. Gives the pending inviter. */
  async captureFromClipboardOnce(): Promise<number> {
    await this.ensureLoaded();
    this.capturing ??= this.capture();
    await this.capturing;
    return this.pendingUid;
  }

  /** The code that a registration takes along; empty without an inviter. */
  async findCode(): Promise<string> {
    return buildInviteCode(await this.captureFromClipboardOnce());
  }

  /** True when the service has bound the pending inviter to the signed-in user. */
  async applyAfterLogin(myUid: number): Promise<boolean> {
    const epoch = sessionEpoch();
    await this.ensureLoaded();
    const inviter = this.pendingUid;
    this.refusal = '';
    if (epoch !== sessionEpoch() || inviter < 1 || myUid < 1) return false;
    if (inviter === myUid) {
      await this.clearPending();
      return false;
    }
    try {
      await this.parts.api.inviteBind(buildInviteCode(inviter));
    } catch (error) {
      const message = errorText(error);
      if (/已绑定|不可更改/.test(message)) {
        this.refusal = message;
        await this.forget(inviter);
      }
      return false;
    }
    await this.forget(inviter);
    return true;
  }

  /** Another one may have come meanwhile. */
  private async forget(uid: number): Promise<void> {
    if (this.pendingUid === uid) await this.clearPending();
  }

  private async load(): Promise<void> {
    const { preferences } = this.parts;
    await preferences.load();
    this.pendingUid = preferences.getNumber(storageKey) ?? 0;
  }

  private async capture(): Promise<void> {
    const { host, startAddress, peekClipboard } = this.parts;
    try {
      if (host.has('ostrel/invite/events')) host.listen('ostrel/invite/events', (link) => this.take(link));
      const link =
        host.has('ostrel/invite') && (await host.invoke('ostrel/invite', 'getInitialLink', undefined));
      await this.take(link || startAddress());
    } catch (error) {
      debugLog('[invite]', 'deeplink:', error);
    }
    try {
      await this.take(await peekClipboard());
    } catch (error) {
      debugLog('[invite]', 'clipboard:', error);
    }
  }

  private async take(text: string): Promise<void> {
    await this.savePending(parseInviteUid(text) ?? 0);
  }
}
