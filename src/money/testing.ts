import { type Clock, type JsonMap, systemClock } from '@/base';
import { MemoryPreferences } from '@/platform/testing';
import { OpenOrders } from './OpenOrders';

/** What a page that pays needs beside its own parts, in one tab of a device with these preferences. */
export function paymentStubs(
  preferences = new MemoryPreferences(),
  uid = 1,
  orderStatus = async (_requestIds: readonly string[]): Promise<JsonMap> => ({}),
  clock: Clock = systemClock,
) {
  return {
    blockIfMinorMode: async (_tell: (message: string) => void) => false,
    onPaid: () => {},
    orders: new OpenOrders({
      clock,
      preferences,
      storedEntries: async () => preferences.keys().map((key) => [key, preferences.getNumber(key)]),
      orderStatus,
      viewerUid: () => uid,
    }),
  };
}
