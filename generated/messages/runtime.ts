export type Locale = 'en' | 'es' | 'fr' | 'pt-BR' | 'ru' | 'de' | 'it' | 'pl';

/** The language that the page declares, so that a screen reader pronounces what it reads. */
export function currentLocale() {
  return typeof document === 'undefined' ? 'en' : document.documentElement.lang;
}

const pluralRules = new Map<Locale, Intl.PluralRules>();

export function pluralCategory(locale: Locale, value: unknown) {
  let rules = pluralRules.get(locale);
  if (!rules) {
    rules = new Intl.PluralRules(locale);
    pluralRules.set(locale, rules);
  }
  const count = Number(value);
  return Number.isFinite(count) ? rules.select(count) : 'other';
}
