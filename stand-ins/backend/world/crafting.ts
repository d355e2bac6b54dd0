import { memberships } from './guilds';
import { namedItem } from './names';
import { defineTable, type Entry } from './store';
import { HOUR } from './time';

/** What a member would like to have made. One that ended is gone. */
export interface CraftingRequest extends Entry {
  guildId: string;
  itemName: string;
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
  at: number;
}

type Start = Partial<CraftingRequest> & { itemName: string; requester: number; crafter?: number };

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
];

export const craftingRequests = defineTable<CraftingRequest>('craftingRequests', (start) => {
  const members = start.rows(memberships).filter(({ guildId, accountId }) => {
    return guildId === 'longway' && accountId;
  });
  return STARTS.map(
    ({ requester, crafter, ...request }, index): CraftingRequest => ({
      id: `craft${index}`,
      guildId: 'longway',
      itemId: namedItem(request.itemName).id,
      quantity: 1,
      profession: null,
      note: null,
      status: 'open',
      requesterId: members[requester]!.characterId,
      crafterId: crafter === undefined ? null : members[crafter]!.characterId,
      askedId: null,
      materialsSuppliedBy: 'requester',
      at: start.now - (index * 9 + 1) * HOUR,
      ...request,
    }),
  );
});
