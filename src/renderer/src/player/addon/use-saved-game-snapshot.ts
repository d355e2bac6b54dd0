import { useQuery } from '@tanstack/react-query';
import { rosterNameKey } from '@/lib/backend-shared/rosterName';
import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import {
  flag,
  forgiving,
  list,
  made,
  matching,
  maybe,
  maybeWords,
  named,
  number,
  oneOf,
  or,
  type Read,
  record,
  text,
  whole,
  words,
} from '@/shared/readers';
import type { InGameObservation } from '../../backend/functions/admission';

export const SAVED_SNAPSHOT_QUERY_KEY = ['vantor', 'saved-game-snapshot'] as const;
export const SNAPSHOT_POLL_MS = 5000;
export const FACTIONS = ['alliance', 'horde', 'neutral'] as const;

/** What the addon saved in game. All readers share one answer, which follows the game's saves. */
export function useSavedGameSnapshot(enabled = true) {
  const { data, status, error } = useQuery({
    queryKey: SAVED_SNAPSHOT_QUERY_KEY,
    queryFn: () => window.bvVantor.getSavedSnapshot(),
    enabled,
    staleTime: 0,
    refetchInterval: SNAPSHOT_POLL_MS,
    // Who plays hardly ever looks at the page, and what another character asks for would wait.
    refetchIntervalInBackground: true,
  });
  return { snapshot: data ?? null, status, error: error?.message ?? null };
}

type Saved = AddonSavedSnapshot | null | undefined;

export const savedCharacter = named(
  'saved character',
  forgiving({
    name: maybeWords,
    realm: maybe(text),
    classFile: maybe(matching(/^[A-Za-z_]{1,30}$/)),
    level: maybe(whole(1, 1000)),
    faction: maybe(
      made(
        made(text, (faction) => faction.toLowerCase()),
        oneOf(...FACTIONS),
      ),
    ),
  }),
);

const rosterMember = made(
  record({
    name: words,
    level: or(number, 0),
    class: or(text, ''),
    classFile: or(text, ''),
    rank: or(text, ''),
    rankIndex: or(number, 0),
    online: flag,
  }),
  ({ rank: rankName, ...member }) => ({ ...member, rankName }),
);
export type SavedRosterMember = Read<typeof rosterMember>;

const savedGuild = named('saved guild', forgiving({ name: maybeWords, updatedAt: maybe(number) }));
const savedRoster = named('saved guild', forgiving({ members: list(rosterMember) }));

export function inGameCharacterName(snapshot: Saved): string | null {
  return savedCharacter(snapshot?.db?.character).name;
}

export function inGameGuildName(snapshot: Saved): string | null {
  return savedGuild(snapshot?.db?.guild).name;
}

/** In epoch milliseconds. */
export function inGameRosterSavedAt(snapshot: Saved): number | null {
  const { updatedAt } = savedGuild(snapshot?.db?.guild);
  return updatedAt && updatedAt * 1000;
}

export function savedRosterMembers(db: AddonSavedSnapshot['db'] | undefined): SavedRosterMember[] {
  return savedRoster(db?.guild).members;
}

/** Members of other realms carry their realm behind a hyphen. */
function nameWithoutRealm(name: string) {
  return name.split('-', 1)[0] ?? '';
}

const LONGEST_CHARACTER_NAME = 50;
const LONGEST_GUILD_NAME = 100;

/** Null while the save doesn't tell which character is in which guild, or contradicts itself. */
export function inGameObservation(snapshot: Saved): InGameObservation | null {
  const { name: characterName, realm: _, ...character } = savedCharacter(snapshot?.db?.character);
  const guildName = inGameGuildName(snapshot)?.replace(/\s+/g, ' ');
  if (!characterName || !guildName) return null;
  if (characterName.length > LONGEST_CHARACTER_NAME || guildName.length > LONGEST_GUILD_NAME) {
    return null;
  }
  const roster = savedRosterMembers(snapshot?.db);
  const key = rosterNameKey(characterName);
  const listed = roster.some(({ name }) => rosterNameKey(nameWithoutRealm(name)) === key);
  if (roster.length > 0 && !listed) return null;

  return { characterName, guildName, ...character };
}
