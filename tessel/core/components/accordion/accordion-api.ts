import { isDisabled } from '../../foundation/forms/form';
import { afterBind } from '../../foundation/kernel/after-bind';
import { createChange, createDetails, inputSource } from '../../foundation/kernel/change';
import { deriveFromOptions } from '../../foundation/kernel/derive';
import { createOrder } from '../../foundation/kernel/order';
import { elements } from '../../foundation/kernel/parts';
import type { ChangeDetails, Cleanup, PrimitiveContext } from '../../foundation/kernel/types';

export interface AccordionOptions {
  /** The open items. */
  value?: string[];
  defaultValue?: string[];
  onValueChange?(value: string[], details: ChangeDetails): void;
  multiple?: boolean;
  /** Whether the only open item may be closed. */
  collapsible?: boolean;
  disabled?: boolean;
  keepMounted?: boolean;
  /** Lets the page's search find text in closed panels. */
  hiddenUntilFound?: boolean;
  controller?: object;
}

export interface AccordionState {
  value: string[];
  multiple: boolean;
  collapsible: boolean;
  disabled: boolean;
  keepMounted: boolean;
  hiddenUntilFound: boolean;
  formDisabled: boolean;
  /** Items whose panels are still closing. */
  exiting: string[];
  panels: string[];
  /** All items in the order of the page. */
  items: string[];
}

export interface ItemSlotProps {
  value?: string;
  disabled?: boolean;
  onOpenChange?(open: boolean, details: ChangeDetails): void;
  /** Hears when the panel has stopped moving. */
  onOpenChangeComplete?(open: boolean): void;
}

export interface Cause {
  reason?: string;
  event?: Event;
}

export interface AccordionApi {
  getValue(): string[];
  setValue(value: string[], cause?: Cause): boolean;
  isOpen(key: string): boolean;
  open(key: string, cause?: Cause): boolean;
  close(key: string, cause?: Cause): boolean;
  toggle(key: string, cause?: Cause): boolean;
  openAll(cause?: Cause): boolean;
  closeAll(cause?: Cause): boolean;
  focus(key?: string): void;
  internal: {
    isItemDisabled(state: AccordionState, key: string): boolean;
    /** Why an item was opened; nothing when it was open from the start. */
    openedBy(key: string): string | undefined;
    triggerOf(key: string): HTMLElement | undefined;
    settled(key: string, open: boolean): void;
    finishExit(key: string): void;
    bindItem(el: HTMLElement, key: string): Cleanup;
    watchItems(root: HTMLElement): Cleanup;
  };
}

/** How long after a change its reason still explains a value that the owner passes back. */
const REASON_LIFE = 100;

/** An item that must stay open until another one opens. */
export function isLocked({ multiple, collapsible, value }: AccordionState, key: string) {
  return !multiple && !collapsible && value.includes(key);
}

export function accordionApiBody(
  context: PrimitiveContext<AccordionState, AccordionOptions>,
): AccordionApi {
  const { store } = context;
  const sourceOf = inputSource();
  const change = createChange(context);
  const order = createOrder<{ key: string; el: HTMLElement }>();
  const registered = new Set<string>();
  const reasons = new Map<string, string>();
  let noted: { reason: string; at: number } | undefined;
  let seen = store.get().value;

  const itemProps = (key: string) => context.props('item', key) as ItemSlotProps | undefined;
  const isItemDisabled = (state: AccordionState, key: string) =>
    isDisabled(state) || !!itemProps(key)?.disabled;

  function exitingAfter({ exiting, panels }: AccordionState, before: string[], now: string[]) {
    const still = exiting.filter((key) => !now.includes(key));
    const closed = before.filter(
      (key) => !now.includes(key) && panels.includes(key) && !still.includes(key),
    );
    return [...still, ...closed];
  }

  deriveFromOptions(context, ['exiting'], ({ value }, held) => {
    const state = held as AccordionState;
    return value && { exiting: exitingAfter(state, state.value, value) };
  });
  context.onDestroy(
    store.subscribe(() => {
      const state = store.get();
      const { value } = state;
      if (value === seen) return;
      const before = seen;
      seen = value;
      const isRecent = noted && performance.now() - noted.at <= REASON_LIFE;
      const reason = (isRecent && noted?.reason) || 'imperative';
      for (const key of before) if (!value.includes(key)) reasons.delete(key);
      for (const key of value) if (!before.includes(key)) reasons.set(key, reason);
      store.set({ exiting: exitingAfter(state, before, value) });
    }),
  );

  /** Any item that opens or closes may refuse the whole change. */
  function itemsAgree(next: string[], given: { reason: string; event?: Event }) {
    const { value } = store.get();
    const moving = [...new Set([...value, ...next])].filter(
      (key) => value.includes(key) !== next.includes(key),
    );
    return moving.every((key) => {
      const details = createDetails(given, sourceOf(given.reason, given.event));
      itemProps(key)?.onOpenChange?.(next.includes(key), details);
      return !details.canceled;
    });
  }

  function setValue(value: string[], { reason = 'imperative', event }: Cause = {}) {
    const next = store.get().multiple ? value : value.slice(0, 1);
    const given = { reason, event };
    if (!itemsAgree(next, given)) return false;
    noted = { reason, at: performance.now() };
    const changed = change('value', next, given);
    if (!changed) noted = undefined;
    return changed;
  }

  function open(key: string, cause?: Cause) {
    const { value, multiple } = store.get();
    return !value.includes(key) && setValue(multiple ? [...value, key] : [key], cause);
  }

  function close(key: string, cause?: Cause) {
    const state = store.get();
    if (!state.value.includes(key) || isLocked(state, key)) return false;
    return setValue(
      state.value.filter((each) => each !== key),
      cause,
    );
  }

  /** The items in the page in its order, then those that are not in it. */
  function refreshItems() {
    const shown = order.list().map(({ key }) => key);
    const rest = [...registered].filter((key) => !shown.includes(key));
    store.set({ items: [...shown, ...rest] });
  }

  return {
    getValue: () => store.get().value,
    setValue,
    isOpen: (key) => store.get().value.includes(key),
    open,
    close,
    toggle: (key, cause) =>
      store.get().value.includes(key) ? close(key, cause) : open(key, cause),
    openAll(cause) {
      if (!store.get().multiple) return false;
      refreshItems();
      const state = store.get();
      const opening = state.items.filter(
        (key) => !state.value.includes(key) && !isItemDisabled(state, key),
      );
      return setValue([...state.value, ...opening], cause);
    },
    closeAll(cause) {
      const state = store.get();
      const staying = state.value.filter(
        (key) => isLocked(state, key) || isItemDisabled(state, key),
      );
      return setValue(staying, cause);
    },
    focus(key) {
      const trigger =
        key === undefined
          ? elements(context as unknown as PrimitiveContext, 'trigger')[0]?.el
          : context.element('trigger', key);
      trigger?.focus();
    },
    internal: {
      isItemDisabled,
      openedBy: (key) => reasons.get(key),
      triggerOf: (key) => context.element('trigger', key),
      settled: (key, isOpen) => itemProps(key)?.onOpenChangeComplete?.(isOpen),
      finishExit(key) {
        store.set({ exiting: store.get().exiting.filter((each) => each !== key) });
      },
      bindItem(el, key) {
        const leave = order.add({ key, el });
        registered.add(key);
        afterBind(refreshItems);
        return () => {
          leave();
          registered.delete(key);
          afterBind(refreshItems);
        };
      },
      watchItems(root) {
        if (typeof MutationObserver === 'undefined') return () => {};
        const observer = new MutationObserver((records) => {
          const items = order.list();
          const isInside = (node: Node) => items.some(({ el }) => el.contains(node));
          if (records.some(({ target }) => !isInside(target))) refreshItems();
        });
        observer.observe(root, { childList: true, subtree: true });
        return () => observer.disconnect();
      },
    },
  };
}
