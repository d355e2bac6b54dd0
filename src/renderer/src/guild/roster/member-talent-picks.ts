import { type WowTalentClass, wowTalentClasses } from '@/lib/wow-talents/game-rules';
import type { MemberDetails } from '../../backend/functions/guild-panel';
import { sameCharacter } from '../crafting/crafting-guild';
import { memberDetails } from '../guild-panel-source';

const MAX_DETAILS_PAGES = 30;

/** Whether a class has talents to show, and under which name. */
export function talentClass(value: string | null | undefined): WowTalentClass | null {
  return wowTalentClasses.find((name) => name === value) ?? null;
}

/** Looks a member up in the guild's long lists; null when it isn't in them. */
export async function memberTalentPicks(
  guildId: string,
  viewerCharacterId: string,
  characterName: string,
): Promise<MemberDetails['talentPicks'] | null> {
  const viewer = { guildId, characterId: viewerCharacterId };
  for await (const { name, talentPicks } of memberDetails(viewer, MAX_DETAILS_PAGES)) {
    if (sameCharacter(name, characterName)) return talentPicks;
  }
  return null;
}
