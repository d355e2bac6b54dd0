import { useConvex } from 'convex/react';
import { makeFunctionReference } from 'convex/server';
import { useState } from 'react';
import { useLiveQuery } from '../backend/use-live-query';
import { dashboardShell } from './backend-functions';

/** One of the account's characters; the backend keeps which of them the app follows. */
export interface FollowableCharacter {
  characterId: string;
  characterName: string;
  guild: { name: string } | null;
  game: { name: string; slug: string };
}

const followable = makeFunctionReference<'query', Record<string, never>, FollowableCharacter[]>(
  'characters/following:followable',
);

export const followCharacter = makeFunctionReference<'mutation', { characterId: string }>(
  'characters/following:follow',
);

export function useCharacterContext() {
  const backend = useConvex();
  const { data: characters } = useLiveQuery(followable, {});
  const [switchingTo, setSwitchingTo] = useState<string | null>(null);
  const [switchError, setSwitchError] = useState<string | null>(null);

  /** Tells whether it worked; it never fails otherwise. */
  async function switchCharacter({ characterId }: Pick<FollowableCharacter, 'characterId'>) {
    setSwitchingTo(characterId);
    setSwitchError(null);
    try {
      await backend.mutation(followCharacter, { characterId });
      // The switch is over when the dashboard is the new character's.
      await backend.query(dashboardShell, {});
      return true;
    } catch {
      setSwitchError("Couldn't switch character. Try again.");
      return false;
    } finally {
      setSwitchingTo(null);
    }
  }

  return { characters, switchingTo, switchError, switchCharacter };
}
