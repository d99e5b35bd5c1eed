import { useLayoutEffect, useRef } from 'react';
import { useIsTop } from '@/nav';
import type { WebView } from './HostWebViews';
import css from './VemoInAppBrowserPage.module.css';

/** A window in the app through which the shell's view is seen. */
export function WebViewPlace({ webView }: { webView: WebView }) {
  const place = useRef<HTMLDivElement>(null);
  const isTop = useIsTop();

  useLayoutEffect(() => {
    const element = place.current!;
    const tell = () => {
      // The page may still be sliding in: its own frame moves with it.
      const page = element.closest('section > div')!.getBoundingClientRect();
      const { left, top, width, height } = element.getBoundingClientRect();
      const home = document.body.getBoundingClientRect();
      const area = { left: left - page.left + home.left, top: top - page.top + home.top, width, height };
      webView.place({ ...area, isCovered: !isTop }).catch(() => {});
    };
    const watch = new ResizeObserver(tell);
    watch.observe(element);
    return () => watch.disconnect();
  }, [webView, isTop]);

  return <div ref={place} className={css.seeThrough} />;
}
