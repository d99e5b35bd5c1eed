export { MomentCard } from './card/MomentCard';
export { VemoMomentImageGrid } from './card/VemoMomentImageGrid';
export type { MomentPlace } from './MomentActions';
export { momentActionsFor } from './momentActionsFor';
