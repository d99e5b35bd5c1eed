/*
 * Draws the region picker as a sheet. The picker holds the state and the rules; this component
 * renders that state from the store and passes taps back as select, backLevel, selectLastRegion
 * or, to retry, bootstrap. The choice leaves through close as a string of names, or without one
 * when the user backs out of the provinces.
 */
import { useEffect, useState } from 'react';
import { useStore } from '@/base';
import { imApi, tokenStorage } from '@/service';
import { BackButton } from '../AppBar';
import { Button } from '../Button';
import { ChevronDownIcon, LocationIcon } from '../icons';
import { Spinner } from '../Spinner';
import { chinaRegions } from './ChinaRegions';
import { levelName, namesOf, RegionPicker } from './RegionPicker';
import css from './RegionPickerSheet.module.css';

export default function RegionPickerSheet({ close }: { close: (region?: string) => void }) {
  // Made once, on the first render, so it keeps its path across renders and calls the close given
  // then. Without maxLevel the choice goes no deeper than the city.
  const [picker] = useState(
    () =>
      new RegionPicker({
        regions: chinaRegions,
        // Without a token the service isn't asked; the empty answer hides the row of the last
        // region.
        lastRegion: async () => ((await tokenStorage.token) ? imApi.addressLastRegion() : ''),
        close,
      }),
  );
  const { path, options, lastRegion, locating, loading, error } = useStore(picker, (state) => state);
  // bootstrap handles both failures itself, so its promise can be dropped; void also keeps that
  // promise from being returned as the effect's cleanup.
  useEffect(() => void picker.bootstrap(), [picker]);

  return (
    <div className={css.sheet}>
      <header className={css.header}>
        {path.length > 0 ? (
          <BackButton aria-label="返回上一级" onClick={() => picker.backLevel()} />
        ) : (
          <button type="button" className={css.leave} aria-label="关闭" onClick={() => picker.backLevel()}>
            <ChevronDownIcon />
          </button>
        )}
        <h2>选择地区</h2>
      </header>
      {(locating || lastRegion) && (
        <div className={css.last}>
          <LocationIcon size={20} color="var(--vemo-brand)" />
          <span className={locating ? css.muted : undefined}>{locating ? '定位中…' : lastRegion}</span>
          <button
            type="button"
            disabled={locating || !lastRegion}
            className={css.useLast}
            onClick={() => picker.selectLastRegion()}
          >
            选择当前地区
          </button>
        </div>
      )}
      {path.length > 0 && <p className={css.path}>{namesOf(path)}</p>}
      <p className={css.level}>{levelName(path)}</p>
      {loading ? (
        <div className={css.middle}>
          <Spinner />
        </div>
      ) : error ? (
        <div className={css.middle}>
          <p>{error}</p>
          <Button look="text" onClick={() => void picker.bootstrap()}>
            重试
          </Button>
        </div>
      ) : (
        // A new list for each level, so that it begins at its top.
        <ul key={path.length} className={css.list}>
          {options.map((region) => (
            <li key={region.name}>
              <button type="button" onClick={() => picker.select(region)}>
                {region.name}
              </button>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
