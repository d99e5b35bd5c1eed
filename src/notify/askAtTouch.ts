import type { Notifications, Preferences } from '@/platform';

const askedKey = 'notify_permission_asked';

interface Session {
  readonly state: { readonly session: unknown };
}

/**
 * Asks for leave to show notices, once on each device: browsers want a touch first, and people want to have signed
 * in before they are asked.
 */
export function askAtTouch(
  notifications: Notifications,
  preferences: Preferences,
  session: Session,
  touches: EventTarget,
): void {
  if (notifications.isAllowed || preferences.getBoolean(askedKey)) return;
  const ask = () => {
    if (!session.state.session) return;
    touches.removeEventListener('click', ask, { capture: true });
    void preferences.set(askedKey, true);
    void notifications.requestPermission().catch(() => {});
  };
  touches.addEventListener('click', ask, { capture: true });
}
