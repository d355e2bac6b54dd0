import { on } from '../kernel/events';
import type { Cleanup } from '../kernel/types';

interface Findable {
  shown(): boolean;
  /** Whether the page's search may look into the panel while it is closed. */
  findable(): boolean;
  /** The page's search found text in the closed panel. */
  reveal(event: Event): void;
}

/** Keeps a closed panel hidden in the way in which the page's search still finds its text. */
export function bindFindable(
  el: HTMLElement,
  { shown, findable, reveal }: Findable,
): Cleanup & { check(): void } {
  function check() {
    // Whether it is hidden at all is for its owner to say.
    if (shown() || !el.hasAttribute('hidden')) return;
    const value = findable() ? 'until-found' : '';
    if (el.getAttribute('hidden') !== value) el.setAttribute('hidden', value);
  }
  check();
  // A framework that knows `hidden` as a switch writes the plain one.
  const observer =
    typeof MutationObserver === 'undefined' ? undefined : new MutationObserver(check);
  observer?.observe(el, { attributeFilter: ['hidden'] });
  const stopListening = on(el, 'beforematch', reveal);
  return Object.assign(
    () => {
      observer?.disconnect();
      stopListening();
    },
    { check },
  );
}
