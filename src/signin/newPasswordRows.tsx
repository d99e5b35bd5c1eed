import { FormInput, FormRow } from './FormRow';

interface NewPasswordRowsProps {
  form: { setNewPassword: (text: string) => void; setConfirmPassword: (text: string) => void };
  newPassword: string;
  confirmPassword: string;
  onDone: () => void;
}

/** The rows for a new password, typed twice. A list, so that their group draws its line between them. */
export function newPasswordRows({ form, newPassword, confirmPassword, onDone }: NewPasswordRowsProps) {
  const input = { type: 'password', autoComplete: 'new-password', onDone };
  return [
    <FormRow key="new" label="新密码">
      <FormInput {...input} placeholder="填写新密码" value={newPassword} onChange={form.setNewPassword} />
    </FormRow>,
    <FormRow key="again" label="确认密码">
      <FormInput
        {...input}
        placeholder="再次填写确认"
        value={confirmPassword}
        onChange={form.setConfirmPassword}
      />
    </FormRow>,
  ];
}
