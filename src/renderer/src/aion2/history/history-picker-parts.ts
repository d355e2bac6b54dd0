import type { KeyboardEvent } from 'react';

/** The looks that small choosers share. Their popups also take the dense type (`data-dense-type`). */
export const HISTORY_PICKER = {
  trigger:
    'inline-flex h-8 min-w-0 max-w-full items-center gap-1.5 rounded-lg border border-input bg-control px-2.5 font-medium text-xs transition-colors hover:bg-control-hover data-open:bg-active [&_svg]:size-3.5 [&_svg]:shrink-0',
  popup: 'w-[320px] max-w-[calc(100vw-16px)] gap-0 p-1',
  option:
    'grid w-full grid-cols-[minmax(0,1fr)_auto] items-center gap-x-3 rounded-md px-2 py-1.5 text-left text-sm outline-hidden hover:bg-muted focus-visible:bg-muted',
  footer: 'mt-1 flex items-center justify-between gap-2 border-t px-2 pt-1.5 pb-1 text-xs',
} as const;

/** Moves the focus among the options of a list box, and round at its ends. */
export function movePickerFocus(event: KeyboardEvent<HTMLElement>) {
  const options = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="option"]')];
  const current = options.indexOf(document.activeElement as HTMLElement);
  const targets: Record<string, number> = {
    ArrowDown: (current + 1) % options.length,
    ArrowUp: current > 0 ? current - 1 : options.length - 1,
    Home: 0,
    End: options.length - 1,
  };
  const target = targets[event.key];
  if (target === undefined) return;
  event.preventDefault();
  options[target]?.focus();
}
