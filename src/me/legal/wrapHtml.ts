import DOMPurify from 'dompurify';
import { parseUrl } from '@/base';

const style = `
body{margin:0;padding:16px 18px 28px;font:15px/1.7 -apple-system,BlinkMacSystemFont,"PingFang SC","Helvetica Neue",sans-serif;color:#191919;background:#fff;overflow-wrap:break-word}
h1,h2,h3,h4{font-weight:600;margin:1.1em 0 .5em}h3{font-size:18px}h4{font-size:16px}p{margin:.55em 0}
table{border-collapse:collapse;width:100%;margin:10px 0;font-size:13px}
td,th{border:1px solid #e5e5e5;padding:8px;text-align:left;vertical-align:top}th{background:#f7f7f7}
img{max-width:100%;height:auto}a{color:#576B95}`;

/**
 * The service's text as a page of its own, for a frame that runs no scripts. Nothing in it can run or reach anything
 * but pictures, even in a frame that would.
 */
export function wrapHtml(content: string, { base, scale = 1 }: { base: string; scale?: number }): string {
  const body = document.createElement('body');
  body.append(
    DOMPurify.sanitize(content, { FORBID_TAGS: ['form', 'style'], RETURN_DOM_FRAGMENT: true }) ?? '',
  );
  // A frame without an address of its own would resolve them against the app's.
  for (const [selector, name] of [
    ['[src]', 'src'],
    ['a[href]:not([href^="#"])', 'href'],
  ] as const) {
    for (const element of body.querySelectorAll(selector)) {
      const address = parseUrl(element.getAttribute(name)!, base);
      if (address) element.setAttribute(name, address.href);
    }
  }
  return `<!doctype html><html lang="zh-CN"><head><meta charset="UTF-8"><meta http-equiv="Content-Security-Policy" content="default-src 'none'; img-src http: https: data:; style-src 'unsafe-inline'"><meta name="viewport" content="width=device-width, initial-scale=1.0, maximum-scale=3.0"><style>${style}body{zoom:${scale}}</style></head>${body.outerHTML}</html>`;
}
