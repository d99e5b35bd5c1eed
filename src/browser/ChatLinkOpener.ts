import { type Clock, type JsonMap, systemClock, textOf, withTimeLimit } from '@/base';
import { nav } from '@/nav';
import { imApi } from '@/service';
import { type DomainBlacklistStore, domainBlacklistStore } from '@/session';
import { VemoToast } from '@/ui';

/** Marks that end the sentence around a link rather than the link. A closing parenthesis may belong to it. */
const trailingMarks = '.,;:!?，。；！？、）]》\'"』」';

/** A service that doesn't answer keeps nobody from a page for longer than this, at each step. */
const patienceMs = 5000;

type BlockedDomains = Pick<DomainBlacklistStore, 'ensureLoaded' | 'isBlockedUrl' | 'localBlockInfo'>;

/** The one way to a web page that a text or a code names. */
export class LinkOpener {
  private opening?: { url: string; isShown: () => boolean; done: Promise<void> };

  constructor(
    private readonly api: Pick<typeof imApi, 'linkDomainCheck'>,
    private readonly blockedDomains: BlockedDomains,
    private readonly clock: Clock = systemClock,
    private readonly open: typeof nav.open = nav.open.bind(nav),
  ) {}

  normalizeHttpUrl(text: string): string {
    const trimmed = text.trim();
    let end = trimmed.length;
    while (end > 0 && trailingMarks.includes(trimmed[end - 1]!)) end--;
    const link = trimmed.slice(0, end);
    return /^www\./i.test(link) ? `https://${link}` : link;
  }

  isHttpUrl(text: string): boolean {
    try {
      return /^https?:$/.test(new URL(this.normalizeHttpUrl(text)).protocol);
    } catch {
      return false;
    }
  }

  isBlockedResult(info: JsonMap): boolean {
    return ['true', '1'].includes(textOf(info.blocked).toLowerCase());
  }

  /** Whether the page may be opened: the service's word first, then the list on the device. Never fails. */
  async resolveBlock(url: string): Promise<JsonMap> {
    await this.loadBlockedDomains();
    const info = await withTimeLimit(this.clock, patienceMs, this.api.linkDomainCheck(url), null).catch(
      () => null,
    );
    if (info && this.isBlockedResult(info)) return info;
    if (!info) await this.loadBlockedDomains();
    return this.blockedDomains.isBlockedUrl(url)
      ? { ...this.blockedDomains.localBlockInfo(url) }
      : { blocked: false };
  }

  /**
   * Opens the page, or the one that says why not. `isShown` tells whether whoever asked is still on the screen.
   * While the checks run, another tap on the link changes nothing, and one on another link takes its place.
   */
  openInApp(text: string, isShown: () => boolean = () => true): Promise<void> {
    const url = this.normalizeHttpUrl(text);
    if (!this.isHttpUrl(text)) {
      if (isShown()) VemoToast.showSnackBar('链接无效');
      return Promise.resolve();
    }
    if (this.opening?.url === url) {
      this.opening.isShown = isShown;
      return this.opening.done;
    }
    const opening = { url, isShown, done: Promise.resolve() };
    this.opening = opening;
    opening.done = this.checkAndOpen(opening);
    return opening.done;
  }

  private async checkAndOpen(opening: { url: string; isShown: () => boolean }): Promise<void> {
    const { url } = opening;
    const info = await this.resolveBlock(url);
    if (this.opening !== opening) return;
    this.opening = undefined;
    if (!opening.isShown()) return;
    const given = (key: string) => textOf(info[key]).trim() || undefined;
    await this.open('browser', {
      url,
      title: '网页',
      ...(this.isBlockedResult(info) && {
        blocked: true,
        blockedTitle: given('page_title'),
        blockedMessage: given('message'),
        blockedHost: given('display_host'),
      }),
    });
  }

  private loadBlockedDomains(): Promise<void> {
    return withTimeLimit(this.clock, patienceMs, this.blockedDomains.ensureLoaded(), undefined);
  }
}

export const ChatLinkOpener = new LinkOpener(imApi, domainBlacklistStore);
