import { wowForeverRecipeCatalogKey } from '@/lib/wow-forever-recipes';
import type { CraftingRequest, MemberDetails } from '../../backend/functions/guild-panel';
import type { GuildPanelSource } from '../guild-panel-source';

/** In the order in which crafting screens list them. */
export const PROFESSIONS = [
  'Alchemy',
  'Blacksmithing',
  'Enchanting',
  'Engineering',
  'Herbalism',
  'Leatherworking',
  'Mining',
  'Skinning',
  'Tailoring',
  'Cooking',
  'First Aid',
  'Fishing',
] as const;

/** A profession's proper name; one that isn't known stays as it is written. */
export function professionName(profession: string): string {
  const key = wowForeverRecipeCatalogKey(profession);
  return PROFESSIONS.find((name) => wowForeverRecipeCatalogKey(name) === key) ?? profession;
}

/** Members are told apart by their names, however those are written. */
export function memberKey(name: string): string {
  return name.normalize('NFC').toLowerCase();
}

export function sameCharacter(one: string, other: string): boolean {
  return memberKey(one) === memberKey(other);
}

export interface ProfessionSkill {
  name: string;
  skill: number;
  max: number;
  recipeCount: number;
}

export interface CraftingMember {
  name: string;
  professions: ProfessionSkill[];
}

export interface CraftingGuild {
  battleNetLinked: boolean;
  craftingUsable: boolean;
  profilesRevision: number | null;
  members: CraftingMember[];
  requests: CraftingRequest[];
}

/** What the guild's long lists say about one member. */
export type MemberRecipes = Omit<MemberDetails, 'talentPicks' | 'gear'>;

export interface Crafter {
  name: string;
  skill: number;
  max: number;
  recipeCount: number;
  characterId: string | null;
  characterClass: string | null;
  avatarUrl: string | null;
}

export interface ProfessionCoverage {
  name: string;
  crafters: Crafter[];
  recipeCount: number;
}

export interface GuildRecipe {
  key: string;
  name: string;
  profession: string;
  crafters: Crafter[];
}

export const CLAIMABLE_STATUSES: ReadonlySet<string> = new Set(['open', 'pending']);

export function isClaimable({ status, crafter }: CraftingRequest): boolean {
  return CLAIMABLE_STATUSES.has(status) && crafter === null;
}

/** The part of a guild panel that crafting is about. */
export function craftingGuild(panel: GuildPanelSource): CraftingGuild {
  const { battleNetLinked, craftingUsable, profilesRevision, craftingRequests: requests } = panel;
  const members = panel.members.map(({ name, profile }) => ({
    name,
    professions: profile?.professions ?? [],
  }));
  return { battleNetLinked, craftingUsable, profilesRevision, members, requests };
}

export function detailsByMember(
  details: readonly MemberRecipes[],
): ReadonlyMap<string, MemberRecipes> {
  return new Map(details.map((member) => [memberKey(member.name), member]));
}

export function crafter(
  member: CraftingMember,
  { skill, max, recipeCount }: ProfessionSkill,
  details: MemberRecipes | null | undefined,
): Crafter {
  return {
    name: member.name,
    skill,
    max,
    recipeCount,
    characterId: details?.characterId ?? null,
    characterClass: details?.characterClass ?? null,
    avatarUrl: details?.avatarUrl ?? null,
  };
}

const { compare } = new Intl.Collator();

export function byBestSkill(one: Crafter, other: Crafter): number {
  return other.skill - one.skill || compare(one.name, other.name);
}

function recipeNames(details: MemberRecipes | undefined, profession: string) {
  return details?.recipes.find((group) => group.profession === profession)?.names ?? [];
}

/** Who in the guild has which profession; those that nobody has are listed too. */
export function professionCoverage(
  members: readonly CraftingMember[],
  details: readonly MemberRecipes[],
): ProfessionCoverage[] {
  const known = detailsByMember(details);
  const nobody = () => ({ crafters: [] as Crafter[], recipes: new Set<string>() });
  const table = new Map<string, ReturnType<typeof nobody>>(
    PROFESSIONS.map((name) => [name, nobody()]),
  );
  for (const member of members) {
    const own = known.get(memberKey(member.name));
    for (const profession of member.professions) {
      const entry = table.get(profession.name) ?? nobody();
      table.set(profession.name, entry);
      entry.crafters.push(crafter(member, profession, own));
      for (const name of recipeNames(own, profession.name)) entry.recipes.add(name);
    }
  }
  return [...table].map(([name, { crafters, recipes }]) => ({
    name,
    crafters: crafters.sort(byBestSkill),
    recipeCount: crafters.reduce(
      (most, { recipeCount }) => Math.max(most, recipeCount),
      recipes.size,
    ),
  }));
}

/** Every recipe that somebody in the guild knows, with all who do. */
export function knownRecipes(
  members: readonly CraftingMember[],
  details: readonly MemberRecipes[],
): GuildRecipe[] {
  const known = detailsByMember(details);
  const recipes = new Map<string, GuildRecipe>();
  for (const member of members) {
    const own = known.get(memberKey(member.name));
    for (const profession of member.professions) {
      for (const name of recipeNames(own, profession.name)) {
        const key = `${profession.name}\u0000${name}`;
        const recipe = recipes.get(key) ?? { key, name, profession: profession.name, crafters: [] };
        recipes.set(key, recipe);
        recipe.crafters.push(crafter(member, profession, own));
      }
    }
  }
  for (const { crafters } of recipes.values()) crafters.sort(byBestSkill);
  return [...recipes.values()].sort(
    (one, other) => compare(one.name, other.name) || compare(one.profession, other.profession),
  );
}
