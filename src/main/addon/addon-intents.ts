import { join } from 'node:path';
import { keptFile } from '@/main/system/kept-file';
import {
  type AddonCharacter,
  type AddonIntent,
  type AddonIntentResult,
  addonCharacter,
  addonIntent,
  backendId,
  intentId,
  intentResults,
} from '@/shared/addon/addon-intents';
import { DAY_MS, elapsed, MINUTE_MS } from '@/shared/clock';
import {
  forgiving,
  list,
  mapOf,
  maybe,
  named,
  number,
  or,
  type Read,
  record,
  text,
  textUpTo,
} from '@/shared/readers';
import {
  findSavedVariablesFile,
  readSavedTable,
  type SavedVariablesFile,
  saveKey,
} from './saved-variables';

const RETENTION_MS = 14 * DAY_MS;
const FUTURE_SLACK_MS = DAY_MS;
/** Longer than a request is looked at, or it would be applied again once forgotten. */
const CLAIM_RETENTION_MS = 15 * DAY_MS;
const INTERRUPTED_AFTER_MS = 5 * MINUTE_MS;
const MAX_CLAIMS = 50;
const MAX_RESULTS = 50;
const MAX_CHARACTER_NAME_LENGTH = 120;

const addonTable = forgiving({
  /** An empty list is saved as a record. */
  intents: (value): unknown[] => (Array.isArray(value) ? value : []),
  character: forgiving({ name: maybe(text) }),
});

/** What says whether a request is due. One that names nobody is by the character who saved it. */
function requestHeading(savedBy: string | null) {
  const character = maybe(textUpTo(MAX_CHARACTER_NAME_LENGTH));
  return record({
    id: intentId,
    at: number,
    character: (given, at) => character(given ?? savedBy, at),
    kind: maybe(text),
    guildId: maybe(backendId),
    characterId: maybe(backendId),
  });
}
type SavedRequest = Read<ReturnType<typeof requestHeading>> & { saved: unknown };

async function savedRequests(file: SavedVariablesFile): Promise<SavedRequest[]> {
  const { intents, character } = addonTable(await readSavedTable(file));
  const heading = requestHeading(character.name);
  const readAll = list((saved, at) => ({ ...heading(saved, at), saved }));
  return named('in-game requests', readAll)(intents);
}

const storedIntents = record({
  /** When each request was handed out or refused, whichever account it was for. */
  applied: mapOf(number),
  account: maybe(text),
  /** When those were handed out that have no result yet. */
  pending: mapOf(number),
  results: intentResults,
  /** When all this was lost. Nobody knows which requests from before were carried out. */
  lostAt: or(number, 0),
});
type AddonIntentStore = Read<typeof storedIntents>;
const intentStore = named('handled requests', (stored, at) => storedIntents(stored ?? {}, at));

interface IntentScope extends AddonCharacter {
  account: string;
  now: number;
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

/** Another character of the player has to import this event. */
function belongsElsewhere({ kind, guildId, characterId }: SavedRequest, followed: AddonCharacter) {
  return (
    kind === 'calendarImport' &&
    guildId !== null &&
    characterId !== null &&
    (guildId !== followed.guildId || characterId !== followed.characterId)
  );
}

/** The requests of a save that the followed character made lately, and that are new. */
function newRequests(saved: SavedRequest[], scope: IntentScope, store: AddonIntentStore) {
  const seen = new Set<string>();
  const requests = saved.filter((request) => {
    const { id, character } = request;
    const askedAt = request.at * 1000;
    if (seen.has(id) || askedAt < scope.now - RETENTION_MS) return false;
    if (askedAt > scope.now + FUTURE_SLACK_MS) return false;
    seen.add(id);
    return (
      character !== null &&
      sameName(character) === sameName(scope.characterName) &&
      !belongsElsewhere(request, scope) &&
      !store.applied.has(id)
    );
  });
  return requests.sort((a, b) => a.at - b.at).slice(-MAX_CLAIMS);
}

/** Hands out the new requests of a save, and gives up on claims that nobody finished. */
function claim(before: AddonIntentStore, save: SavedRequest[] | null, scope: IntentScope) {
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
    const intent = addonIntent(saved);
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

const followedCharacter = maybe(named('followed character', addonCharacter));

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
      character: unknown,
      now: number = Date.now(),
    ): Promise<AddonIntent[]> {
      const account = intentAccount;
      const followed = followedCharacter(character);
      if (!followed || !account) return [];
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
      const reported = named('results of in-game requests', intentResults)(payload);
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
