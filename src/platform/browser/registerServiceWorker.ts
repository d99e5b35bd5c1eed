import type { Lifecycle } from '../Lifecycle';
import type { AppStarted } from '../serviceWorker/worker';
import { whenIdle } from '../whenIdle';

/** Lets the built app open offline and keep itself up to date. Starts when the page has nothing better to do. */
export async function registerServiceWorker(lifecycle: Lifecycle): Promise<void> {
  if (!import.meta.env.PROD || !('serviceWorker' in navigator)) return;
  const { serviceWorker } = navigator;
  await idle();
  const tellStarted = () => {
    const entry = document.querySelector<HTMLScriptElement>('script[type=module][src]')?.src ?? '';
    const message: AppStarted = { type: 'app-started', entry: new URL(entry, location.href).pathname };
    serviceWorker.controller?.postMessage(message);
  };
  // A new worker takes over as soon as it has what it needs, and then wants to fetch the rest.
  serviceWorker.addEventListener('controllerchange', tellStarted);
  tellStarted();
  await serviceWorker.register('/serviceWorker.js', { updateViaCache: 'none' });
  const registration = await serviceWorker.ready;
  // An app that stays open for days would otherwise never hear of a new version.
  lifecycle.onForegroundChange((isForeground) => {
    if (isForeground) registration.update().catch(() => {});
  });
}

async function idle(): Promise<void> {
  if (document.readyState !== 'complete')
    await new Promise((resolve) => addEventListener('load', resolve, { once: true }));
  await new Promise<void>((resolve) => whenIdle(resolve));
}
