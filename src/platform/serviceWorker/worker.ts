import type { NoticeMessage } from '../browser/BrowserNotifications';

/** What the build says about itself. Addresses are paths. */
export interface AppBuild {
  /** The script that the page names. */
  entry: string;
  /** What the first start needs besides the page. */
  first: string[];
  /** What pages need that are opened later. */
  later: string[];
}

/** Posted by each page once it has started. */
export interface AppStarted {
  type: 'app-started';
  entry: string;
}

declare const self: ServiceWorkerGlobalScope;
/** Written in front of this script by the build. */
declare const appBuild: AppBuild;

/**
 * Holds the page under "/" and the files under their own addresses. Files in /assets/ have their content's hash in
 * their name, so those of several versions can lie side by side, and the page alone decides which version starts.
 */
const appCache = 'vemo-app';
const emojiCache = 'vemo-emoji';
/**
 * Kept beside the app's files once those of a version are all there. It names the script of the last version after
 * which was tidied: what is there besides belongs to a later one, whose installation goes on at the next attempt.
 */
const wholeMark = '/whole';
const hashed = '/assets/';
const appFiles = new Set([...appBuild.first, ...appBuild.later]);

self.addEventListener('install', (event) => event.waitUntil(install()));
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));

self.addEventListener('message', (event) => {
  const message = event.data as AppStarted | undefined;
  if (message?.type === 'app-started') event.waitUntil(settle(message.entry).catch(() => {}));
});

self.addEventListener('fetch', (event) => {
  const { request } = event;
  const { origin, pathname } = new URL(request.url);
  if (request.method !== 'GET' || origin !== location.origin || request.headers.has('range')) return;
  if (pathname.startsWith('/api/static/parley_emoji/')) event.respondWith(emoji(request));
  else if (/^\/(api|ws|__control)(\/|$)/.test(pathname)) return;
  else if (appFiles.has(pathname) || pathname.startsWith(hashed))
    event.respondWith(stored(pathname, request));
  else if (request.mode === 'navigate' && !/\.(?!html$)[^/]*$/.test(pathname))
    event.respondWith(stored('/', request));
});

self.addEventListener('notificationclick', (event) => {
  event.notification.close();
  event.waitUntil(openApp(event.action || event.notification.data));
});

self.addEventListener('notificationclose', (event) => {
  const message: NoticeMessage = { type: 'notice-dismissal', payload: event.notification.data };
  event.waitUntil(
    openPages().then((pages) => {
      for (const page of pages) page.postMessage(message);
    }),
  );
});

/**
 * The page comes last: until it is there, the version before starts with everything it needs. One that has all its
 * files only gives way to another that has.
 */
async function install(): Promise<void> {
  const cache = await caches.open(appCache);
  if (await cache.match(wholeMark))
    await keepRest(cache).catch((error) => {
      if (error.name !== 'QuotaExceededError') throw error;
      // Without room for both, the device would stay with the old version for ever.
      return dropOld(cache);
    });
  await Promise.all(appBuild.first.map((path) => keep(cache, path)));
  const page = await fetch('/', { cache: 'no-cache' });
  const isOurs = page.ok && (await page.clone().text()).includes(appBuild.entry);
  if (!isOurs) throw new Error('the page belongs to another version');
  await cache.put('/', page);
  await self.skipWaiting();
}

async function keep(cache: Cache, path: string): Promise<void> {
  const isHashed = path.startsWith(hashed);
  if (isHashed && (await cache.match(path, { ignoreVary: true }))) return;
  const reply = await fetch(path, { cache: isHashed ? 'default' : 'no-cache' });
  if (!reply.ok) throw new Error(`${path}: ${reply.status}`);
  await cache.put(path, reply);
}

/** One after the other, so that the user's own requests come first. Fails in the end when one of them did. */
async function keepRest(cache: Cache): Promise<void> {
  const failures: unknown[] = [];
  for (const path of appFiles)
    if (path.startsWith(hashed)) await keep(cache, path).catch((error) => failures.push(error));
  if (failures.length > 0) throw failures[0];
}

/** Completes the version; what fails waits for the next start. Then the files of earlier ones may go. */
async function settle(entry: string): Promise<void> {
  const cache = await caches.open(appCache);
  await keepRest(cache);
  const tidiedAfter = await (await cache.match(wholeMark))?.text();
  if (tidiedAfter === appBuild.entry) return;
  // A page of an earlier version may still ask for its files.
  const { installing, waiting } = self.registration;
  const isAlone = entry === appBuild.entry && !installing && !waiting && (await openPages()).length < 2;
  if (isAlone) await dropOld(cache);
  if (isAlone || tidiedAfter === undefined)
    await cache.put(wholeMark, new Response(isAlone ? appBuild.entry : ''));
}

async function dropOld(cache: Cache): Promise<void> {
  for (const request of await cache.keys()) {
    const { pathname } = new URL(request.url);
    if (pathname !== '/' && !appFiles.has(pathname)) await cache.delete(request, { ignoreVary: true });
  }
}

async function stored(path: string, request: Request): Promise<Response> {
  return (await caches.match(path, { cacheName: appCache, ignoreVary: true })) ?? fetch(request);
}

async function emoji(request: Request): Promise<Response> {
  const cache = await caches.open(emojiCache);
  const known = await cache.match(request, { ignoreVary: true });
  if (known) return known;
  const reply = await fetch(request);
  if (reply.status === 200) cache.put(request, reply.clone()).catch(() => {});
  return reply;
}

async function openApp(payload: string): Promise<void> {
  const pages = await openPages();
  const page = pages.find(({ visibilityState }) => visibilityState === 'visible') ?? pages[0];
  if (!page) {
    await self.clients.openWindow(`/?notice=${encodeURIComponent(payload)}`);
    return;
  }
  const message: NoticeMessage = { type: 'notice-tap', payload };
  page.postMessage(message);
  await page.focus();
}

/** A file of the service in a tab of its own is no page of the app. */
async function openPages(): Promise<readonly WindowClient[]> {
  const windows = await self.clients.matchAll({ type: 'window', includeUncontrolled: true });
  return windows.filter(({ url }) => !new URL(url).pathname.startsWith('/api/'));
}
