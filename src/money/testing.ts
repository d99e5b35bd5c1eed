import { MemoryPreferences } from '@/platform/testing';
import { OpenOrders } from './OpenOrders';

/** What a page that pays needs beside its own parts, on a device with these preferences. */
export function paymentStubs(preferences = new MemoryPreferences(), uid = 1) {
  return {
    blockIfMinorMode: async (_tell: (message: string) => void) => false,
    orders: new OpenOrders({
      preferences,
      storedKeys: async () => preferences.keys(),
      viewerUid: () => uid,
    }),
  };
}
