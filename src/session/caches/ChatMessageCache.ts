import { encodeJson, isMap } from '@/base';
import type { Databases, Preferences, Statement } from '@/platform';
import { ChatMessage } from '@/service';
import { forAnyViewer } from './forAnyViewer';
import { decodeStored, LocalDatabase, moveFromPreferences } from './LocalDatabase';
import { byTime, isPending, keptMessages, mergeServerPage, sortAt } from './mergeServerPage';
import type { PendingRecalls } from './PendingRecalls';

interface Kept {
  /** Confirmed messages, oldest first. */
  messages: readonly ChatMessage[];
  loose: ReadonlySet<string>;
}

const nothing: Kept = { messages: [], loose: new Set() };

const file = {
  name: 'im_messages_v1.db',
  schema: [
    "CREATE TABLE messages (\n  conversation_id TEXT NOT NULL,\n  msg_id TEXT NOT NULL,\n  client_msg_id TEXT NOT NULL DEFAULT '',\n  created_at TEXT NOT NULL DEFAULT '',\n  sort_at INTEGER NOT NULL DEFAULT 0,\n  payload TEXT NOT NULL,\n  PRIMARY KEY (conversation_id, msg_id)\n)\n",
    'CREATE INDEX idx_messages_conv_sort ON messages(conversation_id, sort_at, msg_id)',
  ],
};

/**
 * The newest confirmed messages of every conversation, shared by the accounts of the device. Reading gives them as
 * the signed-in user may see them; `viewerUid` tells who that is.
 */
export class ChatMessageCache {
  private readonly memory = new Map<string, Kept>();
  private readonly loading = new Map<string, Promise<void>>();
  private readonly database: LocalDatabase;

  constructor(
    databases: Databases,
    preferences: Preferences,
    private readonly recalls: PendingRecalls,
    private readonly viewerUid: () => number,
  ) {
    this.database = new LocalDatabase(databases, file, (database) =>
      moveFromPreferences(preferences, 'im_hist_v1_', database, (conversationId, value) => {
        if (!conversationId) return undefined;
        const list = Array.isArray(value) ? value.filter(isMap).map(ChatMessage.fromJson) : [];
        return this.toStored(list)
          .slice(-keptMessages)
          .map((message) => insert(conversationId, message, false));
      }),
    );
  }

  async init(): Promise<void> {
    await this.database.open();
  }

  async load(conversationId: string): Promise<ChatMessage[]> {
    if (conversationId) await this.fill(conversationId);
    return this.loadSync(conversationId);
  }

  /** What is in memory, oldest first; a list of the caller's own. */
  loadSync(conversationId: string): ChatMessage[] {
    const uid = this.viewerUid();
    return (this.memory.get(conversationId) ?? nothing).messages
      .filter((message) => message.isVisibleTo(uid))
      .map((message) => this.recalls.toShown(message));
  }

  isLoaded(conversationId: string): boolean {
    return this.memory.has(conversationId);
  }

  async ensureDiskLoaded(conversationId: string): Promise<void> {
    if (conversationId && !this.isLoaded(conversationId)) await this.load(conversationId);
  }

  /** The rows that came by `upsert` since the last `save`: messages may be missing before them (`withoutGap`). */
  looseIds(conversationId: string): ReadonlySet<string> {
    return (this.memory.get(conversationId) ?? nothing).loose;
  }

  /** Adds new or changed messages. Older ones than those kept stay out: messages would be missing behind them. */
  async upsert(conversationId: string, messages: readonly ChatMessage[]): Promise<void> {
    const incoming = this.toStored(messages);
    if (!conversationId || incoming.length === 0) return;
    if (!this.isLoaded(conversationId)) await this.fill(conversationId);

    const before = this.memory.get(conversationId) ?? nothing;
    const heldIds = new Set(before.messages.map(({ msgId }) => msgId));
    const oldest = before.messages[0];
    const merged = mergeServerPage(
      before.messages,
      incoming.filter((message) => !oldest || heldIds.has(message.msgId) || byTime(message, oldest) > 0),
    );
    const mergedIds = new Set(merged.map(({ msgId }) => msgId));
    const loose = new Set([...mergedIds].filter((id) => !heldIds.has(id) || before.loose.has(id)));
    this.memory.set(conversationId, { messages: merged, loose });

    const unchanged = new Set(before.messages);
    await this.database.write(
      ...deletions(
        conversationId,
        [...heldIds].filter((id) => !mergedIds.has(id)),
      ),
      ...merged
        .filter((message) => !unchanged.has(message))
        .map((message) => insert(conversationId, message, loose.has(message.msgId))),
    );
  }

  /** Replaces all that is kept of the conversation. The list must have no gap: nothing would ever fill it. */
  async save(conversationId: string, messages: readonly ChatMessage[]): Promise<void> {
    if (!conversationId) return;
    const kept = this.toStored(messages).slice(-keptMessages);
    this.loading.delete(conversationId);
    this.memory.set(conversationId, { messages: kept, loose: nothing.loose });
    await this.database.write(
      deleteAll(conversationId),
      ...kept.map((message) => insert(conversationId, message, false)),
    );
  }

  async removeMessages(conversationId: string, msgIds: readonly string[]): Promise<void> {
    const ids = new Set(msgIds.map((id) => id.trim()).filter(Boolean));
    if (!conversationId || ids.size === 0) return;
    if (!this.isLoaded(conversationId)) await this.loading.get(conversationId);
    const kept = this.memory.get(conversationId);
    if (kept) {
      const messages = kept.messages.filter(({ msgId }) => !ids.has(msgId));
      this.memory.set(conversationId, { ...kept, messages });
    }
    await this.database.write(...deletions(conversationId, [...ids]));
  }

  /** Forgets the conversation. Fails when its rows can't be deleted. */
  async clear(conversationId: string): Promise<void> {
    if (!conversationId) return;
    this.loading.delete(conversationId);
    this.memory.delete(conversationId);
    await this.database.run(deleteAll(conversationId));
  }

  private toStored(messages: readonly ChatMessage[]): ChatMessage[] {
    const uid = this.viewerUid();
    return messages
      .filter((message) => message.msgId && !isPending(message))
      .map((message) => forAnyViewer(this.recalls.toStored(message), uid));
  }

  /** Brings the conversation into memory, unless a `save` or `clear` overtakes the reading. */
  private fill(conversationId: string): Promise<void> {
    if (this.isLoaded(conversationId)) return Promise.resolve();
    const running = this.loading.get(conversationId);
    if (running) return running;
    const isCurrent = () => this.loading.get(conversationId) === loading;
    const loading: Promise<void> = this.readRows(conversationId)
      .then((kept) => {
        if (isCurrent()) this.memory.set(conversationId, kept);
      })
      .finally(() => {
        if (isCurrent()) this.loading.delete(conversationId);
      });
    this.loading.set(conversationId, loading);
    return loading;
  }

  private async readRows(conversationId: string): Promise<Kept> {
    const rows = await this.database.read<{ payload: string }>(
      'SELECT payload FROM messages\nWHERE conversation_id = ?\nORDER BY sort_at DESC, msg_id DESC\nLIMIT ?\n',
      [conversationId, keptMessages],
    );
    const maps = rows
      .reverse()
      .map(({ payload }) => decodeStored(payload))
      .filter(isMap);
    return {
      messages: maps.map(ChatMessage.fromJson),
      loose: new Set(maps.filter((map) => map.loose === true).map((map) => String(map.msg_id))),
    };
  }
}

function insert(conversationId: string, message: ChatMessage, isLoose: boolean): Statement {
  return {
    sql: 'INSERT OR REPLACE INTO messages (conversation_id, msg_id, client_msg_id, created_at, sort_at, payload) VALUES (?, ?, ?, ?, ?, ?)',
    params: [
      conversationId,
      message.msgId,
      message.clientMsgId,
      message.createdAt,
      sortAt(message),
      encodeJson({ ...message.toJson(), ...(isLoose && { loose: true }) }),
    ],
  };
}

function deleteAll(conversationId: string): Statement {
  return { sql: 'DELETE FROM messages WHERE conversation_id = ?', params: [conversationId] };
}

function deletions(conversationId: string, msgIds: readonly string[]): Statement[] {
  const statements: Statement[] = [];
  for (let start = 0; start < msgIds.length; start += 80) {
    const ids = msgIds.slice(start, start + 80);
    statements.push({
      sql: `DELETE FROM messages WHERE conversation_id = ? AND msg_id IN (${ids.map(() => '?').join(',')})`,
      params: [conversationId, ...ids],
    });
  }
  return statements;
}
