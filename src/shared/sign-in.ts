/** The account as pages see it. */
export type AccountSession =
  | {
      signedIn: true;
      userId: string;
      displayName: string | null;
      email: string | null;
      imageUrl: string | null;
      admin: boolean;
    }
  | {
      signedIn: false;
      userId: null;
      displayName: null;
      email: null;
      imageUrl?: undefined;
      admin?: undefined;
    };

export const SIGNED_OUT: AccountSession = {
  signedIn: false,
  displayName: null,
  email: null,
  userId: null,
};

export const SIGN_IN_FAILURE_MESSAGES = {
  cancelled: 'Sign-in was cancelled.',
  'timed-out': 'Sign-in timed out. Try Discord again.',
  'load-failed': 'Could not open sign-in in your browser. Try again.',
  unavailable: 'Sign-in did not complete. Try Discord again.',
} as const;

export type SignInFailure = keyof typeof SIGN_IN_FAILURE_MESSAGES;

export type SignInOutcome =
  { status: 'signed-in'; session: AccountSession } | { status: 'failed'; reason: SignInFailure };

export class DiscordSignInError extends Error {
  readonly reason: SignInFailure;

  constructor(reason: SignInFailure) {
    super(SIGN_IN_FAILURE_MESSAGES[reason]);
    this.name = 'DiscordSignInError';
    this.reason = reason;
  }
}
