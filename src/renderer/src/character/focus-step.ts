/** Puts the focus where a step's work begins. What had it went away with the step before. */
export function focusStep(step: HTMLElement | null) {
  const start =
    step?.querySelector<HTMLElement>('input:checked') ??
    step?.querySelector<HTMLElement>('input, button');
  start?.focus();
}
