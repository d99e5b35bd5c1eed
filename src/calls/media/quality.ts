import { clamp } from '@/base';

interface Quality {
  /** The share of packets that don't arrive. */
  loss: number;
  rttMs: number;
}

export const initialVideoBitrate = 600_000;

/** The means of what a connection's reports tell. */
export function readQuality(reports: Iterable<object>): Quality {
  const losses: number[] = [];
  const rtts: number[] = [];
  for (const report of reports as Iterable<Record<string, unknown>>) {
    const type = String(report.type);
    if (type.includes('inbound')) {
      const received = numberIn(report.packetsReceived);
      const lost = numberIn(report.packetsLost);
      if (received !== undefined && lost !== undefined && received + lost > 0) {
        losses.push(lost / (received + lost));
      }
    }
    if (type.includes('candidate-pair') && /^(succeeded|in-progress)$/.test(String(report.state))) {
      const rtt = numberIn(report.currentRoundTripTime ?? report.rtt);
      // Some count in milliseconds; no call goes on with seconds of that size.
      if (rtt !== undefined) rtts.push(rtt > 10 ? rtt : rtt * 1000);
    }
  }
  return { loss: mean(losses), rttMs: mean(rtts) };
}

/** The bitrate that the connection bears, and what the user is told of it. */
export function adapt(bitrate: number, { loss, rttMs }: Quality): { bitrate: number; hint: string } {
  const times = (factor: number) => clamp(Math.round(bitrate * factor), 200_000, 1_200_000);
  if (loss > 0.12 || rttMs > 450) return { bitrate: times(0.7), hint: '网络较差' };
  if (loss > 0.05 || rttMs > 250) return { bitrate: times(0.85), hint: '网络一般' };
  const canRise = loss < 0.02 && rttMs < 150 && bitrate < initialVideoBitrate;
  return { bitrate: canRise ? times(1.15) : bitrate, hint: '' };
}

function numberIn(value: unknown): number | undefined {
  const number = typeof value === 'number' ? value : Number.parseFloat(String(value));
  return Number.isFinite(number) ? number : undefined;
}

function mean(values: readonly number[]): number {
  return values.reduce((sum, value) => sum + value, 0) / (values.length || 1);
}
