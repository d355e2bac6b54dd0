/** What an Escape closes by itself. A tooltip is none of these: it only shows where the pointer is. */
const CLOSABLE = ':popover-open:not([role="tooltip"]), dialog[open]';

/**
 * Hears each Escape that is left to the window, until it is stopped: no popup has taken it, and it
 * clears no search. A tooltip closes with it and leaves it to the window.
 */
export function onFreeEscape(listener: (event: KeyboardEvent) => void): () => void {
  const stopping = new AbortController();
  const { signal } = stopping;
  let onlyTooltips = false;

  const clearsSearch = ({ target }: Event) =>
    target instanceof HTMLInputElement && target.type === 'search' && target.value !== '';

  // Popups hear of the key at the document as well, and later than this.
  document.addEventListener(
    'keydown',
    ({ defaultPrevented }) => {
      onlyTooltips = !defaultPrevented && !document.querySelector(CLOSABLE);
    },
    { signal },
  );
  window.addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape' || clearsSearch(event)) return;
      if (!event.defaultPrevented || onlyTooltips) listener(event);
    },
    { signal },
  );
  return () => stopping.abort();
}
