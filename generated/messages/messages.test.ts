import { afterEach, expect, test, vi } from 'vitest';
import { en } from './en';
import type { Locale, MessageKey } from './index';
import * as messages from './index';

const KEYS = Object.keys(en) as MessageKey[];
const LOCALES: Locale[] = ['en', 'es', 'fr', 'pt-BR', 'ru', 'de', 'it', 'pl'];

type AnyMessage = (inputs?: object, options?: { locale?: string | null }) => string;

const byKey = new Map(Object.entries(messages)) as Map<string, AnyMessage>;

function say(key: MessageKey, inputs?: object, locale?: string | null) {
  return byKey.get(key)!(inputs, { locale });
}

afterEach(() => void vi.unstubAllGlobals());

/** `npx vitest run --project node generated/messages -u` writes the index after a change of keys. */
test('the index has one function and one inputs type for each key', async () => {
  const exports = KEYS.flatMap((key) => {
    const inputs = `${key.replace(/(^|_)[a-z]/g, (start) => start.toUpperCase())}Inputs`;
    return [
      `export type ${inputs} = MessageInputs<'${key}'>;`,
      `export const ${key} = message('${key}');`,
    ];
  });
  await expect(
    [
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
    const names = new Set(JSON.stringify(en[key]).match(/(?<=\{)\w+(?=\})/g));
    const inputs = Object.fromEntries([...names].map((name) => [name, `<${name}>`]));
    for (const count of [0, 1, 2, 5, 21, 1.5]) {
      if (names.has('count')) inputs.count = String(count);
      const text = say(key, inputs, locale);
      let rest = text;
      for (const input of Object.values(inputs)) {
        expect(text, key).toContain(input);
        rest = rest.replace(input, '');
      }
      expect(rest, key).not.toMatch(names.has('count') ? /[\d{}<>]/ : /[{}<>\n]|undefined|^$/);
    }
  }
});

test.each<[Locale, MessageKey, Record<number, string>]>([
  ['en', 'rezoziradudu_skillperformance_activationcount5', { 0: 'activations', 1: 'activation' }],
  ['fr', 'rezoziradudu_skillperformance_activationcount5', { 0: 'activation', 2: 'activations' }],
  ['pt-BR', 'rezoziradudu_skillperformance_cooldowncount5', { 0: 'início', 1000000: 'inícios' }],
  [
    'ru',
    'rezoziradudu_skillperformance_activationcount5',
    { 0: 'применений', 1: 'применение', 2: 'применения', 11: 'применений', 21: 'применение' },
  ],
  [
    'pl',
    'rezoziradudu_skillperformance_cooldowncount5',
    { 1: 'początek', 2: 'początki', 12: 'początków', 21: 'początków', 1.5: 'początku' },
  ],
])('"%s" counts with its own plural forms', (locale, key, words) => {
  for (const [count, word] of Object.entries(words)) {
    expect(say(key, { count, rate: '0.50' }, locale)).toMatch(`${count} ${word} `);
  }
});

test('follows the language of the page, unless a call names another', () => {
  vi.stubGlobal('document', { documentElement: { lang: 'de' } });
  expect(messages.ui_dialog_close2()).toBe('Schließen');
  expect(messages.ui_dialog_close2({}, { locale: 'es' })).toBe('Cerrar');
  expect(say('ui_dialog_close2', {}, null)).toBe('Schließen');
  for (const unknown of ['en-US', 'pt', 'ES', '', 'constructor']) {
    expect(say('ui_dialog_close2', {}, unknown)).toBe('Close');
  }
});

test('an input is shown as it is, placeholders and replacement patterns in it too', () => {
  expect(messages.market_fromcharacter2({ name: "{quantity} $& $'", quantity: 1234 })).toBe(
    "From {quantity} $& $' · up to 1234",
  );
});

test.each(LOCALES)('texts in "%s" name the buttons and columns as these are labelled', (locale) => {
  const NAMED: [MessageKey, MessageKey[]][] = [
    ['market_nointerest2', ['market_interested1']],
    ['market_pricerequired2', ['market_trade1', 'market_gift1']],
    [
      'rezoziradudu_skillperformance_breakdownhelp5',
      ['rezoziradudu_skillperformance_multi4', 'rezoziradudu_skillperformance_extra4'],
    ],
  ];
  for (const [key, labels] of NAMED) {
    for (const label of labels) {
      expect(say(key, {}, locale).toLowerCase()).toContain(say(label, {}, locale).toLowerCase());
    }
  }
});

test.each(LOCALES)('whispers in "%s" are lines that the game takes', (locale) => {
  for (const key of ['market_whispertoseller3', 'market_whispertobuyer3'] as const) {
    expect(say(key, { name: 'Mira', item: 'Iron Ore ×20' }, locale)).toMatch(/^\/w Mira .+$/);
  }
});
