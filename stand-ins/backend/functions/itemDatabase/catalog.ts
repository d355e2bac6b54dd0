/*
 * Answers questions about items from sample data: one item, a filtered list, where an item drops,
 * and the pictures of WoW items. The Aion 2 lookups work on the list from aionItems, which is put
 * together on the first call and then kept in made. Drops aren't stored: dropsOf takes them from a
 * pet's sources or makes them up with a generator created from the item's id, and sources cuts one
 * page out of the result.
 */
import { z } from 'zod';
import { GATHERED_ITEMS } from '@/shared/aion2-combat/gathered-items';
import { samplePets } from '../../../catalogues/sample-pets';
import { action } from '../../define';
import { itemPicture } from '../../world/item-pictures';
import { AION_ITEMS, type SampleItem, WOW_ITEMS } from '../../world/names';
import { createRandom } from '../../world/random';
import { WILD_MONSTERS } from '../../world/wild-monsters';

const DROPS_PER_PAGE = 20;
/**
 * A soul's id is this number plus the pet's id, so pet 7 has the soul 630020007. dropsOf relies on
 * the same sum to find the pet again.
 */
const FIRST_SOUL = 630_020_000;

const aion2Slug = z.literal('aion-2');

let made: readonly SampleItem[] | undefined;

/** The sample items, with everything that is gathered and every pet's soul. */
function aionItems() {
  if (made) return made;
  // A gathered item that the sample items already contain is left out, so its id isn't listed
  // twice and the sample's own rarity and kind count.
  const gathered = Object.entries(GATHERED_ITEMS)
    .filter(([, id]) => !AION_ITEMS.some((known) => known.id === id))
    .map(([name, id]): SampleItem => ({ id, name, rarity: 'common', kind: 'material' }));
  const souls = samplePets().map(
    ({ petId, name }): SampleItem => ({
      id: FIRST_SOUL + petId,
      name: `Soul of the ${name}`,
      rarity: 'rare',
      kind: 'vehiclesoul',
    }),
  );
  made = [...AION_ITEMS, ...gathered, ...souls];
  return made;
}

function itemRecord(item: SampleItem) {
  const { id, name, rarity } = item;
  return { internalKey: `${id}`, name, icon: itemPicture(item), rarity };
}

/** What the database calls the kinds of sample items. */
const CATEGORIES: Partial<Record<SampleItem['kind'], string>> = {
  material: 'misc',
  usable: 'usable',
  vehiclesoul: 'usable',
  currency: 'currency',
};

export const item = action({
  args: { gameSlug: aion2Slug, itemKey: z.string() },
  handler(_ctx, { itemKey }) {
    // The ids are compared as text, so the key "007" doesn't find item 7.
    const found = aionItems().find(({ id }) => `${id}` === itemKey);
    return found ? itemRecord(found) : null;
  },
});

export const items = action({
  args: {
    gameSlug: aion2Slug,
    search: z.string().min(1).optional(),
    category: z.enum(['misc', 'usable', 'currency']).optional(),
    subCategory: z.literal('vehiclesoul').optional(),
  },
  handler(_ctx, { search = '', category, subCategory }) {
    // Every name contains the empty search, and the other filters count only when given, so a call
    // without them returns the first 50 items. A kind that CATEGORIES lacks fits no category.
    const found = aionItems().filter(
      ({ name, kind }) =>
        name.toLowerCase().includes(search.toLowerCase()) &&
        (!category || CATEGORIES[kind] === category) &&
        (!subCategory || kind === subCategory),
    );
    return { items: found.slice(0, 50).map(itemRecord) };
  },
});

function dropsOf(itemId: number) {
  const pet = samplePets().find(({ petId }) => FIRST_SOUL + petId === itemId);
  // Souls are settled first, as their drops are known from the pet. parseInt reads the digits in
  // front, so a chance of "12%" becomes 0.12, and a source without a monster's id goes by its
  // name.
  if (pet) {
    return pet.sources.map(({ monsterId, name, level, chance }) => ({
      id: monsterId ?? name,
      name,
      level,
      dbType: 'npc',
      probability: Number.parseInt(chance, 10) / 100,
    }));
  }
  const { kind } = aionItems().find(({ id }) => id === itemId) ?? {};
  const gathered = Object.values(GATHERED_ITEMS).includes(itemId);
  // An unknown id has no kind, and what is gathered doesn't drop, so both end with an empty list.
  if (!kind || gathered) return [];
  const { int, shuffled } = createRandom(`drops of ${itemId}`);
  // Currency takes up to 50 monsters, enough to fill more than one page of 20.
  const monsters = shuffled(WILD_MONSTERS).slice(0, kind === 'currency' ? 50 : int(2, 12));
  // A probability is a whole number over 10,000, so 4500 becomes 0.45. The crate comes after the
  // monsters and has neither a level nor a probability.
  return [
    ...monsters.map(({ code, name, level }) => ({
      id: code,
      name,
      level,
      dbType: 'npc',
      probability: int(1, 9000) / 10_000,
    })),
    ...(kind === 'usable' ? [{ id: 'supply-crate', name: 'Supply Crate', dbType: 'object' }] : []),
  ];
}

export const sources = action({
  args: {
    gameSlug: aion2Slug,
    itemKey: z.string(),
    kind: z.literal('drops'),
    offset: z.number().int().nonnegative(),
  },
  handler(_ctx, { itemKey, offset }) {
    const drops = dropsOf(Number(itemKey));
    // With 45 drops, offset 20 ends at 40 and returns nextOffset 40; offset 40 returns the last
    // five and no nextOffset. With exactly 40 drops, the page from 20 is already the last.
    const end = offset + DROPS_PER_PAGE;
    return {
      items: drops.slice(offset, end),
      ...(end < drops.length && { nextOffset: end }),
    };
  },
});

export const images = action({
  args: { gameSlug: z.literal('wow-forever'), itemKeys: z.array(z.string().regex(/^\d+$/)).min(1) },
  // The pictures come in the order of WOW_ITEMS, not of the keys asked for, and a key without an
  // item is missing from the answer.
  handler: (_ctx, { itemKeys }) =>
    WOW_ITEMS.filter(({ id }) => itemKeys.includes(`${id}`)).map((item) => ({
      itemKey: `${item.id}`,
      icon: itemPicture(item),
      rarity: item.rarity,
    })),
});
