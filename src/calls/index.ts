import { debugLog, textOf } from '@/base';
import { nav } from '@/nav';
import { imClient, onSessionEnd, type Packet, sessionSlots } from '@/session';
import type { CallPeer } from './CallController';

type Calls = typeof import('./calls');

let calls: Calls | undefined;
/** The invitation that the code is being fetched for, and what has come since. */
let waiting: Packet[] = [];

/** Calls are much code for what few starts of the app need: it is fetched when one begins or rings. */
export async function loadCalls(): Promise<Calls> {
  calls ??= await import('./calls');
  return calls;
}

export function listenForCalls(): void {
  Object.assign(sessionSlots, {
    isCallRunning: () => calls?.callController.isLive ?? false,
    hangUp: () => calls?.callController.cancelOrHangup(),
  } satisfies Partial<typeof sessionSlots>);
  onSessionEnd(() => {
    waiting = [];
  });
  imClient.onPacket((packet) => {
    const type = textOf(packet.type);
    if (!type.startsWith('call.') || !(calls || waiting.length || type === 'call.invite')) return;
    waiting.push(packet);
    if (calls) tellWaiting(calls);
    else
      loadCalls().then(tellWaiting, (error) => debugLog('[call]', 'the calls could not be loaded:', error));
  });
}

function tellWaiting({ callController }: Calls): void {
  const packets = waiting;
  waiting = [];
  for (const packet of packets) callController.onPacket(packet);
}

/** Lets the user choose between voice and video, and calls. */
export async function showCallMediaSheet(peer: CallPeer): Promise<void> {
  const isStillWanted = nav.watchTop();
  const { chooseAndCall } = await loadCalls();
  if (isStillWanted()) await chooseAndCall(peer);
}
