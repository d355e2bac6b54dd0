import type { ConvexReactClient } from 'convex/react';
import type { TalentPick } from '@/lib/wow-talents/battle-net-talents';
import { type WowTalentClass, wowTalentClasses } from '@/lib/wow-talents/game-rules';
import { recordOf, recordsOf, textOf } from '../../backend/answer-readers';
import { memberKey } from '../crafting/crafting-guild';
import { memberDetails } from '../guild-panel-source';

const DETAILS_PAGE_SIZE = 100;
const MAX_DETAILS_PAGES = 30;

export interface MemberDetailsPage {
  /** Null when the member isn't on the page. */
  picks: TalentPick[] | null;
  isDone: boolean;
  continueCursor: string | null;
}

/** Whether a class has talents to show, and under which name. */
export function talentClass(value: string | null | undefined): WowTalentClass | null {
  return wowTalentClasses.find((name) => name === value) ?? null;
}

function talentPicks(value: unknown): TalentPick[] {
  return recordsOf(value).flatMap(({ tree, name, rank }) =>
    typeof tree === 'string' && typeof name === 'string' && typeof rank === 'number'
      ? [{ tree, name, rank }]
      : [],
  );
}

export function memberDetailsPage(value: unknown, characterName: string): MemberDetailsPage {
  const { page, isDone, continueCursor } = recordOf(value);
  if (!Array.isArray(page)) return { picks: null, isDone: true, continueCursor: null };
  const key = memberKey(characterName);
  const row = recordsOf(page).find(
    ({ name }) => typeof name === 'string' && memberKey(name) === key,
  );
  return {
    picks: row ? talentPicks(row.talentPicks) : null,
    isDone: isDone !== false,
    continueCursor: textOf(continueCursor) || null,
  };
}

/** Looks a member up in the guild's long lists; null when it isn't in them. */
export async function memberTalentPicks(
  backend: Pick<ConvexReactClient, 'query'>,
  guildId: string,
  viewerCharacterId: string,
  characterName: string,
): Promise<TalentPick[] | null> {
  let cursor: string | null = null;
  for (let read = 0; read < MAX_DETAILS_PAGES; read += 1) {
    const answer: unknown = await backend.query(memberDetails, {
      guildId,
      characterId: viewerCharacterId,
      paginationOpts: { numItems: DETAILS_PAGE_SIZE, cursor },
    });
    const { picks, isDone, continueCursor } = memberDetailsPage(answer, characterName);
    if (picks) return picks;
    if (isDone || !continueCursor) return null;
    cursor = continueCursor;
  }
  return null;
}
