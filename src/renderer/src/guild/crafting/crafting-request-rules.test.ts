import { expect, test } from 'vitest';
import { type CraftingRequest, guildPanel } from '../../backend/functions/guild-panel';
import {
  requestedItem,
  requesterLabel,
  requestStatus,
  type ViewerPart,
  viewerPart,
} from './crafting-request-status';
import { nextStep, progressAction } from './crafting-request-steps';

function request(fields: Partial<CraftingRequest> = {}): CraftingRequest {
  const sent = { id: 'a', itemName: 'Runecloth Bag', status: 'open' };
  const [read] = guildPanel.data.read({ craftingRequests: [sent] }).craftingRequests;
  return { ...read!, requester: 'Ysolde', ...fields };
}

const made = { crafter: 'Ondine' };

test.each<[string, Partial<CraftingRequest>, ViewerPart, string | null, string | undefined]>([
  ['own', {}, 'requester', 'Waiting for a crafter to pick it up.', undefined],
  [
    'own, with a name',
    { askedCrafter: 'Sable' },
    'requester',
    'Waiting for Sable or another crafter to pick it up.',
    undefined,
  ],
  [
    'asked by nobody',
    { requester: '' },
    'asked',
    'A guildmate asked you by name. Claim it if you can make it.',
    undefined,
  ],
  ['of others', {}, null, 'A crafter with the right profession can pick this up.', undefined],
  [
    'claimed, yet open',
    { ...made },
    'crafter',
    'Start crafting when you have the materials.',
    undefined,
  ],
  [
    'with materials',
    { ...made, status: 'materials_ready' },
    'crafter',
    'Start crafting when you have the materials.',
    'start',
  ],
  [
    'under way',
    { ...made, status: 'in_progress' },
    'crafter',
    "Mark it ready when it's made.",
    'ready',
  ],
  [
    'to be reviewed',
    { ...made, status: 'in_progress', finishStep: 'review' },
    'crafter',
    "Send it for review when it's made.",
    'review',
  ],
  [
    'finished elsewhere',
    { ...made, status: 'in_progress', finishesOnWeb: true },
    'crafter',
    'Finish it in the web app. Your guild needs completion notes or confirmed materials first.',
    undefined,
  ],
  [
    'made',
    { ...made, status: 'ready_to_collect' },
    'requester',
    "It's made. Get it from Ondine in game, then mark it collected.",
    'collect',
  ],
  [
    'made, not confirmed',
    { ...made, status: 'ready_to_collect', finishesOnWeb: true },
    'requester',
    'The crafter still needs to add completion notes or confirm the materials. Ask an officer to reopen it.',
    undefined,
  ],
  [
    'in review',
    { ...made, status: 'pending_review' },
    'crafter',
    'Waiting for Ysolde to review it.',
    undefined,
  ],
  ['made for others', { ...made, status: 'ready_to_collect' }, null, null, undefined],
  ['another one makes', { ...made, status: 'in_progress' }, 'asked', null, undefined],
])('a request %s', (_name, fields, part, step, mutation) => {
  expect(nextStep(request(fields), part, null)).toBe(step);
  expect(progressAction(request(fields), part)?.mutation).toBe(mutation);
});

test.each<[Partial<CraftingRequest>, boolean, string, string]>([
  [{ status: 'pending' }, false, 'Open', 'neutral'],
  [{ status: 'waiting_materials' }, true, 'Needs materials', 'warning'],
  [{ status: 'waiting_materials' }, false, 'Needs materials', 'neutral'],
  [
    { status: 'waiting_materials', materialsSuppliedBy: 'crafter' },
    true,
    'Needs materials',
    'neutral',
  ],
  [{ status: 'sent_back_again' }, false, 'sent back again', 'neutral'],
  [{ status: 'constructor' }, false, 'constructor', 'neutral'],
])('the status of %o', (fields, mine, label, tone) => {
  expect(requestStatus(request(fields), mine)).toEqual({ label, tone });
});

test('the backend knows best what the viewer has to do with a request', () => {
  const own = request({ requester: 'Éloïse' });
  expect(viewerPart(own, 'e\u0301lo\u00efse')).toBe('requester');
  expect(viewerPart({ ...own, viewerPart: 'asked' }, 'Éloïse')).toBe('asked');
  expect(viewerPart(request(made), 'ONDINE')).toBe('crafter');
  expect(viewerPart(request(), 'Ondine')).toBeNull();
  expect(requesterLabel(request({ requester: '' }), null)).toBe('Former member');
});

test('an item looks as its own id says, else as its recipe does', () => {
  const catalog = {
    recipes: {
      'Runecloth Bag': ['Bags', 7, 1, [], 90],
      Enchantment: ['Bracers', 0, 1, [], 91],
    },
    items: { 7: ['Runecloth Bag', 'common', 70], 8: ['Other', 'rare', 80] },
  } as const;
  const look = (fields: Partial<CraftingRequest>) => requestedItem(request(fields), catalog);
  expect(look({})).toEqual({ iconId: 70, quality: 'common' });
  expect(look({ itemId: 8 })).toEqual({ iconId: 80, quality: 'rare' });
  expect(look({ itemName: 'Enchantment' })).toEqual({ iconId: 91, quality: undefined });
  expect(look({ itemName: 'toString' })).toEqual({ iconId: 0, quality: undefined });
  expect(requestedItem(request({ itemId: 8 }), null)).toEqual({ iconId: 0, quality: undefined });
});
