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
