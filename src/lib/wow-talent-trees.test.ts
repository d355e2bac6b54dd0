import { expect, test } from 'vitest';
import { rankedSpecialization } from './guild-rankings/appearance';

const SPECIALIZATIONS = [
  { value: 'beast_mastery', label: 'Beast Mastery' },
  { value: 'fire', label: 'Fire' },
  { value: 'fire-mage', label: 'Elemental' },
];

test.each([
  ['Beast-Mastery', 'beast_mastery'],
  [' beast mastery', 'beast_mastery'],
  ['fire-mage', 'fire-mage'],
  ['Fire-Wizard', 'fire'],
  [['elemental', 'BeastMastery'], 'beast_mastery'],
  ['fire-', 'fire'],
  ['frost-fire', undefined],
  [[7, null], undefined],
  [undefined, undefined],
])('%j is shown as %s', (selected, value) => {
  expect(rankedSpecialization(SPECIALIZATIONS, selected)?.value).toBe(value);
});
