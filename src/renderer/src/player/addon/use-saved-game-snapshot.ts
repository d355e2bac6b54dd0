import { useQuery } from '@tanstack/react-query';
import { rosterNameKey } from '@/lib/backend-shared/rosterName';
import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import type { InGameObservation } from '../../backend/functions/admission';

export type { AddonSavedSnapshot };

export const SAVED_SNAPSHOT_QUERY_KEY = ['vantor', 'saved-game-snapshot'] as const;
export const SNAPSHOT_POLL_MS = 5000;
export const FACTIONS = ['alliance', 'horde', 'neutral'] as const;

export interface SavedRosterMember {
  name: string;
  level: number;
  class: string;
  classFile: string;
  rankName: string;
  rankIndex: number;
  online: boolean;
}

/** What the addon saved in game. All readers share one answer, which follows the game's saves. */
export function useSavedGameSnapshot(enabled = true) {
  const { data, status, error } = useQuery({
    queryKey: SAVED_SNAPSHOT_QUERY_KEY,
    queryFn: () => window.bvVantor.getSavedSnapshot(),
    enabled,
    staleTime: 0,
    refetchInterval: SNAPSHOT_POLL_MS,
  });
  return { snapshot: data ?? null, status, error: error?.message ?? null };
}

type SavedTable = Record<string, unknown>;
type Saved = AddonSavedSnapshot | null | undefined;

/** The game's file may hold anything, so every value is checked where it is taken out. */
function savedTable(value: unknown): SavedTable | null {
  return typeof value === 'object' && value !== null ? (value as SavedTable) : null;
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');
const numberOf = (value: unknown) => (typeof value === 'number' ? value : 0);

function savedName(snapshot: Saved, table: 'character' | 'guild') {
  return textOf(savedTable(snapshot?.db?.[table])?.name).trim() || null;
}

export function inGameCharacterName(snapshot: Saved): string | null {
  return savedName(snapshot, 'character');
}

export function inGameGuildName(snapshot: Saved): string | null {
  return savedName(snapshot, 'guild');
}

/** In epoch milliseconds. */
export function inGameRosterSavedAt(snapshot: Saved): number | null {
  const seconds = savedTable(snapshot?.db?.guild)?.updatedAt;
  return typeof seconds === 'number' ? seconds * 1000 : null;
}

export function savedRosterMembers(db: AddonSavedSnapshot['db'] | undefined): SavedRosterMember[] {
  const members = savedTable(db?.guild)?.members;
  if (!Array.isArray(members)) return [];
  return members.flatMap((entry: unknown) => {
    const member = savedTable(entry);
    const name = textOf(member?.name).trim();
    if (!member || !name) return [];
    return [
      {
        name,
        level: numberOf(member.level),
        class: textOf(member.class),
        classFile: textOf(member.classFile),
        rankName: textOf(member.rank),
        rankIndex: numberOf(member.rankIndex),
        online: member.online === true,
      },
    ];
  });
}

/** Members of other realms carry their realm behind a hyphen. */
function nameWithoutRealm(name: string) {
  return name.split('-', 1)[0] ?? '';
}

const LONGEST_CHARACTER_NAME = 50;
const LONGEST_GUILD_NAME = 100;

/** Null while the save doesn't tell which character is in which guild, or contradicts itself. */
export function inGameObservation(snapshot: Saved): InGameObservation | null {
  const character = savedTable(snapshot?.db?.character);
  const characterName = inGameCharacterName(snapshot);
  const guildName = inGameGuildName(snapshot)?.replace(/\s+/g, ' ');
  if (!character || !characterName || !guildName) return null;
  if (characterName.length > LONGEST_CHARACTER_NAME || guildName.length > LONGEST_GUILD_NAME) {
    return null;
  }
  const roster = savedRosterMembers(snapshot?.db);
  const key = rosterNameKey(characterName);
  const listed = roster.some(({ name }) => rosterNameKey(nameWithoutRealm(name)) === key);
  if (roster.length > 0 && !listed) return null;

  const { classFile, level } = character;
  const faction = textOf(character.faction).toLowerCase();
  return {
    characterName,
    guildName,
    classFile: /^[A-Za-z_]{1,30}$/.test(textOf(classFile)) ? textOf(classFile) : null,
    level:
      Number.isInteger(level) && numberOf(level) >= 1 && numberOf(level) <= 1000
        ? numberOf(level)
        : null,
    faction: FACTIONS.find((known) => known === faction) ?? null,
  };
}
