import { makeFunctionReference } from 'convex/server';

export type OfCharacter = { guildId: string; characterId: string };

export interface MemberLocation {
  characterId: string;
  name: string;
  uiMapId: number;
  /** Shares of that map's width and height. */
  x: number;
  y: number;
  seenAt: number;
  characterClass: string | null;
}

export const locationsQuery = makeFunctionReference<
  'query',
  OfCharacter & { now: number },
  MemberLocation[]
>('guildMap/locations:memberLocations');

export const startSharing = makeFunctionReference<'mutation', OfCharacter>(
  'guildMap/locations:startSharing',
);
export const stopSharing = makeFunctionReference<'mutation', OfCharacter>(
  'guildMap/locations:stopSharing',
);
