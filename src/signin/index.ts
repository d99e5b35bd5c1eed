/*
 * Maps route names to loaders, so a page's module is requested when its loader is called, and
 * passes on the slots for other rooms.
 */
import type { PageLoaders } from '@/nav';

export { signinSlots } from './signinSlots';

export const signinRoutes = {
  login: () => import('./LoginPage'),
  register: () => import('./RegisterWizardPage'),
  'reset-password': () => import('./ForgotLoginPasswordPage'),
  'change-password': () => import('./ChangePasswordPage'),
  'bind-mobile': () => import('./BindMobilePage'),
  'switch-account': () => import('./AccountSwitchPage'),
} satisfies Partial<PageLoaders>;
