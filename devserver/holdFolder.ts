import { createHash } from 'node:crypto';
import { realpathSync, rmSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/**
 * Holds a data folder for this process and gives a function that lets go of it. A listening socket is the hold:
 * unlike a file, it ends with its process, however that ends.
 */
export async function holdFolder(folder: string): Promise<() => void> {
  const name = `vemo-${createHash('sha256').update(realpathSync(folder)).digest('hex').slice(0, 16)}`;
  const address = process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(tmpdir(), `${name}.sock`);
  const server = createServer((socket) => socket.destroy());
  server.unref();
  if (!(await listens(server, address))) {
    if (await answers(address))
      throw new Error(
        `Another service is running on the data in ${folder}\nStop it, or choose another folder with DATA_DIR=…`,
      );
    rmSync(address, { force: true });
    if (!(await listens(server, address))) throw new Error(`The data in ${folder} can't be held`);
  }
  return () => server.close();
}

function listens(server: Server, address: string): Promise<boolean> {
  return new Promise((resolve) => {
    server.once('error', () => resolve(false));
    server.listen(address, () => resolve(true));
  });
}

function answers(address: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(address);
    socket.once('connect', () => {
      socket.destroy();
      resolve(true);
    });
    socket.once('error', () => resolve(false));
  });
}
