/** The canonical form of a language tag; POSIX names such as `en_US.UTF-8` count as tags. */
export function toLocale(tag: string | null | undefined): string | undefined {
  if (!tag) return undefined;
  try {
    return Intl.getCanonicalLocales(tag.replace(/[.@].*$/s, '').replaceAll('_', '-'))[0];
  } catch {
    return undefined;
  }
}

export function userLocale(): string | undefined {
  if (typeof navigator === 'undefined') return undefined;
  return toLocale(navigator.languages?.[0] ?? navigator.language);
}

export function pageLocale(el?: Element | null): string | undefined {
  if (typeof document === 'undefined') return undefined;
  const tagged = (el ?? document.documentElement).closest('[lang]');
  return toLocale(tagged?.getAttribute('lang')) ?? userLocale();
}

/** An element that is not in the page yet has no language to inherit, so it is read a task later. */
export function bindPageLocale(el: Element, set: (locale: string | null) => void) {
  const read = () => set(pageLocale(el) ?? null);
  if (el.isConnected) read();
  else queueMicrotask(read);
}

export function localeOf(state: { locale?: unknown; pageLocale?: unknown }): string {
  return ((state.locale || state.pageLocale) as string | undefined) || 'en-US';
}
