import { WebSocket } from 'ws';
import type { Packet } from './Service';
import { type ServerOptions, startServer } from './server';

export interface Reply {
  code: number;
  msg: string;
  // biome-ignore lint/suspicious/noExplicitAny: tests say with their expectations what a reply holds.
  data: any;
}

/** A service on a free port, and short ways to talk to it as a client does. */
export async function startTestService(options: ServerOptions = {}) {
  const server = await startServer({ testControls: true, showsCodes: true, ...options });

  /** Posts `body`, or gets without one. */
  async function call(path: string, body?: object, token = ''): Promise<Reply> {
    const response = await fetch(server.url + path, {
      method: body ? 'POST' : 'GET',
      headers: { token, 'content-type': 'application/json' },
      body: body && JSON.stringify(body),
    });
    return (await response.json()) as Reply;
  }

  /** Gives the token of a sample account. */
  async function signIn(uid: number, client = 6): Promise<string> {
    const login = { scene: 'account', client, username: `demo${uid}`, password: 'demo1234' };
    return (await call('/api/login/check', login)).data.token;
  }

  async function connect(token: string) {
    const socket = new WebSocket(`${server.url.replace('http', 'ws')}/ws?token=${token}&client=6`);
    const packets: Packet[] = [];
    const waiting = new Set<() => void>();
    socket.on('message', (frame) => {
      packets.push(JSON.parse(String(frame)));
      for (const look of waiting) look();
    });
    const closed = new Promise<void>((resolve) => socket.once('close', () => resolve()));
    await new Promise((resolve, reject) => socket.once('open', resolve).once('error', reject));
    return {
      packets,
      closed,
      send: (type: string, data: object) => socket.send(JSON.stringify({ type, data })),
      write: (frame: string) => socket.send(frame),
      close: () => socket.close(),
      /** The next packet of a type that was not taken yet. */
      next: (type: string) =>
        new Promise<Packet>((resolve) => {
          const look = () => {
            const at = packets.findIndex((packet) => packet.type === type);
            if (at < 0) return;
            waiting.delete(look);
            resolve(packets.splice(at, 1)[0]!);
          };
          waiting.add(look);
          look();
        }),
    };
  }

  return { ...server, call, signIn, connect };
}

export type TestService = Awaited<ReturnType<typeof startTestService>>;

/** A sample user at work: `api` expects a call to succeed, `refused` gives whatever it answers. */
export async function signedIn(service: TestService, uid: number) {
  const token = await service.signIn(uid);
  const refused = (path: string, body?: object) => service.call(`/api/im/${path}`, body, token);
  const api = async (path: string, body?: object) => {
    const reply = await refused(path, body);
    if (reply.code !== 200) throw new Error(`${path}: ${reply.code} ${reply.msg}`);
    return reply.data;
  };
  const rowOf = async (conversationId: string) =>
    (await api('conversation/list')).find(
      (row: { conversation_id: string }) => row.conversation_id === conversationId,
    );
  return { api, refused, rowOf, connect: () => service.connect(token) };
}
