/*
 * Holds a scheduled task while it is being written and sends it to the service. The setters change
 * the state freely, except that setTime refuses a time too close. submit first looks for an
 * obstacle, then asks about membership where needed, and only then makes the request. Clock,
 * service, toast and closing come in through Parts, so the class runs without a page.
 */
import { type Clock, errorText, type JsonMap, longToastMs, PageState, type Toast } from '@/base';
import type { ImApiService } from '@/service';
import { memberUid } from '../../members';
import { isForMember, type TaskType } from './tasks';

interface Parts {
  clock: Clock;
  api: Pick<ImApiService, 'groupScheduleCreate'>;
  /** Whether the platform keeps "全体禁言" as it is. */
  isMuteAllLocked: boolean;
  ensureVip: (message: string) => Promise<boolean>;
  toast: Toast;
  close: () => void;
}

interface NewTaskState {
  type: TaskType;
  content: string;
  executeAtMs: number;
  /** The member that the task is about. */
  target: JsonMap | undefined;
  isSubmitting: boolean;
}

const tooSoon = '执行时间须至少 1 分钟后';

/** A task for the service to carry out in a group, being written. */
export class NewTask extends PageState<NewTaskState> {
  constructor(
    private readonly groupId: string,
    private readonly parts: Parts,
  ) {
    super({
      type: 'send_message',
      content: '',
      executeAtMs: parts.clock.now() + 300_000,
      target: undefined,
      isSubmitting: false,
    });
  }

  /**
   * These two are arrow functions so that they can be passed on as callbacks, as the form does
   * with setContent.
   */
  setContent = (content: string): void => this.update({ content });
  setTarget = (target: JsonMap): void => this.update({ target });

  setType(type: TaskType): void {
    // Going from muting to unmuting a member keeps the chosen person; any other type drops the
    // target, so coming back needs a new choice.
    this.update({ type, target: isForMember(type) ? this.state.target : undefined });
  }

  setTime(time: Date): void {
    if (time.getTime() < this.parts.clock.now() + 60_000) this.parts.toast(tooSoon, longToastMs);
    else this.update({ executeAtMs: time.getTime() });
  }

  async submit(): Promise<void> {
    if (this.state.isSubmitting) return;
    const obstacle = this.findObstacle();
    if (obstacle) return this.parts.toast(obstacle, longToastMs);
    // Set before the first wait, so a second tap during the membership question does nothing. The
    // finally below also clears it after an early return.
    this.update({ isSubmitting: true });
    try {
      if (!(await this.mayMuteAll())) return;
      const { type, content, target } = this.state;
      await this.parts.api.groupScheduleCreate(this.groupId, {
        taskType: type,
        executeAtSeconds: this.executeAtSeconds,
        content: content.trim(),
        targetUserId: target ? memberUid(target) : 0,
      });
      // The task exists by now, but a page that is gone needs neither a toast nor closing.
      if (!this.isShown) return;
      this.parts.toast('定时任务已创建', longToastMs);
      this.parts.close();
    } catch (error) {
      if (this.isShown) this.parts.toast(errorText(error), longToastMs);
    } finally {
      this.update({ isSubmitting: false });
    }
  }

  private get executeAtSeconds(): number {
    return Math.floor(this.state.executeAtMs / 1000);
  }

  private findObstacle(): string | undefined {
    const { type, content, target } = this.state;
    // Looser than the 60 seconds in setTime, which leaves time to finish the form. A time 60
    // seconds ahead still passes 4 seconds later, with 56 left, but not at 55.
    if (this.executeAtSeconds <= Math.floor(this.parts.clock.now() / 1000) + 55) return tooSoon;
    if (type === 'send_message' && !content.trim()) return '请输入要发送的内容';
    if (type.startsWith('mute_all') && this.parts.isMuteAllLocked) return '该项已被平台锁定，无法修改';
    return isForMember(type) && !target ? '请选择成员' : undefined;
  }

  private async mayMuteAll(): Promise<boolean> {
    if (this.state.type !== 'mute_all_on') return true;
    return this.parts.ensureVip('「定时全体禁言」需群主开通 VIP，是否前往开通？');
  }
}
