/*
 * Turns key presses on the input, the list and the trigger into calls that open or close the
 * popup, move the highlight, choose an option, or take or remove a value. It keeps no state of its
 * own: handlers read the store afresh for each event, since the same key means different things
 * open and closed. Moves go to the listbox, while choosing and removing go through the functions
 * handed in. A key that is acted on has its default prevented, and an unused one stays with the
 * browser.
 */
import type { Store } from '../../foundation/kernel/types';
import { followLink, listKeyDown, listStep } from '../../foundation/lists/listbox';
import type { ListboxEngine, ListEntry, ListStep } from '../../foundation/lists/listbox-engine';
import type { ValueSelection } from '../../foundation/lists/listbox-value';
import { isApple } from '../../foundation/platform/platform';
import type { CloseRequest, OpenRequest } from '../../foundation/popups/opening/open-steps';
import type { ComboboxState } from './combobox-state';

/** The option that an opening key asks for. */
export type FirstHighlight = 'first' | 'last';

interface ComboboxPieces {
  store: Store<ComboboxState>;
  listbox: ListboxEngine;
  selection: ValueSelection;
  show(request: OpenRequest & { focus?: FirstHighlight }): unknown;
  hide(request: CloseRequest): boolean;
  choose(key: string, event: Event): void;
  remove(value: unknown, event: Event): void;
  /** The visible option whose label was typed. */
  itemLabelled(): ListEntry | undefined;
  /** Takes the typed text as a value; answers whether there was any. */
  commitCustom(reason: string, event: Event): boolean;
  allowCustomValue(): boolean;
  inputElement(): HTMLInputElement | undefined;
  focusInput(): void;
}

export function createComboboxKeyboard({
  store,
  listbox,
  selection,
  show,
  hide,
  choose,
  remove,
  itemLabelled,
  commitCustom,
  allowCustomValue,
  inputElement,
  focusInput,
}: ComboboxPieces) {
  function openAt(focus: FirstHighlight | undefined, event: KeyboardEvent) {
    event.preventDefault();
    show({ by: 'keyboard', focus, event });
  }

  // Only single steps open a closed list: 1 opens it at the first option, -1 at the last. Any
  // other step leaves the event alone while closed, so the key still works on the text.
  function step(by: ListStep, event: KeyboardEvent) {
    if (store.get().open) {
      event.preventDefault();
      listbox.move(by, event);
    } else if (by === 1 || by === -1) {
      openAt(by === 1 ? 'first' : 'last', event);
    }
  }

  function enter(event: KeyboardEvent) {
    if (event.repeat) {
      // Held a little too long, it must not submit the form once it has closed the list.
      event.preventDefault();
      return;
    }
    const { open, highlighted, multiple, query } = store.get();
    // Lets Enter add a typed value even with the list closed, but only with multiple. A query of
    // nothing but spaces counts as empty, so Enter then keeps its default and can submit the form.
    const takesText = multiple && allowCustomValue() && query.trim() !== '';
    // A form may be submitted from a closed combobox.
    if (!open && !takesText) return;
    event.preventDefault();
    if (open && highlighted !== null) {
      // An option that is a link is followed, and choose is skipped for it.
      if (!followLink(listbox, highlighted)) choose(highlighted, event);
      return;
    }
    const reason = 'item-press';
    // With nothing highlighted, an option whose label was typed wins over custom text. After
    // custom text only a single combobox is closed here; with multiple the list stays as it was
    // for the next value.
    const typed = itemLabelled();
    if (typed) choose(typed.key, event);
    else if (allowCustomValue() && commitCustom(reason, event) && !multiple) {
      hide({ reason, event });
    }
  }

  function removeLast(event: KeyboardEvent) {
    const input = inputElement();
    const last = selection.values().at(-1);
    // Held down, it was meant for the text.
    if (event.repeat || !store.get().multiple || last === undefined || !input) return;
    // Once any text is present, Backspace edits that text and no value is removed.
    if (input.value !== '' || input.selectionStart !== 0) return;
    event.preventDefault();
    remove(last, event);
  }

  return {
    onInputKeyDown(event: KeyboardEvent) {
      const { key, altKey } = event;
      const { open } = store.get();
      // Has to come before listStep, so that Alt with an arrow opens or closes and is not taken
      // for a move.
      if (altKey && key === 'ArrowUp') {
        event.preventDefault();
        hide({ reason: 'escape-key', event });
        return;
      }
      if (altKey && key === 'ArrowDown' && !open) {
        openAt(undefined, event);
        return;
      }
      const by = listStep(event, { apple: isApple() });
      if (by !== undefined) step(by, event);
      else if (key === 'Enter') enter(event);
      else if (key === 'Backspace') removeLast(event);
      else if (key === 'Tab' && open) hide({ reason: 'focus-out', event });
    },

    onListKeyDown(event: KeyboardEvent) {
      const { focusInList, highlighted } = store.get();
      // An input inside the popup lets its keys bubble up to the list. They are skipped here
      // because onInputKeyDown already handles them.
      if (!focusInList || event.composedPath()[0] === inputElement()) return;
      if (event.key === 'Tab') {
        // It then moves on from the input.
        focusInput();
        hide({ reason: 'focus-out', event });
        return;
      }
      listKeyDown(event, { listbox, highlighted, choose, focusInput });
    },

    onTriggerKeyDown(event: KeyboardEvent) {
      if (store.get().open) return;
      if (event.key === 'ArrowDown') openAt('first', event);
      else if (event.key === 'ArrowUp') openAt('last', event);
    },
  };
}
