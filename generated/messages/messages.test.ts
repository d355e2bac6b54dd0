/*
 * Checks the message catalogue through the functions that the index exports, so that the lookup,
 * the choice of plural form and the filling of placeholders are tested along with the texts. The
 * keys of the English table drive the loops: `say` finds a function by its key and calls it with
 * inputs and a locale. One test ties the source of the index to those same keys, which is what
 * lets the others look functions up by name. The rest cover placeholders, plural words, the choice
 * of language, and wording that has to agree between texts. One test replaces the global
 * `document`, and a hook puts it back.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { en } from './en';
import type { Locale, MessageKey } from './index';
import * as messages from './index';

/**
 * English is a plain object here, while the other languages are functions that build their table,
 * so its keys can be read directly. The cast is needed because `Object.keys` returns `string[]`.
 */
const KEYS = Object.keys(en) as MessageKey[];
const LOCALES: Locale[] = ['en', 'es', 'fr', 'pt-BR', 'ru', 'de', 'it', 'pl'];

/**
 * Looser than the real message types on purpose: a key picked at run time has no known inputs, and
 * `locale` must also accept strings outside `Locale` for the fallback test.
 */
type AnyMessage = (inputs?: object, options?: { locale?: string | null }) => string;

/**
 * Keyed by export name, which for a message equals its key. Other run-time exports of the index,
 * such as `currentLocale`, land in the map too, so look up message keys only.
 */
const byKey = new Map(Object.entries(messages)) as Map<string, AnyMessage>;

/**
 * A key without an export throws here at the call. Leaving out `locale` passes `undefined`, which
 * like `null` falls back to the language of the page.
 */
function say(key: MessageKey, inputs?: object, locale?: string | null) {
  return byKey.get(key)!(inputs, { locale });
}

// Runs after a failed test as well, so a stubbed `document` can't decide the language of a later
// test.
afterEach(() => void vi.unstubAllGlobals());

test('the index has one function and one inputs type for each key', async () => {
  // Two lines for each key, in the order of the English table: moving a key there changes the
  // expected file too.
  const exports = KEYS.flatMap((key) => {
    // Capitalises the first letter and each letter after an underscore, and keeps the underscores:
    // `ui_dialog_close2` gives `Ui_Dialog_Close2Inputs`.
    const inputs = `${key.replace(/(^|_)[a-z]/g, (start) => start.toUpperCase())}Inputs`;
    return [
      `export type ${inputs} = MessageInputs<'${key}'>;`,
      `export const ${key} = message('${key}');`,
    ];
  });
  // Compares the whole text, so header, blank lines and order count. The empty last element gives
  // the file its final newline. The assertion is asynchronous: without `await` the test could end
  // before a mismatch is reported.
  await expect(
    [
      '// Written from the keys of en.ts by `npx vitest run --project node generated/messages -u`.',
      '// biome-ignore-all format: one line for each export',
      "import { type MessageInputs, message } from './message';",
      '',
      "export type { LocalizedString, MessageKey } from './message';",
      "export { currentLocale, type Locale } from './runtime';",
      '',
      ...exports,
      '',
    ].join('\n'),
  ).toMatchFileSnapshot('./index.ts');
});

test.each(LOCALES)('every text in "%s" shows each of its inputs once', (locale) => {
  for (const key of KEYS) {
    // Serialising lets one pattern read plain texts and plural objects alike, and the set merges a
    // name that several forms repeat. The outer braces of the JSON are not taken for placeholders,
    // because a quote follows them and not a word character. A text without placeholders gives
    // `null`, and so an empty set.
    const names = new Set(JSON.stringify(en[key]).match(/(?<=\{)\w+(?=\})/g));
    const inputs = Object.fromEntries([...names].map((name) => [name, `<${name}>`]));
    // Between them these counts reach the four forms of Russian and Polish. In Polish 1 takes
    // `one`, 2 `few`, 0, 5 and 21 `many`, and 1.5 `other`. A text without `count` comes out the
    // same each time.
    for (const count of [0, 1, 2, 5, 21, 1.5]) {
      // Replaces the `<count>` marker with a number, since the plural form depends on it. It is a
      // string so that the search and removal below can use it.
      if (names.has('count')) inputs.count = String(count);
      const text = say(key, inputs, locale);
      let rest = text;
      for (const input of Object.values(inputs)) {
        expect(text, key).toContain(input);
        // A string pattern removes only the first occurrence. A placeholder used twice therefore
        // leaves its second copy in `rest`, where the next check finds it.
        rest = rest.replace(input, '');
      }
      // With a count, a leftover digit means that the number was shown twice or written into the
      // text. Other texts may hold digits of their own, as in "3D", so there the check looks for
      // leftover markers, line breaks, a missing input shown as `undefined`, and an empty
      // remainder.
      expect(rest, key).not.toMatch(names.has('count') ? /[\d{}<>]/ : /[{}<>\n]|undefined|^$/);
    }
  }
});

/** The words for each count of activations, and for the same count of cooldown starts. */
const COUNTED: Record<Locale, [counts: number[], activations: string, cooldowns: string][]> = {
  en: [
    [[1], 'activation', 'cooldown start'],
    [[0, 2, 21], 'activations', 'cooldown starts'],
  ],
  es: [
    [[1], 'activación', 'inicio de recarga'],
    [[0, 2, 21, 1e6], 'activaciones', 'inicios de recarga'],
  ],
  fr: [
    [[0, 1], 'activation', 'début de recharge'],
    [[2, 21, 1e6], 'activations', 'débuts de recharge'],
  ],
  'pt-BR': [
    [[0, 1], 'ativação', 'início de recarga'],
    [[2, 21, 1e6], 'ativações', 'inícios de recarga'],
  ],
  ru: [
    [[1, 21, 101], 'применение', 'начало отката'],
    [[2, 22, 1.5], 'применения', 'начала отката'],
    [[0, 5, 11, 12, 111], 'применений', 'начал отката'],
  ],
  de: [
    [[1], 'Aktivierung', 'Abklingstart'],
    [[0, 2, 21], 'Aktivierungen', 'Abklingstarts'],
  ],
  it: [
    [[1], 'attivazione', 'inizio ricarica'],
    [[0, 2, 21], 'attivazioni', 'inizi ricarica'],
  ],
  pl: [
    [[1], 'użycie', 'początek odnowienia'],
    [[2, 22], 'użycia', 'początki odnowienia'],
    [[0, 5, 12, 21], 'użyć', 'początków odnowienia'],
    [[1.5], 'użycia', 'początku odnowienia'],
  ],
};

test.each(LOCALES)('"%s" counts with its own plural forms', (locale) => {
  for (const [counts, activations, cooldowns] of COUNTED[locale]) {
    for (const count of counts) {
      // Both messages take the same inputs, so only the key varies. The rate is fixed and has no
      // part in choosing the plural form.
      const counted = (key: MessageKey) => say(key, { count, rate: '0.50' }, locale);
      // A string passed to `toMatch` is searched for as a substring. The dot after the word pins
      // its ending: "2 activation ·" is not found in "2 activations ·".
      expect(counted('rezoziradudu_skillperformance_activationcount5')).toMatch(
        `${count} ${activations} ·`,
      );
      expect(counted('rezoziradudu_skillperformance_cooldowncount5')).toMatch(
        `${count} ${cooldowns} ·`,
      );
    }
  }
});

test('follows the language of the page, unless a call names another', () => {
  vi.stubGlobal('document', { documentElement: { lang: 'de' } });
  expect(messages.ui_dialog_close2()).toBe('Schließen');
  expect(messages.ui_dialog_close2({}, { locale: 'es' })).toBe('Cerrar');
  // `null` counts as no choice, so the page's German is used.
  expect(say('ui_dialog_close2', {}, null)).toBe('Schließen');
  // A locale that is named but not in the table gives English, not the German of the page. The
  // match is exact, so neither `ES` nor `pt` finds a neighbour. `constructor` would find an
  // inherited member on a plain object, but finds nothing in a `Map`.
  for (const unknown of ['en-US', 'pt', 'ES', '', 'constructor']) {
    expect(say('ui_dialog_close2', {}, unknown)).toBe('Close');
  }
});

test('an input is shown as it is, placeholders and replacement patterns in it too', () => {
  // Placeholders are filled in a single pass, so the `{quantity}` that arrives inside the name is
  // not filled again, while the one in the text becomes 1234. The replacement comes from a
  // function, which keeps `$&` and `$'` literal.
  expect(messages.market_fromcharacter2({ name: "{quantity} $& $'", quantity: 1234 })).toBe(
    "From {quantity} $& $' · up to 1234",
  );
});

test.each(LOCALES)('texts in "%s" name the buttons and columns as these are labelled', (locale) => {
  // Pairs a text with the labels it quotes. Renaming a button or column in one language means
  // changing the sentences that mention it as well.
  const NAMED: [MessageKey, MessageKey[]][] = [
    // German and Polish say there what to do, and not what to press.
    ['wowcharactersheet_unavailable3', /de|pl/.test(locale) ? [] : ['wowcharactersheet_refresh3']],
    ['market_nointerest2', ['market_interested1']],
    ['market_pricerequired2', ['market_trade1', 'market_gift1']],
    [
      'rezoziradudu_skillperformance_breakdownhelp5',
      ['rezoziradudu_skillperformance_multi4', 'rezoziradudu_skillperformance_extra4'],
    ],
  ];
  for (const [key, labels] of NAMED) {
    for (const label of labels) {
      const name = say(label, {}, locale);
      // This Russian label stands in the middle of a sentence, so it is compared in lower case.
      // The other pairs must match to the letter.
      const inSentence = locale === 'ru' && label === 'rezoziradudu_skillperformance_extra4';
      expect(say(key, {}, locale)).toContain(inSentence ? name.toLowerCase() : name);
    }
  }
});

test.each(LOCALES)('whispers in "%s" are lines that the game takes', (locale) => {
  for (const key of ['market_whispertoseller3', 'market_whispertobuyer3'] as const) {
    // The dot does not match a line break, so the pattern also proves that the whisper is a single
    // line: the command, the recipient, one space, then some text.
    expect(say(key, { name: 'Mira', item: 'Iron Ore ×20' }, locale)).toMatch(/^\/w Mira .+$/);
  }
});
