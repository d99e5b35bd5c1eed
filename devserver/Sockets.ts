import type { IncomingMessage, Server } from 'node:http';
import { type WebSocket, WebSocketServer } from 'ws';
import { mostFrameBytes, readFrame } from './door';
import type { Call, Packet, Refusal } from './Service';

export interface Caller {
  uid: number;
  token: string;
}

export type Answers = Pick<Call, 'reply' | 'pushElsewhere'>;

interface Handlers {
  /** Whose socket this is, or the reason why it is refused. */
  authenticate(token: string): Caller | string;
  /** Answers one packet, or says why it is refused. Packets of one socket come one after the other. */
  receive(caller: Caller, packet: Packet, answers: Answers, refusal?: Refusal): Promise<void>;
  sent(uid: number, packet: Packet): void;
}

/** The open sockets of all users. */
export class Sockets {
  private readonly open = new Map<WebSocket, Caller>();
  private readonly server = new WebSocketServer({ noServer: true, maxPayload: mostFrameBytes });

  constructor(
    private readonly handlers: Handlers,
    private readonly pingTimeoutMs: number,
  ) {}

  attach(http: Server, admit: (request: IncomingMessage) => Promise<boolean>): void {
    http.on('upgrade', async (request, socket, head) => {
      socket.on('error', () => socket.destroy());
      const [path, query] = (request.url ?? '').split('?');
      try {
        if (path !== '/ws' || !(await admit(request))) throw new Error('nothing to connect to');
        this.server.handleUpgrade(request, socket, head, (webSocket) =>
          this.welcome(webSocket, new URLSearchParams(query).get('token') ?? ''),
        );
      } catch {
        socket.destroy();
      }
    });
  }

  /** Gives the tokens of the sockets that took the packet; one that is closing doesn't. */
  push(uid: number, packet: Packet, isMeant = (_: WebSocket, _token: string) => true): string[] {
    const reached = [...this.open].filter(
      ([socket, caller]) =>
        caller.uid === uid && socket.readyState === socket.OPEN && isMeant(socket, caller.token),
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

    const answers: Answers = {
      reply: (packet) => this.send(socket, caller.uid, packet),
      pushElsewhere: (packet) => this.push(caller.uid, packet, (device) => device !== socket),
    };
    let previous = Promise.resolve();
    socket.on('message', (frame, isBinary) => {
      silence.refresh();
      if (isBinary) return;
      // A frame that fails ends alone.
      previous = previous
        .then(() => this.take(String(frame), caller, answers))
        .catch((error) => console.error('A frame failed:', error));
    });
  }

  private async take(frame: string, caller: Caller, answers: Answers): Promise<void> {
    const read = readFrame(frame);
    if (read?.packet.type === 'ping' && !read.refusal) {
      answers.reply({ type: 'pong', data: { ts: read.packet.data.ts } });
    } else if (read) {
      await this.handlers.receive(caller, read.packet, answers, read.refusal);
    }
  }

  private send(socket: WebSocket, uid: number, packet: Packet): void {
    if (socket.readyState !== socket.OPEN) return;
    socket.send(JSON.stringify(packet));
    this.handlers.sent(uid, packet);
  }
}
