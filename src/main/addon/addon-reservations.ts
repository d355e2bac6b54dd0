import type { ReservationsResult } from '@/shared/addon/addon-reservations';
import { boundedText } from '@/shared/addon/addon-text';
import {
  array,
  forgiving,
  list,
  made,
  named,
  number,
  type Read,
  record,
  valid,
  where,
} from '@/shared/readers';
import { installedAddonsPath, writeAddonDataFile } from './addon-data-folder';
import { luaStringWithNul as luaString } from './lua-values';
import { type ManagedRaidLoot, managedRaidLoot } from './managed-raid-loot';

const MAX_RAIDS = 5;
const MAX_RESERVES = 80;
const MAX_ITEMS_PER_RESERVE = 10;

const name = boundedText();
const label = made(name, (given) => given ?? '');
const itemIds = list(where(number, (id) => Number.isInteger(id) && id > 0));

const reserve = where(
  made(
    record({ characterName: name, name: label, itemIds: made(array, itemIds) }),
    ({ characterName, name, itemIds }) => ({
      // The label names the realm as well, which the game does not show among players of one.
      name: characterName ?? name.split('-')[0] ?? '',
      itemIds: itemIds.slice(0, MAX_ITEMS_PER_RESERVE),
    }),
  ),
  ({ name }) => name !== '',
);
type Reserve = Read<typeof reserve>;

const reservationRaid = made(
  record({
    raidId: valid(name),
    title: label,
    activityName: label,
    /** In epoch milliseconds. */
    scheduledAt: number,
    revision: made(number, Math.floor),
    reserves: list(reserve, MAX_RESERVES),
    hardReserves: list(record({ itemId: where(number, Number.isInteger), recipient: label })),
    managedLoot: (value) => value,
  }),
  ({ managedLoot: loot, ...raid }) => {
    const managedLoot = managedRaidLoot(loot, raid.raidId, raid.revision);
    return { ...raid, ...(managedLoot && { managedLoot }) };
  },
);
type ReservationRaid = Read<typeof reservationRaid>;

export const reservationRaids = made(
  named('reservations', forgiving({ raids: list(reservationRaid, MAX_RAIDS) })),
  ({ raids }) => raids,
);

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
