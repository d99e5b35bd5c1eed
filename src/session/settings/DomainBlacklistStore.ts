import { isMap, listOf, parseUrl, requiredMap, Store, textOf } from '@/base';
import type { ImApiService } from '@/service';
import { sessionEpoch } from '../sessionResets';

interface BlockTexts {
  title: string;
  reason: string;
}

interface Blacklist {
  domains: readonly string[];
  texts: ReadonlyMap<string, BlockTexts>;
  defaultTitle: string;
  defaultMessage: string;
  loaded: boolean;
}

/** What the page shown in place of a blocked one says, in the form of the service's own link check. */
interface BlockInfo {
  blocked: true;
  display_host: string;
  page_title: string;
  message: string;
}

/** The web domains whose links the app refuses to open. */
export class DomainBlacklistStore extends Store<Blacklist> {
  constructor(private readonly api: Pick<ImApiService, 'linkDomainBlacklist'>) {
    super({
      domains: [],
      texts: new Map(),
      defaultTitle: '已停止访问该网页',
      defaultMessage: '网页存在安全风险，为维护绿色上网环境，已停止访问。',
      loaded: false,
    });
  }

  async reload(): Promise<void> {
    const epoch = sessionEpoch();
    try {
      const data = requiredMap(await this.api.linkDomainBlacklist());
      if (epoch !== sessionEpoch()) return;
      const domains = listOf(data.domains).map((domain) => normalize(textOf(domain)));
      const texts = new Map<string, BlockTexts>();
      for (const item of listOf(data.items)) {
        const domain = isMap(item) && normalize(textOf(item.domain));
        if (domain)
          texts.set(domain, { title: textOf(item.title).trim(), reason: textOf(item.reason).trim() });
      }
      this.update({
        domains: [...new Set(domains)].filter((domain) => domain !== ''),
        texts,
        defaultTitle: textOf(data.default_title).trim() || this.state.defaultTitle,
        defaultMessage: textOf(data.default_message).trim() || this.state.defaultMessage,
        loaded: true,
      });
    } catch {
      if (epoch === sessionEpoch()) this.update({ loaded: this.state.domains.length > 0 });
    }
  }

  /** Always asks again: a link is about to be opened. */
  ensureLoaded(): Promise<void> {
    return this.reload();
  }

  resetSession(): void {
    this.update({ domains: [], texts: new Map(), loaded: false });
  }

  isBlockedUrl(url: string): boolean {
    return this.hitDomain(url) !== undefined;
  }

  /** For an address that is known to be blocked. */
  localBlockInfo(url: string): BlockInfo {
    const texts = this.state.texts.get(this.hitDomain(url) ?? '');
    return {
      blocked: true,
      display_host: hostOf(url),
      page_title: texts?.title || this.state.defaultTitle,
      message: texts?.reason || this.state.defaultMessage,
    };
  }

  private hitDomain(url: string): string | undefined {
    const host = withoutWww(hostOf(url));
    const { domains } = this.state;
    if (!host || domains.includes(host)) return host || undefined;
    return domains.find((domain) => host.endsWith(`.${domain}`));
  }
}

/** The bare domain of a listed one, which may come with a scheme, "www.", a port or a path. */
function normalize(domain: string): string {
  const address = domain.trim().replace(/^[a-z][a-z\d+.-]*:\/\//i, '');
  return withoutWww(hostOf(`http://${address}`));
}

/** The host as the browser goes to it: lower case, foreign letters encoded, without the root's dot. */
function hostOf(url: string): string {
  return parseUrl(url.trim())?.hostname.toLowerCase().replace(/\.+$/, '') ?? '';
}

/** "www.com" is a domain of its own: without its "www." it would stand for all of "com". */
function withoutWww(host: string): string {
  return host.replace(/^www\.(?=.*\.)/, '');
}
