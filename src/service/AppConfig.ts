const developmentBase = 'http://127.0.0.1:8002';

/**
 * The bases of every address on the service, without a trailing slash. A release build (VITE_RELEASE=1) talks to
 * VITE_SERVICE_HOST. Any other build talks to whatever served the page, so that the local service may use any
 * port, and to the development host where no server did.
 */
export const AppConfig = {
  get apiBase(): string {
    if (import.meta.env.VITE_RELEASE === '1') return `https://${import.meta.env.VITE_SERVICE_HOST}`;
    const origin = globalThis.location?.origin ?? '';
    return /^https?:/.test(origin) ? origin : developmentBase;
  },

  get wsBase(): string {
    return AppConfig.apiBase.replace(/^http/, 'ws');
  },

  /**
   * Scrambles user ids in the codes that people pass on. The service and all builds need the same one (VITE_CODE_MASK).
   * Its top bit is set, so that no id equals it.
   */
  get codeMask(): number {
    return Number(import.meta.env.VITE_CODE_MASK || 0xb7e15a3d);
  },
};
