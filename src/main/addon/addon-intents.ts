import { join } from 'node:path';
import { keptFile } from '@/main/system/kept-file';
import {
  type AddonCharacter,
  type AddonIntent,
  type AddonIntentResult,
  addonIntent,
  intentResults,
  isBackendId,
  isIntentId,
} from '@/shared/addon/addon-intents';
import { elapsed } from '@/shared/clock';
import { isRecord } from '@/shared/value-rules';
import {
  findSavedVariablesFile,
  readSavedTable,
  type SavedVariablesFile,
  saveKey,
} from './saved-variables';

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
  applied: ReadonlyMap<string, number>;
  account: string | null;
  /** When those were handed out that have no result yet. */
  pending: ReadonlyMap<string, number>;
  results: AddonIntentResult[];
  /** When all this was lost. Nobody knows which requests from before were carried out. */
  lostAt: number;
}

interface SavedRequests {
  intents: unknown;
  /** Who made a request that names nobody. */
  savedBy: string | null;
}

interface IntentScope extends AddonCharacter {
  account: string;
  now: number;
}

function times(value: unknown): Map<string, number> {
  const entries = Object.entries(isRecord(value) ? value : {});
  return new Map(entries.filter((entry): entry is [string, number] => Number.isFinite(entry[1])));
}

function intentStore(stored: unknown): AddonIntentStore {
  if (stored !== null && !isRecord(stored)) throw new Error('Intent storage is unreadable.');
  const { applied, account, pending, results, lostAt } = stored ?? {};
  return {
    applied: times(applied),
    account: typeof account === 'string' ? account : null,
    pending: times(pending),
    results: intentResults(results),
    lostAt: typeof lostAt === 'number' ? lostAt : 0,
  };
}

function storeText({ applied, account, pending, results, lostAt }: AddonIntentStore) {
  return JSON.stringify({
    applied: Object.fromEntries(applied),
    account,
    pending: Object.fromEntries(pending),
    results,
    ...(lostAt > 0 && { lostAt }),
  });
}

/** What is under way for an account; that of another one is forgotten. */
function progress(store: AddonIntentStore, account: string) {
  const { pending, results } = store;
  return store.account === account
    ? { pending: new Map(pending), results }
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

/** The requests of a save that the followed character made lately, and that are new. */
function newRequests(
  { intents, savedBy }: SavedRequests,
  scope: IntentScope,
  store: AddonIntentStore,
) {
  const seen = new Set<string>();
  const requests: { id: string; at: number; saved: Record<string, unknown> }[] = [];
  for (const saved of Array.isArray(intents) ? intents : []) {
    if (!isRecord(saved) || !isIntentId(saved.id) || seen.has(saved.id)) continue;
    const { id, at } = saved;
    if (typeof at !== 'number' || !(at * 1000 >= scope.now - RETENTION_MS)) continue;
    if (!(at * 1000 <= scope.now + FUTURE_SLACK_MS)) continue;
    seen.add(id);
    const character = requester(saved, savedBy);
    if (character === null || sameName(character) !== sameName(scope.characterName)) continue;
    if (belongsElsewhere(saved, scope) || store.applied.has(id)) continue;
    requests.push({ id, at, saved });
  }
  return requests.sort((a, b) => a.at - b.at).slice(-MAX_CLAIMS);
}

/** Hands out the new requests of a save, and gives up on claims that nobody finished. */
function claim(before: AddonIntentStore, save: SavedRequests | null, scope: IntentScope) {
  const { account, now } = scope;
  const { pending, results } = progress(before, account);
  const applied = new Map(
    [...before.applied].filter(([, claimedAt]) => now - claimedAt <= CLAIM_RETENTION_MS),
  );
  const claimed: AddonIntent[] = [];
  const interrupted = [...pending]
    .filter(([, claimedAt]) => elapsed(claimedAt, now) >= INTERRUPTED_AFTER_MS)
    .map(([id]) => id);
  const refused: string[] = [];
  for (const id of interrupted) pending.delete(id);
  for (const { id, at, saved } of save ? newRequests(save, scope, before) : []) {
    applied.set(id, now);
    const intent = addonIntent(id, at, saved);
    if (!intent) refused.push(id);
    else if (at * 1000 <= before.lostAt) interrupted.push(id);
    else {
      claimed.push(intent);
      pending.set(id, now);
    }
  }
  const store: AddonIntentStore = {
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
    lostAt: before.lostAt,
  };
  return { claimed, store, isNew: save !== null || interrupted.length > 0 };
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

async function savedRequests(file: SavedVariablesFile): Promise<SavedRequests> {
  const table = await readSavedTable(file);
  const character = isRecord(table?.character) ? table.character.name : null;
  return { intents: table?.intents, savedBy: typeof character === 'string' ? character : null };
}

/** Hands the game's requests to the main window, and keeps what became of them. */
export function initializeAddonIntents(directory: string) {
  const file = keptFile(() => join(directory, 'addon-intents.json'), intentStore, {
    failure: "[addon-intents] couldn't save",
    text: storeText,
    salvage: () => ({ ...intentStore(null), lostAt: Date.now() }),
  });
  let intentAccount: string | null = null;
  /** What the last claim looked at; nothing new can come of it. */
  let evaluatedSave: string | null = null;

  return {
    switchAddonIntentAccount(account: string | null) {
      intentAccount = account;
      evaluatedSave = null;
    },

    /**
     * Hands out the requests that the followed character has made in the game since the last time.
     * They are noted as applied before anyone sees them: whatever happens then, none comes twice.
     */
    async claimAddonIntents(
      clientRoot: string | null,
      followed: unknown,
      now: number = Date.now(),
    ): Promise<AddonIntent[]> {
      const account = intentAccount;
      if (!isAddonCharacter(followed) || !account) return [];
      const newest = await findSavedVariablesFile(clientRoot);
      if (!newest) return [];
      const { characterName, guildId, characterId } = followed;
      const save = [account, saveKey(newest), characterName, guildId, characterId].join(':');
      const saved = save === evaluatedSave ? null : await savedRequests(newest);

      // From here on nothing waits: two claims at once must not hand out the same.
      const before = file.known();
      // Someone else may have signed in meanwhile.
      if (!before || intentAccount !== account) return [];
      const { claimed, store, isNew } = claim(before, saved, { ...followed, account, now });
      if (isNew) file.commit(() => store);
      if (saved) evaluatedSave = save;
      return claimed;
    },

    recordAddonIntentResults(payload: unknown): void {
      const reported = intentResults(payload);
      const account = intentAccount;
      if (reported.length === 0 || !account) return;
      file.change((store) => {
        const { pending, results } = progress(store, account);
        for (const { id } of reported) pending.delete(id);
        return { ...store, account, pending, results: latestResults([...results, ...reported]) };
      });
    },

    /** What became of the signed-in account's requests, for the game to show. */
    addonIntentResults: (): AddonIntentResult[] =>
      intentAccount ? progress(file.current(), intentAccount).results : [],
  };
}

export type AddonIntents = ReturnType<typeof initializeAddonIntents>;
