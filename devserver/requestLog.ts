import type { Json, JsonMap } from './Service';

interface LogEntry {
  at: string;
  kind: 'request' | 'frame_in' | 'frame_out';
  /** Verb and path of a request, type of a frame. */
  name: string;
  uid: number;
  code?: number;
  input?: Json;
}

const secretKey = /password|pwd|token|ticket|secret|^code$|dev_code|id_card|card_no|bank_card/i;

/** The same value with everything secret in it replaced. */
function withoutSecrets(value: Json | undefined): Json {
  if (Array.isArray(value)) return value.map(withoutSecrets);
  if (typeof value !== 'object' || value === null) return value ?? null;
  const clean: JsonMap = {};
  for (const [key, part] of Object.entries(value)) {
    clean[key] = secretKey.test(key) ? '***' : withoutSecrets(part);
  }
  return clean;
}

/** The last things that came and went, for tests to read. */
export class RequestLog {
  entries: LogEntry[] = [];

  add(entry: LogEntry): void {
    this.entries.push({ ...entry, input: withoutSecrets(entry.input) });
    if (this.entries.length > 2000) this.entries.splice(0, 1000);
  }
}
