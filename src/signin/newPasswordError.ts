/** What the service would refuse of a new login password. */
export function newPasswordError(password: string): string | undefined {
  if (password.length < 6 || password.length > 20) return '密码须为 6–20 位字母与数字组合';
  if (!/^[0-9A-Za-z]+$/.test(password)) return '密码仅支持英文字母与数字';
  return /^(?:\d+|[A-Za-z]+)$/.test(password) ? '不能为纯数字或纯字母' : undefined;
}
