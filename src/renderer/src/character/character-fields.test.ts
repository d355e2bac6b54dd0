import { expect, test } from 'vitest';
import { characters } from '../backend/functions/characters';
import { lastPlayedCharacter, requiredChoices, shownChoices } from './character-fields';

const option = (label: string) => ({ value: label.toLowerCase().replace(' ', '_'), label });

const CONFIG = {
  characterFields: [
    {
      configKey: 'about.race',
      jsonValue: {
        required: true,
        fieldType: 'select',
        label: 'Race',
        displayOrder: '20',
        dependsOn: 'about.faction',
        dependsOnOptions: {
          alliance: [option('Human'), option('Night Elf'), { value: 'gnome' }],
          horde: [option('Orc')],
        },
      },
    },
    {
      configKey: 'about.faction',
      jsonValue: {
        required: true,
        fieldType: 'select',
        displayOrder: 10,
        validation: { options: [option('Alliance'), option('Horde')] },
      },
    },
    { configKey: 'about.title', jsonValue: { fieldType: 'select' } },
    { configKey: 'stats.level', jsonValue: { required: true, fieldType: 'number' } },
  ],
};

function shown(chosen: Record<string, string>, hints = {}) {
  return shownChoices(requiredChoices(characters.fields.read(CONFIG)), chosen, hints).map(
    ({ label, options, value }) => [label, options.map((one) => one.label).join(), value],
  );
}

test('only the required choices are asked for, in their order', () => {
  expect(shown({})).toEqual([
    ['about.faction', 'Alliance,Horde', ''],
    ['Race', '', ''],
  ]);
});

test('a choice follows the one that it depends on, and is dropped with it', () => {
  const elf = { 'about.race': 'night_elf' };
  expect(shown({ 'about.faction': 'alliance', ...elf })[1]).toEqual([
    'Race',
    'Human,Night Elf',
    'night_elf',
  ]);
  const hints = { faction: ['alliance'], race: ['orc'] };
  expect(shown({ 'about.faction': 'horde', ...elf }, hints)[1]).toEqual(['Race', 'Orc', '']);
});

test('the character that was played last fills in what it tells about itself', () => {
  const character = {
    name: ' Mirawen ',
    faction: 'Alliance',
    raceFile: 'NightElf',
    race: 7,
    classFile: 'MAGE',
    level: 0,
  };
  const last = lastPlayedCharacter({ character });
  expect(last).toMatchObject({ name: 'Mirawen', level: 0 });
  expect(shown({}, last!.hints).map(([, , value]) => value)).toEqual(['alliance', 'night_elf']);
  expect(lastPlayedCharacter({ character: { name: '  ' } })).toBeNull();
  expect(lastPlayedCharacter(null)).toBeNull();
});
