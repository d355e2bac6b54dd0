/*
 * Turns numbers into text for a locale and works out how many decimals a step size calls for.
 * Formatters are shared through a cache for the life of the module, and their default decimals are
 * remembered per formatter.
 */
import { decimalsOf } from './steps';

export type NumberFormat = Intl.NumberFormatOptions | ((value: number) => string);

const formatters = new Map<string, Intl.NumberFormat>();
const defaultDecimals = new WeakMap<Intl.NumberFormat, number>();

export function numberFormatter(
  locale?: string | null,
  options: Intl.NumberFormatOptions = {},
): Intl.NumberFormat {
  // The key follows the order of the properties, so equal options written in another order get a
  // formatter of their own.
  const key = `${locale ?? ''}|${JSON.stringify(options)}`;
  let formatter = formatters.get(key);
  if (!formatter) {
    formatter = new Intl.NumberFormat(locale || undefined, options);
    formatters.set(key, formatter);
  }
  return formatter;
}

export function intlDecimals(options?: Intl.NumberFormatOptions): number {
  const formatter = numberFormatter(undefined, options);
  let decimals = defaultDecimals.get(formatter);
  if (decimals === undefined) {
    decimals = formatter.resolvedOptions().maximumFractionDigits ?? 0;
    defaultDecimals.set(formatter, decimals);
  }
  return decimals;
}

export function displayOptions(
  options: Intl.NumberFormatOptions | null | undefined,
  step: number,
): Intl.NumberFormatOptions {
  const shown = { ...options };
  if (shown.maximumFractionDigits == null && shown.maximumSignificantDigits == null) {
    // Percent style multiplies by 100, so two decimals fewer are needed: a step of 0.005 has three
    // and shows one, as in 0.5%.
    const decimals = decimalsOf(step) - (shown.style === 'percent' ? 2 : 0);
    // `Intl.NumberFormat` throws when the maximum is below the minimum, hence the minimum is among
    // the candidates.
    shown.maximumFractionDigits = Math.max(
      shown.minimumFractionDigits ?? 0,
      decimals,
      intlDecimals(options ?? undefined),
    );
  }
  return shown;
}

export function formatNumber(
  value: number | null | undefined,
  locale?: string | null,
  format?: NumberFormat | null,
): string {
  if (value == null || !Number.isFinite(value)) return '';
  if (typeof format === 'function') return format(value);
  const formatter = numberFormatter(locale, format ?? undefined);
  const text = formatter.format(value);
  if (value >= 0 || formatter.formatToParts(value).some((part) => part.type === 'integer')) {
    return text;
  }
  // Some options leave out every digit, and the sign with them.
  const parts = formatter.formatToParts(-3);
  // Without a minus sign this is -1, the slice is empty and the text stays as it is.
  const sign = parts.findIndex((part) => part.type === 'minusSign');
  const lead = parts.slice(0, sign + 1).map((part) => part.value);
  return lead.join('') + text;
}
