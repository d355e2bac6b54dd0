import type { Channels } from '@/main/system/handle';
import { clockAhead, stopwatch } from '@/shared/clock';
import { DiscordSignInError } from '@/shared/sign-in';
import type { Account } from './account-session';
import type { SignInDiagnostic } from './browser-sign-in';

interface AuthChannelServices {
  account: Account;
  showMainWindow(): unknown;
  log(event: 'auth-sign-in', details: SignInDiagnostic): void;
  recordFeatureUse(use: { feature: 'account'; action: 'signed_in' | 'signed_out' }): void;
  identifyUsageUser(user: null): void;
}

export function registerAuthChannels(
  { handle }: Channels,
  { account, log, ...services }: AuthChannelServices,
): void {
  handle('auth:get-session', account.checkSession);
  handle('auth:known-session', account.session);

  handle('auth:sign-in', async () => {
    const running = stopwatch();
    try {
      const session = await account.signIn((diagnostic) => log('auth-sign-in', diagnostic));
      services.showMainWindow();
      log('auth-sign-in', {
        phase: 'completed',
        state: 'signed-in',
        durationMs: Math.round(running()),
      });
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
          durationMs: Math.round(running()),
        });
      return { status: 'failed' as const, reason };
    }
  });

  handle('auth:cancel-sign-in', account.cancelSignIn);

  handle('auth:sign-out', async () => {
    await account.signOut();
    services.recordFeatureUse({ feature: 'account', action: 'signed_out' });
    services.identifyUsageUser(null);
  });

  handle('auth:get-convex-token', async (event, fresh) => {
    if (account.meterUser() === null) return null;
    const isCurrent = account.sameAccount();
    const token = await account.accountToken(fresh, event.sender.id);
    return isCurrent() ? token : null;
  });
  handle('auth:clock-ahead', clockAhead);
}
