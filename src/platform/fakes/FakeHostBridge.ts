/*
 * Plays a host from a table of answers and a list of event names, which together decide what `has`
 * reports. `invoke` logs the call and runs the matching answer, while `emit` hands an event to the
 * listeners that `listen` registered for its channel.
 */
import type { HostBridge, HostEvents, HostMethods } from '../HostBridge';

// biome-ignore lint/suspicious/noExplicitAny: each channel types its own argument
type Answers = { [C in keyof HostMethods]?: Record<string, (argument: any) => unknown> };

/** A shell with the given methods and events; without any it is a plain browser. */
export class FakeHostBridge implements HostBridge {
  readonly calls: { channel: string; method: string; argument: unknown }[] = [];
  private readonly listeners = new Map<string, Set<(event: never) => void>>();

  constructor(
    private readonly answers: Answers = {},
    private readonly events: readonly (keyof HostEvents)[] = [],
  ) {}

  has(channel: keyof HostMethods | keyof HostEvents): boolean {
    return channel in this.answers || (this.events as readonly string[]).includes(channel);
  }

  async invoke(channel: keyof HostMethods, method: string, argument: unknown): Promise<never> {
    // Logged before the lookup, so a call that fails or has no answer still shows in `calls`.
    this.calls.push({ channel, method, argument });
    const answer = this.answers[channel]?.[method];
    if (!answer) throw new Error(`the host has no ${channel} ${method}`);
    return (await answer(argument)) as never;
  }

  listen<C extends keyof HostEvents>(channel: C, listener: (event: HostEvents[C]) => void): () => void {
    const listeners = this.listeners.get(channel) ?? new Set();
    this.listeners.set(channel, listeners.add(listener));
    return () => listeners.delete(listener);
  }

  emit<C extends keyof HostEvents>(channel: C, event: HostEvents[C]): void {
    // Runs over a copy, so a listener may remove itself or add another without changing who hears
    // this event.
    for (const listener of [...(this.listeners.get(channel) ?? [])]) listener(event as never);
  }
}
