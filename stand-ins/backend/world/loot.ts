import { guilds, memberships } from './guilds';
import { namedItem } from './names';
import { defineTable, type Entry } from './store';
import { DAY, HOUR, MINUTE } from './time';

export interface PriorityTier extends Entry {
  guildId: string;
  name: string;
  color: string;
  minimumBid: number;
}

/** An auction or a roll for one item. */
export interface LootSession extends Entry {
  guildId: string;
  kind: 'auction' | 'roll';
  itemId: number;
  itemName: string;
  quantity: number;
  opensAt: number;
  closesAt: number;
  /** What was decided; null while it is open or waits for a decision. */
  outcome: 'awaiting_distribution' | 'distributed' | 'cancelled' | 'no_winner' | null;
  winnerIds: string[];
  startingBid: number;
  minBidIncrement: number;
  entryFee: number;
  description: string;
}

/** A bid or a roll. */
export interface LootEntry extends Entry {
  sessionId: string;
  characterId: string;
  tierId: string;
  value: number;
  at: number;
}

export interface MetricChange extends Entry {
  guildId: string;
  characterId: string;
  amount: number;
  reason: string;
  at: number;
}

export interface Wish extends Entry {
  characterId: string;
  itemId: number;
  itemName: string;
  category: string;
  priority: number;
  notes: string | null;
  approved: boolean;
  createdAt: number;
}

export const priorityTiers = defineTable<PriorityTier>('priorityTiers', ({ rows }) =>
  rows(guilds).flatMap(({ id }) => [
    { id: `${id}-main`, guildId: id, name: 'Main spec', color: '#e8b04b', minimumBid: 50 },
    { id: `${id}-off`, guildId: id, name: 'Off spec', color: '#7aa7ff', minimumBid: 10 },
  ]),
);

const DROPS: Record<string, string[]> = {
  lanterns: [
    'Dawnbreaker Greatsword',
    "Tidecaller's Orb",
    'Ring of Borrowed Hours',
    'Ashen Veil Hood',
    'Breastplate of the Last Ferryman',
    'Longbow of the Ninth Watch',
    'Glassfeather Wings',
  ],
  longway: [
    'Lanternkeeper Blade',
    'Signet of the Sunken Court',
    'Mooncrag Longbow',
    "Oathbinder's Bulwark",
    'Hood of the Long Winter',
    'Cinderglass Staff',
  ],
};

export const lootSessions = defineTable<LootSession>('lootSessions', ({ now, random, rows }) =>
  rows(guilds).flatMap((guild) => {
    const active = rows(memberships).filter(
      ({ guildId, status }) => guildId === guild.id && status === 'active',
    );
    return (DROPS[guild.id] ?? []).map((name, index): LootSession => {
      const live = index < 4;
      const closesAt = live
        ? now + [3 * HOUR, 26 * HOUR, 45 * MINUTE, 2 * DAY][index]!
        : now - random.int(2, 40) * DAY;
      return {
        id: `${guild.id}-loot${index}`,
        guildId: guild.id,
        kind: index % 2 === 0 ? 'roll' : 'auction',
        itemId: namedItem(name).id,
        itemName: name,
        quantity: 1,
        opensAt: closesAt - 2 * DAY - HOUR,
        closesAt,
        outcome: live ? null : 'distributed',
        winnerIds: live ? [] : [random.pick(active).characterId],
        startingBid: 50,
        minBidIncrement: 5,
        entryFee: 0,
        description: '',
      };
    });
  }),
);

export const lootEntries = defineTable<LootEntry>('lootEntries', ({ now, random, rows }) =>
  rows(lootSessions).flatMap((session) =>
    rows(memberships)
      .filter(({ guildId, accountId, status }) => {
        const other = accountId !== 'mira' || session.closesAt < now;
        return guildId === session.guildId && status === 'active' && other && random.chance(0.2);
      })
      .map(
        ({ characterId }, index): LootEntry => ({
          id: `${session.id}-${characterId}`,
          sessionId: session.id,
          characterId,
          tierId: `${session.guildId}-${random.chance(0.7) ? 'main' : 'off'}`,
          value:
            session.kind === 'roll'
              ? random.int(1, 100)
              : session.startingBid + index * session.minBidIncrement,
          at: Math.min(now, session.closesAt) - random.int(1, 40) * HOUR,
        }),
      ),
  ),
);

export const metricChanges = defineTable<MetricChange>('metricChanges', ({ now, random, rows }) =>
  rows(memberships)
    .filter(({ accountId }) => accountId)
    .flatMap(({ guildId, characterId }) =>
      Array.from({ length: 12 }, (_, index): MetricChange => {
        const spent = random.chance(0.2);
        return {
          id: `${characterId}-change${index}`,
          guildId,
          characterId,
          amount: spent ? -random.int(5, 30) : random.int(8, 40),
          reason: spent ? 'Loot' : 'Attendance',
          at: now - (index * 6 + random.int(1, 5)) * DAY,
        };
      }),
    ),
);

export const wishes = defineTable<Wish>('wishes', ({ now }) => {
  const wish = (characterId: string, name: string, priority: number, approved = true): Wish => ({
    id: `${characterId}-wish${priority}`,
    characterId,
    itemId: namedItem(name).id,
    itemName: name,
    category: 'Equipment',
    priority,
    notes: null,
    approved,
    createdAt: now - priority * DAY,
  });
  return [
    wish('aion0', 'Dawnbreaker Greatsword', 5),
    wish('aion0', 'Ring of Borrowed Hours', 4),
    wish('aion0', 'Glassfeather Wings', 2, false),
    wish('wow0', 'Cinderglass Staff', 5),
    wish('wow0', 'Signet of the Sunken Court', 3, false),
  ];
});
