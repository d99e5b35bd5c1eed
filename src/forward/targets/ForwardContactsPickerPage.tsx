/*
 * Shows the whole catalog with search and ticks, on a choice of its own that the opening page
 * handed over. Ticks change only this `TargetPick`; the keys reach the opener when the page closes
 * with them, and it takes them over itself.
 */
import { useState } from 'react';
import { useStore } from '@/base';
import { usePage } from '@/nav';
import { AppBar, AppBarButton } from '@/ui';
import css from './ForwardTargetPickerPage.module.css';
import { TargetList } from './TargetList';
import type { TargetPick } from './TargetPick';
import { TargetSearch } from './TargetSearch';

interface ForwardContactsPickerPageProps {
  pick: TargetPick;
  title?: string;
}

/** Chooses among friends and groups. Gives the keys of the chosen ones; back leaves the choice as it was. */
export function ForwardContactsPickerPage({
  pick: given,
  title = '从通讯录选择',
}: ForwardContactsPickerPageProps) {
  const page = usePage<readonly string[]>();
  // The opener calls `widen()` inside its render callback, so a further render may bring a new
  // object. Keeping the first one saves the ticks and the query from being reset.
  const [pick] = useState(given);
  const chosen = useStore(pick, (state) => state.chosen);
  return (
    <div className={css.page}>
      <AppBar
        title={title}
        onBack={page.back}
        actions={
          <AppBarButton
            className={css.finish}
            disabled={chosen.length === 0}
            onClick={() => page.close(chosen)}
          >
            {chosen.length > 0 ? `确定(${chosen.length})` : '确定'}
          </AppBarButton>
        }
      />
      <TargetSearch pick={pick} />
      <TargetList pick={pick} nobody="没有找到联系人" hasKinds />
    </div>
  );
}
