import { longToastMs } from '@/base';
import type { GroupInfo } from '@/service';
import { type GroupParts, OpenGroup } from '../OpenGroup';
import type { SettingChanges } from './SettingChanges';
import type { SwitchSetting } from './settings';

interface ManageParts extends GroupParts {
  changes: SettingChanges;
  ensureVip: (message: string) => Promise<boolean>;
}

/** The management settings of a group. Changes show at once, also those of an earlier visit that are on their way. */
export class GroupManage extends OpenGroup {
  /** The group without the changes that wait. */
  private settled: GroupInfo | undefined;
  private readonly changes;
  private readonly ensureVip;
  private stopFollowing = (): void => {};

  constructor(groupId: string, group: GroupInfo | undefined, { changes, ensureVip, ...parts }: ManageParts) {
    super(groupId, group, parts);
    this.settled = group;
    this.changes = changes;
    this.ensureVip = ensureVip;
    this.show();
  }

  override enter(): void {
    this.stopFollowing = this.changes.listen(({ group, error }) => {
      if (group) this.settled = group;
      if (error) this.tell(error);
      this.show();
    });
    super.enter();
  }

  override leave(): void {
    super.leave();
    this.stopFollowing();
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
    await this.changes.add(change, () => this.parts.api.updateGroupSettings(this.groupId, change));
  }

  protected override take(group: GroupInfo): void {
    this.settled = group;
    this.show();
  }

  /** The answer may be older than the changes that were made since the question. */
  protected override async fetch(): Promise<GroupInfo> {
    const { length } = this.changes.made;
    const group = await super.fetch();
    return group.copyWithManage(Object.assign({}, ...this.changes.made.slice(length)));
  }

  private show(): void {
    this.update({ group: this.settled?.copyWithManage(Object.assign({}, ...this.changes.waiting)) });
  }
}
