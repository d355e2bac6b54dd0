import type { ManagedRaidLoot, ReservationsResult } from '@/shared/addon/addon-reservations';
import { boundedText } from '@/shared/addon/addon-text';
import { isFiniteNumber, isRecord } from '@/shared/value-rules';
import { installedAddonsPath, writeAddonDataFile } from './addon-data-folder';
import { luaStringWithNul as luaString } from './lua-values';
import { managedRaidLoot } from './managed-raid-loot';

const MAX_RAIDS = 5;
const MAX_RESERVES = 80;
const MAX_ITEMS_PER_RESERVE = 10;

interface Reserve {
  name: string;
  itemIds: number[];
}

interface ReservationRaid {
  raidId: string;
  title: string;
  activityName: string;
  /** In epoch milliseconds. */
  scheduledAt: number;
  revision: number;
  reserves: Reserve[];
  hardReserves: { itemId: number; recipient: string }[];
  managedLoot?: ManagedRaidLoot;
}

function records(value: unknown): Record<string, unknown>[] {
  return Array.isArray(value) ? value.filter(isRecord) : [];
}

function reserve(entry: Record<string, unknown>): Reserve | null {
  // The label names the realm as well, which the game does not show among players of one.
  const label = boundedText(entry.name)?.split('-')[0];
  const name = boundedText(entry.characterName) ?? label;
  if (!name || !Array.isArray(entry.itemIds)) return null;
  const itemIds = entry.itemIds.filter((id) => Number.isInteger(id) && id > 0);
  return { name, itemIds: itemIds.slice(0, MAX_ITEMS_PER_RESERVE) };
}

function reservationRaid(raid: Record<string, unknown>): ReservationRaid | null {
  const raidId = boundedText(raid.raidId);
  const { scheduledAt } = raid;
  if (!raidId || !isFiniteNumber(scheduledAt) || !isFiniteNumber(raid.revision)) return null;
  const revision = Math.floor(raid.revision);
  const managedLoot = managedRaidLoot(raid.managedLoot, raidId, revision);
  return {
    raidId,
    title: boundedText(raid.title) ?? '',
    activityName: boundedText(raid.activityName) ?? '',
    scheduledAt,
    revision,
    reserves: records(Array.isArray(raid.reserves) && raid.reserves.slice(0, MAX_RESERVES))
      .map(reserve)
      .filter((entry) => entry !== null),
    hardReserves: records(raid.hardReserves).flatMap(({ itemId, recipient }) =>
      isWhole(itemId) ? { itemId, recipient: boundedText(recipient) ?? '' } : [],
    ),
    ...(managedLoot && { managedLoot }),
  };
}

function isWhole(value: unknown): value is number {
  return Number.isInteger(value);
}

export function reservationRaids(payload: unknown): ReservationRaid[] {
  const raids = isRecord(payload) && Array.isArray(payload.raids) ? payload.raids : [];
  return records(raids.slice(0, MAX_RAIDS))
    .map(reservationRaid)
    .filter((raid) => raid !== null);
}

/** For every reserved item, who reserved it and how often. */
function reservedItems(reserves: Reserve[]): Map<number, Map<string, number>> {
  const items = new Map<number, Map<string, number>>();
  for (const { name, itemIds } of reserves)
    for (const itemId of itemIds) {
      const players = items.get(itemId) ?? new Map<string, number>();
      items.set(itemId, players.set(name, (players.get(name) ?? 0) + 1));
    }
  return items;
}

/** A table of lines, indented by tabs below the line that opens it. */
function block(depth: number, opening: string, lines: string[]): string[] {
  const indent = '\t'.repeat(depth);
  return [`${indent}${opening}{`, ...lines.map((line) => `${indent}\t${line}`), `${indent}},`];
}

const luaList = (texts: Iterable<string>) => `{ ${[...texts].map(luaString).join(', ')} }`;

function managedLootLines(
  { controller, contexts, eligiblePlayers, restrictedItems }: ManagedRaidLoot,
  items: Map<number, Map<string, number>>,
): string[] {
  const repeated = [...items].flatMap(([itemId, players]) => {
    const counts = [...players].filter(([, count]) => count > 1);
    const entries = counts.map(([player, count]) => `[${luaString(player)}] = ${count}`);
    return entries.length > 0 ? `[${itemId}] = { ${entries.join(', ')} },` : [];
  });
  return [
    '\t\t\tmanagedLoot = {',
    `\t\t\t\tcontroller = ${luaString(controller)},`,
    ...block(
      4,
      'contexts = ',
      contexts.map((line) => `${luaString(line)},`),
    ),
    ...(eligiblePlayers
      ? block(
          4,
          'eligiblePlayers = ',
          Object.entries(eligiblePlayers).map(
            ([line, players]) => `[${luaString(line)}] = ${luaList(players)},`,
          ),
        )
      : []),
    ...(restrictedItems
      ? block(
          4,
          'restrictedItems = ',
          restrictedItems.map((itemId) => `[${itemId}] = true,`),
        )
      : []),
    ...block(4, 'reserveRolls = ', repeated),
    '\t\t\t},',
  ];
}

function raidLines(raid: ReservationRaid): string[] {
  const items = reservedItems(raid.reserves);
  return [
    '\t\t{',
    `\t\t\traidId = ${luaString(raid.raidId)},`,
    `\t\t\ttitle = ${luaString(raid.title)},`,
    `\t\t\tactivityName = ${luaString(raid.activityName)},`,
    `\t\t\tscheduledAt = ${Math.floor(raid.scheduledAt / 1000)},`,
    `\t\t\trevision = ${raid.revision},`,
    ...(raid.managedLoot ? managedLootLines(raid.managedLoot, items) : []),
    ...block(
      3,
      'reserves = ',
      [...items].map(([itemId, players]) => `[${itemId}] = ${luaList(players.keys())},`),
    ),
    ...block(
      3,
      'hardReserves = ',
      raid.hardReserves.map(({ itemId, recipient }) => `[${itemId}] = ${luaString(recipient)},`),
    ),
    '\t\t},',
  ];
}

/** The file that the game loads; without raids it clears what the game knew. */
export function reservationDataLua(raids: ReservationRaid[]): string {
  return [
    '-- Written by the Brevane app: the locked soft reserves of raids you',
    '-- organize. Manual edits are overwritten on the next sync.',
    ...(raids.length === 0
      ? ['BrevaneReservations = nil']
      : [
          'BrevaneReservations = {',
          '\tversion = 1,',
          '\traids = {',
          ...raids.flatMap(raidLines),
          '\t},',
          '}',
        ]),
    '',
  ].join('\n');
}

/** Shows the raid's reserves in the game. */
export function openReservations() {
  /** What the game should have by now. */
  let latest: ReservationRaid[] | null = null;

  async function write(raids: ReservationRaid[]) {
    if (await writeAddonDataFile('ReservationData.lua', reservationDataLua(raids)))
      console.info(`[addon-reservations] wrote ${raids.length} raid(s)`);
  }

  return {
    async writeAddonReservations(payload: unknown): Promise<ReservationsResult> {
      const raids = reservationRaids(payload);
      latest = raids;
      try {
        await write(raids);
      } catch (error) {
        return { ok: false, error: (error as Error).message };
      }
      return {
        ok: true,
        raids: raids.map(({ raidId, title, activityName, revision, managedLoot }) => ({
          raidId,
          title: title || activityName,
          revision,
          ...(managedLoot && { managedContexts: managedLoot.contexts }),
        })),
      };
    },

    /** Writes the last reserves again, for when they couldn't be written or were lost since. */
    async keepAddonReservations(): Promise<void> {
      if (latest && (await installedAddonsPath())) await write(latest);
    },
  };
}
