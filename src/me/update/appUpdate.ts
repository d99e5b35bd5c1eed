/*
 * Builds the shared update service from the app's real clock, platform and session objects; the
 * service and its `HotUpdate` get the same `hotPatchStore`, so the code that one stores is the
 * code the next check reports.
 */
import { systemClock } from '@/base';
import { fileStore, hostBridge, lifecycle, preferences } from '@/platform';
import { apiClient } from '@/service';
import { featureFlags, hotPatchStore } from '@/session';
import { AppUpdateService } from './AppUpdateService';
import { downloadWithin } from './downloadWithin';
import { HotUpdate } from './HotUpdate';

/**
 * Limits the packed bytes; `readPatch` has its own limits for what comes out.
 */
const maxPatchBytes = 20 * 1024 * 1024;

export const appUpdateService = new AppUpdateService({
  clock: systemClock,
  api: apiClient,
  host: hostBridge,
  lifecycle,
  preferences,
  hotPatch: hotPatchStore,
  hotUpdate: new HotUpdate({
    download: (url) => downloadWithin(url, maxPatchBytes),
    files: fileStore,
    hotPatch: hotPatchStore,
    features: featureFlags,
  }),
  webVersion: {
    code: Number(import.meta.env.VITE_VERSION_CODE || 0),
    name: import.meta.env.VITE_VERSION_NAME ?? '',
  },
});
