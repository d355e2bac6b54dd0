/*
 * Defines the trade board and fills it for one guild. Written offers and computed leftovers become
 * open listings, spread over the members and over the past days, and a few finished ones of the
 * first member come before them. Expiry is never stored: isAvailable works it out from the
 * publishing time, so a listing can keep the status available and still be over.
 */
import { memberships } from './guilds';
import { namedItem } from './names';
import { defineTable, type Entry } from './store';
import { DAY, HOUR, MINUTE } from './time';

/** An item on a guild's trade board. */
export interface Listing extends Entry {
  guildId: string;
  characterId: string;
  itemId: number;
  itemName: string;
  itemLink: string;
  quantity: number;
  kind: 'sale' | 'trade' | 'gift';
  /** For all of them together; 0 unless they are for sale. */
  priceCopper: number;
  note: string;
  status: 'available' | 'delivered' | 'withdrawn';
  publishedAt: number;
  /** The characters that want it. */
  interested: string[];
  /** Who published it names the request, so that a repetition publishes nothing. */
  requestId: string;
}

export const LISTED_FOR = 7 * DAY;

/**
 * Exactly seven days after publishing a listing is already over.
 */
export function isAvailable({ status, publishedAt }: Listing, now: number): boolean {
  return status === 'available' && publishedAt + LISTED_FOR > now;
}

const OFFERS: [
  name: string,
  kind: Listing['kind'],
  quantity: number,
  price: number,
  note: string,
][] = [
  ['Frostpetal', 'sale', 20, 45_000, ''],
  ['Mooncrag Longbow', 'trade', 1, 0, 'For a staff of the same quality.'],
  ['Runecloth Bag', 'gift', 4, 0, 'For whoever has none yet.'],
  ['Deepvein Bar', 'sale', 60, 312_500, 'Only together.'],
  ['Draught of Clear Sight', 'gift', 5, 0, ''],
  ['Signet of the Sunken Court', 'sale', 1, 21_500_000, ''],
  [
    "Oathbinder's Bulwark",
    'trade',
    1,
    0,
    'Any good two-handed weapon will do, or ten of the draughts that we drink before every single raid.',
  ],
  ['Frostpetal', 'sale', 100, 198_033, 'Fresh from the north.'],
];

/** What else lies around in the bags of the guild: enough for more than one page. */
const LEFTOVERS = ['Bolt of Emberweave', 'Deepvein Bar', 'Frostpetal', "Quartermaster's Satchel"];
const LEFTOVER_OFFERS = 32;

/**
 * Computes an offer from its place alone, so it is the same on each run. Quantities lie between 5
 * and 40, and every fifth place is a gift. Place 6 gives 5 + 42 % 36 = 11 Frostpetal for 11 * 9 *
 * 100 = 9900 copper in all.
 */
function leftover(place: number): (typeof OFFERS)[number] {
  const quantity = 5 + ((place * 7) % 36);
  const name = LEFTOVERS[place % LEFTOVERS.length]!;
  return place % 5 === 0
    ? [name, 'gift', quantity, 0, '']
    : [name, 'sale', quantity, quantity * (place + 3) * 100, ''];
}

/** Offers of the first member that are over. */
const OVER = [
  { itemName: 'Runecloth Bag', status: 'delivered', days: 9 },
  { itemName: 'Mooncrag Longbow', status: 'available', days: 8 },
  { itemName: 'Draught of Clear Sight', status: 'withdrawn', days: 12 },
] as const;

export const listings = defineTable<Listing>('listings', ({ now, rows }) => {
  const members = rows(memberships).filter(({ guildId, accountId }) => {
    return guildId === 'longway' && accountId;
  });
  const leftovers = Array.from({ length: LEFTOVER_OFFERS }, (_, place) => leftover(place));
  // The hours jump about between 2 and 150, which with the minutes stays below the 168 of
  // LISTED_FOR, so all of these are open. Index 6 was published 8 hours and 6 minutes ago. Zero,
  // one or two members are interested, in turn.
  const open = [...OFFERS, ...leftovers].map(
    ([itemName, kind, quantity, priceCopper, note], index) => ({
      characterId: members[(index * 3) % members.length]!.characterId,
      itemName,
      quantity,
      kind,
      priceCopper,
      note,
      status: 'available' as const,
      publishedAt: now - (((index * 26) % 150) + 2) * HOUR - index * MINUTE,
      interested: members.slice(5, 5 + (index % 3)).map(({ characterId }) => characterId),
    }),
  );
  // The one with status available is 8 days old and so over by time alone.
  const over = OVER.map(({ itemName, status, days }) => ({
    characterId: members[0]!.characterId,
    itemName,
    quantity: 1,
    kind: 'gift' as const,
    priceCopper: 0,
    note: '',
    status,
    publishedAt: now - days * DAY,
    interested: [],
  }));
  // The finished ones take the first ids, listing0 to listing2. An item name that isn't in the
  // catalogue throws here.
  return [...over, ...open].map((offer, index): Listing => {
    const { id: itemId } = namedItem(offer.itemName);
    const id = `listing${index}`;
    return { id, guildId: 'longway', itemId, itemLink: `item:${itemId}`, requestId: id, ...offer };
  });
});
