import { ConvexHttpClient } from 'convex/browser';
import { makeFunctionReference } from 'convex/server';
import type { Account } from '@/main/account/account-session';
import { buildSettings } from '@/shared/build-settings';
import type { StoredCombat } from '@/shared/fights/aion2-combat-summary';
import { forgiving, made, maybe, named, text } from '@/shared/readers';

/** How to reach the account that is signed in, for as long as it is. */
export interface BackupAccess {
  /** The hosted backend's address. */
  url: string;
  token(): Promise<string | null>;
  /** Whether the account that this work began for is still the one signed in. */
  current(): boolean;
  request?: typeof fetch;
}

/** Access for work that ends with the session it was begun in. */
export function accountAccess(account: Account, current = account.sameAccount()): BackupAccess {
  return { url: buildSettings.backendUrl, token: () => account.accountToken(), current };
}

/** The answer to an uploaded fight; pages get it whole. */
export interface BackupResult {
  uploadId: string;
  /** An older backup made room. */
  replaced: boolean;
}

export interface UploadedFight {
  sourceKey: string;
  backup: { uploadId: string } | null;
  published: object | null;
  refusal: string | null;
}

export const uploadFight = makeFunctionReference<
  'mutation',
  { game: 'aion-2'; fight: StoredCombat },
  BackupResult
>('combat/uploads:uploadFight');

export const uploadFights = makeFunctionReference<
  'mutation',
  { game: 'aion-2'; fights: StoredCombat[] },
  { fights: UploadedFight[] }
>('combat/uploads:uploadFights');

export const accountPreferences = makeFunctionReference<
  'query',
  Record<string, never>,
  { publishBossFights?: boolean }
>('userPreferences:preferences');

export const SESSION_CHANGED = 'Your Brevane session changed. Reopen your fight history.';

export function requireCurrent({ current }: Pick<BackupAccess, 'current'>): void {
  if (!current()) throw new Error(SESSION_CHANGED);
}

/** A client for a few calls, none of which goes out under another account. */
export function backupClient(
  access: Omit<BackupAccess, 'token'>,
  token: string,
  timeoutMs: number,
): ConvexHttpClient {
  const { url, request = fetch } = access;
  return new ConvexHttpClient(url, {
    auth: token,
    logger: false,
    async fetch(address, init) {
      requireCurrent(access);
      return request(address, { ...init, signal: AbortSignal.timeout(timeoutMs) });
    },
  });
}

const refusal = forgiving({ code: maybe(text), meta: forgiving({ reason: maybe(text) }) });

/** Why the backend itself refused a call. Every other failure has no code. */
export const backendRefusal = named(
  'backend failure',
  made(forgiving({ data: refusal }), ({ data }) => data),
);
