import { useEffect, useRef, useState } from 'react';
import { useStore } from '@/base';
import { type ParamsOf, usePage } from '@/nav';
import { hostBridge } from '@/platform';
import { domainBlacklistStore } from '@/session';
import { AppBarButton, CloseButton, MoreIcon, Page, whitenSystemBars } from '@/ui';
import { BlockedView } from './BlockedView';
import { ChatLinkOpener } from './ChatLinkOpener';
import { HostWebViews } from './HostWebViews';
import { openOutside, showMoreMenu } from './showMoreMenu';
import css from './VemoInAppBrowserPage.module.css';
import { VemoInAppBrowserPageState } from './VemoInAppBrowserPageState';
import { WebViewPlace } from './WebViewPlace';

const webViews = new HostWebViews(hostBridge);

/** Somebody else's web page under bars of our own. It is white in every theme, as web pages are. */
export function VemoInAppBrowserPage(params: ParamsOf<'browser'>) {
  const page = usePage();
  const [browser] = useState(
    () =>
      new VemoInAppBrowserPageState(params, {
        opener: ChatLinkOpener,
        blockedDomains: domainBlacklistStore,
        webViews,
      }),
  );
  const { view, address, title, host } = useStore(browser, (state) => state);
  const frame = useRef<HTMLIFrameElement>(null);

  useEffect(() => {
    browser.enter();
    return () => browser.leave();
  }, [browser]);
  useEffect(whitenSystemBars, []);
  useEffect(() => {
    if (view !== 'host') return;
    page.setCloseGuard(async () => !(await browser.goBack()));
    return () => page.setCloseGuard(null);
  }, [page, browser, view]);

  const close = <CloseButton size={22} onClick={() => page.close()} />;
  const reload = () => {
    if (browser.webView) browser.webView.reload().catch(() => {});
    else if (frame.current) reloadFrame(frame.current, address);
  };

  if (view === 'blocked') {
    return (
      <div data-theme="light" className={css.browser}>
        <Page leading={close} background="#ffffff" bodyClassName={css.body}>
          <BlockedView browser={browser} />
        </Page>
      </div>
    );
  }
  return (
    <div data-theme="light" className={css.browser}>
      <Page
        leading={close}
        title={
          <>
            <span className={css.title}>{title || host || '网页'}</span>
            {host && <span className={css.host}>{host}</span>}
          </>
        }
        actions={
          <AppBarButton aria-label="更多" onClick={() => void showMoreMenu(address, reload)}>
            <MoreIcon size={24} />
          </AppBarButton>
        }
        background={view === 'host' ? 'transparent' : '#ffffff'}
        bodyClassName={css.body}
      >
        <hr />
        {view === 'frame' && (
          <>
            {/* Always, since a browser doesn't tell whether a page lets itself be framed. */}
            <p className={css.wayOut}>
              网页一直空白？
              <button type="button" onClick={() => openOutside(address)}>
                在浏览器打开
              </button>
            </p>
            {/* Without "allow-same-origin" a page is a stranger everywhere, also when it comes from the app's own host. */}
            <iframe
              ref={frame}
              className={css.frame}
              title={title}
              src={address}
              sandbox="allow-forms allow-popups allow-scripts"
              allow="autoplay; fullscreen"
              referrerPolicy="no-referrer"
            />
          </>
        )}
        {view === 'host' && <WebViewPlace webView={browser.webView!} />}
        {view === 'invalid' && <p className={css.error}>链接无效</p>}
      </Page>
    </div>
  );
}

/**
 * By way of an empty page, as an address with "#" would only scroll. A new frame would leave the old one's steps in
 * the tab's history, and the back button would do nothing for each of them.
 */
function reloadFrame(frame: HTMLIFrameElement, address: string): void {
  frame.addEventListener('load', () => frame.contentWindow?.location.replace(address), { once: true });
  frame.contentWindow?.location.replace('about:blank');
}
