import { memberships } from './guilds';
import { namedItem } from './names';
import { defineTable, type Entry } from './store';
import { DAY, HOUR } from './time';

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
];

export const listings = defineTable<Listing>('listings', ({ now, rows }) => {
  const members = rows(memberships).filter(({ guildId, accountId }) => {
    return guildId === 'longway' && accountId;
  });
  return OFFERS.map(([itemName, kind, quantity, priceCopper, note], index): Listing => {
    const { id: itemId } = namedItem(itemName);
    return {
      id: `listing${index}`,
      guildId: 'longway',
      characterId: members[index * 3]!.characterId,
      itemId,
      itemName,
      itemLink: `item:${itemId}`,
      quantity,
      kind,
      priceCopper,
      note,
      status: 'available',
      publishedAt: now - (index * 26 + 2) * HOUR,
      interested: members.slice(5, 5 + (index % 3)).map(({ characterId }) => characterId),
      requestId: `listing${index}`,
    };
  });
});
