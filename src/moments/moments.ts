import { type JsonMap, useStore } from '@/base';
import { imApi } from '@/service';
import { imClient, onSessionEnd } from '@/session';
import { MomentStore } from './MomentStore';
import { momentIdOf } from './model/readMoment';

export const moments = new MomentStore(imApi);
imClient.onPacket(moments.onPacket);
onSessionEnd(() => moments.clear());

/** The moment as it is now. Repaints only when this one changes. */
export function useMoment(moment: JsonMap): JsonMap {
  return useStore(moments, ({ known }) => known.get(momentIdOf(moment)) ?? moment);
}
