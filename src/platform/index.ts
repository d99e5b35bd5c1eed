export * from './Badge';
export * from './Clipboard';
export * from './Database';
export * from './HostBridge';
export * from './HttpTransport';
export * from './ImageCodec';
export * from './ImageStore';
export * from './Lifecycle';
export * from './LocalFile';
export * from './Notifications';
export * from './Preferences';
export * from './Share';
export * from './Socket';
export * from './SoundPlayer';
export * from './Vibration';
export * from './Viewport';

import { BrowserHostBridge } from './browser/BrowserHostBridge';
import { BrowserImageCodec } from './browser/BrowserImageCodec';
import { BrowserLifecycle } from './browser/BrowserLifecycle';
import { BrowserPreferences } from './browser/BrowserPreferences';
import { BrowserTransport } from './browser/BrowserTransport';
import type { HostBridge } from './HostBridge';

export { openBrowserSocket as openSocket } from './browser/openBrowserSocket';

/**
 * Has to stand above `preferences`, which takes it as an argument while the module loads.
 * `startDevice` constructs a bridge and preferences of its own, so the objects exported here are
 * not the same instances as those there.
 */
export const hostBridge: HostBridge = new BrowserHostBridge();
/** The session tokens, of the signed-in user and of the saved accounts, are sealed on the device. */
export const preferences = new BrowserPreferences(['im_token', 'im_accounts'], hostBridge);
/**
 * Also constructed separately in `startDevice`; anything kept on the one instance isn't seen
 * through the other.
 */
export const httpTransport = new BrowserTransport();
export const lifecycle = new BrowserLifecycle();
/**
 * `pageDevice` likewise makes its own codec.
 */
export const imageCodec = new BrowserImageCodec();
