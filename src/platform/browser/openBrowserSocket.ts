import type { OpenSocket } from '../Socket';
import { pageEnd } from './pageEnd';

const noSocket = { send: () => false, close: () => {} };

/** No text made here holds the address, because the address holds the session token. */
export const openBrowserSocket: OpenSocket = (url, events) => {
  if (pageEnd.aborted) return noSocket;
  let isClosed = false;
  const fallSilent = () => {
    isClosed = true;
    socket.close();
  };
  const end = (reason: string) => {
    if (isClosed) return;
    isClosed = true;
    pageEnd.removeEventListener('abort', fallSilent);
    events.closed(reason);
  };

  let socket: WebSocket;
  try {
    socket = new WebSocket(url);
  } catch (error) {
    queueMicrotask(() => end(error instanceof Error ? error.name : 'refused'));
    return noSocket;
  }
  pageEnd.addEventListener('abort', fallSilent);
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
