import type { Aion2CombatHistory } from '@/main/fights/history/aion2-combat-history';
import { type AccountSession, SIGNED_OUT } from '@/shared/sign-in';
import type { TokenRequest } from './backend-token';

/** Where sessions and tokens come from, and what changes hands with the account. */
interface AccountServices {
  readSession(): Promise<AccountSession>;
  token(request: TokenRequest): Promise<string | null>;
  forgetToken(): void;
  /**
   * Closes what belongs to the previous account and opens the stores of the next one, if any.
   * Nobody is signed in while it runs. Late work of a store asks `isCurrent` whether it still counts.
   */
  switchAccount?(userId: string | null, isCurrent: () => boolean): void;
  accountSwitched?(session: AccountSession): void;
  /** Runs for every session that is read, also when the account stayed the same. */
  sessionApplied?(session: AccountSession, switched: boolean): void;
  packaged: boolean;
}

/** The account that the main process works for. Browser sign-in moves the generation and flag. */
export const account = {
  session: SIGNED_OUT,
  /** The account whose stores are open. */
  user: null as string | null,
  history: null as Aion2CombatHistory | null,
  /** A session that was asked for under an older generation is out of date when it arrives. */
  generation: 0,
  signingOut: false,
};

let services: AccountServices | null = null;
let switches = 0;
let reading: { generation: number; session: Promise<AccountSession> } | null = null;

export function openAccount(accountServices: AccountServices): void {
  services = accountServices;
  reading = null;
  Object.assign(account, {
    session: SIGNED_OUT,
    user: null,
    generation: 0,
    signingOut: false,
  });
}

function opened(): AccountServices {
  if (!services) throw new Error('The account is not open yet.');
  return services;
}

export function meterUser(): string | null {
  return account.user;
}

export function requireSession(): string {
  if (account.user === null) throw new Error('Sign in to Brevane to use your damage HUD.');
  return account.user;
}

export const requireMeterAccess = requireSession;

/** The fights of the signed-in account, for the channels that read or change them. */
export function requireHistoryWindow(): Aion2CombatHistory {
  requireSession();
  if (!account.history) throw new Error('Your fight history is unavailable.');
  return account.history;
}

export function mayRecordFrames(): boolean {
  return account.session.admin === true || !opened().packaged;
}

/** Reads the web app's session once for all who ask at the same time. */
export function readSession(): Promise<AccountSession> {
  if (reading?.generation === account.generation) return reading.session;
  const read = { generation: account.generation, session: opened().readSession() };
  reading = read;
  const forget = () => {
    if (reading === read) reading = null;
  };
  read.session.then(forget, forget);
  return read.session;
}

/** The session in force, after a look at the web app's. */
export async function checkSession(): Promise<AccountSession> {
  if (account.signingOut) return SIGNED_OUT;
  const { generation, user } = account;
  const session = await readSession();
  const isCurrent = account.generation === generation && account.user === user;
  if (!isCurrent || account.signingOut) return account.session;
  updateSession(session);
  return session;
}

/** The one source of backend tokens for the main process. */
export async function accountToken(fresh = false, requester?: number): Promise<string | null> {
  const token = await opened().token({ fresh, requester });
  // The session may have ended on the web side, which nothing else would tell.
  if (token === null && account.user !== null) checkSession().catch(() => {});
  return token;
}

export function updateSession(session: AccountSession): void {
  const { forgetToken, switchAccount, accountSwitched, sessionApplied } = opened();
  const user = session.userId;
  const switched = user !== account.user;
  if (switched) {
    reading = null;
    forgetToken();
    switches += 1;
    account.user = null;
    const current = switches;
    switchAccount?.(
      user,
      () => account.user === user && switches === current && !account.signingOut,
    );
    account.user = user;
    accountSwitched?.(session);
  }
  account.session = session;
  sessionApplied?.(session, switched);
}
