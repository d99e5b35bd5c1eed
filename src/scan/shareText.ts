import { AppConfig } from '@/service';

/** What people copy and pass on. Whoever has the app opens the pass-code in it; the others find the app. */
export function shareText(passcode: string, name: string, invitation: string): string {
  return `【复制本段文案打开澜朵 $${passcode}$】✨${name}✨${invitation}，澜朵下载：${AppConfig.apiBase}`;
}
