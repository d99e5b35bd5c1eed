/*
 * Holds the fields of the password change and carries out its submission. Input is checked locally
 * first, and one message is shown for the first rule broken; otherwise the request runs with
 * submitting set, and success closes the page.
 */
import { errorText, longToastMs, PageState, type Toast } from '@/base';
import { newPasswordError } from './newPasswordError';

interface ChangePasswordState {
  oldPassword: string;
  newPassword: string;
  confirmPassword: string;
  submitting: boolean;
}

interface ChangePasswordParts {
  changePassword: (oldPassword: string, password: string) => Promise<void>;
  toast: Toast;
  close: (isChanged: true) => void;
}

export class ChangePasswordPageState extends PageState<ChangePasswordState> {
  constructor(private readonly parts: ChangePasswordParts) {
    super({ oldPassword: '', newPassword: '', confirmPassword: '', submitting: false });
  }

  setOldPassword = (oldPassword: string): void => this.update({ oldPassword });
  setNewPassword = (newPassword: string): void => this.update({ newPassword });
  setConfirmPassword = (confirmPassword: string): void => this.update({ confirmPassword });

  submit = async (): Promise<void> => {
    const { oldPassword, submitting } = this.state;
    if (submitting) return;
    // The new password and its repetition lose their outer spaces, while the old one is compared
    // and sent as typed.
    const password = this.state.newPassword.trim();
    // The first truthy message wins, so a missing old password is reported before faults in the
    // new one. With abc123 in the three fields, the first three checks pass and the last one
    // objects.
    const error =
      (!oldPassword && '请填写原密码') ||
      newPasswordError(password) ||
      (password !== this.state.confirmPassword.trim() && '两次输入的新密码不一致') ||
      (password === oldPassword && '新密码不能与原密码相同');
    if (error) return this.toast(error);
    this.update({ submitting: true });
    try {
      await this.parts.changePassword(oldPassword, password);
      if (!this.isShown) return;
      this.toast('密码已修改，其他设备需重新登录');
      this.parts.close(true);
    } catch (error) {
      this.toast(errorText(error));
    } finally {
      this.update({ submitting: false });
    }
  };

  private toast(message: string): void {
    if (this.isShown) this.parts.toast(message, longToastMs);
  }
}
