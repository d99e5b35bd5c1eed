import { sessionController } from '@/session';

/**
 * Done as soon as the user is signed in. What a session still brings up, which may take long on a bad network, goes
 * on behind the home page.
 */
export function untilSignedIn(signIn: Promise<void>, uid?: number): Promise<void> {
  return new Promise((resolve, reject) => {
    const stop = sessionController.subscribe(() => {
      const { session } = sessionController.state;
      if (session && (uid === undefined || session.id === uid)) resolve();
    });
    signIn.then(resolve, reject).finally(stop);
  });
}
