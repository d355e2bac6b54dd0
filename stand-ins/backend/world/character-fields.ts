import { classesOf } from './classes';
import type { GameSlug } from './games';
import { GAMES } from './games';

interface Option {
  value: string;
  label: string;
  icon?: string;
}

const options = (...labels: string[]): Option[] =>
  labels.map((label) => ({ value: label.toLowerCase().replace(/\W/g, ''), label }));

const FACTIONS = options('Alliance', 'Horde');

const RACES: Record<string, Option[]> = {
  alliance: options('Human', 'Dwarf', 'Night Elf', 'Gnome'),
  horde: options('Orc', 'Undead', 'Tauren', 'Troll'),
};

export const raceName = (race: unknown) =>
  Object.values(RACES)
    .flat()
    .find(({ value }) => value === race)?.label;

/** Which classes aren't for everybody, by race. */
const CLOSED: Record<string, string[]> = {
  human: ['hunter', 'shaman', 'druid'],
  dwarf: ['mage', 'warlock', 'shaman', 'druid'],
  nightelf: ['paladin', 'mage', 'warlock', 'shaman'],
  gnome: ['paladin', 'hunter', 'priest', 'shaman', 'druid'],
  orc: ['paladin', 'priest', 'mage', 'druid'],
  undead: ['paladin', 'hunter', 'shaman', 'druid'],
  tauren: ['paladin', 'rogue', 'priest', 'mage', 'warlock'],
  troll: ['paladin', 'warlock', 'druid'],
};

/** What a new character of a game has to tell about itself. */
export function characterFieldsOf(gameSlug: GameSlug) {
  if (gameSlug !== 'wow-forever') return [];
  const classes = classesOf(GAMES[gameSlug].id).map(({ classKey, metadata }) => ({
    value: classKey,
    label: metadata.label,
    icon: metadata.icon,
  }));
  const field = (configKey: string, label: string, displayOrder: number, more: object) => ({
    configKey,
    jsonValue: { required: true, fieldType: 'select', label, displayOrder, ...more },
  });
  return [
    field('class.class', 'Class', 30, {
      validation: { options: classes },
      dependsOn: 'race.race',
      dependsOnOptions: Object.fromEntries(
        Object.entries(CLOSED).map(([race, closed]) => [
          race,
          classes.filter(({ value }) => !closed.includes(value)),
        ]),
      ),
    }),
    field('faction.faction', 'Faction', 10, { validation: { options: FACTIONS } }),
    field('race.race', 'Race', 20, {
      validation: { options: Object.values(RACES).flat() },
      dependsOn: 'faction.faction',
      dependsOnOptions: RACES,
    }),
    { configKey: 'stats.level', jsonValue: { fieldType: 'number', label: 'Level' } },
  ];
}
