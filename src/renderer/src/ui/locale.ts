import { getLocale } from '@/lib/locale';

const numbers = new Map<string, Intl.NumberFormat>();

export function localeNumber(value: number) {
  const locale = getLocale();
  let format = numbers.get(locale);
  if (!format) {
    format = new Intl.NumberFormat(locale);
    numbers.set(locale, format);
  }
  return format.format(value);
}
