import { useLayoutEffect, useState } from 'react';
import type { LocalFile } from '@/platform';

/** An address under which elements can show a file of the device, while the component lives. */
export function useFileAddress(file: LocalFile | undefined): string | undefined {
  const [address, setAddress] = useState<string>();
  // Before the first paint, which then shows the file already.
  useLayoutEffect(() => {
    if (!file) return setAddress(undefined);
    const made = URL.createObjectURL(file.blob);
    setAddress(made);
    return () => URL.revokeObjectURL(made);
  }, [file]);
  return address;
}
