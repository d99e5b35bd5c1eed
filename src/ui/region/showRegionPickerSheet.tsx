import { lazy, Suspense } from 'react';
import { nav } from '@/nav';
import css from './RegionPickerSheet.module.css';

const RegionPickerSheet = lazy(() => import('./RegionPickerSheet'));

/** Lets the user pick a province and city: their names joined by a space, or none when the user leaves. */
export function showRegionPickerSheet(): Promise<string | undefined> {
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
