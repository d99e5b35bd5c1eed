export { NavHost } from './NavHost';
export type {
  CloseGuard,
  EntryKind,
  Navigator,
  PageControls,
  ShowOptions,
} from './Navigator';
export { nav } from './nav';
export type { ParamsOf, ResultOf, RouteName, Routes } from './routes';
export { useIsTop, usePage } from './usePage';
