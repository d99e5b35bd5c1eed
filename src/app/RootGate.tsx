import { useState } from 'react';
import { useStore } from '@/base';
import { HomePage } from '@/home';
import { LazyPage, LazyView } from '@/nav';
import { sessionController } from '@/session';
import { LoadState } from '@/ui';
import { SplashPage } from './SplashPage';

/** Whoever is signed in never needs it. */
const entryPage = new LazyPage(() => import('@/signin/AuthEntryPage'));

/** Splash, then the sign-in page or the home, as the session has it. */
export function RootGate() {
  const [splashDone, setSplashDone] = useState(false);
  const isRestoring = useStore(sessionController, (state) => state.bootstrapping);
  const isSignedIn = useStore(sessionController, (state) => state.session !== null);
  if (isSignedIn && !isRestoring) {
    // Whoever has a home to go to need not wait for the splash to end, nor see it again after signing out.
    if (!splashDone) setSplashDone(true);
    return <HomePage />;
  }
  // The splash leaves time to fetch what comes after it.
  if (!isRestoring) void entryPage.load().catch(() => {});
  if (!splashDone) return <SplashPage onDone={() => setSplashDone(true)} />;
  return isRestoring ? null : <LazyView page={entryPage} params={undefined} fallback={LoadState} />;
}
