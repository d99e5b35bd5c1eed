import type { Database } from 'node-sqlite3-wasm';

/**
 * The index of all messages. Its terms are a message's conversation and kind, and each two neighbouring characters of
 * its words. So it finds any part of a text, in languages without spaces too, from one character on. Whoever writes
 * messages needn't think of it.
 */
export const searchSchema = `
  DROP TABLE IF EXISTS message_terms;
  CREATE VIRTUAL TABLE message_terms USING fts5(
    terms, content='', contentless_delete=1, prefix='1', tokenize="ascii tokenchars '_'"
  );
  CREATE TRIGGER message_terms_added AFTER INSERT ON messages BEGIN
    INSERT INTO message_terms (rowid, terms)
      VALUES (new.seq, search_terms(new.conversation_id, new.msg_type, new.search_text));
  END;
  CREATE TRIGGER message_terms_changed AFTER UPDATE OF search_text ON messages BEGIN
    UPDATE message_terms SET terms = search_terms(new.conversation_id, new.msg_type, new.search_text)
      WHERE rowid = new.seq;
  END;
  CREATE TRIGGER message_terms_removed AFTER DELETE ON messages BEGIN
    DELETE FROM message_terms WHERE rowid = old.seq;
  END;`;

/** Teaches a connection what the index's triggers call. */
export function defineSearchTerms(db: Database): void {
  db.function(
    'search_terms',
    (conversationId, type, text) => [conversationId, type, ...pairsOf(String(text))].join(' '),
    { deterministic: true },
  );
}

/** What finds the messages that hold a text, which must not be empty. */
export function termsWith(text: string): string {
  const pairs = pairsOf(text);
  // The last character stands alone at the end of a message only.
  return pairs.length === 1 ? `"${pairs[0]}"*` : `"${pairs.slice(0, -1).join(' ')}"`;
}

/** What finds the messages of any of these conversations or kinds. */
export function anyTerm(terms: readonly string[]): string {
  return `(${terms.map((term) => `"${term.replaceAll('"', '')}"`).join(' OR ')})`;
}

function pairsOf(text: string): string[] {
  const characters = [...text.toLowerCase()].map(asLetter);
  return characters.map((character, at) => character + (characters[at + 1] ?? ''));
}

/**
 * The index ends a term at ASCII signs and takes its own syntax from them, so these stand in it as characters that
 * nobody writes.
 */
function asLetter(character: string): string {
  return character < '\x80' ? String.fromCharCode(0xe000 + character.charCodeAt(0)) : character;
}
