import { DiscoverIcon, VemoEmpty } from '@/ui';
import css from './plainTabs.module.css';

export default function DiscoverTab() {
  return (
    <div className={css.scroller}>
      <VemoEmpty icon={DiscoverIcon} title="暂无动态" />
    </div>
  );
}
