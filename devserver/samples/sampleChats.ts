/*
 * Turns the written sample talks into stored conversations. sampleChats first makes the member
 * rows, because later steps update them and an UPDATE does nothing for a row that isn't there.
 * readLines then gives the lines their times, store writes them all in order of time, and setPrefs
 * sets what user 1 has pinned, muted and saved. contentOf translates the notation of a line both
 * for store and for fillConversation, which pads a single conversation with more messages. Groups
 * and people are looked up here and not created, so they have to exist before.
 */
import { joinConversation, privateId } from '../chats/members';
import { type Message, memberUids, messageJson, storeMessage } from '../chats/messages';
import { previewFor } from '../chats/preview';
import { findPerson, nameOf } from '../friends/people';
import { row } from '../query';
import type { JsonMap, Service } from '../Service';
import { groupTalks, sampleGroupId } from './groupTalks';
import { notesToSelf, privateTalks, type Talk } from './talk';

const files = '/api/static/samples';
const dayMs = 24 * 3600_000;
/**
 * Keyed by the name in {image name}. An image without an entry makes contentOf throw, since it
 * unpacks the pair at once.
 */
const sizes: Record<string, [width: number, height: number]> = {
  sunrise: [1080, 810],
  hotpot: [810, 1080],
  cat: [960, 960],
  city: [810, 1080],
  camp: [1080, 720],
  lesson: [1200, 800],
  flowers: [810, 1080],
  chart: [1280, 720],
};
const fileSizes: Record<string, number> = { 'hike.pdf': 129_559, 'plan.pdf': 120_669 };

interface Line {
  conversationId: string;
  fromUid: number;
  body: string;
  /** How many lines up the message stands that this one answers. */
  answers: number;
  createdAtMs: number;
  /**
   * True for at most one message of a talk: with unread = 2 it is the third from the end.
   */
  isLastRead: boolean;
}

/**
 * The message sequence is seeded with the clock in milliseconds, and a sequence row that exists
 * already keeps its value.
 */
export function sampleChats(service: Service): void {
  const { db } = service;
  // Ids go on rising over a reset, so that no device takes a new message for one that it has kept.
  db.run(
    "INSERT INTO sqlite_sequence (name, seq) SELECT 'messages', ? WHERE NOT EXISTS (SELECT 1 FROM sqlite_sequence WHERE name = 'messages')",
    [service.now()],
  );
  // Takes over the group members as they are now, so a group added after this gets no conversation
  // members from here.
  db.run(
    `INSERT INTO conversation_members (uid, conversation_id, listed_at)
     SELECT uid, 'g_' || group_id, joined_at FROM group_members`,
  );

  const lines: Line[] = [];
  for (const [key, talk] of Object.entries(groupTalks)) {
    lines.push(...readLines(service, `g_${sampleGroupId(key)}`, talk));
  }
  for (const [peer, talk] of Object.entries(privateTalks)) {
    const conversationId = privateId(1, Number(peer));
    for (const uid of [1, Number(peer)]) joinConversation(service, uid, conversationId);
    lines.push(...readLines(service, conversationId, talk));
  }
  joinConversation(service, 1, 'fh_1');
  lines.push(...readLines(service, 'fh_1', notesToSelf));
  // All talks go in together, so that ids rise with time across the conversations and not just
  // within one.
  store(service, lines);
  setPrefs(service);
}

/** Lines follow each other within minutes; the last one is as old as the talk says. */
function readLines(service: Service, conversationId: string, talk: Talk): Line[] {
  // Without trim, the line break after the opening backtick would read as a pause. Empty lines in
  // the middle stay.
  const lines = talk.lines.trim().split('\n');
  const count = lines.filter(Boolean).length;
  // Counts messages from the newest one, which is 0; pauses don't count.
  let at = 0;
  let createdAtMs = service.now() - talk.minutesAgo * 60_000;
  const read: Line[] = [];
  for (const line of lines.reverse()) {
    if (!line) {
      // A pause lasts 5 to 13 hours and is the same throughout a talk: 14 messages give 5 + 14 % 9
      // = 10 hours.
      createdAtMs -= (5 + (count % 9)) * 3600_000;
      continue;
    }
    // "3>1 text" gives writer 3 and answers 1; without the ">" part answers is undefined and
    // becomes 0 below. A line in another form throws here.
    const [, fromUid, answers, body] = /^(\d+)(?:>(\d+))? (.*)$/.exec(line)!;
    read.push({
      conversationId,
      fromUid: Number(fromUid),
      body: body!,
      answers: Number(answers ?? 0),
      createdAtMs,
      isLastRead: at === (talk.unread ?? 0),
    });
    // The gap to the message above is 9 to 88 seconds, worked out from the text so that it comes
    // out the same at each run. A newest message of 4 characters gives 9 + (52 + 0) % 80 = 61
    // seconds.
    createdAtMs -= (9 + ((body!.length * 13 + at * 29) % 80)) * 1000;
    at++;
  }
  return read.reverse();
}

function store(service: Service, lines: Line[]): void {
  const stored = new Map<string, Message[]>();
  for (const line of lines.sort((a, b) => a.createdAtMs - b.createdAtMs)) {
    const { conversationId, fromUid, createdAtMs } = line;
    const earlier = stored.get(conversationId) ?? [];
    stored.set(conversationId, earlier);
    const { type, content } = contentOf(service, conversationId, line.body);
    // The present message joins the list only after this, so at(-1) is the one right above it.
    // Counting past the first message gives undefined, and then there is no quote.
    const answered = line.answers ? earlier.at(-line.answers) : undefined;
    if (answered) content.quote = quoteOf(service, answered);
    const message = storeMessage(service, { conversationId, fromUid, type, content, createdAtMs });
    earlier.push(message);
    // contentOf has no such kind and returns the braces as text, so the message is stored like any
    // other and then overwritten, along with its search text.
    if (line.body === '{recalled}') {
      const recalled = {
        text: '',
        recall_by: fromUid,
        recall_by_name: nameOf(service, fromUid),
        owner_recall: false,
      };
      service.db.run("UPDATE messages SET status = 'recalled', content = ?, search_text = '' WHERE seq = ?", [
        JSON.stringify(recalled),
        message.seq,
      ]);
    }
    if (line.isLastRead) {
      // Runs while the conversation holds nothing newer than the last read message, so what is
      // stored afterwards isn't covered by this reset.
      service.db.run(
        'UPDATE conversation_members SET unread = 0, mention_unread = 0, listed_at = ? WHERE conversation_id = ?',
        [message.created_at, conversationId],
      );
      // With a to_uid, the member who didn't write has read everything so far. In a group about
      // one pair of message and member in seven stays unread: seq 8 and uid 2 give 14 % 7 = 0 and
      // no row, while uid 3 gives 17 % 7 = 3 and a row.
      service.db.run(
        `INSERT INTO message_reads (seq, uid) SELECT m.seq, c.uid FROM messages m
         JOIN conversation_members c ON c.conversation_id = m.conversation_id AND c.uid <> m.from_uid
         WHERE m.conversation_id = ? AND (m.to_uid > 0 OR (m.seq + c.uid * 3) % 7 > 0)`,
        [conversationId],
      );
    }
  }
  // Recalled messages keep their status, as they are no longer 'sent'.
  service.db.run(
    "UPDATE messages SET status = 'read' WHERE status = 'sent' AND to_uid > 0 AND seq IN (SELECT seq FROM message_reads)",
  );
}

function contentOf(
  service: Service,
  conversationId: string,
  body: string,
): { type: string; content: JsonMap } {
  // "{voice 7}" gives kind voice and value 7. Text without braces doesn't match, so the empty list
  // lets the defaults apply and the body goes on to the text case at the end.
  const [, kind = 'text', value = ''] = /^\{(\w+) ?(.*)\}$/.exec(body) ?? [];
  if (kind === 'image') {
    const [width, height] = sizes[value]!;
    return { type: 'image', content: { url: `${files}/${value}.jpg`, name: `${value}.jpg`, width, height } };
  }
  if (kind === 'video') {
    const url = `${files}/${value}.webm`;
    return {
      type: 'video',
      content: {
        url,
        thumb: `${files}/${value}.jpg`,
        name: `${value}.webm`,
        duration: 5,
        width: 640,
        height: 360,
      },
    };
  }
  if (kind === 'voice') {
    return { type: 'voice', content: { url: `${files}/voice-${value}.wav`, duration: Number(value) } };
  }
  if (kind === 'file') {
    // The title ends at its next space, so it can't hold one.
    const [file = '', name = ''] = value.split(' ');
    return { type: 'file', content: { url: `${files}/${file}`, name, size: fileSizes[file], ext: 'pdf' } };
  }
  if (kind === 'place') {
    // Split at bars and not at spaces, because addresses contain spaces.
    const [name, address, lat, lng] = value.split('|');
    return { type: 'location', content: { lat: Number(lat), lng: Number(lng), name, address, zoom: 16 } };
  }
  if (kind === 'card') {
    const { id, nickname, vemo_id, avatar } = findPerson(service, Number(value));
    return { type: 'user_card', content: { user_id: id, nickname, username: vemo_id, avatar } };
  }
  const mentioned = [...body.matchAll(/@(\d+)/g)].map(([, uid]) => Number(uid));
  const text = body.replace(/@(\d+)/g, (_, uid) => `@${nameOf(service, Number(uid))}`);
  const mentions = { at_all: body.includes('@所有人'), at_uids: mentioned };
  return { type: 'text', content: { text, ...(conversationId.startsWith('g_') ? mentions : {}) } };
}

function quoteOf(service: Service, message: Message): JsonMap {
  const { msg_id, from_uid, created_at, msg_type } = messageJson(message);
  const { url, thumb } = message.content;
  // Only pictures and videos carry a thumb into the quote. An image has none of its own, so its
  // url serves for both.
  const isPicture = msg_type === 'image' || msg_type === 'video';
  return {
    msg_id,
    text: previewFor(message, 0),
    from_uid,
    name: nameOf(service, message.from_uid),
    created_at,
    msg_type,
    ...(isPicture ? { thumb: thumb ?? url, url } : {}),
  };
}

function setPrefs(service: Service): void {
  const { db } = service;
  const groupConversation = (key: string) => `g_${sampleGroupId(key)}`;
  db.run("UPDATE conversation_members SET pinned = 1 WHERE uid = 1 AND conversation_id IN (?, 'p_1_2')", [
    groupConversation('hiking'),
  ]);
  const muted = Object.keys(groupTalks).filter((key) => groupTalks[key]!.isMuted);
  for (const id of ['p_1_8', ...muted.map(groupConversation)]) {
    db.run('UPDATE conversation_members SET muted = 1 WHERE uid = 1 AND conversation_id = ?', [id]);
  }
  db.run('UPDATE conversation_members SET saved = 1 WHERE uid = 1 AND conversation_id IN (?, ?)', [
    groupConversation('hiking'),
    groupConversation('family'),
  ]);
  // Applies to all members, not just user 1. The sample notices are two days old, so a reading
  // time 20 hours ago lies after them; the lesson group is left out and keeps what it had.
  db.run('UPDATE conversation_members SET notice_read_at = ? WHERE conversation_id <> ?', [
    new Date(service.now() - 20 * 3600_000).toISOString(),
    groupConversation('lesson'),
  ]);
}

/** Adds messages of all kinds with rising times, written in turn by the members or all by one. */
export function fillConversation(
  service: Service,
  conversationId: string,
  count: number,
  fromUid?: number,
): void {
  // A fromUid of 0 counts as none, and the members then take turns.
  const writers = fromUid ? [fromUid] : memberUids(service, conversationId);
  if (writers.length === 0) throw new Error(`Nobody is in ${conversationId}`);
  // Cutting at the first space removes the id together with a ">3" behind it, so these messages
  // answer nothing.
  const bodies = [...Object.values(privateTalks), ...Object.values(groupTalks)].flatMap((talk) =>
    talk.lines
      .split('\n')
      .filter((line) => line && !line.includes('{recalled}'))
      .map((line) => line.slice(line.indexOf(' ') + 1)),
  );
  const last = row<{ created_at: string }>(
    service.db,
    'SELECT created_at FROM messages WHERE conversation_id = ? ORDER BY seq DESC LIMIT 1',
    [conversationId],
  );
  const startMs = last ? Date.parse(last.created_at) : service.now() - dayMs;
  // Spreads the messages evenly from the latest one, or from a day ago, up to now. In an empty
  // conversation a count of 4 gives steps of 6 hours, and the last message falls on the present.
  const stepMs = (service.now() - startMs) / count;
  service.transaction(() => {
    for (let at = 0; at < count; at++) {
      // Steps of seven take neighbouring messages from different places in the talks, and the
      // remainder starts over at the end of the list.
      const { type, content } = contentOf(service, conversationId, bodies[(at * 7) % bodies.length]!);
      const createdAtMs = startMs + Math.floor((at + 1) * stepMs);
      storeMessage(service, {
        conversationId,
        fromUid: writers[at % writers.length]!,
        type,
        content,
        createdAtMs,
      });
    }
  });
}
