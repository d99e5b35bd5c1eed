import { BrowserBadge } from './browser/BrowserBadge';
import { BrowserDatabases } from './browser/BrowserDatabases';
import { BrowserFileStore } from './browser/BrowserFileStore';
import { BrowserHostBridge } from './browser/BrowserHostBridge';
import { BrowserLifecycle } from './browser/BrowserLifecycle';
import { BrowserNotifications } from './browser/BrowserNotifications';
import { BrowserPreferences } from './browser/BrowserPreferences';
import { BrowserSoundPlayer } from './browser/BrowserSoundPlayer';
import { BrowserTabs } from './browser/BrowserTabs';
import { BrowserTransport } from './browser/BrowserTransport';
import { BrowserVibration } from './browser/BrowserVibration';
import type { HostBridge } from './HostBridge';

// What the app uses of the device from its start on.

export const hostBridge: HostBridge = new BrowserHostBridge();
/** The session tokens, of the signed-in user and of the saved accounts, are sealed on the device. */
export const preferences = new BrowserPreferences(['im_token', 'im_accounts'], hostBridge);
export const httpTransport = new BrowserTransport();
export const lifecycle = new BrowserLifecycle();
export const databases = new BrowserDatabases();
export const fileStore = new BrowserFileStore();
export const tabs = new BrowserTabs('outbox');
export const badge = new BrowserBadge(hostBridge);
export const notifications = new BrowserNotifications(hostBridge);
export const soundPlayer = new BrowserSoundPlayer();
export const vibration = new BrowserVibration();
