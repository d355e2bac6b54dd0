/*
 * Defines the tables around loot and fills them with sample rows: sessions, the bids and rolls on
 * them, point changes and wishes. The seeds build on one another through rows, from guilds to
 * tiers and sessions, and from those with the memberships to entries. lootRanking decides who is
 * ahead, both for the winners seeded here and for sessions that end later, so a change to it
 * reaches both.
 */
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
  trait: string | null;
  quantity: number;
  opensAt: number;
  closesAt: number;
  /** Known already, but not yet open. */
  announced: boolean;
  /** What became of it; null until it has ended. */
  outcome: 'awaiting_distribution' | 'distributed' | 'cancelled' | 'no_winner' | null;
  /** How many can win. */
  places: number;
  startingBid: number;
  minBidIncrement: number;
  /** Members don't see one another's bids. */
  sealed: boolean;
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
  won: boolean;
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

/**
 * The order counts: lootRanking takes the position in the list as the rank, so Main spec has to
 * stay before Off spec. The ids are put together again in lootEntries.
 */
export const priorityTiers = defineTable<PriorityTier>('priorityTiers', ({ rows }) =>
  rows(guilds).flatMap(({ id }) => [
    { id: `${id}-main`, guildId: id, name: 'Main spec', color: '#e8b04b', minimumBid: 50 },
    { id: `${id}-off`, guildId: id, name: 'Off spec', color: '#7aa7ff', minimumBid: 10 },
  ]),
);

/**
 * What a sample session may set for itself. Only the name is required, since the item id is looked
 * up by it.
 */
type Drop = Partial<Omit<LootSession, 'id'>> & { itemName: string };

const ended: Drop['outcome'] = 'distributed';

/** The first four of each guild are open, the others are told apart by what is written here. */
const DROPS: Record<string, Drop[]> = {
  lanterns: [
    { itemName: 'Dawnbreaker Greatsword', trait: 'Attack speed' },
    { itemName: "Tidecaller's Orb", sealed: true },
    { itemName: 'Ring of Borrowed Hours', entryFee: 5 },
    {
      itemName: 'Ashen Veil Hood',
      description:
        'From the last temple evening.\nWhoever wins it, please give the old hood back to the guild bank, so that the next healer has something to start with.',
    },
    { itemName: 'Breastplate of the Last Ferryman', outcome: ended },
    { itemName: 'Longbow of the Ninth Watch', outcome: ended },
    { itemName: 'Glassfeather Wings', outcome: ended },
    { itemName: 'Staff of Quiet Mercy' },
    { itemName: 'Orichalcum Ore', quantity: 60, places: 3, outcome: 'awaiting_distribution' },
    { itemName: "Stormwarden's Mace", outcome: 'cancelled' },
    { itemName: 'Soul of the Grey Strider', outcome: ended, places: 2, quantity: 2 },
  ],
  longway: [
    { itemName: 'Lanternkeeper Blade' },
    { itemName: 'Signet of the Sunken Court' },
    { itemName: 'Mooncrag Longbow' },
    { itemName: "Oathbinder's Bulwark" },
    { itemName: 'Hood of the Long Winter', outcome: ended },
    { itemName: 'Cinderglass Staff', outcome: ended },
  ],
};

/**
 * Time left for the open sessions, by position. The length also marks where the announced ones
 * begin.
 */
const OPEN_FOR = [3 * HOUR, 26 * HOUR, 45 * MINUTE, 2 * DAY];

/**
 * Ids and kinds come from the position in DROPS: even places are rolls, odd ones auctions. Moving
 * an item therefore changes both, and lanterns-loot3 is named again in lootEntries.
 */
export const lootSessions = defineTable<LootSession>('lootSessions', ({ now, random, rows }) =>
  rows(guilds).flatMap(({ id: guildId }) =>
    (DROPS[guildId] ?? []).map((drop, index): LootSession => {
      const { itemName, outcome = null } = drop;
      // Sessions with an outcome closed days ago. Those past the end of OPEN_FOR have no entry
      // there and close in three days.
      const left = outcome ? -random.int(2, 40) * DAY : (OPEN_FOR[index] ?? 3 * DAY);
      // What still awaits distribution closed just 20 minutes ago, whatever was drawn above.
      const closesAt = outcome === 'awaiting_distribution' ? now - 20 * MINUTE : now + left;
      const announced = !outcome && index >= OPEN_FOR.length;
      // A session that isn't announced opens 49 hours before it closes. The additional hour
      // matters for the longest one: it closes in 48 hours and so has been open for one. The
      // outcome follows the spread because a draft may lack it, and the row needs null then.
      return {
        id: `${guildId}-loot${index}`,
        guildId,
        kind: index % 2 === 0 ? 'roll' : 'auction',
        itemId: namedItem(itemName).id,
        trait: null,
        quantity: 1,
        opensAt: announced ? now + 5 * HOUR : closesAt - 2 * DAY - HOUR,
        closesAt,
        announced,
        places: 1,
        startingBid: 50,
        minBidIncrement: 5,
        sealed: false,
        entryFee: 0,
        description: '',
        ...drop,
        outcome,
      };
    }),
  ),
);

/** The best first: who rolls for a higher tier comes before every lower one, a bid is a bid. */
export function lootRanking(
  { kind }: LootSession,
  entries: readonly LootEntry[],
  tiers: readonly PriorityTier[],
): LootEntry[] {
  // A lower position is a better rank, so the tier of each entry has to be in the list.
  const rank = ({ tierId }: LootEntry) => tiers.findIndex(({ id }) => id === tierId);
  // Each comparison that gives 0 hands over to the next: tier for rolls, then the higher value,
  // then the earlier time. A main spec roll of 12 beats an off spec roll of 98, but in an auction
  // 60 beats 55 in any tier. The result is a new array of the same entry objects.
  return entries.toSorted(
    (one, other) =>
      (kind === 'roll' ? rank(one) - rank(other) : 0) ||
      other.value - one.value ||
      one.at - other.at,
  );
}

/** Whom one may sign in as: they come to open loot with everything still to do. */
const PLAYED = ['mira', 'tamsin'];

export const lootEntries = defineTable<LootEntry>('lootEntries', ({ now, random, rows }) =>
  rows(lootSessions).flatMap((session) => {
    const { id: sessionId, guildId, kind, outcome, startingBid, minBidIncrement } = session;
    // Announced sessions can't have entries yet.
    if (session.opensAt > now) return [];
    const takePart = rows(memberships).filter((row) => {
      if (row.guildId !== guildId || row.status !== 'active') return false;
      // About one active member in five takes part. The accounts in PLAYED ignore the draw: they
      // are in every session with an outcome and in none without.
      const chosen = random.chance(0.2);
      return PLAYED.includes(row.accountId ?? '') ? outcome !== null : chosen;
    });
    // This member goes first in one open auction and bids the starting 50. Whoever follows bids 5
    // more than the one before, so a single further bidder is enough to outbid it.
    const outbid = sessionId === 'lanterns-loot3' ? 'lanterns-aion0' : null;
    const bidders = rows(memberships).filter(({ id }) => id === outbid);
    const entries = [...bidders, ...takePart].map(
      ({ characterId }, index): LootEntry => ({
        id: `${sessionId}-${characterId}`,
        sessionId,
        characterId,
        tierId: `${guildId}-${random.chance(0.7) ? 'main' : 'off'}`,
        value: kind === 'roll' ? random.int(1, 100) : startingBid + index * minBidIncrement,
        at: Math.min(now, session.closesAt) - random.int(1, 40) * HOUR,
        won: false,
      }),
    );
    // A cancelled session is over too, but it has no winners: the slice below is then empty.
    const handedOut = outcome === 'distributed' || outcome === 'awaiting_distribution';
    const tiers = rows(priorityTiers).filter((tier) => tier.guildId === guildId);
    const best = lootRanking(session, entries, tiers).slice(0, handedOut ? session.places : 0);
    // includes compares by identity, which works because lootRanking returns the very objects of
    // entries.
    return entries.map((entry) => ({ ...entry, won: best.includes(entry) }));
  }),
);

/** What coming to an activity earns. */
export const ATTENDANCE_REWARD = 10;

/**
 * Twelve changes per member with an account, the newest first. Each has its own stretch of six
 * days: the first lies 1 to 5 days back, the second 7 to 11, so their order is never mixed up.
 */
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

/**
 * The id contains the priority, so one character can't have two wishes of the same priority.
 */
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
