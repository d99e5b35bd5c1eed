/*
 * Tries the `platform` object in a real browser: databases, preferences, transport, sockets,
 * pictures, lifecycle, notices and sound. One page is served for all tests, and the same server
 * echoes requests under `/answer` and frames under `/socket`. Each test starts with that page
 * freshly opened, runs its code inside it through `page.evaluate`, and compares the plain values
 * that come back. Functions handed to `evaluate` are sent as text, so they see the page's globals
 * and their arguments but nothing of the surrounding test.
 */
import { once } from 'node:events';
import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import { type AddressInfo, createServer } from 'node:net';
import { expect, type Page, test } from '@playwright/test';
import { WebSocketServer } from 'ws';
import { servePage } from './servePage';

const address = servePage({
  name: 'answers',
  // Hooks into the preview server, so that page, requests and sockets share one origin.
  configurePreviewServer({ middlewares, httpServer }) {
    middlewares.use('/answer', answer);
    // Sends each frame back with an exclamation mark, except `leave`, which makes the server close
    // with a code and reason the test can recognise.
    new WebSocketServer({ server: httpServer as Server, path: '/socket' }).on('connection', (socket) =>
      socket.on('message', (data) =>
        String(data) === 'leave' ? socket.close(4001, 'asked') : socket.send(`${data}!`),
      ),
    );
  },
});

test.beforeEach(({ page }) => open(page));

async function open(page: Page): Promise<void> {
  await page.goto(address());
  // Navigation can be over before the page's module has set the global, and everything the tests
  // do goes through it.
  await page.waitForFunction(() => 'platform' in globalThis);
}

/** Echoes what came; `?wait=` delays the reply, and `?drip=` the pieces of its body by so much each. */
async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
  // A request's URL is only a path, so it needs a base to be parsed.
  const query = new URL(request.url!, address()).searchParams;
  let length = 0;
  // Reads the body to its end and counts bytes, not characters.
  for await (const chunk of request) length += chunk.length;
  // Without `wait` the value is null, which `Number` turns into 0. The delay comes before the
  // headers, so until it is over the client sees no sign of a reply.
  await sleep(Number(query.get('wait')));
  response.writeHead(Number(query.get('status') ?? 200), { 'content-type': 'application/json' });
  // Four pieces, each followed by a pause: `drip=700` stretches the body over at least 2800 ms,
  // but never leaves it silent for much more than 700. The text is then no longer valid JSON as a
  // whole.
  for (let piece = 0; query.has('drip') && piece < 4; piece++) {
    response.write('滴');
    await sleep(Number(query.get('drip')));
  }
  response.end(
    JSON.stringify({ length, type: request.headers['content-type'], token: request.headers.token }),
  );
}

const sleep = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

test.describe('databases', () => {
  const readNotes = (page: Page) =>
    page.evaluate(async () => {
      // Written out again in each function, because a shared constant of the test file wouldn't
      // exist in the page. The statements matter only when the file is new.
      const create = () => ['CREATE TABLE note (id INTEGER PRIMARY KEY, text TEXT)'];
      const database = await platform.databases.open('notes.db', 1, create);
      const rows = await database.all<{ id: number; text: string }>('SELECT * FROM note ORDER BY id');
      return { isDurable: database.isDurable, texts: rows.map(({ text }) => text) };
    });
  const addNote = (page: Page, text: string) =>
    page.evaluate(async (text) => {
      const create = () => ['CREATE TABLE note (id INTEGER PRIMARY KEY, text TEXT)'];
      const database = await platform.databases.open('notes.db', 1, create);
      await database.run({ sql: 'INSERT INTO note (text) VALUES (?)', params: [text] });
    }, text);

  test('rows outlive reloads, also many quick ones', async ({ page }) => {
    await addNote(page, 'a');
    for (let reload = 0; reload < 5; reload++) {
      await page.reload();
      await page.waitForFunction(() => 'platform' in globalThis);
      // Not waiting for the worker leaves the next page one that is just taking the files.
      if (reload % 2 === 0) expect(await readNotes(page)).toEqual({ isDurable: true, texts: ['a'] });
    }
    await addNote(page, 'b');
    await open(page);
    expect(await readNotes(page)).toEqual({ isDurable: true, texts: ['a', 'b'] });
  });

  test('a second tab works from memory and leaves the first its files', async ({ page, context }) => {
    await addNote(page, 'first');
    const second = await context.newPage();
    await open(second);
    // The first tab holds the files, so the second finds neither its row nor a lasting store, yet
    // has to open without an error.
    expect(await readNotes(second)).toEqual({ isDurable: false, texts: [] });
    await addNote(second, 'second');
    expect((await readNotes(second)).texts).toEqual(['second']);
    await addNote(page, 'more');
    await second.close();
    // After the reload the first tab reads from its files again. Only its own two rows may be
    // there, so nothing of the second tab has leaked into them.
    await page.reload();
    await page.waitForFunction(() => 'platform' in globalThis);
    expect(await readNotes(page)).toEqual({ isDurable: true, texts: ['first', 'more'] });
  });

  test('each run of a burst stands or falls by itself, and reads see what was written before', async ({
    page,
  }) => {
    const seen = await page.evaluate(async () => {
      const database = await platform.databases.open('t.db', 1, () => [
        'CREATE TABLE t (id INTEGER PRIMARY KEY)',
      ]);
      const insert = (id: number) => ({ sql: 'INSERT INTO t VALUES (?)', params: [id] });
      // All three start without waiting for each other. The second inserts 2 and then 1, which is
      // taken, so the whole run must be undone: 2 is missing from the result though its own insert
      // was fine, and 3 still gets in.
      const runs = [database.run(insert(1)), database.run(insert(2), insert(1)), database.run(insert(3))];
      // Asked for while the runs may still be under way, and it must nevertheless see their rows.
      const rows = await database.all<{ id: number }>('SELECT id FROM t ORDER BY id');
      const results = await Promise.allSettled(runs);
      return { ids: rows.map(({ id }) => id), results: results.map(({ status }) => status) };
    });
    expect(seen).toEqual({ ids: [1, 3], results: ['fulfilled', 'rejected', 'fulfilled'] });
  });

  test('a damaged file starts anew', async ({ page }) => {
    await addNote(page, 'lost');
    // Leaving the page ends its worker, which lets go of the database files; while they are held
    // they can't be written from elsewhere.
    await page.goto('about:blank');
    // Another page of the origin, without the worker, overwrites every file of the pool behind its own header.
    await page.route('**/blank', (route) => route.fulfill({ contentType: 'text/html', body: '' }));
    // An empty page under the same address shares the origin's storage but starts no platform that
    // would take the files again.
    await page.goto(new URL('blank', address()).href);
    const damaged = await page.evaluate(async () => {
      const root = await navigator.storage.getDirectory();
      const pool = await (await root.getDirectoryHandle('.opfs-sahpool')).getDirectoryHandle('.opaque');
      let count = 0;
      for await (const file of pool.values() as AsyncIterable<FileSystemFileHandle>) {
        const { size } = await file.getFile();
        // A file no longer than its header of 4096 bytes has no content to damage.
        if (size <= 4096) continue;
        // Without `keepExistingData` the file would start out empty and the header would be lost
        // as well.
        const writer = await file.createWritable({ keepExistingData: true });
        await writer.write({ type: 'write', position: 4096, data: new Uint8Array(size - 4096).fill(7) });
        // What was written reaches the file only on closing.
        await writer.close();
        count++;
      }
      return count;
    });
    // Makes sure something was really damaged; otherwise the test would go on with files left
    // whole.
    expect(damaged).toBeGreaterThan(0);
    await open(page);
    // The old row is given up, but the new database must again be a lasting one, not one in
    // memory.
    expect(await readNotes(page)).toEqual({ isDurable: true, texts: [] });
    await addNote(page, 'new');
    expect((await readNotes(page)).texts).toEqual(['new']);
  });
});

test('preferences outlive the page, secrets sealed', async ({ page }) => {
  await page.evaluate(async () => {
    await platform.preferences.load();
    await platform.preferences.write({ im_token: 'secret', im_user_id: 7 });
  });
  await open(page);
  const seen = await page.evaluate(async () => {
    await platform.preferences.load();
    // Goes past the platform and reads the browser's database directly, to see what really lies on
    // the disk.
    const database = await new Promise<IDBDatabase>((resolve) => {
      const request = indexedDB.open('preferences');
      request.onsuccess = () => resolve(request.result);
    });
    const stored = await new Promise<object>((resolve) => {
      const request = database.transaction('values').objectStore('values').get('im_token');
      request.onsuccess = () => resolve(request.result);
    });
    const { preferences } = platform;
    return [preferences.getString('im_token'), preferences.getNumber('im_user_id'), Object.keys(stored)];
  });
  // The token comes back readable through the platform, while the stored value is an object of
  // three fields in place of the bare string. For the number only the reading back is checked.
  expect(seen).toEqual(['secret', 7, ['by', 'iv', 'data']]);
});

test.describe('transport', () => {
  // Gives the reply, or for a failure only its `kind`, as a plain string the tests can compare.
  // One figure sets both limits unless a test needs them apart.
  const send = (page: Page, url: string, body?: string, receiveTimeoutMs = 10_000) =>
    page.evaluate((request) => platform.httpTransport.send(request).catch((failure) => failure.kind), {
      method: body ? ('POST' as const) : ('GET' as const),
      url,
      headers: { 'Content-Type': 'application/json', token: 't' },
      body,
      connectTimeoutMs: receiveTimeoutMs,
      receiveTimeoutMs,
    });

  test('replies of any status', async ({ page }) => {
    const text = JSON.stringify({ length: 4, type: 'application/json', token: 't' });
    const reply = { status: 500, contentType: 'application/json', text };
    // The body `"x"` with its line break is 4 bytes, so the length shows that it arrived
    // unchanged. Status 500 is a reply like any other and must not be thrown as a failure.
    expect(await send(page, '/answer?status=500', '"x"\n')).toEqual(reply);
  });

  test('a silent service times out, a slow but lively one does not', async ({ page }) => {
    // The first gets no byte within its 300 ms. The second takes at least 2800 ms, more than its
    // limit of 2500, but its pauses of 700 ms stay well below: the limit counts silence, not the
    // whole duration.
    const [silent, lively] = await Promise.all([
      send(page, '/answer?wait=20000', undefined, 300),
      send(page, '/answer?drip=700', undefined, 2500),
    ]);
    expect(silent).toBe('timeout');
    expect(lively).toMatchObject({ text: expect.stringMatching(/^滴滴滴滴{/) });
  });

  test('a host that answers nothing times out with the connection, a slow answer does not', async ({
    page,
  }) => {
    // Accepts connections and sends nothing back, so connecting succeeds and yet no reply comes.
    // Port 0 lets the system pick a free one.
    const silent = createServer(() => {}).listen(0, '127.0.0.1');
    await once(silent, 'listening');
    const ask = (url: string, body?: string) =>
      page.evaluate(
        async ([url, body]) => {
          // The slow answers come after 5000 ms, later than the connection limit of 4500 but far
          // within the other one. They must get through, with and without a body, while the mute
          // host must not.
          const times = { connectTimeoutMs: 4500, receiveTimeoutMs: 60_000 };
          const startedAt = performance.now();
          const reply = await platform.httpTransport
            .send({ method: body ? 'POST' : 'GET', url: url!, body, headers: {}, ...times })
            .catch((failure) => failure.kind);
          return { reply, ms: performance.now() - startedAt };
        },
        [url, body],
      );
    const [unanswered, ...slow] = await Promise.all([
      ask(`http://127.0.0.1:${(silent.address() as AddressInfo).port}/`),
      ask('/answer?wait=5000'),
      ask('/answer?wait=5000', '{}'),
    ]);
    expect(unanswered.reply).toBe('timeout');
    // Well under the 60 seconds of the receive limit, so it must have been the connection limit
    // that ended the wait.
    expect(unanswered.ms).toBeLessThan(30_000);
    for (const { reply } of slow) expect(reply).toMatchObject({ status: 200 });
    silent.close();
  });

  test('a large body has time to travel after it has left the browser, a small one doesn’t need it', async ({
    page,
  }) => {
    const post = (length: number) =>
      page.evaluate(
        (length) =>
          platform.httpTransport
            .send({
              method: 'POST',
              url: '/answer?wait=4000',
              headers: {},
              body: 'x'.repeat(length),
              connectTimeoutMs: 60_000,
              receiveTimeoutMs: 300,
            })
            .then(({ status }) => status)
            .catch((failure) => failure.kind),
        length,
      );
    // Both wait 4000 ms for a reply with a receive limit of 300. The 1000 bytes get no extra time
    // and fail; the 500,000 must be granted at least the missing 3700 ms, since a body handed to
    // the network may still be on its way.
    expect(await Promise.all([post(1000), post(500_000)])).toEqual(['timeout', 200]);
  });

  test('an unreachable service is a failed connection', async ({ page }) => {
    // Nothing is expected to listen on this port, so the connection is refused at once, which has
    // to be told apart from a timeout.
    expect(await send(page, 'http://127.0.0.1:9/')).toBe('connection');
  });

  test('a form tells its progress and keeps the type the browser gives it', async ({ page }) => {
    // The type given in the headers has no boundary, and without one the server couldn't split the
    // form. The browser's own type, which names it, must therefore win.
    const { reply, last } = await page.evaluate(async () => {
      const body = new FormData();
      body.append('file', new Blob([new Uint8Array(3_000_000)]), 'a.bin');
      let last: number[] = [];
      const reply = await platform.httpTransport.send({
        method: 'POST',
        url: '/answer',
        headers: { 'Content-Type': 'multipart/form-data' },
        body,
        connectTimeoutMs: 5000,
        receiveTimeoutMs: 5000,
        onSendProgress: (sent, total) => {
          last = [sent, total];
        },
      });
      return { reply: JSON.parse(reply.text), last };
    });
    // The last progress call must report everything as sent, and that total must equal the bytes
    // the server counted, form wrapping included.
    expect(reply.type).toMatch(/^multipart\/form-data; boundary=/);
    expect(last).toEqual([reply.length, reply.length]);
  });
});

test('a socket takes frames only while it is open and closes once', async ({ page }) => {
  const log = await page.evaluate(async () => {
    const log: unknown[] = [];
    // Plays one connection from start to end and logs its events and the results of `send`. `act`
    // decides what to do on each event.
    const talk = (url: string, act: (socket: import('@/platform').Socket, event: string) => void) =>
      new Promise<void>((resolve) => {
        const tell = (event: string) => {
          log.push(event);
          act(socket, event);
        };
        // The callbacks use this constant, so none of them may be called before `openSocket` has
        // returned, not even for an address that can't be opened.
        const socket = platform.openSocket(url, {
          opened: () => tell('opened'),
          received: tell,
          closed: (reason) => {
            // By the time `closed` is told, sending must already be refused.
            log.push(`closed ${reason}`, socket.send('late'));
            // The promise waits another 100 ms, so that a second `closed` would still get into the
            // log and spoil its length.
            setTimeout(resolve, 100);
          },
        });
        log.push(socket.send('early'));
      });
    const url = `${location.origin.replace('http', 'ws')}/socket?token=secret`;
    // `leave` goes out only if `hi` was accepted. The server answers in order, so `hi!` comes back
    // before the close.
    await talk(url, (socket, event) => event === 'opened' && socket.send('hi') && socket.send('leave'));
    await talk(url, (socket, event) => {
      if (event === 'opened') socket.close();
    });
    // No socket is served under this path, so the connection ends without ever opening. The next
    // address isn't even a valid one and must be reported through `closed` too, not thrown.
    await talk(url.replace('/socket', '/nothing'), () => {});
    await talk('ftp//:?token=secret', () => {});
    return log;
  });
  expect(log.slice(0, 5)).toEqual([false, 'opened', 'hi!', 'closed 4001 asked', false]);
  expect(log.slice(5, 9)).toEqual([false, 'opened', 'closed closed here', false]);
  expect(log.slice(9, 12)).toEqual([false, 'closed 1006', false]);
  // The four talks log 5, 4, 3 and 3 entries; one more would mean that something was told twice.
  expect(log).toHaveLength(15);
  // The token is part of every address used here, so no reason for closing may quote the address.
  expect(JSON.stringify(log)).not.toContain('secret');
});

test('pictures are read upright, scaled and encoded', async ({ page }) => {
  const seen = await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(400, 200);
    const context = canvas.getContext('2d')!;
    // Only the left half is red, which makes the turn visible later.
    context.fillStyle = 'red';
    context.fillRect(0, 0, 200, 200);
    const plain = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 });
    // The camera was held on its side: "turn a quarter to the right to see it upright".
    const turn = [0xff, 0xe1, 0, 34, 69, 120, 105, 102, 0, 0, 77, 77, 0, 42, 0, 0, 0, 8, 0, 1];
    turn.push(1, 0x12, 0, 3, 0, 0, 0, 1, 0, 6, 0, 0, 0, 0, 0, 0);
    // The note about the turn goes right behind the two bytes that open every JPEG; the picture
    // itself stays as it was, lying on its side.
    const turned = new Blob([plain.slice(0, 2), new Uint8Array(turn), plain.slice(2)]);

    const codec = platform.imageCodec;
    // Stored as 400 by 200, the picture must be reported upright, as 200 by 400.
    const probed = await codec.probe(turned);
    // The limit applies to the longer side: 200 by 400 becomes 50 by 100.
    const picture = (await codec.decode(turned, 100))!;
    const small = await picture.resize(20, 40);
    const [jpeg, png] = [await small.encodeJpeg(80), await small.encodePng()];
    const bitmap = await createImageBitmap(png);
    const check = new OffscreenCanvas(20, 40).getContext('2d')!;
    check.drawImage(bitmap, 0, 0);
    // A quarter turn to the right brings the left half to the top, so this point in the upper half
    // must be red. JPEG loses a little, hence the margins in the comparison.
    const [r, g, b, a] = check.getImageData(10, 5, 1, 1).data;
    return {
      probed,
      decoded: [picture.width, picture.height],
      types: [jpeg.type, png.type],
      png: await codec.probe(png),
      isRedOnTop: r! > 240 && g! < 15 && b! < 15 && a === 255,
      junk: [await codec.probe(new Blob(['junk'])), await codec.decode(new Blob(['junk']))],
    };
  });
  expect(seen).toEqual({
    probed: { width: 200, height: 400 },
    decoded: [50, 100],
    types: ['image/jpeg', 'image/png'],
    png: { width: 20, height: 40 },
    isRedOnTop: true,
    junk: [undefined, undefined],
  });
});

test('tells when the network or the user leaves and returns', async ({ page, context }) => {
  await page.evaluate(() => {
    const log: string[] = [];
    // Kept on the global object, where the later `evaluate` calls can find it.
    Object.assign(globalThis, { log });
    platform.lifecycle.onOnlineChange((isOnline) => log.push(`online ${isOnline}`));
    platform.lifecycle.onForegroundChange((isForeground) => log.push(`foreground ${isForeground}`));
  });
  await context.setOffline(true);
  await context.setOffline(false);
  // The page of a test always counts as visible, so the browser's part is played here.
  await page.evaluate(() => {
    // The second 'visible' changes nothing, and the expected log shows that it must not be
    // reported again.
    for (const value of ['hidden', 'visible', 'visible']) {
      Object.defineProperty(document, 'visibilityState', { value, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
    }
  });
  await expect
    .poll(() => page.evaluate(() => (globalThis as unknown as { log: string[] }).log))
    .toEqual(['online false', 'online true', 'foreground false', 'foreground true']);
});

test('a notice is shown, replaced and taken away, and its tap comes back', async ({ page, context }) => {
  await context.grantPermissions(['notifications']);
  const seen = await page.evaluate(async () => {
    const made: Notification[] = [];
    const Real = Notification;
    // Real notices are still made, but each is also remembered, so the test can reach the objects
    // the platform keeps to itself.
    globalThis.Notification = class extends Real {
      constructor(title: string, options?: NotificationOptions) {
        super(title, options);
        made.push(this);
      }
    };
    const log: string[] = [];
    const { notifications } = platform;
    notifications.onTap((payload) => log.push(`tap ${payload}`));
    notifications.onDismiss((payload) => log.push(`dismiss ${payload}`));
    const notice = { id: 1, tag: 'p_1_2', title: '张三', body: '<b>好的</b>', payload: 'p_1_2' };
    await notifications.show(notice);
    // Same id and tag, so this one takes the place of the first.
    await notifications.show({ ...notice, body: '再见' });
    await notifications.cancel(1, 'p_1_2');
    await notifications.show({ ...notice, payload: 'tapped' });
    const last = made.at(-1)!;
    // Those of the others come before.
    const closing = new Promise((resolve) => last.addEventListener('close', resolve));
    last.dispatchEvent(new Event('click'));
    await closing;
    return { allowed: notifications.isAllowed, bodies: made.map(({ body }) => body), log };
  });
  // No `dismiss` may appear: being replaced, cancelled or closed after a tap is not the user
  // putting a notice away.
  expect(seen).toEqual({
    allowed: true,
    bodies: ['<b>好的</b>', '再见', '<b>好的</b>'],
    log: ['tap tapped'],
  });
});

test('a sound plays', async ({ page }) => {
  const peak = await page.evaluate(async () => {
    const samples = 8000;
    // Builds one second of sound as a WAV file: 8000 samples of one byte each, at 8000 per second,
    // behind the header.
    const file = new DataView(new ArrayBuffer(44 + samples));
    const header = ['RIFF', 36 + samples, 'WAVE', 'fmt ', 16, 0x10001, 8000, 8000, 0x80001, 'data', samples];
    // Each of the 11 entries fills four bytes, which makes the 44 of the header. Numbers are
    // written with their lowest byte first, as the format wants, and names letter by letter.
    for (const [index, part] of header.entries()) {
      if (typeof part === 'number') file.setUint32(index * 4, part, true);
      else for (let at = 0; at < 4; at++) file.setUint8(index * 4 + at, part.charCodeAt(at));
    }
    // Ten samples at the bottom and ten at the top by turns: a square wave at full strength, whose
    // peak shows the volume directly.
    for (let at = 0; at < samples; at++) file.setUint8(44 + at, at % 20 < 10 ? 0 : 255);

    // Listens in where the sound leaves for the speaker.
    let meter: AnalyserNode | undefined;
    const connect = AudioNode.prototype.connect as (target: AudioNode) => AudioNode;
    // The meter is attached beside the speaker, not in between, so the sound takes its usual way.
    // Connections to other nodes pass unchanged.
    AudioNode.prototype.connect = function (this: AudioNode, target: AudioNode) {
      if (target instanceof AudioDestinationNode) {
        meter = new AnalyserNode(this.context);
        connect.call(this, meter);
      }
      return connect.call(this, target);
    } as never;
    const url = URL.createObjectURL(new Blob([file]));
    // Looping keeps the sound going, however long the meter takes to catch it.
    const stop = await platform.soundPlayer.play(url, { volume: 0.5, isLooping: true });
    let peak = 0;
    // At half volume the peak is about 0.5, which ends the loop. A silent player would keep it
    // running until the test's time is up.
    while (peak < 0.4) {
      await new Promise(requestAnimationFrame);
      const heard = new Float32Array(meter!.fftSize);
      meter!.getFloatTimeDomainData(heard);
      peak = Math.max(...heard);
    }
    stop();
    return peak;
  });
  // The upper bound catches a volume that is ignored, as the peak would then be close to 1.
  expect(peak).toBeLessThan(0.7);
});
