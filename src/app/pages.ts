import { nav } from '@/nav';
import { signinRoutes } from '@/signin';

/** Which code stands behind each route. A page is fetched when it is first opened. */
export function registerPages(): void {
  nav.register({
    ...signinRoutes,
    chat: () => import('@/chat'),
    'ui-gallery': () => import('@/ui/Gallery'),
  });
}
