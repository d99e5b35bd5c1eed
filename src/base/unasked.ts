const failures = new WeakSet<object>();

/** Notes that something failed which no user waits for, so that nobody is bothered with it. */
export function failedUnasked(error: unknown): void {
  if (error instanceof Error) failures.add(error);
}

export const wasUnasked = (error: unknown) => error instanceof Error && failures.has(error);
