/*
 * Ties settings pages to the shared privacy store: a hook starts a reload when its page mounts,
 * and a switch tile reads its value from the store and sends changes back to it.
 */
import { useEffect, useState } from 'react';
import { errorText, longToastMs, useStore } from '@/base';
import { VemoSettingsSwitchTile, VemoToast } from '@/ui';
import { type PrivacySwitch, privacyFriendStore } from './PrivacyFriendStore';

/** Asks the service for the present choices. True while they are on their way. */
export function usePrivacyLoading(): boolean {
  const [isLoading, setIsLoading] = useState(true);
  useEffect(() => {
    void privacyFriendStore.reload().finally(() => setIsLoading(false));
  }, []);
  return isLoading;
}

interface PrivacySwitchTileProps {
  name: PrivacySwitch;
  title: string;
  subtitle?: string;
}

export function PrivacySwitchTile({ name, ...texts }: PrivacySwitchTileProps) {
  const isOn = useStore(privacyFriendStore, () => privacyFriendStore.isOn(name));
  // The store has already put the switch back when the error arrives, so only the message is left
  // to show.
  const change = (value: boolean) =>
    privacyFriendStore.set(name, value).catch((error) => VemoToast.show(errorText(error), longToastMs));
  return <VemoSettingsSwitchTile {...texts} value={isOn} onChanged={change} />;
}
