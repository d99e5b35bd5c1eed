import { useRef } from 'react';
import { useStore } from '@/base';
import { devicePosition, insecureAddressText } from '@/platform';
import { Button, CheckIcon, Spinner, useListTop, VemoToast } from '@/ui';
import css from './ChatLocationPickPage.module.css';
import type { ChatLocationPickPageState } from './ChatLocationPickPageState';
import { type PoiItem, subtitleOf } from './PoiItem';

export function PlaceList({ places }: { places: ChatLocationPickPageState }) {
  const { error, pois, selected, loadingList, mapMoving } = useStore(places, (state) => state);
  const isLoading = loadingList || mapMoving;
  const list = useRef<HTMLDivElement>(null);
  useListTop(pois, () => list.current);
  if (error && !isLoading)
    return (
      <div className={css.instead}>
        <p>{error}</p>
        <div>
          <Button look="text" onClick={() => void places.locate()}>
            重试
          </Button>
          {error !== insecureAddressText && (
            <Button look="text" onClick={openSettings}>
              去设置
            </Button>
          )}
        </div>
      </div>
    );
  if (pois.length === 0)
    return (
      <div className={css.instead}>
        {isLoading && <Spinner color="var(--vemo-brand)" />}
        <p>{isLoading ? '正在获取附近位置…' : '附近暂无地点'}</p>
      </div>
    );
  return (
    <div ref={list} className={css.list}>
      {isLoading && <span className={css.progress} role="progressbar" aria-label="正在获取附近位置" />}
      <ul>
        {pois.map((poi, index) => (
          <li key={`${index} ${poi.lat} ${poi.lng}`}>
            <PlaceRow
              poi={poi}
              isSelected={poi === selected && !mapMoving}
              onSelect={() => places.select(poi)}
            />
          </li>
        ))}
      </ul>
    </div>
  );
}

function PlaceRow(props: { poi: PoiItem; isSelected: boolean; onSelect: () => void }) {
  const { poi, isSelected, onSelect } = props;
  const subtitle = subtitleOf(poi);
  return (
    <button type="button" className={css.row} aria-pressed={isSelected} onClick={onSelect}>
      <span className={css.words}>
        <span className={css.name}>{poi.name}</span>
        {subtitle && <small>{subtitle}</small>}
      </span>
      {isSelected && <CheckIcon size={22} color="var(--vemo-brand)" />}
    </button>
  );
}

async function openSettings(): Promise<void> {
  if (!(await devicePosition.openSettings().catch(() => false)))
    VemoToast.show('请在浏览器或系统的设置中允许定位', 3000);
}
