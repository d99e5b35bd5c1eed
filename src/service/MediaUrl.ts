import { type JsonMap, parseUrl, textOf } from '@/base';
import type { ImageSource } from '@/platform';
import { AppConfig } from './AppConfig';

type MediaValue = string | null | undefined;

/** Lists ask for the same avatars with every repaint, and to take an address apart costs more than to draw a row. */
const sources = new Map<string, Readonly<ImageSource> | undefined>();
const mostSources = 2000;

/** The service names media by paths and addresses of several forms; here each becomes one address. */
export const MediaUrl = {
  /** An absolute address, or an empty text when there is nothing to show. */
  resolve(value: MediaValue): string {
    const text = value?.trim() ?? '';
    if (!text || text === 'null' || text === 'undefined') return '';
    return /^https?:\/\//.test(text) ? resolveAbsolute(text) : AppConfig.apiBase + servicePath(text);
  },

  /** Tells whether two values name the same file. It leaves the host out: to store pictures, use `provider`. */
  cacheKey(value: MediaValue): string {
    const address = MediaUrl.resolve(value);
    return keyOf(address, parse(address));
  },

  /** What an image loader needs, or none when there is nothing to show. */
  provider(value: MediaValue): Readonly<ImageSource> | undefined {
    if (!value) return undefined;
    // What somebody else wrote may be long, and isn't worth keeping.
    if (value.length > 300) return sourceOf(value);
    if (!sources.has(value)) {
      if (sources.size >= mostSources) sources.clear();
      sources.set(value, sourceOf(value));
    }
    return sources.get(value);
  },

  /** The address of the uploaded file, from an upload's reply. */
  fromUpload(reply: JsonMap): string {
    const value = textOf(reply.path).trim() || textOf(reply.url).trim();
    return MediaUrl.resolve(value) || value;
  },
};

function sourceOf(value: string): ImageSource | undefined {
  const address = MediaUrl.resolve(value);
  if (!address) return undefined;
  const url = parse(address);
  const key = keyOf(address, url);
  // Another host's file must not take the place of the service's file with the same path.
  const isForeign = key.startsWith('/') && url?.origin !== parse(AppConfig.apiBase)?.origin;
  return { url: address, cacheKey: isForeign ? url?.origin + key : key };
}

function keyOf(address: string, url: URL | undefined): string {
  return url && url.pathname !== '/' ? withApiPrefix(url.pathname) + url.search : address;
}

function servicePath(value: string): string {
  if (value.startsWith('/api/')) return value;
  if (value.startsWith('/uploads/')) return `/api${value}`;
  if (value.startsWith('uploads/')) return `/api/${value}`;
  return `/api/uploads${value.startsWith('/') ? '' : '/'}${value}`;
}

function resolveAbsolute(address: string): string {
  const url = parse(address);
  if (!url) return '';
  const path = withApiPrefix(url.pathname).replace(/\/api\/uploads(?:\/api\/uploads)+\//g, '/api/uploads/');
  const isLocal = isLoopbackOrPrivateHost(url.hostname);
  if (!isLocal && path === url.pathname) return address;
  url.pathname = path;
  if (isLocal) {
    const base = new URL(AppConfig.apiBase);
    url.protocol = base.protocol;
    url.hostname = base.hostname;
    url.port = base.port;
  }
  return url.href;
}

function withApiPrefix(path: string): string {
  return path.startsWith('/uploads/') ? `/api${path}` : path;
}

function parse(address: string): URL | undefined {
  // "http:///x" has no host, but the URL parser would take "x" for it.
  return /^https?:\/\/[/\\]/.test(address) ? undefined : parseUrl(address);
}

const loopbackHosts = ['localhost', '127.0.0.1', '0.0.0.0', '[::1]', '10.0.2.2'];

function isLoopbackOrPrivateHost(host: string): boolean {
  if (loopbackHosts.includes(host)) return true;
  const parts = host.split('.');
  if (parts.length !== 4) return false;
  const [first, second] = [Number(parts[0]), Number(parts[1])];
  return first === 10 || (first === 192 && second === 168) || (first === 172 && second >= 16 && second <= 31);
}
