import { isRecord } from '@/shared/value-rules';
import {
  listOf,
  numberOf,
  recordOf,
  recordsOf,
  textOf,
  textsOf,
} from '../../backend/answer-readers';
import type { Tone } from '../../ui/status-badge';
import { memberKey, recipeGroups } from '../crafting/crafting-guild';

export const MEMBER_STATUS = {
  active: { label: 'Active', tone: 'success' },
  inactive: { label: 'Inactive', tone: 'neutral' },
  pending: { label: 'Pending', tone: 'info' },
  unlinked: { label: 'Not linked', tone: 'warning' },
} as const satisfies Record<string, { label: string; tone: Tone }>;

export type MemberStatus = keyof typeof MEMBER_STATUS;

export const ROSTER_SORTS = [
  { value: 'name', label: 'Name', sortKey: 'characterName', sortDirection: 'asc' },
  { value: 'newest', label: 'Newest', sortKey: 'joinedAt', sortDirection: 'desc' },
  { value: 'oldest', label: 'Oldest', sortKey: 'joinedAt', sortDirection: 'asc' },
  { value: 'itemLevel', label: 'Item level', sortKey: 'itemLevel', sortDirection: 'desc' },
] as const;

export type RosterSort = (typeof ROSTER_SORTS)[number];

export interface BattleNetProfession {
  name: string;
  skill: number;
  max: number;
  recipeCount: number;
  primary: boolean;
}

export interface MemberRole {
  id: string;
  name: string;
  color: string;
}

/** One member as the guild's directory lists it. */
export interface MemberDirectoryEntry {
  membershipId: string;
  characterId: string;
  characterName: string;
  characterClass: string | null;
  characterSpecialization: string | null;
  characterLevel: number | null;
  itemLevel: number | null;
  /** Only their names, as the game's addon reported them. */
  wowProfessions: string[];
  battleNetProfessions: BattleNetProfession[];
  status: MemberStatus;
  isMain: boolean;
  joinedAt: number;
  lastActivity: number | null;
  roles: MemberRole[];
  /** Of the account. */
  username: string;
  imageUrl: string | null;
  gameSlug: string | null;
}

export interface StatusCounts extends Record<MemberStatus, number> {
  all: number;
}

export interface MemberTalentSummary {
  trees: { name: string; points: number }[];
  /** When Battle.net was asked. */
  fetchedAt: number | null;
}

const isText = (value: unknown): value is string => typeof value === 'string';

export function isMemberStatus(value: unknown): value is MemberStatus {
  return isText(value) && Object.hasOwn(MEMBER_STATUS, value);
}

export function battleNetProfessions(value: unknown): BattleNetProfession[] {
  return recordsOf(value).flatMap(({ name, skill, max, recipeCount, primary }) =>
    isText(name)
      ? {
          name,
          skill: numberOf(skill) ?? 0,
          max: numberOf(max) ?? 0,
          recipeCount: numberOf(recipeCount) ?? 0,
          primary: primary === true,
        }
      : [],
  );
}

export function memberRoles(value: unknown): MemberRole[] {
  return recordsOf(value).flatMap(({ id, name, color }) =>
    isText(id) && isText(name) ? { id, name, color: textOf(color) ?? '' } : [],
  );
}

export function memberDirectoryEntry(value: unknown): MemberDirectoryEntry | null {
  const row = recordOf(value);
  const { membershipId, characterId, characterName, status } = row;
  if (!isText(membershipId) || !isText(characterId) || !isText(characterName)) return null;
  if (!isMemberStatus(status)) return null;
  return {
    membershipId,
    characterId,
    characterName,
    characterClass: textOf(row.characterClass) || null,
    characterSpecialization: textOf(row.characterSpecialization) || null,
    characterLevel: numberOf(row.characterLevel),
    itemLevel: numberOf(row.wowEquippedItemLevel) ?? numberOf(row.wowAverageItemLevel),
    wowProfessions: textsOf(row.wowProfessions),
    battleNetProfessions: battleNetProfessions(row.battleNetProfessions),
    status,
    isMain: row.isMain === true,
    joinedAt: numberOf(row.joinedAt) ?? 0,
    lastActivity: numberOf(row.lastActivity),
    roles: memberRoles(row.customRoles),
    username: textOf(row.username) ?? '',
    imageUrl: textOf(row.imageUrl) || null,
    gameSlug: textOf(row.gameSlug) || null,
  };
}

/** The members on all loaded pages; one who moved between two of them is listed once. */
export function memberDirectoryEntries(pages: unknown): MemberDirectoryEntry[] {
  const entries = new Map<string, MemberDirectoryEntry>();
  for (const row of recordsOf(pages).flatMap(({ page }) => listOf(page))) {
    const entry = memberDirectoryEntry(row);
    if (entry && !entries.has(entry.membershipId)) entries.set(entry.membershipId, entry);
  }
  return [...entries.values()];
}

export function statusCounts(value: unknown): StatusCounts | null {
  if (!isRecord(value)) return null;
  const count = (status: keyof StatusCounts) => numberOf(value[status]) ?? 0;
  return {
    all: count('all'),
    active: count('active'),
    inactive: count('inactive'),
    pending: count('pending'),
    unlinked: count('unlinked'),
  };
}

/** A member's recipes by profession. */
export function knownRecipes(value: unknown): ReadonlyMap<string, string[]> {
  return new Map(recipeGroups(value).map(({ profession, names }) => [profession, names]));
}

/** By member key. */
export function talentsByMember(panel: unknown): ReadonlyMap<string, MemberTalentSummary> {
  return new Map(
    recordsOf(recordOf(panel).members).flatMap((member): [string, MemberTalentSummary][] => {
      const { talents, fetchedAt } = recordOf(member.profile);
      const trees = recordsOf(talents).flatMap(({ name, points }) =>
        isText(name) ? { name, points: numberOf(points) ?? 0 } : [],
      );
      if (!isText(member.name) || trees.length === 0) return [];
      return [[memberKey(member.name), { trees, fetchedAt: numberOf(fetchedAt) }]];
    }),
  );
}

export function memberTalents(
  talents: ReadonlyMap<string, MemberTalentSummary> | null | undefined,
  characterName: string,
): MemberTalentSummary | null {
  return talents?.get(memberKey(characterName)) ?? null;
}

/** The professions to show where there is little room: the main ones, when they are known. */
export function professionNames(entry: MemberDirectoryEntry): string[] {
  const { battleNetProfessions: professions, wowProfessions } = entry;
  const main = professions.filter(({ primary }) => primary);
  const shown = main.length > 0 ? main : professions;
  return shown.length > 0 ? shown.map(({ name }) => name) : wowProfessions;
}

/** A value of the game as a text: "night_elf" becomes "Night Elf". */
export function gameValueLabel(value: string | null | undefined): string | null {
  if (!value) return null;
  return value
    .split(/[_\s]+/)
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1))
    .join(' ');
}

export function characterSummary(entry: MemberDirectoryEntry): string {
  const { characterLevel, characterClass, characterSpecialization } = entry;
  return [
    characterLevel !== null && `Level ${characterLevel}`,
    gameValueLabel(characterClass),
    gameValueLabel(characterSpecialization),
  ]
    .filter(Boolean)
    .join(' · ');
}
