import { type Query, useQueries, useQueryClient } from '@tanstack/react-query';
import { refusalCode } from '@/lib/error-message-utils';
import { json, list, record, text } from '@/shared/readers';
import { send } from '../../backend/door';
import { guildMap, type OfCharacter } from '../../backend/functions/guild-map';
import { storedValue } from '../../ui/hooks/stored-value';
import { useStore } from '../../ui/hooks/use-store';

export const GUILD_MAP_KEY = ['vantor', 'guild-map'] as const;
const REPEAT_MS = 5000;
/** A refusal may pass as well. That of another account's character does when that one is back. */
const REPEAT_REFUSED_MS = 60_000;

const savedCharacters = json(list(record({ guildId: text, characterId: text })));

/** Who shares their location no more, while their guild has yet to hear of it. */
const leaving = storedValue('bv-vantor:leaving-map', savedCharacters);

/** Who was played on this computer, or taken off a map here: one choice holds for all of them. */
const played = storedValue('bv-vantor:played-characters', savedCharacters);

const without = (all: readonly OfCharacter[], { characterId }: OfCharacter) =>
  all.filter((other) => other.characterId !== characterId);

export function rememberPlayed(character: OfCharacter) {
  played.update((all) => [...without(all, character), character]);
}

/** Takes the player off the map with every character. The guilds are told by `useLeavingMap`. */
export function leaveMaps(character: OfCharacter) {
  rememberPlayed(character);
  leaving.set(played.current());
}

/** The other characters are back on the map as well, as far as their guilds take them. */
export async function returnToMaps(character: OfCharacter) {
  await send(guildMap.startSharing, character);
  leaving.set([]);
  const others = without(played.current(), character);
  await Promise.allSettled(others.map((other) => send(guildMap.startSharing, other)));
}

/** Tells the guilds as soon as they can be reached, also after a restart. */
export function useLeavingMap(): readonly OfCharacter[] {
  const cache = useQueryClient();
  const characters = useStore(leaving);
  useQueries({
    queries: characters.map((character) => ({
      queryKey: ['vantor', 'leaving-map', character],
      gcTime: 0,
      retry: false,
      refetchInterval: ({ state }: Query) =>
        refusalCode(state.error) === undefined ? REPEAT_MS : REPEAT_REFUSED_MS,
      refetchIntervalInBackground: true,
      async queryFn() {
        await send(guildMap.stopSharing, character);
        await cache.invalidateQueries({ queryKey: GUILD_MAP_KEY });
        leaving.update((all) => without(all, character));
        return null;
      },
    })),
  });
  return characters;
}

export function LeavingMap() {
  useLeavingMap();
  return null;
}
