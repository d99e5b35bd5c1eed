/*
 * Builds the HTTP routes by which tests steer a running service: reset it, fill it with data, push
 * packets, shift its clock, set rules for paths and read its log. Each request first passes one
 * middleware that looks at where it comes from, and then reaches a route that calls straight into
 * the service. The rules map belongs to the caller; the routes here only write to it.
 */
import { getConnInfo } from '@hono/node-server/conninfo';
import { Hono } from 'hono';
import { intIn, mapIn, textIn } from './input';
import type { LocalService } from './LocalService';
import { fillMoments } from './moments/sampleMoments';
import { receivePayment } from './money/cashInAndOut';
import type { Json, JsonMap, Packet } from './Service';
import { addCrowd } from './samples/crowd';
import { addBills } from './samples/manyBills';
import { fillConversation } from './samples/sampleChats';
import { publishUpdate } from './settings/appUpdates';

/** How the next calls of a path answer. */
export interface Rule {
  times: number;
  delayMs: number;
  code?: number;
  msg: string;
  status?: number;
  cut: boolean;
}

/** The door for tests: it changes anything without asking who calls, so it is open on this machine only. */
export function testControls(service: LocalService, rules: Map<string, Rule>): Hono {
  const controls = new Hono();
  const post = (name: string, work: (input: JsonMap) => Json | undefined | void) =>
    controls.post(name, async (c) => c.json({ code: 200, data: work(await c.req.json()) ?? null }));

  controls.use(async (c, next) => {
    const address = getConnInfo(c).remote.address ?? '';
    const isHere = /^(::ffff:)?127\.|^::1$/.test(address);
    // A web page can reach this machine too, but not with JSON, and not under a name of its own.
    const isPage =
      !/^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/.test(c.req.header('host') ?? '') ||
      (c.req.method === 'POST' && !c.req.header('content-type')?.startsWith('application/json'));
    return isHere && !isPage ? next() : c.json({ code: 403, msg: '仅限本机测试' }, 403);
  });

  post('/reset', () => {
    rules.clear();
    service.reset();
  });
  post('/push', (input) => {
    // The spread comes second, so a packet's own data wins and the empty object only fills in when
    // it has none.
    service.push(intIn(input, 'uid'), { data: {}, ...mapIn(input, 'packet') } as unknown as Packet);
  });
  post('/drop', (input) => service.sockets.drop(intIn(input, 'uid')));
  post('/revoke', (input) => {
    service.db.run("UPDATE sign_ins SET end_reason = '登录已过期，请重新登录' WHERE uid = ?", [
      intIn(input, 'uid'),
    ]);
  });
  post('/bills', (input) => addBills(service, intIn(input, 'uid'), intIn(input, 'count')));
  post('/paid', (input) => receivePayment(service, textIn(input, 'order_sn')));
  post('/fill', (input) =>
    fillConversation(
      service,
      textIn(input, 'conversation_id'),
      intIn(input, 'count'),
      intIn(input, 'from_uid') || undefined,
    ),
  );
  post('/crowd', (input) =>
    addCrowd(service, intIn(input, 'count'), intIn(input, 'friend_of'), textIn(input, 'group_id')),
  );
  post('/moments', (input) => fillMoments(service, intIn(input, 'count')));
  post('/update', (input) => publishUpdate(service, input));
  post('/clock', (input) => {
    service.clockOffsetMs = intIn(input, 'offset_ms');
  });
  post('/rule', (input) => {
    // Replaces an earlier rule of the same path. Code and status stay undefined unless their key
    // was sent, which keeps an explicit 0 apart from none.
    rules.set(textIn(input, 'path'), {
      times: intIn(input, 'times', 1),
      delayMs: intIn(input, 'delay_ms'),
      code: 'code' in input ? intIn(input, 'code') : undefined,
      msg: textIn(input, 'msg'),
      status: 'status' in input ? intIn(input, 'status') : undefined,
      cut: input.cut === true,
    });
  });
  // Whatever a control throws, a body that isn't JSON included, comes back as its message.
  controls.onError((error, c) => c.json({ code: 500, msg: error.message }));
  controls.get('/log', (c) => c.json({ code: 200, data: service.log.entries }));
  return controls;
}
