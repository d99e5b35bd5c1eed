/** A call that the service refused, or that got no usable answer (code -1). */
export class ApiException extends Error {
  override name = 'ApiException';

  constructor(
    readonly code: number,
    /** Written for the user; screens show it as it is. */
    message: string,
    /** No answer came, so the same call may work later. */
    readonly isUnreachable = false,
    /** Of an answer that wasn't the service's own, such as a proxy's; else 0. */
    readonly httpStatus = 0,
  ) {
    super(message);
  }

  /** The service no longer accepts the session's token. */
  get isTokenRefused(): boolean {
    return this.code === 332 || this.code === 333;
  }

  override toString(): string {
    return `ApiException(${this.code}): ${this.message}`;
  }
}

/**
 * Whether the same request would fail again. Any other failure says nothing about the request, which may even have
 * been carried out.
 */
export function isRefusal(error: unknown): error is ApiException {
  // A reply that can't be read fails with an error of its own.
  if (!(error instanceof ApiException) || error.isTokenRefused) return false;
  const status = error.httpStatus || error.code;
  return status !== -1 && status !== 408 && status !== 429 && (status < 500 || status > 599);
}

/**
 * Whether the service itself has refused, and so hasn't done what it was asked for. A proxy's page may take the place of
 * any answer.
 */
export const isOwnRefusal = (error: unknown): boolean => isRefusal(error) && error.code !== -1;

/** Whether the service no longer has what the request is about. Of an operation that it lacks it says the same code. */
export function isGone(error: unknown): boolean {
  return error instanceof ApiException && error.code === 404 && error.message !== '接口不存在';
}

/** For a deletion's `catch`: what is gone already is deleted, as the answer to an earlier try may have been lost. */
export function unlessGone(error: unknown): void {
  if (!isGone(error)) throw error;
}
