import { handle } from '@/main/system/handle';
import { DiscordSignInError, SIGNED_OUT } from '@/shared/sign-in';
import { account, accountToken, checkSession, meterUser, updateSession } from './account-session';
import { cancelSignIn, signInWithBrowser, signOut } from './auth-controller';
import type { SignInDiagnostic } from './browser-sign-in';

interface AuthChannelServices {
  showMainWindow(): unknown;
  log(event: 'auth-sign-in', details: SignInDiagnostic): void;
  recordFeatureUse(use: { feature: 'account'; action: 'signed_in' | 'signed_out' }): void;
  identifyUsageUser(user: null): void;
}

export function registerAuthChannels(services: AuthChannelServices): void {
  const { log } = services;

  handle('auth:get-session', checkSession);

  handle('auth:sign-in', async () => {
    account.generation += 1;
    const generation = account.generation;
    const startedAt = performance.now();
    const durationMs = () => Math.round(performance.now() - startedAt);
    try {
      const session = await signInWithBrowser((diagnostic) => log('auth-sign-in', diagnostic));
      if (generation !== account.generation || account.signingOut)
        throw new DiscordSignInError('cancelled');
      updateSession(session);
      services.showMainWindow();
      log('auth-sign-in', { phase: 'completed', state: 'signed-in', durationMs: durationMs() });
      services.recordFeatureUse({ feature: 'account', action: 'signed_in' });
      return { status: 'signed-in' as const, session };
    } catch (error) {
      const reason = error instanceof DiscordSignInError ? error.reason : 'unavailable';
      if (!(error instanceof DiscordSignInError)) console.warn('[auth] sign-in failed', error);
      if (reason === 'unavailable')
        log('auth-sign-in', {
          phase: 'completed',
          state: 'failed',
          reason,
          durationMs: durationMs(),
        });
      return { status: 'failed' as const, reason };
    }
  });

  handle('auth:cancel-sign-in', () => {
    account.generation += 1;
    cancelSignIn();
  });

  handle('auth:sign-out', async () => {
    account.signingOut = true;
    account.generation += 1;
    cancelSignIn();
    try {
      updateSession(SIGNED_OUT);
      await signOut();
    } finally {
      account.signingOut = false;
    }
    services.recordFeatureUse({ feature: 'account', action: 'signed_out' });
    services.identifyUsageUser(null);
  });

  handle('auth:get-convex-token', async (event, fresh) => {
    const user = meterUser();
    if (!user) return null;
    const token = await accountToken(fresh, event.sender.id);
    return meterUser() === user ? token : null;
  });
}
