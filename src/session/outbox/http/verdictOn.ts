import { errorText } from '@/base';
import { ApiException } from '@/service';

/**
 * What a failure means for what is to be sent. `unreachable`: nothing was answered, so it may wait for as long as it
 * takes. `disturbed`: the answer says nothing about the message. `refused`: the same would fail again.
 */
type Verdict = 'unreachable' | 'disturbed' | 'refused';

export function verdictOn(error: unknown): Verdict {
  // A reply that can't be read.
  if (!(error instanceof ApiException)) return 'disturbed';
  const { code, httpStatus, isUnreachable, isTokenRefused } = error;
  // Whoever signs in again sends it.
  if (isUnreachable || isTokenRefused) return 'unreachable';
  const status = httpStatus || code;
  return status === -1 || status === 408 || status === 429 || (status >= 500 && status < 600)
    ? 'disturbed'
    : 'refused';
}

/** The reason, for the user. */
export function reasonOf(error: unknown, ifTooLarge: string): string {
  if (!(error instanceof ApiException) || error.isUnreachable) return '网络异常';
  return error.httpStatus === 413 ? ifTooLarge : errorText(error);
}
