import { AION_SERVER, characters } from './characters';
import { defineTable, type Entry } from './store';

/** A character in the game's public armory, whether or not anyone at Brevane owns it. */
export interface ArmoryProfile extends Entry {
  name: string;
  region: string;
  serverId: number;
  serverName: string;
  classId: string | null;
  level: number;
  itemLevel: number;
  combatPower: number | null;
  /** The Daevanion nodes that the character has taken. */
  nodeIds: string[];
}

export const armoryProfiles = defineTable<ArmoryProfile>('armoryProfiles', ({ rows }) =>
  rows(characters)
    .filter(({ gameSlug }) => gameSlug === 'aion-2')
    .map(({ id, name, classId, level, itemLevel, combatPower }) => ({
      id: `armory-${id}`,
      name,
      region: 'eu',
      serverId: AION_SERVER,
      serverName: 'Siel',
      classId,
      level,
      itemLevel,
      combatPower,
      nodeIds: [],
    })),
);

/** Which armory profile belongs to which character of the world. */
export interface ArmoryLink extends Entry {
  accountId: string;
  characterId: string;
  profileId: string;
}

export const armoryLinks = defineTable<ArmoryLink>('armoryLinks', () => [
  { id: 'link1', accountId: 'mira', characterId: 'aion0', profileId: 'armory-aion0' },
]);

/** A Daevanion guide that a character follows. */
export interface GuideSession extends Entry {
  accountId: string;
  guideKey: string;
  characterId: string;
  version: number;
  confirmedNodeIds: string[];
  confirmedAt: number | null;
  observedNodeIds: string[];
  detailsObservedAt: number | null;
}

export const guideSessions = defineTable<GuideSession>('guideSessions');
