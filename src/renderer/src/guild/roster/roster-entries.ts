import { capitalized } from '@/lib/words';
import type { Read } from '@/shared/readers';
import type { MemberDirectoryEntry, MemberStatus, members } from '../../backend/functions/members';
import type { Tone } from '../../ui/status-badge';
import { memberKey } from '../crafting/crafting-guild';
import type { GuildPanelSource } from '../guild-panel-source';

export const MEMBER_STATUS = {
  active: { label: 'Active', tone: 'success' },
  inactive: { label: 'Inactive', tone: 'neutral' },
  pending: { label: 'Pending', tone: 'info' },
  unlinked: { label: 'Not linked', tone: 'warning' },
} as const satisfies Record<MemberStatus, { label: string; tone: Tone }>;

export const ROSTER_SORTS = [
  { value: 'name', label: 'Name', sortKey: 'characterName', sortDirection: 'asc' },
  { value: 'newest', label: 'Newest', sortKey: 'joinedAt', sortDirection: 'desc' },
  { value: 'oldest', label: 'Oldest', sortKey: 'joinedAt', sortDirection: 'asc' },
  { value: 'itemLevel', label: 'Item level', sortKey: 'itemLevel', sortDirection: 'desc' },
] as const;

export type RosterSort = (typeof ROSTER_SORTS)[number];

export interface MemberTalentSummary {
  trees: { name: string; points: number }[];
  /** When Battle.net was asked. */
  fetchedAt: number | null;
}

/** A member's recipes by profession. */
export function knownRecipes(
  groups: Read<typeof members.recipes.read>,
): ReadonlyMap<string, string[]> {
  return new Map(groups.map(({ profession, names }) => [profession, names]));
}

/** By member key. */
export function talentsByMember(
  panel: Pick<GuildPanelSource, 'members'>,
): ReadonlyMap<string, MemberTalentSummary> {
  return new Map(
    panel.members.flatMap(({ name, profile }) =>
      profile?.talents.length
        ? [[memberKey(name), { trees: profile.talents, fetchedAt: profile.fetchedAt }]]
        : [],
    ),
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
    .map(capitalized)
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
