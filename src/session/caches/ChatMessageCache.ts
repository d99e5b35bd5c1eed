import { encodeJson, isMap } from '@/base';
import type { Databases, Preferences, Statement } from '@/platform';
import { ChatMessage } from '@/service';
import { decodeStored, LocalDatabase, moveFromPreferences } from './LocalDatabase';
import { byTime, isPending, keptMessages, mergeServerPage, sortAt } from './mergeServerPage';
import type { PendingRecalls } from './PendingRecalls';

interface Kept {
  /** Confirmed messages, oldest first. */
  messages: readonly ChatMessage[];
  /** Ids of messages that are stored as `loose`. */
  afterGap: ReadonlySet<string>;
}

/** Where an account's rows of a conversation stand. `shared` is from when all accounts of the device had the same. */
interface Key {
  own: string;
  shared: string;
}

const nothing: Kept = { messages: [], afterGap: new Set() };

const file = {
  name: 'im_messages_v1.db',
  schema: [
    "CREATE TABLE messages (\n  conversation_id TEXT NOT NULL,\n  msg_id TEXT NOT NULL,\n  client_msg_id TEXT NOT NULL DEFAULT '',\n  created_at TEXT NOT NULL DEFAULT '',\n  sort_at INTEGER NOT NULL DEFAULT 0,\n  payload TEXT NOT NULL,\n  PRIMARY KEY (conversation_id, msg_id)\n)\n",
    'CREATE INDEX idx_messages_conv_sort ON messages(conversation_id, sort_at, msg_id)',
  ],
};

/**
 * The newest confirmed messages of every conversation, as the service gave them to the signed-in user. Each account
 * keeps its own: who joined a group later may not see what another of the device's accounts reads there.
 */
export class ChatMessageCache {
  private readonly memory = new Map<string, Kept>();
  private readonly loading = new Map<string, Promise<void>>();
  /** What comes while the conversation is being read. */
  private readonly arriving = new Map<string, { messages: ChatMessage[]; kept: Promise<void> }>();
  private readonly database: LocalDatabase;

  constructor(
    databases: Databases,
    preferences: Preferences,
    private readonly recalls: PendingRecalls,
    private readonly myUid: () => number,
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
    if (conversationId) await this.fill(this.keyOf(conversationId));
    return this.loadSync(conversationId);
  }

  /** What is in memory, oldest first; a list of the caller's own. */
  loadSync(conversationId: string): ChatMessage[] {
    const uid = this.myUid();
    return this.keptOf(conversationId)
      .messages.filter((message) => message.isVisibleTo(uid))
      .map((message) => this.recalls.toShown(message));
  }

  isLoaded(conversationId: string): boolean {
    return this.memory.has(this.keyOf(conversationId).own);
  }

  async ensureDiskLoaded(conversationId: string): Promise<void> {
    if (conversationId && !this.isLoaded(conversationId)) await this.load(conversationId);
  }

  /** The rows that came by `upsert` since the last `save`: messages may be missing before them (`withoutGap`). */
  idsAfterGap(conversationId: string): ReadonlySet<string> {
    return this.keptOf(conversationId).afterGap;
  }

  /** Adds new or changed messages. Older ones than those kept stay out: messages would be missing behind them. */
  async upsert(conversationId: string, messages: readonly ChatMessage[]): Promise<void> {
    const incoming = this.toStored(messages);
    if (!conversationId || incoming.length === 0) return;
    const key = this.keyOf(conversationId);
    if (this.memory.has(key.own)) return this.add(key, incoming);
    const arriving = this.arriving.get(key.own);
    if (arriving) {
      arriving.messages.push(...incoming);
      return arriving.kept;
    }
    const kept = this.fill(key)
      .finally(() => this.arriving.delete(key.own))
      .then(() => this.add(key, incoming));
    this.arriving.set(key.own, { messages: incoming, kept });
    return kept;
  }

  private async add(key: Key, incoming: readonly ChatMessage[]): Promise<void> {
    const before = this.memory.get(key.own) ?? nothing;
    const heldIds = new Set(before.messages.map(({ msgId }) => msgId));
    const oldest = before.messages[0];
    const merged = mergeServerPage(
      before.messages,
      incoming.filter((message) => !oldest || heldIds.has(message.msgId) || byTime(message, oldest) > 0),
    );
    const mergedIds = new Set(merged.map(({ msgId }) => msgId));
    const afterGap = new Set([...mergedIds].filter((id) => !heldIds.has(id) || before.afterGap.has(id)));
    this.memory.set(key.own, { messages: merged, afterGap });

    const unchanged = new Set(before.messages);
    await this.database.write(
      ...deletions(
        key,
        [...heldIds].filter((id) => !mergedIds.has(id)),
      ),
      ...merged
        .filter((message) => !unchanged.has(message))
        .map((message) => insert(key.own, message, afterGap.has(message.msgId))),
    );
  }

  /** Replaces all that is kept of the conversation. The list must have no gap: nothing would ever fill it. */
  async save(conversationId: string, messages: readonly ChatMessage[]): Promise<void> {
    if (!conversationId) return;
    const key = this.keyOf(conversationId);
    const kept = this.toStored(messages).slice(-keptMessages);
    this.loading.delete(key.own);
    this.memory.set(key.own, { messages: kept, afterGap: nothing.afterGap });
    await this.database.write(deleteAll(key), ...kept.map((message) => insert(key.own, message, false)));
  }

  async removeMessages(conversationId: string, msgIds: readonly string[]): Promise<void> {
    const ids = new Set(msgIds.map((id) => id.trim()).filter(Boolean));
    if (!conversationId || ids.size === 0) return;
    const key = this.keyOf(conversationId);
    if (!this.memory.has(key.own)) await this.loading.get(key.own);
    const kept = this.memory.get(key.own);
    if (kept) {
      const messages = kept.messages.filter(({ msgId }) => !ids.has(msgId));
      this.memory.set(key.own, { ...kept, messages });
    }
    await this.database.write(...deletions(key, [...ids]));
  }

  /** Forgets the conversation. Fails when its rows can't be deleted. */
  async clear(conversationId: string): Promise<void> {
    if (!conversationId) return;
    const key = this.keyOf(conversationId);
    this.loading.delete(key.own);
    this.memory.delete(key.own);
    await this.database.run(deleteAll(key));
  }

  private keyOf(conversationId: string): Key {
    const uid = this.myUid();
    return { own: uid > 0 ? `${uid}/${conversationId}` : conversationId, shared: conversationId };
  }

  private keptOf(conversationId: string): Kept {
    return this.memory.get(this.keyOf(conversationId).own) ?? nothing;
  }

  private toStored(messages: readonly ChatMessage[]): ChatMessage[] {
    return messages
      .filter((message) => message.msgId && !isPending(message))
      .map((message) => this.recalls.toStored(message));
  }

  /** Brings the conversation into memory, unless a `save` or `clear` overtakes the reading. */
  private fill(key: Key): Promise<void> {
    if (this.memory.has(key.own)) return Promise.resolve();
    const running = this.loading.get(key.own);
    if (running) return running;
    const isCurrent = () => this.loading.get(key.own) === loading;
    const loading: Promise<void> = this.readRows(key)
      .then((kept) => {
        if (isCurrent()) this.memory.set(key.own, kept);
      })
      .finally(() => {
        if (isCurrent()) this.loading.delete(key.own);
      });
    this.loading.set(key.own, loading);
    return loading;
  }

  private async readRows(key: Key): Promise<Kept> {
    let rows = await this.rowsOf(key.own);
    if (rows.length === 0 && key.own !== key.shared) {
      rows = await this.rowsOf(key.shared);
      if (rows.length > 0) await this.database.write(adoption(key));
    }
    const maps = rows
      .reverse()
      .map(({ payload }) => decodeStored(payload))
      .filter(isMap);
    return {
      // Rows of an earlier build are kept in the order of the phone's clock.
      messages: maps.map(ChatMessage.fromJson).sort(byTime),
      afterGap: new Set(maps.filter((map) => map.loose === true).map((map) => String(map.msg_id))),
    };
  }

  private rowsOf(key: string): Promise<{ payload: string }[]> {
    return this.database.read(
      'SELECT payload FROM messages\nWHERE conversation_id = ?\nORDER BY sort_at DESC, msg_id DESC\nLIMIT ?\n',
      [key, keptMessages],
    );
  }
}

function insert(key: string, message: ChatMessage, isAfterGap: boolean): Statement {
  return {
    sql: 'INSERT OR REPLACE INTO messages (conversation_id, msg_id, client_msg_id, created_at, sort_at, payload) VALUES (?, ?, ?, ?, ?, ?)',
    params: [
      key,
      message.msgId,
      message.clientMsgId,
      message.createdAt,
      sortAt(message),
      encodeJson({ ...message.toJson(), ...(isAfterGap && { loose: true }) }),
    ],
  };
}

/** Who asks first for what all accounts shared takes it. */
function adoption({ own, shared }: Key): Statement {
  return {
    sql: 'UPDATE messages SET conversation_id = ? WHERE conversation_id = ?',
    params: [own, shared],
  };
}

function deleteAll({ own, shared }: Key): Statement {
  return { sql: 'DELETE FROM messages WHERE conversation_id IN (?, ?)', params: [own, shared] };
}

function deletions({ own, shared }: Key, msgIds: readonly string[]): Statement[] {
  const statements: Statement[] = [];
  for (let start = 0; start < msgIds.length; start += 80) {
    const ids = msgIds.slice(start, start + 80);
    statements.push({
      sql: `DELETE FROM messages WHERE conversation_id IN (?, ?) AND msg_id IN (${ids.map(() => '?').join(',')})`,
      params: [own, shared, ...ids],
    });
  }
  return statements;
}
