import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { boundedBody } from '@/main/system/bounded-reads';
import type { Channels } from '@/main/system/handle';
import { replaceFile } from '@/main/system/replace-file';
import { answeredWithin } from '@/shared/answer-deadline';
import { CDN_ORIGIN } from '@/shared/build-settings';
import { elapsed } from '@/shared/clock';
import {
  type CatalogError,
  type CatalogKind,
  type CombatCatalog,
  type CombatCatalogStatus,
  combatNames,
  effectCatalogDocument,
  npcCatalogDocument,
  skillCatalogDocument,
} from '@/shared/fights/aion2-combat-catalog';
import {
  forgiving,
  json,
  maybe,
  named,
  number,
  oneOf,
  optional,
  type Read,
  record,
  textUpTo,
} from '@/shared/readers';

const CACHE_FILE = 'aion2-combat-catalog.json';
const FOLDER = `${CDN_ORIGIN}/Brevane/aion-2/combat/catalog/v1/`;
const REFRESH_MS = 21_600_000;
const RETRY_MS = 900_000;
const REQUEST_TIMEOUT_MS = 20_000;
/** Whoever can have the names of the last download waits no longer for new ones. */
const KNOWN_NAMES_WAIT_MS = 2000;
const MAX_DOCUMENT_BYTES = 8_388_608;
const MAX_TAG_LENGTH = 200;

const DOCUMENTS = {
  skills: skillCatalogDocument,
  npcs: npcCatalogDocument,
  effects: effectCatalogDocument,
};

const KINDS = Object.keys(DOCUMENTS) as CatalogKind[];

/** From the mildest to the worst. */
const SEVERITY: CatalogError[] = ['unavailable', 'offline', 'not-found', 'invalid'];

const tag = optional(textUpTo(MAX_TAG_LENGTH));
const catalogCache = record({
  version: oneOf(1),
  fetchedAt: maybe(number),
  etags: forgiving({ skills: tag, npcs: tag, effects: tag }),
  catalog: combatNames,
});
type CatalogCache = Read<typeof catalogCache>;

/** The cache that a file's text holds, or null when it is damaged. */
export const cachedCatalog = maybe(named('combat catalog', json(catalogCache)));

type Outcome =
  | { word: 'fresh'; entries: CombatCatalog[CatalogKind]; etag: string | null }
  | { word: 'unchanged' | CatalogError };

export interface CombatCatalogOptions {
  /** Where the downloaded catalogue is kept between starts. */
  directory: string;
  onCatalog(catalog: CombatCatalog | null): void;
  request?(url: string, init: RequestInit): Promise<Response>;
  now?(): number;
  folder?: string;
}

function isEmpty(catalog: CombatCatalog) {
  return KINDS.every((kind) => Object.keys(catalog[kind]).length === 0);
}

function worst(words: Outcome['word'][]): CatalogError | null {
  return SEVERITY.findLast((word) => words.includes(word)) ?? null;
}

/** The names of skills, NPCs and effects: downloaded when they are asked for and due. */
export function installCombatCatalog(options: CombatCatalogOptions) {
  const { directory, onCatalog, request = fetch, now = Date.now, folder = FOLDER } = options;
  const file = join(directory, CACHE_FILE);
  let cache: CatalogCache | null | undefined;
  let error: CatalogError | null = null;
  let attemptedAt: number | null = null;
  let refreshing: Promise<void> | null = null;

  function load() {
    try {
      cache = cachedCatalog(readFileSync(file, 'utf8'));
    } catch {
      cache = null;
    }
    onCatalog(cache?.catalog ?? null);
  }

  async function download(kind: CatalogKind, etag: string | undefined): Promise<Outcome> {
    let body: Buffer | null;
    let tag: string | null;
    try {
      const response = await request(`${folder}${kind}.json`, {
        headers: { accept: 'application/json', ...(etag && { 'if-none-match': etag }) },
        signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
      });
      if (response.status === 304) return { word: 'unchanged' };
      if (response.status === 404) return { word: 'not-found' };
      if (!response.ok) return { word: 'unavailable' };
      tag = response.headers.get('etag');
      body = await boundedBody(response, MAX_DOCUMENT_BYTES);
    } catch {
      return { word: 'offline' };
    }
    const read = json<CombatCatalog[CatalogKind] | null>(DOCUMENTS[kind]);
    const entries = body && read(new TextDecoder().decode(body));
    return entries ? { word: 'fresh', entries, etag: tag } : { word: 'invalid' };
  }

  async function refresh(startedAt: number) {
    const next: CatalogCache = {
      version: 1,
      fetchedAt: cache?.fetchedAt ?? null,
      etags: { ...cache?.etags },
      catalog: { skills: {}, npcs: {}, effects: {}, ...cache?.catalog },
    };
    const outcomes = await Promise.all(KINDS.map((kind) => download(kind, next.etags[kind])));
    for (const [i, outcome] of outcomes.entries()) {
      const kind = KINDS[i]!;
      if (outcome.word !== 'fresh') continue;
      Object.assign(next.catalog, { [kind]: outcome.entries });
      if (outcome.etag) next.etags[kind] = outcome.etag;
      else delete next.etags[kind];
    }
    const words = outcomes.map((outcome) => outcome.word);
    error = worst(words);
    if (!error) next.fetchedAt = startedAt;
    cache = isEmpty(next.catalog) ? null : next;
    onCatalog(cache?.catalog ?? null);
    if (cache && (!error || words.includes('fresh'))) {
      // Without it, the next start downloads the catalogue again.
      await replaceFile(file, JSON.stringify(cache)).catch(() => {});
    }
  }

  return {
    /** The catalogue as it stands after a refresh, if one was due and is quick. */
    async current(): Promise<CombatCatalogStatus> {
      if (cache === undefined) load();
      const age = attemptedAt === null ? Number.POSITIVE_INFINITY : elapsed(attemptedAt, now());
      if (!refreshing && age >= (error ? RETRY_MS : REFRESH_MS)) {
        attemptedAt = now();
        refreshing = refresh(attemptedAt).finally(() => {
          refreshing = null;
        });
      }
      if (refreshing && cache) {
        await answeredWithin(refreshing, KNOWN_NAMES_WAIT_MS).catch(() => {});
      } else {
        await refreshing;
      }
      return { catalog: cache?.catalog ?? null, fetchedAt: cache?.fetchedAt ?? null, error };
    },
  };
}

export function registerCombatCatalogChannel(
  { handle }: Channels,
  catalog: Pick<ReturnType<typeof installCombatCatalog>, 'current'>,
) {
  handle('aion2:combat-catalog', () => catalog.current());
}
