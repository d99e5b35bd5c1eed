import { debugLog, wasUnasked } from '@/base';
import { nav } from '@/nav';
import { preferences } from '@/platform';
import { sessionController, sessionSlots } from '@/session';
import { askYesOrNo } from '@/ui';

const reloadedFor = 'reloaded-for';
let isBusy = false;
let isRefused = false;

/**
 * After an update the service no longer has the files of the version that is open, and what that one hasn't fetched
 * yet can't be opened any more. Then the app starts anew.
 */
export function followUpdates(): void {
  addEventListener('worker-missing', () => void check());
  window.addEventListener('vite:preloadError', ({ payload }) => {
    // Whoever wanted the code hears of the failure after this event. What was only fetched ahead interrupts nobody.
    setTimeout(() => {
      if (!wasUnasked(payload)) void check();
    });
  });
}

async function check(): Promise<void> {
  // Whoever has refused is asked again when they tap, not whenever something goes on behind the page.
  if (isBusy || (isRefused && !navigator.userActivation?.isActive)) return;
  isBusy = true;
  try {
    const next = await newVersion();
    if (next) await startAnew(next);
  } catch (error) {
    debugLog('[update]', 'no new version found:', error);
  } finally {
    isBusy = false;
  }
}

/** The script of the version that the next start would bring; nothing when it is the one that runs. */
async function newVersion(): Promise<string | undefined> {
  const reply = await fetch('/', { cache: 'no-cache' });
  const next = reply.ok && entryOf(await reply.text());
  const running = document.querySelector('script[type=module][src]')?.getAttribute('src');
  if (!next || next === running) return undefined;
  const registration = await navigator.serviceWorker?.getRegistration();
  const kept = registration && (await caches.match('/'));
  if (!kept || entryOf(await kept.text()) === next) return next;
  // The device would start the old version again, until it has the new one.
  navigator.serviceWorker.addEventListener('controllerchange', () => void check(), { once: true });
  await registration.update();
  return undefined;
}

const entryOf = (html: string) => /<script type="module"[^>]* src="([^"]+)"/.exec(html)?.[1];

async function startAnew(next: string): Promise<void> {
  const isUsed = nav.state.entries.some(({ content }) => !('page' in content) || content.page.component);
  // Once only: a service whose machines have different versions must not make the app start over and over.
  const isKnown = sessionStorage.getItem(reloadedFor) === next;
  const endsSession = sessionController.myUid > 0 && !preferences.keepsSecrets;
  if (isUsed || isKnown || endsSession || sessionSlots.isCallRunning()) {
    const answer = await askYesOrNo({
      message: `应用已更新，重新打开后才能继续使用${endsSession ? '，届时需要重新登录' : ''}`,
      confirmLabel: '重新打开',
      cancelLabel: '稍后',
      isUnasked: true,
    });
    isRefused = !answer;
    if (isRefused) return;
  }
  sessionStorage.setItem(reloadedFor, next);
  location.reload();
}
