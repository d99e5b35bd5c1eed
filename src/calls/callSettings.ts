import type { WebrtcSettings } from './media/WebrtcConfig';

/**
 * Settings of the build. The hosts are public ones that serve on port 19302, for when the service names no servers.
 * Everybody can read what is built in: builds for others leave the relay empty, and its passwords come from the
 * service, for a short time each.
 */
export const callSettings: WebrtcSettings = {
  stunHosts: setting(
    import.meta.env.VITE_STUN_HOSTS,
    'stun.l.google.com,stun1.l.google.com,stun2.l.google.com',
  ).split(','),
  turn: {
    url: setting(import.meta.env.VITE_TURN_URL, ''),
    user: setting(import.meta.env.VITE_TURN_USER, ''),
    password: setting(import.meta.env.VITE_TURN_PASSWORD, ''),
  },
};

function setting(value: unknown, otherwise: string): string {
  return typeof value === 'string' ? value : otherwise;
}
