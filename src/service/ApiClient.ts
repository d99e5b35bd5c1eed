import { decodeJson, encodeJson, isMap, type JsonMap, type JsonValue, requiredMap, textOf } from '@/base';
import {
  HttpFailure,
  type HttpReply,
  type HttpRequest,
  type HttpTransport,
  type LocalFile,
} from '@/platform';
import { ApiException } from './ApiException';
import { AppConfig } from './AppConfig';
import type { TokenStorage } from './TokenStorage';

/** Query values; a key without a value is left out. */
type Query = Readonly<Record<string, string | number | undefined>>;
/** Reads the data of a reply; what it throws reaches the caller as it is. */
export type Parser<T> = (data: JsonValue) => T;
export type OnSendProgress = (sentBytes: number, totalBytes: number) => void;

type Call = Pick<HttpRequest, 'method' | 'body' | 'onSendProgress'>;

/**
 * The one way to the service's REST interface. Each call makes exactly one request, and whatever fails on the way
 * arrives as an `ApiException`.
 */
export class ApiClient {
  /** Called when the service no longer accepts the stored token, before the call itself fails. */
  onUnauthorized: (() => void) | undefined;

  constructor(
    private readonly transport: HttpTransport,
    private readonly tokenStorage: Pick<TokenStorage, 'token'>,
    private readonly signal?: AbortSignal,
  ) {}

  /** The same service in the name of another session than the stored one. */
  as(token: string): ApiClient {
    return new ApiClient(this.transport, { token: Promise.resolve(token) });
  }

  /** The same service for as long as the signal lets its requests go on. */
  until(signal: AbortSignal): ApiClient {
    const client = new ApiClient(this.transport, this.tokenStorage, signal);
    client.onUnauthorized = () => this.onUnauthorized?.();
    return client;
  }

  get(path: string, query?: Query): Promise<JsonValue>;
  get<T>(path: string, query: Query | undefined, parser: Parser<T>): Promise<T>;
  async get(path: string, query: Query = {}, parser: Parser<unknown> = asItIs): Promise<unknown> {
    const given = Object.entries(query).filter(([, value]) => value !== undefined);
    const text = new URLSearchParams(given.map(([key, value]) => [key, String(value)])).toString();
    return parser(await this.request(text ? `${path}?${text}` : path, { method: 'GET' }));
  }

  /** Keys of the body whose value is undefined are left out. */
  post(path: string, body: object): Promise<JsonValue>;
  post<T>(path: string, body: object, parser: Parser<T>): Promise<T>;
  async post(path: string, body: object, parser: Parser<unknown> = asItIs): Promise<unknown> {
    return parser(await this.request(path, { method: 'POST', body: encodeJson(body) }));
  }

  uploadImage(file: LocalFile, onSendProgress?: OnSendProgress): Promise<JsonMap> {
    return this.upload('/api/upload/image', file, file.name, onSendProgress);
  }

  uploadFile(file: LocalFile, name = file.name, onSendProgress?: OnSendProgress): Promise<JsonMap> {
    return this.upload('/api/upload/file', file, name, onSendProgress);
  }

  uploadVoice(file: LocalFile, onSendProgress?: OnSendProgress): Promise<JsonMap> {
    return this.upload('/api/upload/voice', file, file.name, onSendProgress);
  }

  uploadVideo(file: LocalFile, onSendProgress?: OnSendProgress): Promise<JsonMap> {
    return this.upload('/api/upload/video', file, file.name, onSendProgress);
  }

  private async upload(
    path: string,
    file: LocalFile,
    name: string,
    onSendProgress?: OnSendProgress,
  ): Promise<JsonMap> {
    const body = new FormData();
    // A part with an empty name counts as no file.
    body.append('file', file.blob, name.split(/[/\\]/).at(-1) || 'file');
    body.append('dir', 'im');
    return requiredMap(await this.request(path, { method: 'POST', body, onSendProgress }));
  }

  private async request(path: string, call: Call): Promise<JsonValue> {
    // Anything but a path would carry the token to another host.
    if (!path.startsWith('/')) throw new ApiException(-1, '请求地址无效');
    const base = AppConfig.apiBase;
    const token = (await this.tokenStorage.token) || undefined;
    const headers: Record<string, string> = {};
    // A form's type names its boundary, which only the transport knows.
    if (!(call.body instanceof FormData)) headers['Content-Type'] = 'application/json';
    if (token) headers.token = token;
    try {
      const reply = await this.transport.send({
        ...call,
        url: base + path,
        headers,
        signal: this.signal,
        connectTimeoutMs: 15_000,
        receiveTimeoutMs: 20_000,
      });
      return await this.open(reply, token);
    } catch (error) {
      throw toApiException(error, base);
    }
  }

  /** The data of the envelope, or the whole body when there is none. */
  private async open(reply: HttpReply, sentToken: string | undefined): Promise<JsonValue> {
    if (reply.status < 200 || reply.status > 299) {
      throw new ApiException(-1, `服务器返回异常状态 ${reply.status}`, false, reply.status);
    }
    const body = decodeBody(reply);
    if (!isMap(body) || body.code === undefined) return body;
    const code = body.code ?? -1;
    if (!Number.isInteger(code)) throw new HttpFailure('other');
    if (code === 200) return body.data ?? null;
    const refusal = new ApiException(Number(code), textOf(body.msg, '请求失败'));
    // A late refusal of an older token says nothing about the session that has taken its place.
    if (refusal.isTokenRefused && sentToken === ((await this.tokenStorage.token) || undefined))
      this.onUnauthorized?.();
    throw refusal;
  }
}

const asItIs: Parser<JsonValue> = (data) => data;

function decodeBody({ contentType, text }: HttpReply): JsonValue {
  if (!/[/+]json\b/i.test(contentType)) return text;
  if (!text) return null;
  try {
    return decodeJson(text);
  } catch {
    throw new HttpFailure('other');
  }
}

function toApiException(error: unknown, base: string): ApiException {
  if (error instanceof ApiException) return error;
  const { kind = 'other', message = '' } = error instanceof HttpFailure ? error : {};
  if (kind === 'timeout') {
    const advice = '请确认手机与电脑同一 WiFi，且已启动前台 API :8002';
    return new ApiException(-1, `连接服务器超时，${advice}（当前：${base}）`, true);
  }
  if (kind === 'connection')
    return new ApiException(-1, `无法连接服务器（${base}），请检查网络与后端服务`, true);
  return new ApiException(-1, message || '网络异常');
}
