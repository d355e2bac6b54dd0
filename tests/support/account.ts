import { type AccountSource, openAccount } from '@/main/account/account-session';
import { type AccountSession, SIGNED_OUT } from '@/shared/sign-in';

export const sessionOf = (userId: string, admin = false): AccountSession => ({
  signedIn: true,
  userId,
  displayName: null,
  email: null,
  imageUrl: null,
  admin,
});

/** The main process's account, with nobody signed in; `updateSession(sessionOf('mira'))` does that. */
export function testAccount(source: Partial<AccountSource> = {}) {
  return openAccount({
    readSession: async () => SIGNED_OUT,
    token: async () => null,
    forgetToken() {},
    signIn: async () => SIGNED_OUT,
    cancelSignIn() {},
    signOut: async () => {},
    finishSignOut: async () => {},
    packaged: true,
    ...source,
  });
}
