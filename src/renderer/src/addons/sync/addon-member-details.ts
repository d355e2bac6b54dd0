import type { ConvexReactClient } from 'convex/react';
import { makeFunctionReference } from 'convex/server';
import { memberKey } from '../../guild/crafting/crafting-guild';
import type { MemberProfile } from '../../guild/guild-panel-source';

/** What a member's profile leaves out of the guild's roster. */
interface MemberDetails {
  name: string;
  recipes: { profession: string; names: string[] }[];
  talentPicks: { tree: string; name: string; rank: number; spellId?: number | null }[];
  gear?: MemberProfile['gear'] | null;
}

export interface MemberDetailsCache {
  /** Account, guild and character. */
  scope: string;
  /** Of the guild's profiles; null when they couldn't be read. */
  revision: number | null;
  fetchedAt: number;
  byName: ReadonlyMap<string, MemberDetails>;
}

interface Page {
  page: MemberDetails[];
  isDone: boolean;
  continueCursor: string;
}

const memberDetails = makeFunctionReference<
  'query',
  {
    guildId: string;
    characterId: string;
    paginationOpts: { numItems: number; cursor: string | null };
  },
  Page
>('gameAddon/guildData:memberDetails');

const PAGE_SIZE = 100;
const MOST_PAGES = 20;
const REFRESH_MS = 6 * 3_600_000;

export function memberDetailsCache(
  scope: string,
  revision: number | null,
  fetchedAt: number,
  rows: readonly MemberDetails[],
): MemberDetailsCache {
  const byName = new Map(rows.map((row) => [memberKey(row.name), row]));
  return { scope, revision, fetchedAt, byName };
}

/** The rows are many, so they are read for a new revision only, and not too often. */
export function memberDetailsDue(
  cache: MemberDetailsCache | null,
  revision: number | null,
  now: number,
): boolean {
  if (revision === null) return false;
  if (!cache) return true;
  return revision !== cache.revision && now - cache.fetchedAt >= REFRESH_MS;
}

async function allMemberDetails(
  backend: Pick<ConvexReactClient, 'query'>,
  guildId: string,
  characterId: string,
) {
  const rows: MemberDetails[] = [];
  let cursor: string | null = null;
  for (let read = 0; read < MOST_PAGES; read += 1) {
    const paginationOpts = { numItems: PAGE_SIZE, cursor };
    const answer: Page = await backend.query(memberDetails, {
      guildId,
      characterId,
      paginationOpts,
    });
    rows.push(...answer.page);
    if (answer.isDone) break;
    cursor = answer.continueCursor;
  }
  return rows;
}

let latest: MemberDetailsCache | null = null;

export async function currentMemberDetails(
  backend: Pick<ConvexReactClient, 'query'>,
  guildId: string,
  characterId: string,
  scope: string,
  revision: number | null,
  now: number,
): Promise<MemberDetailsCache | null> {
  const known = latest?.scope === scope ? latest : null;
  if (!memberDetailsDue(known, revision, now)) return known;
  try {
    const rows = await allMemberDetails(backend, guildId, characterId);
    latest = memberDetailsCache(scope, revision, now, rows);
  } catch (cause) {
    console.warn('[addon-guild-data] member details', cause);
    latest = known ? { ...known, fetchedAt: now } : memberDetailsCache(scope, null, now, []);
  }
  return latest;
}
