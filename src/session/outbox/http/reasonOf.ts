import { errorText } from '@/base';
import { ApiException } from '@/service';

/** The reason, for the user. */
export function reasonOf(error: unknown, ifTooLarge: string): string {
  if (!(error instanceof ApiException) || error.isUnreachable) return '网络异常';
  return error.httpStatus === 413 ? ifTooLarge : errorText(error);
}
