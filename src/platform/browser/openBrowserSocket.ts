import type { OpenSocket } from '../Socket';

/** No text made here holds the address, because the address holds the session token. */
export const openBrowserSocket: OpenSocket = (url, events) => {
  let isClosed = false;
  const end = (reason: string) => {
    if (isClosed) return;
    isClosed = true;
    events.closed(reason);
  };

  let socket: WebSocket;
  try {
    socket = new WebSocket(url);
  } catch (error) {
    queueMicrotask(() => end(error instanceof Error ? error.name : 'refused'));
    return { send: () => false, close: () => {} };
  }
  socket.onopen = () => {
    if (!isClosed) events.opened();
  };
  socket.onmessage = ({ data }) => {
    if (!isClosed && typeof data === 'string') events.received(data);
  };
  socket.onclose = ({ code, reason }) => end(reason ? `${code} ${reason}` : String(code));
  return {
    send(text) {
      // A socket that is closing takes a frame without a word and drops it.
      if (isClosed || socket.readyState !== WebSocket.OPEN) return false;
      socket.send(text);
      return true;
    },
    close() {
      socket.close();
      // On a dead network the closing handshake takes minutes.
      queueMicrotask(() => end('closed here'));
    },
  };
};
