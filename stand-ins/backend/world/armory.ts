import { AION_SERVER, characters } from './characters';
import { defineTable, type Entry } from './store';
import { DAY } from './time';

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

/** Characters that nobody at Brevane has added yet, one of them named like another's. */
const STRANGERS: ArmoryProfile[] = [
  {
    id: 'armory-namesake',
    name: 'Miravel',
    region: 'nae',
    serverId: 1101,
    serverName: 'Siel',
    classId: 'ranger',
    level: 38,
    itemLevel: 1480,
    combatPower: 96_000,
    nodeIds: [],
  },
  {
    id: 'armory-robin',
    name: 'Robin',
    region: 'eu',
    serverId: AION_SERVER,
    serverName: 'Siel',
    classId: 'chanter',
    level: 22,
    itemLevel: 610,
    combatPower: 31_000,
    nodeIds: [],
  },
];

export const armoryProfiles = defineTable<ArmoryProfile>('armoryProfiles', ({ rows }) => [
  ...rows(characters)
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
      nodeIds: id === 'aion0' ? ['11-98', '11-114'] : [],
    })),
  ...STRANGERS,
]);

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

export const guideSessions = defineTable<GuideSession>('guideSessions', ({ now }) => [
  {
    id: 'guidesession1',
    accountId: 'mira',
    guideKey: 'guide1',
    characterId: 'aion0',
    version: 1,
    confirmedNodeIds: [],
    confirmedAt: null,
    observedNodeIds: ['11-98', '11-114'],
    detailsObservedAt: now - DAY,
  },
]);
