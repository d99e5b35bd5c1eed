import { askForText, VemoToast } from '@/ui';
import { isPasswordOf } from './accessPassword';
import type { CourseRecord } from './CourseRecord';

/** Asks for a record's access password, if it has one. Whatever gives the record away asks here first. */
export async function unlock({ isPublic, password }: CourseRecord): Promise<boolean> {
  if (isPublic || !password) return true;
  const typed = await askForText({
    title: '请输入访问密码',
    hint: '访问密码',
    maxLength: 128,
    confirmLabel: '确定',
    isPassword: true,
  });
  if (typed === undefined) return false;
  if (await isPasswordOf(password, typed)) return true;
  VemoToast.show('密码错误');
  return false;
}
