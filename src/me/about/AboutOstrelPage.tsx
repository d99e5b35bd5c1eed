import { nav } from '@/nav';
import {
  Page,
  SecureScreenScope,
  VemoSettingsGroup,
  VemoSettingsNavTile,
  VemoSettingsSectionLabel,
} from '@/ui';
import { operator } from '../operator';
import css from './about.module.css';
import { QualDetailPage } from './QualDetailPage';
import { qualifications } from './qualifications';

/** The operator's licences, filings and certificates. */
export default function AboutOstrelPage() {
  return (
    <SecureScreenScope>
      <Page title="资质证照">
        <p className={css.intro}>
          资质说明：以下为我司平台运营相关资质文件，所有资质主体与APP运营主体保持一致，均在有效期内。
        </p>
        {qualifications.map(({ title, items }) => (
          <section key={title}>
            <VemoSettingsSectionLabel text={title} />
            <VemoSettingsGroup>
              {items.map((item) => (
                <VemoSettingsNavTile
                  key={item.menuTitle}
                  title={item.menuTitle}
                  onTap={() => void nav.show('page', () => <QualDetailPage item={item} />)}
                />
              ))}
            </VemoSettingsGroup>
          </section>
        ))}
        <footer className={css.end}>
          <p>
            <button type="button" onClick={() => void nav.open('legal', { document: 'service' })}>
              《用户协议》
            </button>
            ｜
            <button type="button" onClick={() => void nav.open('legal', { document: 'privacy' })}>
              《隐私政策》
            </button>
          </p>
          <p>{operator.name}</p>
          <p>APP备案号：{operator.appFiling}</p>
        </footer>
      </Page>
    </SecureScreenScope>
  );
}
