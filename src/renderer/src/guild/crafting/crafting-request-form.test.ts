import { expect, test } from 'vitest';
import { type CraftingRequestDraft, draftProblem, requestArgs } from './crafting-request-form';

const draft: CraftingRequestDraft = {
  itemName: ' Runecloth Bag ',
  quantity: 1,
  crafterId: '',
  profession: '',
  materials: 'requester',
  note: '  ',
};

test.each<[Partial<CraftingRequestDraft>, string | null]>([
  [{}, null],
  [{ itemName: '  ', quantity: 0 }, 'Name the item you need.'],
  [{ itemName: 'Bag; please' }, expect.stringMatching(/^Item name contains invalid characters/)],
  [{ itemName: 'Bag!', quantity: 0 }, expect.stringMatching(/^Item name contains/)],
  [{ quantity: undefined }, 'Ask for 1 to 999.'],
  [{ quantity: 0 }, 'Ask for 1 to 999.'],
  [{ quantity: 1000, note: 'x'.repeat(1001) }, 'Ask for 1 to 999.'],
  [{ quantity: 2.5 }, 'Ask for 1 to 999.'],
  [{ quantity: 999 }, null],
  [{ note: 'x'.repeat(1001) }, 'Must be 1000 characters or less'],
])('%j: %s', (change, problem) => {
  expect(draftProblem({ ...draft, ...change })).toEqual(problem);
});

test('what was left open is not sent', () => {
  expect(requestArgs(draft, null)).toEqual({
    itemName: 'Runecloth Bag',
    quantity: 1,
    materialsSuppliedBy: 'requester',
  });
  const full = { ...draft, quantity: 3, profession: 'Tailoring', note: 'By\tnoon\nor later ' };
  expect(requestArgs(full, 'wow4')).toEqual({
    itemName: 'Runecloth Bag',
    quantity: 3,
    requiredProfession: 'Tailoring',
    notes: 'Bynoon\nor later',
    askedCrafterId: 'wow4',
    materialsSuppliedBy: 'requester',
  });
});
