import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useStore } from '@/base';
import type { ParamsOf } from '@/nav';
import { AppConfig, apiClient } from '@/service';
import { chatLocalPrefs } from '@/session';
import { AppBarButton, LoadState, Page, RefreshIcon } from '@/ui';
import type { LegalDoc } from './LegalDoc';
import css from './LegalDocumentPage.module.css';
import { builtInDocuments, type PolicyDoc, PolicyService } from './PolicyService';
import { wrapHtml } from './wrapHtml';

const policyService = new PolicyService(apiClient);

/** One of the legal documents: the service's text, or the app's own copy. */
export default function LegalDocumentPage({ document: type }: ParamsOf<'legal'>) {
  const [builtIn] = useState(() => builtInDocuments[type]());
  const [isLoading, setLoading] = useState(true);
  const [fetched, setFetched] = useState<PolicyDoc>();
  const loads = useRef(0);

  const load = useCallback(async () => {
    const current = ++loads.current;
    setLoading(true);
    const policy = await policyService.fetch(type).catch(() => undefined);
    if (current !== loads.current) return;
    setFetched(policy?.content ? policy : undefined);
    setLoading(false);
  }, [type]);
  useEffect(() => {
    void load();
    return () => {
      loads.current++;
    };
  }, [load]);

  return (
    <Page
      title={fetched?.name || builtIn.pageTitle}
      actions={
        <AppBarButton aria-label="刷新" title="刷新" disabled={isLoading} onClick={() => void load()}>
          <RefreshIcon size={22} />
        </AppBarButton>
      }
      bodyClassName={fetched && css.framed}
    >
      {isLoading ? <LoadState /> : fetched ? <Framed {...fetched} /> : <BuiltIn document={builtIn} />}
    </Page>
  );
}

function Framed({ name, content }: PolicyDoc) {
  const scale = useStore(chatLocalPrefs, (state) => state.fontScale);
  const page = useMemo(() => wrapHtml(content, { base: AppConfig.apiBase, scale }), [content, scale]);
  return <iframe className={css.frame} title={name} sandbox="" srcDoc={page} />;
}

function BuiltIn({ document }: { document: LegalDoc }) {
  return (
    <article className={css.card}>
      <h2>{document.heading}</h2>
      <p className={css.facts}>
        运营主体：{document.operator}
        <br />
        更新日期：{document.updatedAt}
      </p>
      <hr />
      {document.sections.map(({ title, paragraphs }) => (
        <section key={title}>
          <h3>{title}</h3>
          {paragraphs.map((paragraph) => (
            <p key={paragraph}>{paragraph}</p>
          ))}
        </section>
      ))}
    </article>
  );
}
