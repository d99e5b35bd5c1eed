import type { Context } from 'hono';

/**
 * Lets in and drops what is left of a request's body. Browsers read an answer only once all is sent, and take anything
 * else for a broken network.
 */
export async function dropBody(c: Context): Promise<void> {
  await c.req.raw.body?.pipeTo(new WritableStream()).catch(() => {});
}

/** Refuses a body that is too large, in words. */
export const refuseBody = (msg: string) => async (c: Context) => {
  await dropBody(c);
  return c.json({ code: 413, msg });
};
