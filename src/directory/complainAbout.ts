import { nav } from '@/nav';
import { imApi } from '@/service';

/** Leads to a complaint about a user. The latest messages may serve as evidence; without them one can complain too. */
export async function complainAbout(uid: number, name: string): Promise<void> {
  const isStillWanted = nav.watchTop();
  const messages = await imApi.messageHistory(50, { peerUid: uid }).catch(() => []);
  if (!isStillWanted()) return;
  await nav.open('complaint-guide', {
    targetKind: 'user',
    targetId: String(uid),
    title: name,
    messages: messages.map((message) => message.toJson()),
  });
}
