type Falsy = false | null | undefined | 0 | '';

/** Joins class names and settles no conflicts between them. */
export function cn(...classes: (string | Falsy)[]) {
  return classes.filter(Boolean).join(' ');
}
