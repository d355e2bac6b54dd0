import { expect, test } from 'vitest';
import { gameData } from '../backend/functions/game-data';
import { gameClasses, memberClass } from './game-classes';

const classesOf = (answer: unknown) => gameClasses(gameData.characterClasses.read(answer));
const classes = classesOf([
  { classKey: ' Death_Knight', metadata: { label: 'Death Knight', color: '', icon: 'dk.png' } },
  { classKey: 'mage', metadata: { label: 'Mage', specializations: [{ label: 'Frost' }, null] } },
  { classKey: 'rogue', metadata: {} },
  { classKey: '', metadata: { label: 'Nobody' } },
  'druid',
]);

test('keeps only classes that can be shown', () => {
  expect([...classes.keys()]).toEqual(['death_knight', 'mage']);
  expect(classes.get('mage')).toEqual({
    label: 'Mage',
    icon: null,
    color: null,
    specializations: [],
  });
  expect(classesOf(null).size).toBe(0);
});

test.each([
  ['DEATH_KNIGHT', 'Death Knight'],
  [' death knight ', 'Death Knight'],
  ['Mage', 'Mage'],
  ['Nobody', undefined],
  ['  ', undefined],
  [null, undefined],
])('a member of class %j is a %s', (name, label) => {
  expect(memberClass(classes, name)?.label).toBe(label);
});
