import type { Store } from '../../foundation/kernel/types';
import type { ListboxEngine, ListEntry } from '../../foundation/lists/listbox-engine';
import { type ComboboxOptions, type ComboboxState, filterQueryOf } from './combobox-state';

interface HighlightPieces {
  store: Store<ComboboxState>;
  options(): ComboboxOptions;
  listbox: ListboxEngine;
  isSelected(entry: ListEntry): boolean;
}

/** Highlights an option without being asked, as `autoHighlight` says. */
export function createAutoHighlight({ store, options, listbox, isSelected }: HighlightPieces) {
  /** The option that was highlighted in this way, until somebody highlights another. */
  let placed: string | null | undefined;
  let settling = false;
  let queued = false;

  const enabled = (accepts: (entry: ListEntry) => boolean = () => true) =>
    listbox.entries().find((entry) => !entry.disabled && accepts(entry))?.key;

  /** Nothing is chosen most of the time, which spares a long list the search. */
  function selected() {
    const values = [store.get().value ?? []].flat();
    return values.length ? enabled(isSelected) : undefined;
  }

  /** None wanted is null; without an opinion the answer is undefined. */
  function target(): string | null | undefined {
    const { autoHighlight } = options();
    if (!autoHighlight) return undefined;
    if (filterQueryOf(store.get()) !== '') return enabled() ?? null;
    if (autoHighlight === true) return undefined;
    return autoHighlight === 'always' ? (selected() ?? enabled() ?? null) : selected();
  }

  /** After a fresh query even an option that the user highlighted gives way. */
  function settle(fresh: boolean) {
    const { open, highlighted } = store.get();
    if (!open) return;
    const isThere =
      highlighted !== null && listbox.entries().some(({ key }) => key === highlighted);
    const current = isThere ? highlighted : null;
    const wanted = target();
    const gives = fresh || current === null || current === placed;
    const next = wanted !== undefined && gives ? wanted : current;
    if (next !== highlighted) {
      settling = true;
      listbox.highlight(next, { focus: false });
      settling = false;
    }
    if (next === wanted) placed = wanted;
  }

  return {
    settle,
    /** Once for all that changes now. */
    settleSoon() {
      if (queued) return;
      queued = true;
      queueMicrotask(() => {
        queued = false;
        settle(false);
      });
    },
    /** Whether the highlight of an opening list is decided here. */
    opens() {
      const { autoHighlight } = options();
      if (autoHighlight === 'always') return true;
      return autoHighlight === 'selected' && selected() !== undefined;
    },
    highlighted() {
      if (!settling) placed = undefined;
    },
  };
}
