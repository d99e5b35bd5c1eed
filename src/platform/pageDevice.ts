/*
 * Creates, once as the module loads, the device objects that pages share. Those that need the host
 * all receive the one bridge exported by `startDevice`, so importing this module also runs that
 * one and creates its objects first. A static import of this module from start-up code would pull
 * it into the first load.
 */
import { systemClock } from '@/base';
import { BrowserImageCodec } from './browser/BrowserImageCodec';
import { BrowserViewport } from './browser/BrowserViewport';
import { DevicePosition } from './DevicePosition';
import { Fingerprint } from './Fingerprint';
import { DeviceGallery } from './Gallery';
import { OtherApps } from './OtherApps';
import { PhoneBook } from './PhoneBook';
import { ScreenshotWatch } from './ScreenshotWatch';
import { SecureScreen } from './SecureScreen';
import { SoundFocus } from './SoundFocus';
import { hostBridge } from './startDevice';

// What only pages use of the device, so that it isn't part of the first load.

export const soundFocus = new SoundFocus();
export const imageCodec = new BrowserImageCodec();
export const viewport = new BrowserViewport();
/**
 * Gets the clock passed in besides the bridge, unlike the other objects here that depend on the
 * host.
 */
export const screenshotWatch = new ScreenshotWatch(hostBridge, systemClock);
export const secureScreen = new SecureScreen(hostBridge);
export const fingerprint = new Fingerprint(hostBridge);
export const gallery = new DeviceGallery(hostBridge);
export const otherApps = new OtherApps(hostBridge);
export const phoneBook = new PhoneBook(hostBridge);
export const devicePosition = new DevicePosition(hostBridge);
