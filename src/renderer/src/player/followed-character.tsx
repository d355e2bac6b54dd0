import { createContext, type ReactNode, useContext } from 'react';
import type { DashboardCharacter } from '../backend/functions/dashboard';

/** The character whose guild the screens show: the account's active one, when it has a guild. */
export type FollowedCharacter = {
  characterId: string;
  characterName: string;
  guildId: string;
  guildName: string;
  gameSlug: string | null;
};

export function followedCharacter(character: DashboardCharacter | null): FollowedCharacter | null {
  if (!character?.guildId) return null;
  const { id, name, guildId, guildName, gameSlug } = character;
  return { characterId: id, characterName: name, guildId, guildName, gameSlug };
}

export const FollowedCharacterContext = createContext<FollowedCharacter | null>(null);

export function FollowedCharacterProvider({
  value,
  children,
}: {
  value: FollowedCharacter | null;
  children: ReactNode;
}) {
  return <FollowedCharacterContext value={value}>{children}</FollowedCharacterContext>;
}

export function useFollowedCharacter() {
  return useContext(FollowedCharacterContext);
}
