import { debugLog, intOf, Store } from '@/base';
import type { ImApiService } from '@/service';
import { sessionEpoch } from '@/session';

interface IdentityState {
  /** 0 not begun, 1 under review, 2 verified, 3 refused; none while nobody knows. */
  status: number | undefined;
  /** Whose status it is. */
  uid: number;
}

const labels = ['去认证', '审核中', '已认证', '未通过'];

/** How far the user has come in proving who they are. */
export class IdentityStatus extends Store<IdentityState> {
  /** The last question had no answer. */
  hasFailed = false;

  constructor(
    private readonly api: Pick<ImApiService, 'identityInfo'>,
    private readonly viewerUid: () => number,
  ) {
    super({ status: undefined, uid: 0 });
  }

  get label(): string {
    const { status = -1, uid } = this.state;
    return (uid === this.viewerUid() && labels[status]) || '';
  }

  /** Never fails; what was known stays then. */
  async load(): Promise<void> {
    const uid = this.viewerUid();
    if (uid < 1) return;
    const epoch = sessionEpoch();
    try {
      const info = await this.api.identityInfo();
      if (epoch !== sessionEpoch()) return;
      this.hasFailed = false;
      this.update({ status: info.real_name_verified === true ? 2 : intOf(info.auth_status), uid });
    } catch (error) {
      if (epoch === sessionEpoch()) this.hasFailed = true;
      debugLog('[me]', 'identity status:', error);
    }
  }
}
