/** A link that may mean something to the app, taken apart. */
export interface AppLink {
  /** Whether it is of the app's own schemes rather than a web address. */
  isOwn: boolean;
  /** In lower case, without the port. */
  host: string;
  /** The decoded parts of the path. */
  segments: readonly string[];
  query: ReadonlyMap<string, string>;
}

const ownSchemes = ['corvane', 'brento'];
const reference = /^([a-z][a-z0-9+.-]*):(?:\/\/([^/?#]*))?([^?#]*)(?:\?([^#]*))?/i;
const authority = /^(?:[^@]*@)?(\[[0-9a-f:.]+\]|[^\s:/?#[\]@<>"\\^`{|}]*)(?::(\d*))?$/i;

/**
 * Reads a link of the app's or the web's schemes; nothing for any other text. The browser's own parser takes the
 * hosts of unknown schemes for paths on some devices, and drops line breaks.
 */
export function parseAppLink(text: string): AppLink | undefined {
  const [, scheme, place = '', path = '', query = ''] = reference.exec(text.trim()) ?? [];
  const isOwn = ownSchemes.includes(scheme?.toLowerCase() ?? '');
  if (!isOwn && !/^https?$/i.test(scheme ?? '')) return undefined;
  const [isPlace, host = '', port = ''] = authority.exec(place) ?? [];
  if (isPlace === undefined || Number(port) > 65535) return undefined;
  return {
    isOwn,
    host: host.toLowerCase(),
    segments: path ? path.replace(/^\//, '').split('/').map(decode) : [],
    query: new Map(
      query.split('&').map((pair) => {
        const at = pair.indexOf('=');
        const [key, value] = at < 0 ? [pair, ''] : [pair.slice(0, at), pair.slice(at + 1)];
        return [decodeField(key), decodeField(value)];
      }),
    ),
  };
}

/** Whether the link's host or a part of its path says so. */
export function leadsTo({ host, segments }: AppLink, place: string): boolean {
  return host === place || segments.includes(place);
}

/** The value of the first of the keys that the link has. */
export function valueIn({ query }: AppLink, ...keys: string[]): string | undefined {
  const key = keys.find((candidate) => query.has(candidate));
  return key && query.get(key);
}

/** A link of the app's own scheme. Empty values are left out. */
export function buildAppLink(host: string, values: Record<string, string>): string {
  const pairs = Object.entries(values).filter(([, value]) => value);
  return `corvane://${host}?${pairs.map((pair) => pair.map(encodeField).join('=')).join('&')}`;
}

function encodeField(text: string): string {
  // A lone half of an emoji can't be encoded.
  return encodeURIComponent(text.replace(/\p{Surrogate}/gu, ''))
    .replace(/[!'()*]/g, (mark) => `%${mark.charCodeAt(0).toString(16).toUpperCase()}`)
    .replaceAll('%20', '+');
}

function decodeField(text: string): string {
  return decode(text.replaceAll('+', ' '));
}

/** What is badly encoded stands for itself. */
function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
