import type { OpenSocket, Socket, SocketEvents } from '../Socket';

/** A socket whose other end is the test. */
class FakeSocket implements Socket {
  readonly sent: string[] = [];
  isOpen = false;
  isClosed = false;

  constructor(
    readonly url: string,
    private readonly events: SocketEvents,
  ) {}

  send(text: string): boolean {
    if (this.isOpen) this.sent.push(text);
    return this.isOpen;
  }

  close(): void {
    if (this.isClosed) return;
    this.end();
    queueMicrotask(() => this.events.closed('closed here'));
  }

  /** The other end accepts the connection. */
  open(): void {
    this.isOpen = true;
    this.events.opened();
  }

  /** A frame from the other end: a text as it is, anything else as JSON. */
  receive(frame: unknown): void {
    this.events.received(typeof frame === 'string' ? frame : JSON.stringify(frame));
  }

  /** The connection ends or never comes up. */
  drop(reason = 'dropped'): void {
    if (this.isClosed) return;
    this.end();
    this.events.closed(reason);
  }

  private end(): void {
    this.isOpen = false;
    this.isClosed = true;
  }
}

/** Pass `open` to the code under test; the sockets it opens stand in `all`. */
export class FakeSockets {
  readonly all: FakeSocket[] = [];

  readonly open: OpenSocket = (url, events) => {
    const socket = new FakeSocket(url, events);
    this.all.push(socket);
    return socket;
  };

  get last(): FakeSocket {
    const socket = this.all.at(-1);
    if (!socket) throw new Error('no socket was opened');
    return socket;
  }
}
