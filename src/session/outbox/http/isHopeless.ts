import { ApiException, isRefusal } from '@/service';

/** How often an upload may fail with the service in reach: without any answer, and with one that makes no sense. */
const [mostUnanswered, mostDisturbed] = [8, 3];

/** Whether an upload that has failed so often in a row is given up. */
export function isHopeless(error: unknown, failures: number, isLinkUp: boolean): boolean {
  if (isRefusal(error)) return true;
  // Whoever signs in again sends it.
  const isUnanswered = error instanceof ApiException && (error.isUnreachable || error.isTokenRefused);
  // Without a network, or while the service restarts behind a proxy, no upload is to blame.
  const isServiceAway = isUnanswered || (error instanceof ApiException && error.httpStatus >= 500);
  return (isLinkUp || !isServiceAway) && failures >= (isUnanswered ? mostUnanswered : mostDisturbed);
}
