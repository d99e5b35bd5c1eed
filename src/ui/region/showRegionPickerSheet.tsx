import { lazy, Suspense } from 'react';
import { nav } from '@/nav';
import css from './RegionPickerSheet.module.css';

/** Lets the user pick a province and city: their names joined by a space, or none when the user leaves. */
export function showRegionPickerSheet(): Promise<string | undefined> {
  // Made anew each time: it would remember a failure to load for good.
  const RegionPickerSheet = lazy(() => import('./RegionPickerSheet'));
  return nav.show<string>(
    'sheet',
    (close) => (
      <Suspense fallback={<div className={css.sheet} />}>
        <RegionPickerSheet close={close} />
      </Suspense>
    ),
    { label: '选择地区' },
  );
}
