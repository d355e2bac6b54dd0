/** Whether an Escape is left to the window: no popup has taken it, and it clears no search. */
export function isFreeEscape({ key, defaultPrevented, target }: KeyboardEvent): boolean {
  if (key !== 'Escape' || defaultPrevented) return false;
  return !(target instanceof HTMLInputElement && target.type === 'search' && target.value !== '');
}
