import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { unlessMissing } from '@/main/system/unless-missing';
import { writeFileAtomically } from '@/main/system/write-file-atomically';
import {
  type AddonCharacter,
  type AddonIntent,
  type AddonIntentResult,
  addonIntent,
  intentResults,
  isBackendId,
  isIntentId,
} from '@/shared/addon/addon-intents';
import { isRecord } from '@/shared/value-rules';
import { inTurn } from './in-turn';
import { findSavedVariablesFile, readSavedTable, type SavedVariablesFile } from './saved-variables';

const DAY_MS = 86_400_000;
const RETENTION_MS = 14 * DAY_MS;
const FUTURE_SLACK_MS = DAY_MS;
/** Longer than a request is looked at, or it would be applied again once forgotten. */
const CLAIM_RETENTION_MS = 15 * DAY_MS;
const INTERRUPTED_AFTER_MS = 5 * 60_000;
const MAX_CLAIMS = 50;
const MAX_RESULTS = 50;
const MAX_CHARACTER_NAME_LENGTH = 120;

/** The ids stand in maps: players' files choose them, and `__proto__` is one. */
interface AddonIntentStore {
  /** When each request was handed out or refused, whichever account it was for. */
  applied: Map<string, number>;
  account: string | null;
  /** When those were handed out that have no result yet. */
  pending: Map<string, number>;
  results: AddonIntentResult[];
}

interface IntentScope extends AddonCharacter {
  now: number;
  /** Who made a request that names nobody. */
  savedBy: string | null;
  applied: ReadonlyMap<string, number>;
}

let directory: string | null = null;
let intentAccount: string | null = null;
/** What the last claim looked at; nothing new can come of it. */
let evaluatedSave: string | null = null;

/** Claims and results each rewrite the whole store: between them no other may read it. */
let withStore = inTurn();

export function initializeAddonIntents(folder: string): void {
  directory = folder;
  evaluatedSave = null;
  withStore = inTurn();
}

export function switchAddonIntentAccount(account: string | null): void {
  intentAccount = account;
  evaluatedSave = null;
}

function storePath() {
  if (!directory) throw new Error("Intent storage isn't ready.");
  return join(directory, 'addon-intents.json');
}

function times(value: unknown): Map<string, number> {
  const entries = Object.entries(isRecord(value) ? value : {});
  return new Map(entries.filter((entry): entry is [string, number] => Number.isFinite(entry[1])));
}

async function intentStore(): Promise<AddonIntentStore> {
  const text = await readFile(storePath(), 'utf8').catch(unlessMissing);
  const stored: unknown = text === null ? {} : JSON.parse(text);
  if (!isRecord(stored)) throw new Error('Intent storage is unreadable.');
  return {
    applied: times(stored.applied),
    account: typeof stored.account === 'string' ? stored.account : null,
    pending: times(stored.pending),
    results: intentResults(stored.results),
  };
}

function saveStore({ applied, account, pending, results }: AddonIntentStore) {
  const stored = {
    applied: Object.fromEntries(applied),
    account,
    pending: Object.fromEntries(pending),
    results,
  };
  writeFileAtomically(storePath(), JSON.stringify(stored));
}

/** What is under way for an account; that of another one is forgotten. */
function progress(store: AddonIntentStore, account: string) {
  const { pending, results } = store;
  return store.account === account
    ? { pending, results }
    : { pending: new Map<string, number>(), results: [] };
}

/** Each request's last result, the latest ones at the end. */
function latestResults(results: AddonIntentResult[]): AddonIntentResult[] {
  const latest = new Map<string, AddonIntentResult>();
  for (const result of results) {
    latest.delete(result.id);
    latest.set(result.id, result);
  }
  return [...latest.values()].slice(-MAX_RESULTS);
}

const failures = (ids: string[], message: string) => ids.map((id) => ({ id, ok: false, message }));

const sameName = (name: string) => name.trim().normalize('NFC').toLowerCase();

function requester(saved: Record<string, unknown>, savedBy: string | null): string | null {
  const character = saved.character ?? savedBy;
  const isName = typeof character === 'string' && character.length <= MAX_CHARACTER_NAME_LENGTH;
  return isName ? character : null;
}

/** Another character of the player has to import this event. */
function belongsElsewhere(
  saved: Record<string, unknown>,
  { guildId, characterId }: AddonCharacter,
) {
  return (
    saved.kind === 'calendarImport' &&
    isBackendId(saved.guildId) &&
    isBackendId(saved.characterId) &&
    (saved.guildId !== guildId || saved.characterId !== characterId)
  );
}

/** The new requests of a save: those to apply, and the ids of those that make no sense. */
function addonIntents(value: unknown, scope: IntentScope) {
  const seen = new Set<string>();
  const candidates: { id: string; at: number; saved: Record<string, unknown> }[] = [];
  for (const saved of Array.isArray(value) ? value : []) {
    if (!isRecord(saved) || !isIntentId(saved.id) || seen.has(saved.id)) continue;
    const { id, at } = saved;
    if (typeof at !== 'number' || !(at * 1000 >= scope.now - RETENTION_MS)) continue;
    if (!(at * 1000 <= scope.now + FUTURE_SLACK_MS)) continue;
    seen.add(id);
    const character = requester(saved, scope.savedBy);
    if (character === null || sameName(character) !== sameName(scope.characterName)) continue;
    if (belongsElsewhere(saved, scope) || scope.applied.has(id)) continue;
    candidates.push({ id, at, saved });
  }

  const claimed: AddonIntent[] = [];
  const refused: string[] = [];
  for (const { id, at, saved } of candidates.sort((a, b) => a.at - b.at).slice(-MAX_CLAIMS)) {
    const intent = addonIntent(id, at, saved);
    if (intent) claimed.push(intent);
    else refused.push(id);
  }
  return { claimed, refused };
}

function isAddonCharacter(value: unknown): value is AddonCharacter {
  return (
    isRecord(value) &&
    typeof value.characterName === 'string' &&
    value.characterName !== '' &&
    isBackendId(value.guildId) &&
    isBackendId(value.characterId)
  );
}

async function newIntents(file: SavedVariablesFile, scope: Omit<IntentScope, 'savedBy'>) {
  const table = await readSavedTable(file);
  const character = isRecord(table?.character) ? table.character.name : null;
  const savedBy = typeof character === 'string' ? character : null;
  return addonIntents(table?.intents, { ...scope, savedBy });
}

/**
 * Hands out the requests that the followed character has made in the game since the last time.
 * They are noted as applied before anyone sees them: whatever happens then, none comes twice.
 */
export function claimAddonIntents(
  clientRoot: string | null,
  followed: unknown,
  now: number = Date.now(),
): Promise<AddonIntent[]> {
  const account = intentAccount;
  return withStore(async () => {
    if (!isAddonCharacter(followed) || !account) return [];
    const file = await findSavedVariablesFile(clientRoot);
    if (!file) return [];
    const { characterName, guildId, characterId } = followed;
    const save = [account, file.path, file.mtimeMs, characterName, guildId, characterId].join(':');

    const store = await intentStore();
    const { pending, results } = progress(store, account);
    const interrupted = [...pending]
      .filter(([, claimedAt]) => now - claimedAt >= INTERRUPTED_AFTER_MS)
      .map(([id]) => id);
    const isNew = save !== evaluatedSave;
    if (!isNew && interrupted.length === 0) return [];

    const applied = new Map(
      [...store.applied].filter(([, claimedAt]) => now - claimedAt <= CLAIM_RETENTION_MS),
    );
    const { claimed, refused } = isNew
      ? await newIntents(file, { ...followed, now, applied })
      : { claimed: [], refused: [] };
    // Someone else may have signed in meanwhile.
    if (intentAccount !== account) return [];

    for (const id of interrupted) pending.delete(id);
    for (const { id } of claimed) pending.set(id, now);
    for (const id of [...claimed.map((intent) => intent.id), ...refused]) applied.set(id, now);
    saveStore({
      applied,
      account,
      pending,
      results: latestResults([
        ...results,
        ...failures(
          interrupted,
          'The app stopped before this finished. Check Brevane before trying again.',
        ),
        ...failures(refused, "The app couldn't read this request."),
      ]),
    });
    evaluatedSave = save;
    return claimed;
  });
}

export function recordAddonIntentResults(payload: unknown): Promise<void> {
  const reported = intentResults(payload);
  const account = intentAccount;
  return withStore(async () => {
    if (reported.length === 0 || !account) return;
    const store = await intentStore();
    if (intentAccount !== account) return;
    const { pending, results } = progress(store, account);
    for (const { id } of reported) pending.delete(id);
    saveStore({
      applied: store.applied,
      account,
      pending,
      results: latestResults([...results, ...reported]),
    });
  });
}

/** What became of the signed-in account's requests, for the game to show. */
export async function addonIntentResults(): Promise<AddonIntentResult[]> {
  try {
    const store = await intentStore();
    return intentAccount ? progress(store, intentAccount).results : [];
  } catch {
    return [];
  }
}
