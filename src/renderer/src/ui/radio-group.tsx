import { type ComponentProps, type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { moveIndex, stepFor } from 'tessel/core/foundation/focus/collection';
import { isRTL } from 'tessel/core/foundation/platform/env';

interface RadioGroupProps extends ComponentProps<'div'> {
  'aria-label': string;
  /** For choices that change more than themselves: arrow keys then only lead to them. */
  choosesOnPress?: boolean;
}

/** One tab stop, within which the arrow keys choose. */
export function RadioGroup({ choosesOnPress = false, ...props }: RadioGroupProps) {
  const group = useRef<HTMLDivElement>(null);

  const radios = () => [
    ...(group.current?.querySelectorAll<HTMLElement>('[role=radio]:enabled') ?? []),
  ];

  /** Tab enters at the chosen one, else at the first, and leaves from wherever the focus is. */
  function placeTabStop() {
    const all = radios();
    const focused = all.find((radio) => radio === document.activeElement);
    const stop = focused ?? all.find((radio) => radio.ariaChecked === 'true') ?? all[0];
    for (const radio of all) radio.tabIndex = radio === stop ? 0 : -1;
  }
  useLayoutEffect(placeTabStop);

  function move(event: KeyboardEvent) {
    const all = radios();
    const from = all.indexOf(event.target as HTMLElement);
    const step = stepFor(event.key, 'both', isRTL(group.current));
    if (from < 0 || !step || event.altKey || event.ctrlKey || event.metaKey) return;
    event.preventDefault();
    const next = all[moveIndex(from, step, all.length, true)];
    next?.focus();
    if (!choosesOnPress) next?.click();
  }

  return (
    <div
      {...props}
      ref={group}
      role="radiogroup"
      onKeyDown={move}
      onFocus={placeTabStop}
      onBlur={placeTabStop}
    />
  );
}

/** Outside a `RadioGroup`, each one is a tab stop. */
export function Radio({ checked, ...props }: ComponentProps<'button'> & { checked: boolean }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: an input can't hold what a choice shows
    <button {...props} type="button" role="radio" aria-checked={checked} />
  );
}
