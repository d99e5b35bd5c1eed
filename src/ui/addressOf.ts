const addresses = new WeakMap<Blob, string>();
const ended = new FinalizationRegistry((address: string) => URL.revokeObjectURL(address));

/**
 * An address under which elements can show a file of the device. It holds for as long as somebody holds the file, and
 * is the same for everybody, so that the browser decodes a picture once.
 */
export function addressOf(file: Blob): string {
  let address = addresses.get(file);
  if (!address) {
    address = URL.createObjectURL(file);
    addresses.set(file, address);
    ended.register(file, address);
  }
  return address;
}
