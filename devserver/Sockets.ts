import type { IncomingMessage, Server } from 'node:http';
import { type WebSocket, WebSocketServer } from 'ws';
import type { Call, JsonMap, Packet } from './Service';

export interface Caller {
  uid: number;
  token: string;
}

export type Answers = Pick<Call, 'reply' | 'pushElsewhere'>;

interface Handlers {
  /** Whose socket this is, or the reason why it is refused. */
  authenticate(token: string): Caller | string;
  /** Answers one packet. Packets of one socket come one after the other. */
  receive(caller: Caller, packet: Packet, answers: Answers): Promise<void>;
  sent(uid: number, packet: Packet): void;
}

/** The open sockets of all users. */
export class Sockets {
  private readonly open = new Map<WebSocket, Caller>();
  private readonly server = new WebSocketServer({ noServer: true, maxPayload: 1024 * 1024 });

  constructor(
    private readonly handlers: Handlers,
    private readonly pingTimeoutMs: number,
  ) {}

  attach(http: Server, admit: (request: IncomingMessage) => Promise<boolean>): void {
    http.on('upgrade', async (request, socket, head) => {
      socket.on('error', () => socket.destroy());
      const [path, query] = (request.url ?? '').split('?');
      if (path !== '/ws' || !(await admit(request))) {
        socket.destroy();
        return;
      }
      this.server.handleUpgrade(request, socket, head, (webSocket) =>
        this.welcome(webSocket, new URLSearchParams(query).get('token') ?? ''),
      );
    });
  }

  /** Gives the tokens of the sockets that took the packet; one that is closing doesn't. */
  push(uid: number, packet: Packet, except?: WebSocket): string[] {
    const reached = [...this.open].filter(
      ([socket, caller]) => caller.uid === uid && socket !== except && socket.readyState === socket.OPEN,
    );
    for (const [socket] of reached) this.send(socket, uid, packet);
    return reached.map(([, caller]) => caller.token);
  }

  isConnected(uid: number): boolean {
    return [...this.open.values()].some((caller) => caller.uid === uid);
  }

  disconnect(token: string, lastPacket?: Packet): void {
    for (const [socket, caller] of this.open) {
      if (caller.token !== token) continue;
      if (lastPacket) this.send(socket, caller.uid, lastPacket);
      this.open.delete(socket);
      socket.close(1000);
    }
  }

  /** Cuts connections as a failing network does, without a goodbye. */
  drop(uid?: number): void {
    for (const [socket, caller] of this.open) {
      if (uid === undefined || caller.uid === uid) socket.terminate();
    }
  }

  private welcome(socket: WebSocket, token: string): void {
    socket.on('error', () => socket.terminate());
    const caller = this.handlers.authenticate(token);
    if (typeof caller === 'string') {
      this.send(socket, 0, { type: 'sys', msg: caller, data: { event: 'auth_failed', msg: caller } });
      socket.close(1000);
      return;
    }
    this.open.set(socket, caller);
    const silence = setTimeout(() => {
      this.send(socket, caller.uid, { type: 'sys', data: { event: 'timeout' } });
      socket.close(1000);
    }, this.pingTimeoutMs);
    socket.on('close', () => {
      clearTimeout(silence);
      this.open.delete(socket);
    });

    let previous = Promise.resolve();
    socket.on('message', (frame, isBinary) => {
      silence.refresh();
      const packet = isBinary ? undefined : readPacket(String(frame));
      if (!packet) return;
      if (packet.type === 'ping') {
        this.send(socket, caller.uid, { type: 'pong', data: { ts: packet.data.ts } });
        return;
      }
      previous = previous.then(() =>
        this.handlers.receive(caller, packet, {
          reply: (reply) => this.send(socket, caller.uid, reply),
          pushElsewhere: (other) => this.push(caller.uid, other, socket),
        }),
      );
    });
  }

  private send(socket: WebSocket, uid: number, packet: Packet): void {
    if (socket.readyState !== socket.OPEN) return;
    socket.send(JSON.stringify(packet));
    this.handlers.sent(uid, packet);
  }
}

function readPacket(frame: string): Packet | undefined {
  try {
    const value = JSON.parse(frame);
    if (typeof value?.type !== 'string') return undefined;
    const isMap = typeof value.data === 'object' && value.data !== null && !Array.isArray(value.data);
    return { type: value.type, data: isMap ? (value.data as JsonMap) : {} };
  } catch {
    return undefined;
  }
}
