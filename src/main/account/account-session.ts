import { onShutdown } from '@/main/system/shutdown';
import { type AccountSession, DiscordSignInError, SIGNED_OUT } from '@/shared/sign-in';
import type { TokenRequest } from './backend-token';
import type { SignInRecorder } from './browser-sign-in';

/** Where sessions and tokens come from. */
export interface AccountSource {
  readSession(): Promise<AccountSession>;
  token(request: TokenRequest): Promise<string | null>;
  forgetToken(): void;
  signIn(recorder: SignInRecorder): Promise<AccountSession>;
  cancelSignIn(): void;
  signOut(): Promise<void>;
  /** Settles as soon as a sign-out under way can't be undone by ending the app. */
  finishSignOut(): Promise<void>;
  packaged: boolean;
}

interface Belonging {
  open(userId: string, isCurrent: () => boolean): void;
  close(): void;
}

export type Account = ReturnType<typeof openAccount>;

/** The account that the main process works for. */
export function openAccount(source: AccountSource) {
  let session = SIGNED_OUT;
  /** What was asked for under an older number is out of date when it arrives. */
  let generation = 0;
  let switches = 0;
  let signingOut = false;
  let reading: { generation: number; session: Promise<AccountSession> } | null = null;
  const belongings: Belonging[] = [];
  const listeners: ((session: AccountSession, switched: boolean) => void)[] = [];

  const meterUser = () => session.userId;

  function requireSession(): string {
    if (session.userId === null) throw new Error('Sign in to Brevane to use your damage HUD.');
    return session.userId;
  }

  /** Tells later whether the account is still the one that is signed in now. */
  function sameAccount(): () => boolean {
    const current = switches;
    return () => switches === current;
  }

  /**
   * Keeps one thing for whoever is signed in: made when an account signs in, closed when it goes,
   * and null in between. What is made last is closed first, and may use all that was made before it.
   * Late work asks `isCurrent` whether its account is still the one signed in.
   */
  function perAccount<Kept>(
    open: (userId: string, isCurrent: () => boolean) => Kept,
    close: (kept: Kept) => void = () => {},
  ): () => Kept | null {
    let held: { kept: Kept } | null = null;
    belongings.push({
      open(userId, isCurrent) {
        held = { kept: open(userId, isCurrent) };
      },
      close() {
        if (held) close(held.kept);
        held = null;
      },
    });
    return () => held?.kept ?? null;
  }

  function updateSession(next: AccountSession): void {
    const switched = next.userId !== session.userId;
    if (switched) {
      reading = null;
      source.forgetToken();
      switches += 1;
      // Until everything has changed hands, nothing can go to the wrong account.
      session = SIGNED_OUT;
      for (const belonging of belongings.toReversed()) belonging.close();
      const { userId } = next;
      if (userId !== null)
        for (const belonging of belongings) belonging.open(userId, sameAccount());
    }
    session = next;
    for (const listener of listeners) listener(next, switched);
  }

  /** Reads the web app's session once for all who ask at the same time. */
  function readSession(): Promise<AccountSession> {
    if (reading?.generation === generation) return reading.session;
    const read = { generation, session: source.readSession() };
    reading = read;
    const forget = () => {
      if (reading === read) reading = null;
    };
    read.session.then(forget, forget);
    return read.session;
  }

  /** The session in force, after a look at the web app's. */
  async function checkSession(): Promise<AccountSession> {
    if (signingOut) return SIGNED_OUT;
    const began = generation;
    const isCurrent = sameAccount();
    const read = await readSession();
    if (generation !== began || !isCurrent()) return session;
    updateSession(read);
    return read;
  }

  onShutdown(({ join }) => {
    if (signingOut) join('the sign-out', source.finishSignOut());
  });

  return {
    session: () => session,
    meterUser,
    requireSession,
    requireMeterAccess: requireSession,
    mayRecordFrames: () => session.admin === true || !source.packaged,
    sameAccount,
    perAccount,
    /** Calls back when an account goes, for what only has to be cleared then. */
    onLeave: (clear: () => void) => void perAccount(() => null, clear),
    /** Calls back for every session that is read, also when the account stayed the same. */
    onSession: (listener: (session: AccountSession, switched: boolean) => void) =>
      void listeners.push(listener),
    checkSession,
    updateSession,

    /** The one source of backend tokens for the main process. */
    async accountToken(fresh = false, requester?: number): Promise<string | null> {
      const token = await source.token({ fresh, requester });
      // The session may have ended on the web side, which nothing else would tell.
      if (token === null && session.userId !== null) checkSession().catch(() => {});
      return token;
    },

    async signIn(recorder: SignInRecorder): Promise<AccountSession> {
      generation += 1;
      const began = generation;
      const signedIn = await source.signIn(recorder);
      if (generation !== began || signingOut) throw new DiscordSignInError('cancelled');
      updateSession(signedIn);
      return signedIn;
    },

    cancelSignIn(): void {
      generation += 1;
      source.cancelSignIn();
    },

    async signOut(): Promise<void> {
      signingOut = true;
      generation += 1;
      source.cancelSignIn();
      try {
        updateSession(SIGNED_OUT);
        await source.signOut();
      } finally {
        signingOut = false;
      }
    },
  };
}
