import { Fragment } from 'react';
import { nav } from '@/nav';
import { Page, SecureScreenScope } from '@/ui';
import { operator } from '../operator';
import css from './about.module.css';
import { CertImageSlot } from './CertImageSlot';
import { CertPreviewPage } from './CertPreviewPage';
import { usageNote } from './certs';
import type { QualItem } from './qualifications';

/** One certificate with its pictures and data. */
export function QualDetailPage({ item }: { item: QualItem }) {
  const { menuTitle, pageTitle, images, facts, purpose } = item;
  return (
    <SecureScreenScope>
      <Page title={pageTitle}>
        <article className={css.card}>
          <h2>{menuTitle}</h2>
          {images.map(({ picture, caption }) => (
            <Fragment key={picture}>
              {caption && <h3>{caption}</h3>}
              <CertImageSlot
                picture={picture}
                title={caption ?? menuTitle}
                onOpen={() =>
                  void nav.show(
                    'page',
                    () => <CertPreviewPage title={caption ?? pageTitle} picture={picture} />,
                    { transition: 'fade' },
                  )
                }
              />
            </Fragment>
          ))}
          <dl>
            {facts.map(([label, value]) => (
              <div key={label}>
                <dt>{label}：</dt>
                <dd>{value}</dd>
              </div>
            ))}
          </dl>
          <p className={css.purpose}>用途：{purpose}</p>
          <p className={css.usage}>{usageNote}</p>
        </article>
        <p className={css.holder}>证照主体：{operator.name}</p>
      </Page>
    </SecureScreenScope>
  );
}
