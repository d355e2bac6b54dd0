import { getLocale } from '@/lib/locale';

export { getLocale };

export function localeNumber(value: number) {
  return value.toLocaleString(getLocale());
}
