/** Whether two values hold the same data. Those that go deeper than `levels` count as different. */
export function isDeepEqual(a: unknown, b: unknown, levels = 200): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b || levels === 0) return false;
  const keys = Object.keys(a);
  return (
    keys.length === Object.keys(b).length &&
    keys.every((key) => Object.hasOwn(b, key) && isDeepEqual(a[key as never], b[key as never], levels - 1))
  );
}
