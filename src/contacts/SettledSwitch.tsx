import { useState } from 'react';
import { VemoSettingsSwitchTile } from '@/ui';

interface SettledSwitchProps {
  title: string;
  subtitle?: string;
  value: boolean;
  isDisabled?: boolean;
  /** Settled when `value` tells how it went. */
  onChange: (value: boolean) => Promise<unknown>;
}

/** A switch that shows the user's wish while that is being carried out, and then what has become of it. */
export function SettledSwitch({ value, isDisabled, onChange, ...texts }: SettledSwitchProps) {
  const [wish, setWish] = useState<boolean>();
  const change = async (wanted: boolean) => {
    setWish(wanted);
    await onChange(wanted).finally(() => setWish(undefined));
  };
  return (
    <VemoSettingsSwitchTile
      {...texts}
      value={wish ?? value}
      onChanged={isDisabled || wish !== undefined ? undefined : (wanted) => void change(wanted)}
    />
  );
}
