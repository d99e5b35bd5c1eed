import { isMap, type JsonMap, truncatedIntOrNone } from '@/base';

/** What the two devices of a call tell each other until sound and picture flow, and again when their path breaks. */
export type Signal =
  | { type: 'offer' | 'answer'; sdp: string; isRestart: boolean }
  | { type: 'ice'; candidate: string; sdpMid: string | null; sdpMLineIndex: number | null };

/** Sound and picture of one call. Once closed it tells nothing more, and its devices are off. */
export interface CallMedia {
  /** Shows the own camera before anybody has answered. */
  preview(): void;
  /** The user has answered: their device begins. */
  startOffer(): void;
  /** The other side has answered, and its offer is due. */
  awaitOffer(): void;
  /** The link to the service is back: an offer that nobody has answered may have been lost with the last one. */
  resendOffer(): void;
  receive(signal: Signal): void;
  setMuted(isMuted: boolean): void;
  setCameraOff(isOff: boolean): void;
  switchCamera(): Promise<void>;
  close(): void;
}

export interface CallMediaEvents {
  send(signal: Signal): void;
  /** Sound and picture flow, for the first time or again. */
  connected(): void;
  /** How the way to the other side is doing, in words for the user; empty when all is well. */
  linkChanged(hint: string, isRestarting: boolean): void;
  streamsChanged(streams: { local?: MediaStream | null; remote?: MediaStream }): void;
  failed(reason: string): void;
}

export function signalData(signal: Signal): JsonMap {
  if (signal.type === 'ice') {
    const { type, candidate, sdpMid, sdpMLineIndex } = signal;
    return { signal_type: type, candidate: { candidate, sdpMid, sdpMLineIndex } };
  }
  const { type, sdp, isRestart } = signal;
  return { signal_type: type, sdp: { type, sdp }, ...(isRestart && { ice_restart: true }) };
}

/** Undefined for what is no signal. An offer without a description is "broken". */
export function readSignal(data: JsonMap): Signal | 'broken' | undefined {
  const { signal_type: type, sdp, candidate } = data;
  if (type === 'offer' || type === 'answer') {
    if (!isMap(sdp)) return type === 'offer' ? 'broken' : undefined;
    return { type, sdp: String(sdp.sdp ?? ''), isRestart: data.ice_restart === true };
  }
  if (type !== 'ice' || !isMap(candidate)) return undefined;
  return {
    type,
    candidate: String(candidate.candidate ?? ''),
    sdpMid: typeof candidate.sdpMid === 'string' ? candidate.sdpMid : null,
    sdpMLineIndex: truncatedIntOrNone(candidate.sdpMLineIndex) ?? null,
  };
}
