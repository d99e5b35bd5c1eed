export { CrashGuard } from './CrashGuard';
export { LazyPage, type PageLoaders } from './LazyPage';
export { LazyView } from './LazyView';
export { NavHost } from './NavHost';
export { nav } from './nav';
export type { ParamsOf, RouteName } from './routes';
export { TapShield } from './TapShield';
export { useIsTop, usePage, useReturn } from './usePage';
