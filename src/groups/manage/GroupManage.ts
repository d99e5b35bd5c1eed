import { type JsonMap, longToastMs } from '@/base';
import type { GroupInfo } from '@/service';
import { sessionEpoch } from '@/session';
import { type GroupParts, groupParts, OpenGroup } from '../OpenGroup';
import type { SwitchSetting } from './settings';

interface ManageParts extends GroupParts {
  ensureVip: (message: string) => Promise<boolean>;
}

/** The management settings of a group. Changes show at once and are sent one after another. */
export class GroupManage extends OpenGroup {
  /** What the service hasn't answered yet. */
  private changes: readonly JsonMap[] = [];
  private lastTurn = Promise.resolve();
  /** The group without these changes. */
  private settled: GroupInfo | undefined;
  private readonly ensureVip;

  constructor(groupId: string, group: GroupInfo | undefined, { ensureVip, ...parts }: ManageParts) {
    super(groupId, group, { ...groupParts, ...parts });
    this.settled = group;
    this.ensureVip = ensureVip;
  }

  async toggle({ key, title, isPaid }: SwitchSetting, value: boolean): Promise<void> {
    if (!isPaid || !value || (await this.mayUsePaid(title))) await this.set(key, value);
  }

  mayUsePaid(feature: string): Promise<boolean> {
    return this.ensureVip(`「${feature}」为 VIP 专属功能，需群主开通 VIP。是否前往开通？`);
  }

  /** Whether a setting may be changed; else the user learns who keeps it. */
  isOpen(key: string, title: string): boolean {
    const isLocked = this.state.group?.isLocked(key) === true;
    if (isLocked) this.parts.toast(`「${title}」已被平台锁定，无法修改`, longToastMs);
    return !isLocked;
  }

  /** A refusal brings the old value back. */
  async set(key: string, value: boolean | number | string): Promise<void> {
    const { group } = this.state;
    if (!group || !this.isManager) return;
    if (group.isLocked(key)) return this.parts.toast('该项已被平台锁定，无法修改', longToastMs);
    const change = { [key]: value };
    this.changes = [...this.changes, change];
    this.show();
    const epoch = sessionEpoch();
    this.lastTurn = this.lastTurn.then(async () => {
      if (epoch === sessionEpoch()) await this.send(change);
    });
    await this.lastTurn;
  }

  protected override take(group: GroupInfo): void {
    this.settled = group;
    this.show();
  }

  private async send(change: JsonMap): Promise<void> {
    try {
      this.settled = await this.parts.api.updateGroupSettings(this.groupId, change);
    } catch (error) {
      this.tell(error);
    }
    this.changes = this.changes.filter((other) => other !== change);
    this.show();
  }

  private show(): void {
    this.update({ group: this.settled?.copyWithManage(Object.assign({}, ...this.changes)) });
  }
}
