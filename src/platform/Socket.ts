export interface SocketEvents {
  opened(): void;
  received(text: string): void;
  /** Called once, also when the connection never came up. */
  closed(reason: string): void;
}

export interface Socket {
  /** False when the frame was not taken, as on a socket that is closing. */
  send(text: string): boolean;
  close(): void;
}

export type OpenSocket = (url: string, events: SocketEvents) => Socket;
