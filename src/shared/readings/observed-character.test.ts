import { expect, test } from 'vitest';
import type { CharacterObservation } from '../channels/account';
import { characterLinkSuggestion, guideCharacterMismatch } from './observed-character';

const NOW = 1_800_000_000_000;

const seen = (
  identity: Partial<CharacterObservation['identity']> = {},
  rest: Partial<CharacterObservation> = {},
): CharacterObservation => ({
  identity: { name: 'Miravel', serverId: 1301, classId: 'cleric', ...identity },
  source: 'entry',
  playSessionId: 'one',
  observedAt: NOW,
  ...rest,
});

test.each([
  ['just now', seen(), true],
  ['a minute ago', seen({}, { observedAt: NOW - 60_000 }), true],
  ['longer ago', seen({}, { observedAt: NOW - 60_001 }), false],
  ['in the future', seen({}, { observedAt: NOW + 1 }), false],
  ['remembered', seen({}, { source: 'remembered' }), false],
  ['without a server', seen({ serverId: null }), false],
  ['on an unknown server', seen({ serverId: 9 }), false],
  ['never', null, false],
])('a character seen %s is offered: %s', (_, observation, offered) => {
  const suggestion = characterLinkSuggestion(observation, NOW);
  expect(suggestion).toEqual(
    offered ? { name: 'Miravel', serverId: 1301, classId: 'cleric', region: 'eu' } : null,
  );
});

test.each([
  ['itself', seen(), false],
  ['itself without a known class', seen({ classId: '' }), false],
  ['itself without a known server', seen({ serverId: null }), false],
  ['another name', seen({ name: 'miravel' }), true],
  ['another server', seen({ serverId: 1302 }), true],
  ['another class', seen({ classId: 'ranger' }), true],
  ['another name, too long ago', seen({ name: 'Mo' }, { observedAt: NOW - 60_001 }), false],
])('against a guide of the character, %s is a mismatch: %s', (_, observation, mismatch) => {
  const character = { name: 'Miravel', serverId: 1301, region: 'eu', classId: 'cleric' };
  expect(guideCharacterMismatch(character, observation, NOW)).toBe(mismatch);
});
