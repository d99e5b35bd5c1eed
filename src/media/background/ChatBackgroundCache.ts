import type { Databases } from '@/platform';
import { LocalDatabase } from '@/session';

interface Row {
  conversation_id: unknown;
  background: unknown;
}

type Backgrounds = Map<string, string>;

const file = {
  name: 'im_chat_background_v1.db',
  schema: [
    `CREATE TABLE chat_background (
  user_id INTEGER NOT NULL,
  conversation_id TEXT NOT NULL,
  background TEXT NOT NULL DEFAULT '',
  updated_at INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (user_id, conversation_id)
)`,
  ],
};
const forAllChats = '__global__';

/** The chat backgrounds that this device remembers, for each user who has signed in on it. */
export class ChatBackgroundCache {
  private readonly database: LocalDatabase;
  private readonly users = new Map<number, Promise<Backgrounds>>();

  constructor(databases: Databases) {
    this.database = new LocalDatabase(databases, file);
  }

  async init(): Promise<void> {
    await this.database.open();
  }

  /** Empty when the conversation has none. */
  async get(uid: number, conversationId: string): Promise<string> {
    if (uid < 1 || !conversationId) return '';
    return (await this.load(uid)).get(conversationId) ?? '';
  }

  /** The one for all chats without their own. */
  getGlobal(uid: number): Promise<string> {
    return this.get(uid, forAllChats);
  }

  /** A blank value removes the entry. */
  async set(uid: number, conversationId: string, value: string): Promise<void> {
    if (uid < 1 || !conversationId) return;
    const backgrounds = await this.load(uid);
    const background = value.trim();
    if (background) {
      backgrounds.set(conversationId, background);
      await this.database.run({
        sql: `INSERT OR REPLACE INTO chat_background (user_id, conversation_id, background, updated_at)
          VALUES (?, ?, ?, ?)`,
        params: [uid, conversationId, background, Date.now()],
      });
    } else {
      backgrounds.delete(conversationId);
      await this.database.run({
        sql: 'DELETE FROM chat_background WHERE user_id = ? AND conversation_id = ?',
        params: [uid, conversationId],
      });
    }
  }

  remove(uid: number, conversationId: string): Promise<void> {
    return this.set(uid, conversationId, '');
  }

  /** The file keeps what it has. */
  clearMemory(): void {
    this.users.clear();
  }

  /** Once for each user, so that no later answer replaces what was set meanwhile. */
  private load(uid: number): Promise<Backgrounds> {
    let loading = this.users.get(uid);
    if (!loading) {
      loading = this.read(uid);
      this.users.set(uid, loading);
      loading.catch(() => this.users.delete(uid));
    }
    return loading;
  }

  private async read(uid: number): Promise<Backgrounds> {
    const database = await this.database.open();
    const rows = await database.all<Row>(
      'SELECT conversation_id, background FROM chat_background WHERE user_id = ?',
      [uid],
    );
    return new Map(
      rows
        .map((row): [string, string] => [String(row.conversation_id ?? ''), String(row.background ?? '')])
        .filter(([conversationId]) => conversationId),
    );
  }
}
