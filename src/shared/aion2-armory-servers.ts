export type ArmoryRegion = 'naw' | 'nae' | 'eu' | 'la' | 'as';

interface ArmoryServer {
  serverId: number;
  name: string;
  faction: 'elyos' | 'asmodians';
  region: ArmoryRegion;
  /** Whether it opened with the early access or at launch. */
  cohort: 'earlyAccess' | 'launch';
}

/** Servers come in pairs, one of each faction, which carry the same names in every region. */
const PAIRS = [
  ['Siel', 'Israphel'],
  ['Nezekan', 'Zikel'],
  ['Vaizel', 'Triniel'],
  ['Kaisinel', 'Lumiel'],
  ['Yustiel', 'Marchutan'],
  ['Ariel', 'Azphel'],
  ['Fregion', 'Ereshkigal'],
  ['Meslamtaeda', 'Beritra'],
  ['Hithanya', 'Nemon'],
  ['Nania', 'Hadala'],
  ['Tahavatha', 'Ludra'],
  ['Luteros', 'Ulgorn'],
  ['Phernos', 'Munin'],
  ['Daminu', 'Odar'],
  ['Kasaka', 'Zemurru'],
  ['Bakarma', 'Kromede'],
  ['Tsenka', 'Quai'],
  ['Kochi', 'Baba'],
  ['Ishtar', 'Fafnir'],
  ['Tiamat', 'Indnath'],
  ['Gauss', 'Agnita'],
] as const;

interface RegionServers {
  region: ArmoryRegion;
  /** The region's digit in a server id: faction, region, then the pair in two digits. */
  digit: number;
  pairs: number;
  earlyPairs: number;
}

const REGIONS: RegionServers[] = [
  { region: 'naw', digit: 2, pairs: 5, earlyPairs: 2 },
  { region: 'nae', digit: 1, pairs: 8, earlyPairs: 3 },
  { region: 'eu', digit: 3, pairs: 21, earlyPairs: 9 },
  { region: 'la', digit: 4, pairs: 6, earlyPairs: 2 },
  { region: 'as', digit: 5, pairs: 8, earlyPairs: 3 },
];

/** The servers of the global client. */
export const aion2ArmoryGlobalServers: readonly ArmoryServer[] = REGIONS.flatMap(
  ({ region, digit, pairs, earlyPairs }) =>
    PAIRS.slice(0, pairs).flatMap(([elyos, asmodians], index): ArmoryServer[] => {
      const cohort = index < earlyPairs ? 'earlyAccess' : 'launch';
      const id = digit * 100 + index + 1;
      return [
        { serverId: 1000 + id, name: elyos, faction: 'elyos', region, cohort },
        { serverId: 2000 + id, name: asmodians, faction: 'asmodians', region, cohort },
      ];
    }),
);

const BY_ID = new Map(aion2ArmoryGlobalServers.map((server) => [server.serverId, server]));

export function aion2ArmoryServer(serverId: number | null | undefined): ArmoryServer | undefined {
  return BY_ID.get(serverId as number);
}
