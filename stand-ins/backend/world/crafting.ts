/*
 * Fills a table with crafting requests of one guild, "longway", in several stages of work. Short
 * starting entries name people by their place in a filtered list of memberships, and the table's
 * builder turns those places into character ids and adds defaults for whatever an entry leaves
 * out. The guild's memberships have to come out in a stable order, because a place has no other
 * tie to a person.
 */
import { memberships } from './guilds';
import { WOW_ITEMS } from './names';
import { defineTable, type Entry } from './store';
import { HOUR } from './time';

/** What a member would like to have made. One that ended is gone. */
export interface CraftingRequest extends Entry {
  guildId: string;
  itemName: string;
  /**
   * Null when no sample item has exactly the requested name, as with a wish in free words.
   */
  itemId: number | null;
  quantity: number;
  profession: string | null;
  note: string | null;
  status:
    | 'open'
    | 'pending'
    | 'waiting_materials'
    | 'materials_ready'
    | 'in_progress'
    | 'pending_review'
    | 'ready_to_collect';
  requesterId: string;
  crafterId: string | null;
  /** The crafter who was asked before all others. */
  askedId: string | null;
  materialsSuppliedBy: 'crafter' | 'requester';
  /** How the guild wants a craft to be finished. */
  finishStep: 'review' | 'pickup';
  /** Whether finishing it takes notes that only the web app asks for. */
  finishesOnWeb: boolean;
  at: number;
}

/**
 * A place counts from zero, so `asked: 0` means the first member and not "nobody". Leaving a place
 * out is what gives null.
 */
type Start = Partial<CraftingRequest> & {
  itemName: string;
  /** By their places among the members. */
  requester: number;
  crafter?: number;
  asked?: number;
};

const STARTS: Start[] = [
  { itemName: 'Runecloth Bag', profession: 'Tailoring', quantity: 4, requester: 3 },
  {
    itemName: 'Draught of Clear Sight',
    profession: 'Alchemy',
    quantity: 10,
    requester: 0,
    crafter: 5,
    status: 'in_progress',
    materialsSuppliedBy: 'crafter',
  },
  {
    itemName: 'Lanternkeeper Blade',
    profession: 'Blacksmithing',
    requester: 9,
    note: 'I have the bars, and half of the gems.',
  },
  {
    itemName: 'Boots of the Patient Hunter',
    profession: 'Leatherworking',
    requester: 0,
    crafter: 11,
    status: 'ready_to_collect',
  },
  {
    itemName: 'Bolt of Emberweave',
    profession: 'Tailoring',
    quantity: 20,
    requester: 17,
    asked: 0,
    status: 'pending',
    note: 'For the new tabards.\nNo hurry, any time before the raid on Sunday is fine.',
  },
  {
    itemName: 'Deepvein Bar',
    profession: 'Blacksmithing',
    quantity: 40,
    requester: 7,
    crafter: 0,
    status: 'materials_ready',
  },
  {
    itemName: "Quartermaster's Satchel",
    profession: 'Leatherworking',
    requester: 2,
    crafter: 14,
    status: 'in_progress',
    finishStep: 'review',
  },
  {
    itemName: 'Hood of the Long Winter',
    profession: 'Tailoring',
    requester: 14,
    crafter: 8,
    status: 'waiting_materials',
  },
  {
    itemName: 'Cinderglass Staff',
    requester: 20,
    crafter: 3,
    status: 'pending_review',
    finishStep: 'review',
  },
  {
    itemName: 'Anything warm and waterproof for the long march north, whatever you have left over',
    requester: 6,
  },
];

export const craftingRequests = defineTable<CraftingRequest>('craftingRequests', (start) => {
  // The places in the starting entries count only members with an account. The highest one is 20,
  // so at least 21 such members must remain, or the lookup below fails on undefined.
  const members = start.rows(memberships).filter(({ guildId, accountId }) => {
    return guildId === 'longway' && accountId;
  });
  // The three places are taken out first so that they don't become fields of the row. What is left
  // is spread last, which lets an entry's own status or quantity replace the default. Ages grow by
  // nine hours from one hour: index 0 is 1 hour old, index 9 is 9 * 9 + 1 = 82 hours old.
  return STARTS.map(
    ({ requester, crafter, asked, ...request }, index): CraftingRequest => ({
      id: `craft${index}`,
      guildId: 'longway',
      itemId: WOW_ITEMS.find(({ name }) => name === request.itemName)?.id ?? null,
      quantity: 1,
      profession: null,
      note: null,
      status: 'open',
      requesterId: members[requester]!.characterId,
      crafterId: crafter === undefined ? null : members[crafter]!.characterId,
      askedId: asked === undefined ? null : members[asked]!.characterId,
      materialsSuppliedBy: 'requester',
      finishStep: 'pickup',
      finishesOnWeb: false,
      at: start.now - (index * 9 + 1) * HOUR,
      ...request,
    }),
  );
});
