import { expect, test } from 'vitest';
import {
  inGameObservation,
  inGameRosterSavedAt,
  savedRosterMembers,
} from './use-saved-game-snapshot';

function saved(character: object, guild: object = { name: 'Guild' }) {
  const db = { character: { name: 'Anselm', ...character }, guild };
  return { found: true, account: null, filePath: null, updatedAt: null, db };
}

const members = (...names: string[]) => ({
  name: 'Guild',
  members: names.map((name) => ({ name })),
});

test.each<[string, ReturnType<typeof saved>, object | null]>([
  ['a longest name', saved({ name: 'a'.repeat(50) }), { characterName: 'a'.repeat(50) }],
  ['a name that is too long', saved({ name: 'a'.repeat(51) }), null],
  ['no name', saved({ name: ' ' }), null],
  ['blanks in a guild', saved({}, { name: ' The  Guild ' }), { guildName: 'The Guild' }],
  ['a longest guild', saved({}, { name: `${'g '.repeat(49)}  gg` }), { characterName: 'Anselm' }],
  ['a guild that is too long', saved({}, { name: 'g'.repeat(101) }), null],
  ['a roster of another realm', saved({}, members('Wren', 'ANSELM-Emberfall')), {}],
  ['a roster without the character', saved({}, members('Wren')), null],
  ['an empty roster', saved({}, members()), {}],
  [
    'odd values',
    saved({ classFile: 'DEATH KNIGHT', level: 1001, faction: 'Legion' }),
    {
      classFile: null,
      level: null,
      faction: null,
    },
  ],
  [
    'good values',
    saved({ classFile: 'DEMON_HUNTER', level: 60, faction: 'HORDE' }),
    {
      classFile: 'DEMON_HUNTER',
      level: 60,
      faction: 'horde',
    },
  ],
])('observes %s', (_name, snapshot, expected) => {
  const observation = inGameObservation(snapshot);
  if (expected) expect(observation).toMatchObject(expected);
  else expect(observation).toBeNull();
});

test('takes from a saved roster only what it can trust', () => {
  const guild = { updatedAt: 7, members: [{ name: ' Wren ', online: 1, level: '9' }, {}, 3] };
  const snapshot = saved({}, guild);
  expect(savedRosterMembers(snapshot.db)).toEqual([
    {
      name: 'Wren',
      level: 0,
      class: '',
      classFile: '',
      rankName: '',
      rankIndex: 0,
      online: false,
    },
  ]);
  expect(inGameRosterSavedAt(snapshot)).toBe(7000);
  expect(inGameRosterSavedAt(saved({}, { updatedAt: '7' }))).toBeNull();
});
