/*
 * Building blocks for settings pages: a heading, a card that wraps its rows, and two kinds of row.
 * They keep no state of their own; values come in as props, and changes go out through `onTap` or
 * `onChanged`.
 */
import { Children, type ReactNode } from 'react';
import { FeatureUpdateDot } from '../brand/FeatureUpdateDot';
import { ChevronRightIcon } from '../icons';
import { VemoJellySwitch } from './JellySwitch';
import css from './settings.module.css';

export function VemoSettingsSectionLabel({ text }: { text: string }) {
  return <h2 className={css.label}>{text}</h2>;
}

/** A card of rows with fine lines between them. */
export function VemoSettingsGroup({ children, topMargin = 0 }: { children: ReactNode; topMargin?: number }) {
  // An absent row (null or false) gets no wrapper, so a conditional row leaves no empty div. Rows
  // inside one fragment would share a single wrapper.
  return (
    <div className={css.group} style={{ marginTop: topMargin }}>
      {Children.map(children, (row) => row && <div>{row}</div>)}
    </div>
  );
}

interface VemoSettingsNavTileProps {
  title: string;
  value?: string;
  /** Whose red dot stands beside the title. */
  feature?: string;
  /**
   * Without it the row is a disabled button.
   */
  onTap?: () => void;
}

export function VemoSettingsNavTile({ title, value, feature, onTap }: VemoSettingsNavTileProps) {
  return (
    <button type="button" className={css.tile} disabled={!onTap} onClick={onTap}>
      <span className={css.title}>
        {title}
        {feature && <FeatureUpdateDot featureKey={feature} />}
      </span>
      {value && <span className={css.value}>{value}</span>}
      <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
    </button>
  );
}

interface VemoSettingsSwitchTileProps {
  title: string;
  subtitle?: string;
  value: boolean;
  onChanged?: (value: boolean) => void | Promise<void>;
}

export function VemoSettingsSwitchTile({ title, subtitle, value, onChanged }: VemoSettingsSwitchTileProps) {
  // Only the switch answers a tap, not the whole row, and it takes the title as its accessible
  // name.
  return (
    <div className={`${css.tile} ${subtitle ? css.tall : ''}`}>
      <span className={css.title}>
        {title}
        {subtitle && <small>{subtitle}</small>}
      </span>
      <VemoJellySwitch value={value} onChanged={onChanged} aria-label={title} />
    </div>
  );
}
