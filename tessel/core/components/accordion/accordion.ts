/*
 * Keeps the open items of an accordion in one store and turns that state into ids, ARIA and data
 * attributes for its items, headers, triggers and panels. Parts below an item take their key from
 * it, so a trigger and a panel can compute each other's id without a lookup. A press on a trigger
 * goes through `api.toggle`, and the parts are then derived anew from `value`. A panel that closes
 * stays present while its key is in `exiting`, until its binding reports the end of the exit.
 */
import { isDisabled, watchFormDisabled } from '../../foundation/forms/form';
import { flag, idPart, openAttrs, truth } from '../../foundation/kernel/attributes';
import { keyWhileBound } from '../../foundation/kernel/bound-keys';
import { withSource } from '../../foundation/kernel/change';
import { live } from '../../foundation/kernel/live';
import { onProps, subscribe } from '../../foundation/kernel/parts';
import { definePrimitive } from '../../foundation/kernel/primitive';
import type {
  Cleanup,
  Part,
  PartContext,
  PartView,
  SlotPropDeclaration,
} from '../../foundation/kernel/types';
import { bindPanel } from '../../foundation/motion/panel';
import { buttonElement, buttonKeydown, buttonKeyup } from '../../foundation/platform/button';
import { activeElement } from '../../foundation/platform/platform';
import {
  type AccordionApi,
  type AccordionOptions,
  type AccordionState,
  accordionApiBody,
  type ItemSlotProps,
  isLocked,
} from './accordion-api';

interface InItem {
  /** Taken from the item around it. */
  value?: string;
}

interface TriggerSlotProps extends InItem {
  disabled?: boolean;
}

interface PanelSlotProps extends InItem {
  keepMounted?: boolean;
  hiddenUntilFound?: boolean;
}

interface AccordionSlots {
  root: object;
  item: ItemSlotProps;
  header: InItem;
  trigger: TriggerSlotProps;
  panel: PanelSlotProps;
}

type View<Props extends object = object> = PartView<AccordionApi, Props>;

/**
 * Headers, triggers and panels get their key in this way and can't do without it, as state, ids
 * and toggling all look things up by that key.
 */
const fromItem: SlotPropDeclaration = { kind: 'string', from: 'item', required: true };

/**
 * Used by the trigger for its own `id` and by the panel for `aria-labelledby`; both must come from
 * this function, or the reference points at nothing.
 */
function triggerId(id: string, key: string) {
  return `${id}-trigger-${idPart(key)}`;
}

function panelId(id: string, key: string) {
  return `${id}-panel-${idPart(key)}`;
}

/**
 * The index is -1 as long as the key isn't listed in `items`.
 */
function itemState(state: AccordionState, { key, api }: View) {
  return {
    open: state.value.includes(key),
    disabled: api.internal.isItemDisabled(state, key),
    index: state.items.indexOf(key),
  };
}

function itemAttrs(state: AccordionState, view: View) {
  const { open, disabled } = itemState(state, view);
  return { ...openAttrs(open), 'data-disabled': flag(disabled) };
}

/**
 * The trigger's own `disabled` counts here alone: the item, header and panel go by
 * `isItemDisabled` and don't look disabled because of it.
 */
function isTriggerDisabled(state: AccordionState, { key, api, props }: View<TriggerSlotProps>) {
  return api.internal.isItemDisabled(state, key) || !!props.disabled;
}

function pressTrigger(
  context: PartContext<AccordionState, AccordionApi, TriggerSlotProps>,
  event: MouseEvent,
) {
  const { el, key, api, store } = context;
  // A disabled trigger carries `aria-disabled` but no native `disabled` attribute, so clicks still
  // arrive and have to be stopped here. A locked item isn't stopped at this point; its press goes
  // on to `toggle`.
  if (isTriggerDisabled(store.get(), context)) {
    event.preventDefault();
    return;
  }
  // Some browsers don't focus a button that is clicked. `preventScroll` keeps the page from
  // jumping while the panel opens.
  if (activeElement(el.ownerDocument) !== el) el.focus({ preventScroll: true });
  api.toggle(key, { reason: 'trigger-press', event });
}

/** A link that acts as a button follows the Enter key by itself, but not Space. */
function pressLink(event: KeyboardEvent, el: HTMLElement) {
  // The target check leaves Space alone in elements nested in the trigger, such as a text field.
  if (event.key !== ' ' || event.target !== el || buttonElement(el) !== 'link') return;
  if (el.getAttribute('role') !== 'button') return;
  // Space would scroll the page otherwise.
  event.preventDefault();
  withSource('keyboard', () => el.click());
}

/** Makes a button of a trigger that isn't one. */
function bindTrigger(el: HTMLElement) {
  // A role or tabindex from the author wins. A link gets the role but no tabindex; an element that
  // is neither button nor link gets both.
  const kind = buttonElement(el);
  if (kind !== 'button' && !el.hasAttribute('role')) el.setAttribute('role', 'button');
  if (kind === 'other' && !el.hasAttribute('tabindex')) el.setAttribute('tabindex', '0');
}

/**
 * With `??` a panel that says `false` overrules a root that says `true`; only a panel without an
 * opinion follows the root.
 */
function isFindable(state: AccordionState, { hiddenUntilFound }: PanelSlotProps) {
  return hiddenUntilFound ?? state.hiddenUntilFound;
}

function bindAccordionPanel(
  el: HTMLElement,
  part: Part<AccordionState, AccordionApi, PanelSlotProps>,
): Cleanup {
  const { key, store, api } = part;
  const { internal } = api;
  // The trigger names the panel in `aria-controls` only while `panels` holds this key, so the
  // reference never outlives the registration.
  const unregister = keyWhileBound(store, 'panels', key);
  const unbind = bindPanel(el, {
    size(_el, height, width) {
      el.style.setProperty('--accordion-panel-height', height);
      el.style.setProperty('--accordion-panel-width', width);
    },
    isOpen: () => api.isOpen(key),
    isExiting: () => store.get().exiting.includes(key),
    isFindable: () => isFindable(store.get(), part.props),
    // Without a recorded reason the panel counts as open from the start. One opened by
    // find-in-page skips the animation, since the match has to be visible at once.
    opening() {
      const reason = internal.openedBy(key);
      if (reason === undefined) return 'mount';
      return reason === 'find-in-page' ? 'instant' : 'animate';
    },
    reveal: (event) => void api.open(key, { reason: 'find-in-page', event }),
    trigger: () => internal.triggerOf(key),
    // Whether the panel is findable depends on the store and on its own props, so a change of
    // either has to reach the listener.
    subscribe(listener) {
      const stops = [subscribe(part, listener), onProps(part, listener)];
      return () => {
        for (const stop of stops) stop();
      };
    },
    settled: (open) => internal.settled(key, open),
    exited: () => internal.finishExit(key),
  });
  // The exit is finished last and by hand: once `unbind` has run, nothing else reports its end for
  // a panel that is removed halfway, and its key could stay in `exiting`.
  return () => {
    unbind();
    unregister();
    internal.finishExit(key);
  };
}

/**
 * Serves the first state and each later sync, so an option that is taken away falls back to the
 * same default: `collapsible` to true, the others to false.
 */
function mirrored(options: AccordionOptions) {
  return {
    multiple: !!options.multiple,
    collapsible: options.collapsible ?? true,
    disabled: !!options.disabled,
    keepMounted: !!options.keepMounted,
    hiddenUntilFound: !!options.hiddenUntilFound,
  };
}

export const accordion = definePrimitive<
  AccordionState,
  AccordionApi,
  AccordionOptions,
  AccordionSlots
>({
  name: 'accordion',
  options: {
    value: 'list',
    defaultValue: 'list',
    onValueChange: 'callback',
    multiple: 'boolean',
    collapsible: 'boolean',
    disabled: 'boolean',
    keepMounted: 'boolean',
    hiddenUntilFound: 'boolean',
    controller: 'value',
  },
  state: (options) => ({
    ...mirrored(options),
    value: options.value ?? options.defaultValue ?? [],
    formDisabled: false,
    exiting: [],
    panels: [],
    items: [],
  }),
  // Without a `value` option the state keeps its own list. An empty array is truthy and is
  // therefore taken over, which closes all items.
  sync: ({ value, ...options }) => ({ ...mirrored(options), ...(value && { value }) }),
  live: ['panels', 'items'],
  slots: (slot) => ({
    root: slot({
      state: (state) => ({
        value: state.value,
        disabled: isDisabled(state),
        multiple: state.multiple,
      }),
      attrs: (state) => ({ 'data-disabled': flag(isDisabled(state)) }),
      bind(el, { api, store }) {
        const stops = [watchFormDisabled(el, store), api.internal.watchItems(el)];
        return () => {
          for (const stop of stops) stop();
        };
      },
    }),
    item: slot<ItemSlotProps>({
      props: {
        // Made up for items that have none.
        value: 'id',
        disabled: 'boolean',
        onOpenChange: 'callback',
        onOpenChangeComplete: 'callback',
      },
      state: itemState,
      attrs: itemAttrs,
      live: live<AccordionState>(({ items }, { key }) => ({
        'data-index': items.includes(key) ? String(items.indexOf(key)) : undefined,
      })),
      bind: (el, { key, api }) => api.internal.bindItem(el, key),
    }),
    header: slot<InItem>({ props: { value: fromItem }, state: itemState, attrs: itemAttrs }),
    trigger: slot<TriggerSlotProps>({
      props: { value: fromItem, disabled: 'boolean' },
      // The order matters: the trigger's wider answer has to replace the `disabled` that the
      // item's state brings along.
      state: (state, view) => ({
        ...itemState(state, view),
        disabled: isTriggerDisabled(state, view),
      }),
      // A locked item is announced through `aria-disabled` but gets no `data-disabled`, so styles
      // can tell the two cases apart. The type keeps a native button from submitting a form around
      // it.
      attrs(state, view) {
        const { id, key } = view;
        const open = state.value.includes(key);
        const disabled = isTriggerDisabled(state, view);
        return {
          id: triggerId(id, key),
          type: 'button',
          'aria-expanded': String(open),
          'aria-disabled': truth(disabled || isLocked(state, key)),
          ...openAttrs(open),
          'data-disabled': flag(disabled),
        };
      },
      live: live<AccordionState>(({ panels }, { id, key }) => ({
        'aria-controls': panels.includes(key) ? panelId(id, key) : undefined,
      })),
      press: pressTrigger,
      on: {
        keydown(event, { el }) {
          buttonKeydown(event, el);
          pressLink(event, el);
        },
        keyup: (event, { el }) => buttonKeyup(event, el),
      },
      bind: bindTrigger,
    }),
    panel: slot<PanelSlotProps>({
      role: 'region',
      props: { value: fromItem, keepMounted: 'boolean', hiddenUntilFound: 'boolean' },
      state: itemState,
      // An item that closes passes from the first condition to the second without a gap. Example:
      // root `keepMounted` true, panel `keepMounted` false, closed and not findable gives false,
      // so the panel goes.
      present: (state, { key, props }) =>
        state.value.includes(key) ||
        state.exiting.includes(key) ||
        (props.keepMounted ?? state.keepMounted) ||
        isFindable(state, props),
      attrs(state, view) {
        const { id, key, props } = view;
        const isShown = state.value.includes(key) || state.exiting.includes(key);
        // The browser can search text under `until-found`, but not under a plain `hidden`. Neither
        // is set while the panel plays its exit, as it would vanish at once.
        const hidden = isFindable(state, props) ? 'until-found' : '';
        return {
          id: panelId(id, key),
          'aria-labelledby': triggerId(id, key),
          hidden: isShown ? undefined : hidden,
          ...itemAttrs(state, view),
        };
      },
      bind: bindAccordionPanel,
    }),
  }),
  api: accordionApiBody,
});
