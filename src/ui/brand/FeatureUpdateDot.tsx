import { useSyncExternalStore } from 'react';
import css from './FeatureUpdateDot.module.css';

/** Who knows which features are new. */
interface FeatureDots {
  subscribe(listener: () => void): () => void;
  /** The label on a feature's dot, empty for a plain one; none while the feature has no dot. */
  labelOf(featureKey: string): string | undefined;
}

let dots: FeatureDots = { subscribe: () => () => {}, labelOf: () => undefined };

/** Until it is called no feature has a dot. Call it before the first page shows. */
export function provideFeatureDots(source: FeatureDots): void {
  dots = source;
}

/** The red mark beside a feature that the user hasn't seen yet. It never marks it as seen. */
export function FeatureUpdateDot({ featureKey }: { featureKey: string }) {
  const label = useSyncExternalStore(dots.subscribe, () => dots.labelOf(featureKey));
  if (label === undefined) return null;
  return <span className={label ? css.label : css.dot}>{label}</span>;
}
