import { textIn } from '../input';
import type { Family, JsonMap } from '../Service';

interface Blocked {
  domain: string;
  title: string;
  reason: string;
}

const title = '已停止访问该网页';
const known: Blocked[] = [
  { domain: 'phishing.example', title, reason: '该网页涉嫌仿冒登录页面，骗取账号密码。' },
];
/** Too new for the list that clients keep. */
const foundToday: Blocked[] = [
  { domain: 'fresh-phishing.example', title, reason: '该网页今日被多人举报，正在核实。' },
];
/** Those who run the service added these to the list by hand; the check doesn't know them. */
const listedByHand: Blocked[] = [
  { domain: 'gambling.example', title: '网页包含违规内容', reason: '该网页涉嫌赌博，已停止访问。' },
];

const listed = [...known, ...listedByHand];
const checked = [...known, ...foundToday];

/** Which links may be opened. The service never fetches one: only the address is looked at. */
export const links: Family = {
  operations: {
    'GET /api/im/link/domain-blacklist': () => ({
      domains: listed.map(({ domain }) => domain),
      items: listed.map((item): JsonMap => ({ ...item })),
      default_title: title,
      default_message: '网页存在安全风险，为维护绿色上网环境，已停止访问。',
    }),
    'GET /api/im/link/check': ({ input }) => {
      const host = hostOf(textIn(input, 'url').trim());
      const item = checked.find(({ domain }) => host === domain || host.endsWith(`.${domain}`));
      if (!item) return { blocked: false };
      return { blocked: true, display_host: host, page_title: item.title, message: item.reason };
    },
  },
};

/** People write links without "https://" too, and a dot at the end of a host changes nothing. */
function hostOf(address: string): string {
  const complete = /^[a-z][a-z0-9+.-]*:\/\//i.test(address) ? address : `https://${address}`;
  return URL.canParse(complete) ? new URL(complete).hostname.replace(/\.$/, '') : '';
}
