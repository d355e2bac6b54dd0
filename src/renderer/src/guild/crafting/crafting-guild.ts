import { wowForeverRecipeCatalogKey } from '@/lib/wow-forever-recipes';
import { numberOf, recordOf, recordsOf, textOf, textsOf } from '../../backend/answer-readers';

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

export interface CraftingRequest {
  id: string;
  itemName: string;
  /** The backend's word for how far it is. */
  status: string;
  itemId: number | null;
  quantity: number;
  profession: string | null;
  requester: string;
  crafter: string | null;
  at: number;
  note: string | null;
  askedCrafter: string | null;
  requesterCharacterId: string | null;
  crafterCharacterId: string | null;
  finishStep: 'review' | 'pickup';
  finishesOnWeb: boolean;
  materialsSuppliedBy: 'crafter' | 'requester';
  viewerPart: 'requester' | 'crafter' | 'asked' | null;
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
export interface MemberRecipes {
  name: string;
  characterId: string | null;
  characterClass: string | null;
  avatarUrl: string | null;
  recipes: { profession: string; names: string[] }[];
}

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

/** The professions of a member's game profile. */
export function knownProfessions(profile: unknown): ProfessionSkill[] {
  return recordsOf(recordOf(profile).professions).flatMap((profession) => {
    const name = textOf(profession.name);
    const skill = numberOf(profession.skill);
    const max = numberOf(profession.max);
    if (name === null || skill === null || max === null) return [];
    return { name, skill, max, recipeCount: numberOf(profession.recipeCount) ?? 0 };
  });
}

function oneOf<Word extends string>(value: unknown, ...words: Word[]): Word | null {
  return words.find((word) => word === value) ?? null;
}

/** None or one, so that a list of requests can be read by `flatMap`. */
export function craftingRequest(value: unknown): CraftingRequest[] {
  const request = recordOf(value);
  const { id, itemName, status } = request;
  if (typeof id !== 'string' || typeof itemName !== 'string' || typeof status !== 'string') {
    return [];
  }
  return [
    {
      id,
      itemName,
      status,
      itemId: numberOf(request.itemId),
      quantity: numberOf(request.quantity) ?? 1,
      profession: textOf(request.profession),
      requester: textOf(request.requester) ?? '',
      crafter: textOf(request.crafter),
      at: numberOf(request.at) ?? 0,
      note: textOf(request.note)?.trim() || null,
      askedCrafter: textOf(request.askedCrafter),
      requesterCharacterId: textOf(request.requesterCharacterId),
      crafterCharacterId: textOf(request.crafterCharacterId),
      finishStep: oneOf(request.finishStep, 'review') ?? 'pickup',
      finishesOnWeb: request.finishesOnWeb === true,
      materialsSuppliedBy: oneOf(request.materialsSuppliedBy, 'crafter') ?? 'requester',
      viewerPart: oneOf(request.viewerPart, 'requester', 'crafter', 'asked'),
    },
  ];
}

/** The part of a guild panel that crafting is about. */
export function craftingGuild(panel: unknown): CraftingGuild | null {
  const guild = recordOf(panel);
  const { members, craftingRequests: requests, craftingUsable: usable } = guild;
  if (!Array.isArray(members)) return null;
  return {
    battleNetLinked: guild.battleNetLinked === true,
    craftingUsable: typeof usable === 'boolean' ? usable : Array.isArray(requests),
    profilesRevision: numberOf(guild.profilesRevision),
    members: recordsOf(members).flatMap(({ name, profile }) =>
      typeof name === 'string' ? { name, professions: knownProfessions(profile) } : [],
    ),
    requests: Array.isArray(requests) ? requests.flatMap(craftingRequest) : [],
  };
}

/** The names of known recipes by profession. */
export function recipeGroups(value: unknown): MemberRecipes['recipes'] {
  return recordsOf(value).flatMap(({ profession, names }) =>
    typeof profession === 'string' && Array.isArray(names)
      ? { profession, names: textsOf(names) }
      : [],
  );
}

function memberRecipes(member: Record<string, unknown>): MemberRecipes | [] {
  const name = textOf(member.name);
  if (name === null) return [];
  return {
    name,
    characterId: textOf(member.characterId),
    characterClass: textOf(member.characterClass),
    avatarUrl: textOf(member.avatarUrl),
    recipes: recipeGroups(member.recipes),
  };
}

/** One page of the members' details; whatever is no page ends the list. */
export function memberRecipesPage(value: unknown) {
  const { page, isDone, continueCursor } = recordOf(value);
  if (!Array.isArray(page)) return { members: [], isDone: true, continueCursor: '' };
  return {
    members: recordsOf(page).flatMap(memberRecipes),
    isDone: isDone !== false,
    continueCursor: textOf(continueCursor) ?? '',
  };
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
