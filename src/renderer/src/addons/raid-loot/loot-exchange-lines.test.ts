import { expect, test } from 'vitest';
import {
  isStagedLine,
  managedLootAttempt,
  managedLootContext,
  rollProposal,
} from './loot-exchange-lines';
import { matchingSavedResult } from './managed-loot';
import { recipientId, suggestedRecipient } from './suggested-recipient';

const TOKEN = 'ab'.repeat(16);
const ID = '0a1b2c3d-4e5f-4a6b-8c7d-0123456789ab';
const OTHER_ID = '1a1b2c3d-4e5f-4a6b-8c7d-0123456789ab';
const copy = {
  copyId: '11111111-2222-4333-8444-555555555555',
  revision: 3,
  version: 7,
  itemId: 910005,
  rollPhase: 'soft_reserve' as const,
  attempt: 1,
  requiresStagedEligibility: false,
};
const context = managedLootAttempt(TOKEN, 2, copy);
const line = (result: string, id = ID) => `BVLP1;${id};${context};${result}`;

test('a context line says which state of a copy it is about, always in the same words', async () => {
  const first = await managedLootContext(TOKEN, 2, copy);
  expect(first).toMatch(
    /^BVLC1;[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12};(?:[^;]+;){7}1$/,
  );
  expect(await managedLootContext(TOKEN, 2, copy)).toBe(first);
  const later = await managedLootContext(TOKEN, 2, { ...copy, version: 8 });
  expect(later.split(';')[1]).not.toBe(first.split(';')[1]);
  expect(isStagedLine(first, context)).toBe(true);
  expect(isStagedLine(later, context)).toBe(false);
  const restricted = managedLootAttempt(TOKEN, 2, { ...copy, requiresStagedEligibility: true });
  expect(restricted).toBe(`${context};restricted`);
});

test.each([
  [`  ${line('no_winner')}\n`, { kind: 'no_winner', sourceId: ID }],
  [line("winner;Zoë d'Arc-Silver"), { kind: 'winner', name: "Zoë d'Arc-Silver", sourceId: ID }],
  [line(`winner;${'n'.repeat(120)}`), { kind: 'winner', name: 'n'.repeat(120), sourceId: ID }],
])('takes %j', (text, proposal) => {
  expect(rollProposal(text, context)).toEqual(proposal);
});

test.each([
  line('no_winner;'),
  line('winner;'),
  line('winner; Zoë'),
  line(`winner;${'n'.repeat(121)}`),
  line('winner;Zo|ë'),
  line('winner;Zo\u200dë'),
  line('winner;Zo`ë'),
  line('winner;Zoë', ID.toUpperCase()),
  line('winner;Zoë').replace('BVLP1', 'BVLC1'),
  line('winner;Zoë').replace(';1;winner', ';2;winner'),
  line('no_winner').padEnd(513),
  'BVLP1',
  '',
])('refuses %j', (text) => {
  expect(rollProposal(text, context)).toBeNull();
});

test('saved results agree when they name the same winner, and the newest one counts', () => {
  const saved = (...lines: unknown[]) => matchingSavedResult(lines, context);
  expect(saved(line('winner;ZOË'), 5, 'noise', line('winner;Zoë', OTHER_ID))).toEqual({
    kind: 'winner',
    name: 'Zoë',
    sourceId: OTHER_ID,
  });
  expect(saved(line('winner;Zoë'), line('winner;Dorn'))).toBe('conflict');
  expect(saved(line('winner;Zoë'), line('no_winner'))).toBe('conflict');
  expect(saved('noise')).toBeNull();
  expect(matchingSavedResult([line('no_winner')], null)).toBeNull();
});

test('a name from the game stands for one recipient, or for nobody', () => {
  const who = (name: string, realm: string | null = null) => ({
    participantId: `${name}/${realm}`,
    name,
    realm,
  });
  const all = [who('Kestra', "Kel'Thas Vale"), who('Dorn', 'Forever'), who('Pip'), who('pip', 'B')];
  function suggested(name: string) {
    const recipient = suggestedRecipient(name, all, { realm: 'Ember Fall' });
    return recipient && recipientId(recipient);
  }
  expect(suggested(' KESTRA ')).toBe("Kestra/Kel'Thas Vale");
  expect(suggested('Kestra-KelThasVale')).toBe("Kestra/Kel'Thas Vale");
  expect(suggested('Dorn-EmberFall')).toBe('Dorn/Forever');
  expect(suggested('Kestra-EmberFall')).toBeUndefined();
  expect(suggested('Pip')).toBeUndefined();
  expect(suggested('Pip-B')).toBe('pip/B');
});
