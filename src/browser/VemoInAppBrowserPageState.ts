/*
 * Holds the state of one visit to a web page and decides whether the page may be shown. enter()
 * starts the check, unless the visit came in blocked: the opener is asked first, then the device's
 * own list, then the scheme. An address that passes goes to the shell's web view or, where there
 * is none, to a plain frame. While the web view lives, its callbacks feed address and title back
 * into the state, and a blocked address still ends the visit. leave() must follow enter(), as it
 * closes the web view.
 */
import { type JsonMap, Store, textOf } from '@/base';
import type { ParamsOf } from '@/nav';
import type { DomainBlacklistStore } from '@/session';
import type { LinkOpener } from './ChatLinkOpener';
import type { HostWebViews, WebView } from './HostWebViews';
import { displayHost, isUrlAllowed } from './pageAddress';

const userAgent =
  'Mozilla/5.0 (Linux; Android 10) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0 Mobile Safari/537.36 CorvaneApp/1.0';

interface BrowserState {
  /** A frame is what a plain browser has; it tells neither where it is nor what it shows. */
  view: 'checking' | 'frame' | 'host' | 'invalid' | 'blocked';
  address: string;
  title: string;
  host: string;
  /** Why the page is blocked. */
  message: string;
}

interface Services {
  opener: Pick<LinkOpener, 'resolveBlock' | 'isBlockedResult'>;
  blockedDomains: Pick<DomainBlacklistStore, 'state' | 'isBlockedUrl' | 'localBlockInfo'>;
  webViews: Pick<HostWebViews, 'areThere' | 'open'>;
}

/** One visit to a web page. Once it is blocked, nothing leads back to the page. */
export class VemoInAppBrowserPageState extends Store<BrowserState> {
  /** The shell's view of the page, once there is one. */
  webView: WebView | undefined;
  /**
   * Read again once the opener or the shell has answered, because leave() may have run in between.
   */
  private isShown = false;

  constructor(
    page: ParamsOf<'browser'>,
    private readonly services: Services,
  ) {
    const address = page.url.trim();
    const host = page.blockedHost?.trim() || displayHost(address);
    const { defaultTitle, defaultMessage } = services.blockedDomains.state;
    super({
      view: page.blocked ? 'blocked' : 'checking',
      address,
      host,
      title: page.blocked ? page.blockedTitle?.trim() || defaultTitle : page.title.trim() || host,
      message: page.blockedMessage?.trim() || defaultMessage,
    });
  }

  enter(): void {
    this.isShown = true;
    if (this.state.view === 'checking') void this.guardThenInitWebView();
  }

  leave(): void {
    this.isShown = false;
    this.dropWebView();
  }

  /** Goes back within the web page. False when that isn't possible and the page may close. */
  async goBack(): Promise<boolean> {
    // A missing web view and a failed call both end as false, so the caller gets no rejection to
    // handle.
    return (await this.webView?.goBack().catch(() => false)) ?? false;
  }

  /** The opener has checked the address, but others may open the page too. */
  private async guardThenInitWebView(): Promise<void> {
    const { address } = this.state;
    if (address) {
      const info = await this.services.opener.resolveBlock(address);
      if (!this.isShown) return;
      if (this.services.opener.isBlockedResult(info)) return this.applyBlockInfo(info, address);
    }
    await this.initWebView(address);
  }

  private async initWebView(address: string): Promise<void> {
    const { blockedDomains, webViews } = this.services;
    // The device's list is asked even when the opener has let the address pass, and before the
    // scheme, so a listed address shows as blocked rather than invalid.
    if (blockedDomains.isBlockedUrl(address)) return this.switchToBlockedView(address);
    if (!isUrlAllowed(address)) return this.update({ view: 'invalid' });
    if (!webViews.areThere) return this.update({ view: 'frame' });
    try {
      const webView = await webViews.open(address, userAgent, {
        mayOpen: (url) => this.mayOpen(url),
        onStarted: (url) => this.update({ address: url, host: displayHost(url) }),
        onFinished: (url, title) => this.syncPageMeta(url, title),
      });
      // Stored before the test below, since dropWebView() closes only what this field holds. While
      // open() was pending, the user may have left or mayOpen() may have blocked a page, and
      // neither had a view to close then.
      this.webView = webView;
      if (!this.isShown || this.state.view === 'blocked') this.dropWebView();
      else this.update({ view: 'host' });
    } catch {
      if (this.isShown) this.update({ view: 'frame' });
    }
  }

  private mayOpen(url: string): boolean {
    if (!isUrlAllowed(url)) return false;
    if (!this.services.blockedDomains.isBlockedUrl(url)) return true;
    // Another scheme is just refused and the current page stays, but a blocked address turns the
    // whole visit to the blocked view.
    this.switchToBlockedView(url);
    return false;
  }

  private syncPageMeta(address: string, title: string | null): void {
    const host = displayHost(address);
    // A page without a title goes by its host; the old title stays only if there is no host
    // either.
    this.update({ address, host, title: title?.trim() || host || this.state.title });
  }

  private switchToBlockedView(url: string): void {
    // The first block stands, so a later one can't replace its address and message.
    if (this.state.view === 'blocked') return;
    this.applyBlockInfo({ ...this.services.blockedDomains.localBlockInfo(url) }, url);
  }

  private applyBlockInfo(info: JsonMap, address: string): void {
    const { defaultTitle, defaultMessage } = this.services.blockedDomains.state;
    const given = (key: string) => textOf(info[key]).trim();
    this.update({
      view: 'blocked',
      address,
      host: given('display_host') || displayHost(address) || this.state.host,
      title: given('page_title') || defaultTitle,
      message: given('message') || defaultMessage,
    });
    this.dropWebView();
  }

  private dropWebView(): void {
    // Nobody waits for close(), and its failure is ignored. Clearing the field lets a second call
    // do nothing, as when a blocked page is left.
    this.webView?.close().catch(() => {});
    this.webView = undefined;
  }
}
