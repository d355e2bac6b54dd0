import { isDisabled } from '../../foundation/forms/form';
import { on } from '../../foundation/kernel/events';
import type { Store } from '../../foundation/kernel/types';
import { followLink, listStep } from '../../foundation/lists/listbox';
import type { ListboxEngine, ListStep } from '../../foundation/lists/listbox-engine';
import { isLocked } from '../../foundation/lists/listbox-form';
import type { ValueSelection } from '../../foundation/lists/listbox-value';
import { buttonElement } from '../../foundation/platform/button';
import { composedClosest, isApple } from '../../foundation/platform/platform';
import type { CloseRequest, OpenRequest } from '../../foundation/popups/opening/open-steps';
import { isTypeaheadKey } from '../../foundation/text/typeahead';
import type { SelectState } from './select-state';

/** A press that is held so long means to choose where it ends. */
export const HOLD_MS = 200;

/** The same for a press that moves so far. */
export const DRAG_PX = 4;

/** The option that a list highlights when it opens. */
export type FirstHighlight = 'selected' | 'first' | 'last';

interface SelectPieces {
  store: Store<SelectState>;
  listbox: ListboxEngine;
  selection: ValueSelection;
  show(request: OpenRequest & { focus?: FirstHighlight }): unknown;
  hide(request: CloseRequest): boolean;
  choose(key: string, event: Event): void;
  setValue(value: unknown, details: { reason: string; event: Event }): boolean;
  prepare(): void;
  searchElement(): HTMLElement | undefined;
  popupKeyDown(event: KeyboardEvent): void;
}

const edges: Readonly<Record<string, ListStep>> = {
  Home: 'first',
  PageUp: 'first',
  End: 'last',
  PageDown: 'last',
};

/** Which option the keys that open a list lead to. */
const openingKeys: Readonly<Record<string, FirstHighlight>> = {
  ArrowDown: 'selected',
  ArrowUp: 'selected',
  Home: 'first',
  End: 'last',
};

export function createSelectKeyboard({
  store,
  listbox,
  selection,
  show,
  hide,
  choose,
  setValue,
  prepare,
  searchElement,
  popupKeyDown,
}: SelectPieces) {
  let pressed = false;

  const openByKey = (event: Event, focus: FirstHighlight) => show({ by: 'keyboard', focus, event });

  /** Searches on from the chosen option; answers whether there was a match. */
  function chooseTyped(event: KeyboardEvent) {
    const found = listbox.search(event.key, selection.keys()[0]);
    if (!found) return false;
    listbox.remember(found.key, found.label, found.value);
    setValue(found.value, { reason: 'list-navigation', event });
    return true;
  }

  function closedKey(event: KeyboardEvent, trigger: HTMLElement) {
    const { key } = event;
    const state = store.get();
    const isButton = buttonElement(trigger) === 'button';
    const opening = openingKeys[key];
    if (opening) {
      event.preventDefault();
      openByKey(event, opening);
    } else if (key === ' ' && listbox.typing()) {
      event.preventDefault();
      if (!chooseTyped(event) && !isButton) openByKey(event, 'selected');
    } else if (key === 'Enter' || key === ' ') {
      if (isButton) return;
      event.preventDefault();
      openByKey(event, 'selected');
    } else if (isTypeaheadKey(event)) {
      prepare();
      if (state.multiple || isLocked(state)) return;
      event.preventDefault();
      chooseTyped(event);
    }
  }

  function chooseHighlighted(event: KeyboardEvent) {
    event.preventDefault();
    const { highlighted } = store.get();
    // The key that opened the list may still be held down.
    if (highlighted === null || event.repeat) return;
    if (!followLink(listbox, highlighted)) choose(highlighted, event);
  }

  function closeWithAlt(event: KeyboardEvent) {
    event.preventDefault();
    const { highlighted, multiple } = store.get();
    if (highlighted !== null && !multiple) choose(highlighted, event);
    else hide({ reason: 'item-press', event });
  }

  /** The keys that a list and its search field have in common; answers whether it was one. */
  function commonKey(event: KeyboardEvent) {
    const { key } = event;
    if (key === 'Tab' || key === 'Escape') {
      popupKeyDown(event);
      return true;
    }
    if (event.altKey && key === 'ArrowUp') {
      closeWithAlt(event);
      return true;
    }
    const isEdge = key === 'PageUp' || key === 'PageDown';
    const step = isEdge ? edges[key] : listStep(event, { apple: isApple() });
    if (step === undefined) return false;
    event.preventDefault();
    listbox.move(step, event);
    return true;
  }

  function highlightTyped(event: KeyboardEvent) {
    const found = listbox.search(event.key, store.get().highlighted);
    if (!found) return false;
    event.preventDefault();
    listbox.highlight(found.key, { event });
    return true;
  }

  function listKey(event: KeyboardEvent) {
    const { key } = event;
    if ((event.altKey && key === 'ArrowDown') || commonKey(event)) return;
    const edge = edges[key];
    if (edge) {
      event.preventDefault();
      listbox.move(edge, event);
    } else if (key === 'Enter' || key === ' ') {
      if (key === ' ' && listbox.typing()) {
        if (highlightTyped(event)) return;
        listbox.resetTyping();
      }
      chooseHighlighted(event);
    } else if (isTypeaheadKey(event)) {
      highlightTyped(event);
    }
  }

  function searchKey(event: KeyboardEvent) {
    if (!commonKey(event) && event.key === 'Enter') chooseHighlighted(event);
  }

  function optionAt(event: Event) {
    const el = composedClosest(event.composedPath()[0], '[role="option"]');
    return el && listbox.entries().find(({ key }) => listbox.element(key) === el)?.key;
  }

  /** Follows a press on the trigger to where it is released. */
  function followPress(trigger: HTMLElement, start: PointerEvent, opened: boolean) {
    const stops = [
      on(trigger.ownerDocument, 'pointerup', end, true),
      on(trigger.ownerDocument, 'pointercancel', cancel, true),
    ];

    function stop() {
      for (const each of stops) each();
    }

    /** The browser drags what was pressed, an icon perhaps, and sends no click. */
    function cancel() {
      stop();
      pressed = false;
    }

    function end(event: PointerEvent) {
      stop();
      if (event.composedPath().includes(trigger)) return;
      // No click will follow on the trigger.
      pressed = false;
      const moved = Math.hypot(event.clientX - start.clientX, event.clientY - start.clientY);
      const held = event.timeStamp - start.timeStamp;
      if (!opened || (held < HOLD_MS && moved <= DRAG_PX)) return;
      const key = optionAt(event);
      if (key !== undefined && key !== null) choose(key, event);
    }
  }

  return {
    onTriggerKeyDown(event: KeyboardEvent, trigger: HTMLElement) {
      const { open, virtualFocus } = store.get();
      if (!open) closedKey(event, trigger);
      else if (virtualFocus && !searchElement()) listKey(event);
    },

    onContentKeyDown(event: KeyboardEvent) {
      const search = searchElement();
      if (search && event.composedPath()[0] === search) searchKey(event);
      else listKey(event);
    },

    /** A mouse opens the list as soon as it is pressed, and may choose where it is released. */
    pointerPress(trigger: HTMLElement, event: PointerEvent) {
      const state = store.get();
      if (event.button !== 0 || event.pointerType === 'touch' || isDisabled(state)) return;
      pressed = true;
      if (state.open) hide({ reason: 'trigger-press', event });
      else show({ by: 'pointer', event });
      followPress(trigger, event, !state.open);
    },

    /** Whether a click belongs to a press that has done its work. */
    consumePressClick() {
      const consumed = pressed;
      pressed = false;
      return consumed;
    },
  };
}
