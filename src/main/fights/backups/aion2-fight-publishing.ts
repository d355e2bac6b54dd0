import type { ConvexHttpClient } from 'convex/browser';
import { makeFunctionReference } from 'convex/server';
import {
  type BackupAccess,
  backendRefusal,
  backupClient,
  requireCurrent,
  SESSION_CHANGED,
} from './backup-client';

const REQUEST_MS = 10_000;
const RECONNECT = 'Reconnect your Brevane account to publish fights.';
const TOO_MANY = 'Too many publishing requests. Try again in a minute.';

const publishRefusals = new Map<unknown, string>([
  ['uploadNotFound', 'This backup is gone. Back up the fight again to publish it.'],
  ['incompleteFight', 'Only fights captured completely can be published.'],
  ['fightTooShort', 'Fights under 30 seconds are not listed.'],
  ['vantorTooOld', 'Update the app to publish fights.'],
  ['noOwnCharacter', 'This fight does not say which character you played.'],
  ['notABoss', 'Only boss fights can be published.'],
  ['regionUnsupported', 'Leaderboards cover Global servers for now.'],
  ['publishingPaused', 'Publishing is paused right now.'],
  ['characterNotLinked', 'Link this character in the Armory first.'],
  ['noCombatPower', "This character's combat power is unknown."],
  ['noClass', "This character's class is unknown."],
  ['noDamage', 'No damage was recorded for your character in this fight.'],
]);

const refusalCodes = new Map<unknown, string>([
  ['UNAUTHORIZED', RECONNECT],
  ['FORBIDDEN', RECONNECT],
  ['TOO_MANY_REQUESTS', TOO_MANY],
  ['RATE_LIMITED', TOO_MANY],
]);

const publish = makeFunctionReference<
  'mutation',
  { uploadId: string; difficulty?: string },
  { state: string }
>('combat/parses:publishFight');

const unpublish = makeFunctionReference<'mutation', { uploadId: string }, unknown>(
  'combat/parses:unpublishFight',
);

const attest = makeFunctionReference<
  'mutation',
  { name: string; serverId: number; classId?: string },
  { verified: boolean }
>('combat/verification:attestVantorCharacter');

/** A backend client that works for the session in which it was asked for, and for no other. */
export async function signedInClient(access: BackupAccess): Promise<ConvexHttpClient> {
  requireCurrent(access);
  const token = await access.token();
  requireCurrent(access);
  if (!token) throw new Error(RECONNECT);
  return backupClient(access, token, REQUEST_MS);
}

/** What to tell the player about a call that failed. */
export function publishingError(cause: unknown, fallback: string): Error {
  if (cause instanceof Error && cause.message === SESSION_CHANGED) return cause;
  const { code, meta } = backendRefusal(cause);
  const text = publishRefusals.get(meta.reason) ?? refusalCodes.get(code);
  return new Error(text ?? fallback, { cause });
}

/** Lists a backed-up fight on the public leaderboard. */
export async function publishFight(
  uploadId: string,
  access: BackupAccess,
  difficulty?: string,
): Promise<{ state: string }> {
  const client = await signedInClient(access);
  try {
    return await client.mutation(publish, { uploadId, ...(difficulty && { difficulty }) });
  } catch (cause) {
    const fallback = 'Could not publish this fight. Check your connection and retry.';
    throw publishingError(cause, fallback);
  }
}

export async function unpublishFight(uploadId: string, access: BackupAccess): Promise<unknown> {
  const client = await signedInClient(access);
  try {
    return await client.mutation(unpublish, { uploadId });
  } catch (cause) {
    const fallback = 'Could not unpublish this fight. Check your connection and retry.';
    throw publishingError(cause, fallback);
  }
}

/** Vouches that the signed-in player plays this character; the backend says whether it agrees. */
export async function attestVantorCharacter(
  { name, serverId, classId }: { name: string; serverId: number; classId: string | null },
  access: BackupAccess,
): Promise<{ verified: boolean }> {
  const client = await signedInClient(access);
  return client.mutation(attest, { name, serverId, ...(classId && { classId }) });
}
