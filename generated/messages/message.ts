import { de } from './de';
import { en } from './en';
import { es } from './es';
import { fr } from './fr';
import { it } from './it';
import { pl } from './pl';
import { ptBR } from './pt-BR';
import { ru } from './ru';
import { currentLocale, type Locale, pluralCategory } from './runtime';

type English = typeof en;

export type MessageKey = keyof English;

/** A text of the catalogue, as opposed to one written into a screen. */
export type LocalizedString = string & { readonly __localized: true };

type EnglishText<Key extends MessageKey> = English[Key] extends { other: infer Text }
  ? Text
  : English[Key];

type Placeholder<Text> = Text extends `${string}{${infer Name}}${infer Rest}`
  ? Name | Placeholder<Rest>
  : never;

type InputName<Key extends MessageKey> = Placeholder<EnglishText<Key>>;

export type MessageInputs<Key extends MessageKey> = Record<InputName<Key>, NonNullable<unknown>>;

export interface MessageOptions {
  locale?: Locale | null;
}

export type Message<Key extends MessageKey> = [InputName<Key>] extends [never]
  ? (inputs?: object, options?: MessageOptions) => LocalizedString
  : (inputs: MessageInputs<Key>, options?: MessageOptions) => LocalizedString;

/** Any text that holds the placeholders of another one, in any order. */
type Rendering<Text> = Text extends `${string}{${infer Name}}${infer Rest}`
  ? `${string}{${Name}}${string}` & Rendering<Rest>
  : string;

/** All of the catalogue in another language, with as many plural forms as that language has. */
export type Translation<Form extends Intl.LDMLPluralRule = 'one' | 'other'> = {
  [Key in MessageKey]: English[Key] extends string
    ? Rendering<EnglishText<Key>>
    : Record<Form, Rendering<EnglishText<Key>>>;
};

type Forms = { other: string } & Partial<Record<Intl.LDMLPluralRule, string>>;
type Texts = Record<MessageKey, string | Forms>;
type Inputs = Record<string, unknown>;

/** Builds a language's table when its first text is shown: an English page needs no other. */
function localeTexts(locale: Locale, read: () => Texts) {
  let texts: Texts | undefined;
  return (key: MessageKey, inputs: Inputs) => {
    texts ??= read();
    const text = texts[key];
    const form =
      typeof text === 'string' ? text : (text[pluralCategory(locale, inputs.count)] ?? text.other);
    return form.replace(/\{(\w+)\}/g, (_, name: string) => String(inputs[name]));
  };
}

const english = localeTexts('en', () => en);

const translated = new Map<string, typeof english>([
  ['es', localeTexts('es', es)],
  ['fr', localeTexts('fr', fr)],
  ['pt-BR', localeTexts('pt-BR', ptBR)],
  ['ru', localeTexts('ru', ru)],
  ['de', localeTexts('de', de)],
  ['it', localeTexts('it', it)],
  ['pl', localeTexts('pl', pl)],
]);

/* @__NO_SIDE_EFFECTS__ */
export function message<Key extends MessageKey>(key: Key) {
  return ((inputs: Inputs = {}, options: MessageOptions = {}) => {
    const text = translated.get(options.locale ?? currentLocale()) ?? english;
    return text(key, inputs);
  }) as Message<Key>;
}
