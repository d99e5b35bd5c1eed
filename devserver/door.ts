import { type Json, type JsonMap, type Packet, Refusal } from './Service';

/** A request's body, or a packet. Most of it is what lies in a message. */
export const mostBytes = 1024 * 1024;
/** A larger frame closes its socket, unread. Up to here, a packet that is too large is refused by itself. */
export const mostFrameBytes = 8 * mostBytes;
/** Chat records may lie in chat records, but nobody packs them this deep. */
const mostDepth = 100;
/** Somebody may delete all friends at once. */
const mostItems = 10_000;
/** Of a refused packet so many members are looked at. No ordinary one has as many. */
const mostOutlined = 100;
/** In code points: the longest message. */
const longestText = 20_000;
/**
 * How many characters people may write where that is less, by the keys under which such texts come. The operations
 * count them as people do and refuse in their own words; what is far too long never gets there.
 */
const mostCharacters = new Map([
  ['nickname', 32],
  ['sign', 64],
  // Of the own profile: the signature is the longest.
  ['value', 64],
  ['greeting', 30],
  ['note', 20],
  ['reason', 500],
  // Of files, places and groups.
  ['name', 255],
  ['title', 255],
  ['address', 255],
]);
/** An emoji is one character to whoever writes it. */
const codePointsInCharacter = 10;

/**
 * The one door through which everything from outside comes in: requests and packets are bounded here, before anything
 * works on them. Gives the JSON object that a text holds.
 */
export function readInput(text: string): JsonMap {
  if (Buffer.byteLength(text) > mostBytes) throw new Refusal('内容过长', 413);
  if (survey(text).depth > mostDepth) throw new Refusal('参数错误');
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    throw new Refusal('请求格式错误');
  }
  if (!isMap(value)) throw new Refusal('请求格式错误');
  return checkInput(value);
}

export function checkInput<Input extends Json>(input: Input, longest = longestText): Input {
  if (typeof input === 'string') {
    if (isLonger(input, longest)) throw new Refusal('内容过长');
  } else if (typeof input === 'number') {
    // Beyond, a number is no longer the one that was sent.
    if (!(Math.abs(input) <= Number.MAX_SAFE_INTEGER)) throw new Refusal('参数错误');
  } else if (typeof input === 'object' && input !== null) {
    const isList = Array.isArray(input);
    const keys = isList ? [] : Object.keys(input);
    if ((isList ? input : keys).length > mostItems) throw new Refusal('内容过多');
    if (isList) for (const item of input) checkInput(item);
    for (const key of keys) {
      const characters = mostCharacters.get(checkInput(key));
      checkInput((input as JsonMap)[key] ?? null, characters && characters * codePointsInCharacter);
    }
  }
  return input;
}

/**
 * The packet of a socket's frame; undefined when it is none. Of one that is refused, only the short texts remain, by
 * which its sender knows what was refused.
 */
export function readFrame(frame: string): { packet: Packet; refusal?: Refusal } | undefined {
  try {
    const { type, data } = readInput(frame);
    return typeof type === 'string' ? { packet: { type, data: isMap(data) ? data : {} } } : undefined;
  } catch (refusal) {
    if (!(refusal instanceof Refusal)) throw refusal;
    // What people write doesn't look like this: within a text, quotation marks stand behind a backslash.
    const named = survey(frame).outline.matchAll(/"(type|\w{1,40}_id)":"([^"\\]{1,200})"/g);
    const texts: [string, string][] = [];
    for (const [, key, text] of named) if (texts.push([key!, text!]) === mostOutlined) break;
    const { type, ...data } = Object.fromEntries(texts);
    return type === undefined ? undefined : { packet: { type, data }, refusal };
  }
}

/** Counts code points, and only where the text's length doesn't tell already. */
function isLonger(text: string, most: number): boolean {
  return text.length > most && (text.length > 2 * most || [...text].length > most);
}

export function isMap(value: unknown): value is JsonMap {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/**
 * How deep the lists and objects of a JSON text lie in each other, and the text without those in the third and deeper
 * ones. To build them all first would take long.
 */
function survey(text: string): { depth: number; outline: string } {
  const shallow: string[] = [];
  let [depth, deepest, from, isQuoted] = [0, 0, 0, false];
  for (let at = 0; at < text.length; at++) {
    const sign = text[at];
    if (sign === '"') isQuoted = !isQuoted;
    else if (isQuoted) at += Number(sign === '\\');
    else if (sign === '[' || sign === '{') {
      if (++depth === 3 && shallow.length < mostOutlined) shallow.push(text.slice(from, at));
      deepest = Math.max(deepest, depth);
    } else if ((sign === ']' || sign === '}') && --depth === 2) from = at + 1;
  }
  if (depth < 3) shallow.push(text.slice(from));
  return { depth: deepest, outline: shallow.join('') };
}
