export interface HttpRequest {
  method: 'GET' | 'POST';
  url: string;
  headers: Readonly<Record<string, string>>;
  body?: string | FormData;
  connectTimeoutMs: number;
  receiveTimeoutMs: number;
  onSendProgress?: (sentBytes: number, totalBytes: number) => void;
  /** Ends the request, which then fails. */
  signal?: AbortSignal;
}

export interface HttpReply {
  status: number;
  contentType: string;
  text: string;
}

/** Why no reply came. Replies of any status are no failure here. */
export class HttpFailure extends Error {
  override name = 'HttpFailure';

  constructor(
    readonly kind: 'timeout' | 'connection' | 'other',
    message = '',
  ) {
    super(message);
  }
}

export interface HttpTransport {
  /** One request, never repeated. Fails with `HttpFailure` only. */
  send(request: HttpRequest): Promise<HttpReply>;
}
