import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import { isRecord } from '@/shared/value-rules';
import type { CharacterField, FieldOption } from '../backend/functions/characters';

/** A choice that every character of the game has to make. */
export interface RequiredChoice {
  key: string;
  /** The last part of the key. */
  name: string;
  label: string;
  order: number;
  options: FieldOption[];
  /** The field whose value decides about the options. */
  follows: { name: string; options: Record<string, FieldOption[]> } | null;
}

/** The games that a character can be added for. */
export const GAMES = [
  { slug: 'aion-2', name: 'AION 2', how: 'Found in the Armory by name and server.' },
  {
    slug: 'wow-forever',
    name: 'World of Warcraft: Forever',
    how: 'Filled in from your last session when the addon has seen you.',
  },
] as const;

export type NewCharacterGame = (typeof GAMES)[number]['slug'];

const nameOf = (key: string) => key.slice(key.lastIndexOf('.') + 1);

/** The choices among a game's fields, in the order of the form. */
export function requiredChoices(fields: readonly CharacterField[]): RequiredChoice[] {
  return fields
    .filter(({ jsonValue }) => jsonValue.required && jsonValue.fieldType === 'select')
    .map(({ configKey: key, jsonValue }) => {
      const { label, displayOrder, validation, dependsOn, dependsOnOptions } = jsonValue;
      return {
        key,
        name: nameOf(key),
        label: label ?? key,
        order: displayOrder,
        options: validation?.options ?? [],
        follows:
          dependsOn !== null && dependsOnOptions
            ? { name: nameOf(dependsOn), options: dependsOnOptions }
            : null,
      };
    })
    .sort((one, other) => one.order - other.order);
}

export interface LastPlayedCharacter {
  name: string;
  /** What the game calls the character's faction, race and class. */
  hints: Partial<Record<string, string[]>>;
  level: number | null;
}

/** The game and the configuration spell the same word differently: "NIGHTELF" and "Night Elf". */
function comparable(word: unknown) {
  return typeof word === 'string' ? word.toLowerCase().replace(/[^a-z]/g, '') : '';
}

export function lastPlayedCharacter(
  db: AddonSavedSnapshot['db'] | undefined,
): LastPlayedCharacter | null {
  const character = db?.character;
  if (!isRecord(character) || typeof character.name !== 'string') return null;
  const name = character.name.trim();
  if (!name) return null;
  const words = (...fields: string[]) =>
    fields.map((field) => comparable(character[field])).filter(Boolean);
  return {
    name,
    hints: {
      faction: words('faction'),
      race: words('raceFile', 'race'),
      class: words('classFile', 'class'),
    },
    level: typeof character.level === 'number' ? character.level : null,
  };
}

export function hintedOption(options: readonly FieldOption[], hints: readonly string[]): string {
  const hinted = options.find(({ value, label }) =>
    [value, label].some((word) => hints.includes(comparable(word))),
  );
  return hinted?.value ?? '';
}

export interface ShownChoice extends RequiredChoice {
  /** Those that the followed field leaves. */
  options: FieldOption[];
  /** Empty while nothing is chosen. */
  value: string;
}

/** The choices as they stand: what can be chosen now, and what is. */
export function shownChoices(
  choices: readonly RequiredChoice[],
  chosen: Readonly<Record<string, string>>,
  hints: LastPlayedCharacter['hints'],
): ShownChoice[] {
  const shown = new Map<RequiredChoice, ShownChoice>();

  function show(choice: RequiredChoice, followers: readonly RequiredChoice[] = []): ShownChoice {
    const known = shown.get(choice);
    if (known) return known;
    const { follows, name, key } = choice;
    const followed = follows && choices.find((other) => other.name === follows.name);
    // Fields that follow one another in a circle would never get a value.
    const leads = followed && ![...followers, choice].includes(followed);
    const leading = leads ? show(followed, [...followers, choice]).value : '';
    const options = follows ? (follows.options[leading] ?? []) : choice.options;
    const own = chosen[key];
    const value =
      own === undefined
        ? hintedOption(options, hints[name] ?? [])
        : (options.find((option) => option.value === own)?.value ?? '');
    const result = { ...choice, options, value };
    shown.set(choice, result);
    return result;
  }

  return choices.map((choice) => show(choice));
}
