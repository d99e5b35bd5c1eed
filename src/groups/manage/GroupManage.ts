import type { JsonMap } from '@/base';
import type { GroupInfo } from '@/service';
import { type GroupParts, groupParts, OpenGroup } from '../OpenGroup';
import type { SwitchSetting } from './settings';

interface ManageParts extends GroupParts {
  ensureVip: (message: string, isShown: () => boolean) => Promise<boolean>;
}

/** The management settings of a group. One change is sent at a time; what is asked for meanwhile is dropped. */
export class GroupManage extends OpenGroup {
  private sent: JsonMap | undefined;
  /** The group without the change that is on its way. */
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
    const message = `「${feature}」为 VIP 专属功能，需群主开通 VIP。是否前往开通？`;
    return this.ensureVip(message, () => this.isShown);
  }

  /** Whether a setting may be changed; else the user learns who keeps it. */
  isOpen(key: string, title: string): boolean {
    const isLocked = this.state.group?.isLocked(key) === true;
    if (isLocked) this.parts.toast(`「${title}」已被平台锁定，无法修改`, 4000);
    return !isLocked;
  }

  /** Shows the new value at once; a refusal brings the old one back. */
  async set(key: string, value: boolean | number | string): Promise<void> {
    const { group } = this.state;
    if (this.sent || !group || !this.isManager) return;
    if (group.isLocked(key)) return this.parts.toast('该项已被平台锁定，无法修改', 4000);
    this.sent = { [key]: value };
    this.settled = group;
    this.update({ group: group.copyWithManage(this.sent) });
    try {
      this.settled = await this.parts.api.updateGroupSettings(this.groupId, this.sent);
    } catch (error) {
      this.tell(error);
    }
    this.sent = undefined;
    if (this.isShown) this.update({ group: this.settled });
  }

  protected override take(group: GroupInfo): void {
    this.settled = group;
    this.update({ group: this.sent ? group.copyWithManage(this.sent) : group });
  }
}
