import { HOUR_MS } from '@/shared/clock';
import type { MemberDetails } from '../../backend/functions/guild-panel';
import { memberKey } from '../../guild/crafting/crafting-guild';
import { memberDetails } from '../../guild/guild-panel-source';

export interface MemberDetailsCache {
  /** Account, guild and character. */
  scope: string;
  /** Of the guild's profiles; null when they couldn't be read. */
  revision: number | null;
  fetchedAt: number;
  byName: ReadonlyMap<string, MemberDetails>;
}

const MOST_PAGES = 20;
const REFRESH_MS = 6 * HOUR_MS;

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

let latest: MemberDetailsCache | null = null;

export async function currentMemberDetails(
  guildId: string,
  characterId: string,
  scope: string,
  revision: number | null,
  now: number,
): Promise<MemberDetailsCache | null> {
  const known = latest?.scope === scope ? latest : null;
  if (!memberDetailsDue(known, revision, now)) return known;
  try {
    const rows: MemberDetails[] = [];
    for await (const row of memberDetails({ guildId, characterId }, MOST_PAGES)) rows.push(row);
    latest = memberDetailsCache(scope, revision, now, rows);
  } catch (cause) {
    console.warn('[addon-guild-data] member details', cause);
    latest = known ? { ...known, fetchedAt: now } : memberDetailsCache(scope, null, now, []);
  }
  return latest;
}
