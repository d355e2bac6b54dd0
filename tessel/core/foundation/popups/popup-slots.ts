/*
 * Defines the slots of a popup component: trigger, content, title, description, close button,
 * arrow and viewport. They hold little logic of their own. Events go to the `press`, `focus` and
 * `hover` parts of the internal core, where a component has them, and to its `popup`, while
 * attributes and presence are derived from the store's state. The bind functions connect elements
 * to the popup and keep the active trigger and the title and description flags current.
 */
import { openAttrs } from '../kernel/attributes';
import { flagWhileBound, settleFlag } from '../kernel/bound-keys';
import type {
  Cleanup,
  Part,
  PartContext,
  SlotDefinition,
  SlotMaker,
  SlotPropsSchema,
  Store,
  Values,
} from '../kernel/types';
import type { PositionAnchor } from '../platform/position';
import type { PopupCore } from './popup';
import { isActiveTrigger, popupContentAttrs } from './popup-attributes';
import { bindPopupContent } from './popup-content';
import { ownsEvent } from './popup-elements';

// biome-ignore lint/suspicious/noExplicitAny: these fit every component with a popup's api
type AnySlotMaker = SlotMaker<any, any>;

// biome-ignore lint/suspicious/noExplicitAny: these fit every component with a popup's api
export type PopupSlot = SlotDefinition<any, any, any>;

type Trigger = Pick<Part, 'key' | 'slot' | 'owner'> & { store: Pick<Store, 'get' | 'set'> };

type Definition = SlotDefinition<Values, { internal: PopupCore }>;
type Context = PartContext<Values, { internal: PopupCore }>;

/** Where a popup's content stands. */
export interface PlacedContentOptions {
  side?: string | undefined;
  align?: string | undefined;
  sideOffset?: number | undefined;
  alignOffset?: number | undefined;
  collisionPadding?: number | undefined;
  arrowPadding?: number | undefined;
  /** What the popup stands next to, in place of its trigger: a selector, an element ... */
  anchor?: string | PositionAnchor | (() => PositionAnchor) | undefined;
  container?: Element | null | undefined;
  keepMounted?: boolean | undefined;
}

export const placementProps = {
  side: 'string',
  align: 'string',
  sideOffset: 'number',
  alignOffset: 'number',
  collisionPadding: 'number',
  container: 'value',
  arrowPadding: 'number',
  anchor: 'string',
} satisfies SlotPropsSchema;

/**
 * Offers the key to `press`, then to `focus`, and to the popup last. The first that answers true
 * ends the chain, so one key press isn't handled twice.
 */
export function triggerKeydown(
  { press, focus, popup }: PopupCore,
  event: KeyboardEvent,
  el: HTMLElement,
  key: string,
  props: Values,
) {
  if (press?.keydown(event, el, key, props) || focus?.keydown(event)) return;
  popup.triggerKeydown(event);
}

export function contentKeydown({ popup }: PopupCore, event: KeyboardEvent, el: HTMLElement) {
  // A popup of the same kind inside of this one has its own keys.
  if (ownsEvent(el, event)) popup.keydown(event);
}

/** Makes a trigger the active one while there is no other. When it goes, another takes its place. */
export function bindTrigger({ store, key, slot, owner }: Trigger): Cleanup {
  // Only null counts as no active trigger, so the first trigger that is bound wins and later ones
  // leave it alone.
  if (store.get().trigger === null) store.set({ trigger: key });
  return () => {
    const { trigger, open } = store.get();
    // While the popup is open the removed trigger stays the active one, so nothing else takes over
    // its popup halfway.
    if (trigger !== key || open) return;
    // Takes the first other part of the same slot whose element is in the page. With triggers a, b
    // and c, removing a makes b active, or c if b isn't connected; with none left the result is
    // null.
    const next = [...owner.parts.values()].find(
      (part) => part.slot === slot && part.key !== key && part.el?.isConnected,
    );
    store.set({ trigger: next?.key ?? null });
  };
}

/** The keys and pointer moves that keep an open popup open, or let it go. */
export const contentHandlers = {
  keydown: (event: KeyboardEvent, { api, el }: Context) => contentKeydown(api.internal, event, el),
  pointerenter: (event: PointerEvent, { api }: Context) => api.internal.hover?.enter(event),
  // Leaving the content has a handler of its own, apart from the trigger's `leave`.
  pointerleave: (event: PointerEvent, { api }: Context) => api.internal.hover?.leaveContent(event),
};

export function popupTrigger(slot: AnySlotMaker): PopupSlot {
  const definition: Definition = {
    props: { id: 'id', disabled: 'boolean', focusableWhenDisabled: 'boolean', payload: 'value' },
    // With several triggers, just the active one shows as open.
    state: (state, { key, props }) => ({
      open: Boolean(state.open) && isActiveTrigger(state, key),
      disabled: Boolean(props.disabled),
    }),
    attrs(state, { id, key, props, api }) {
      const { press, focus, role } = api.internal;
      // `press` decides the attributes where it exists, even if there is a `focus` too; with
      // neither, the trigger gets none from here.
      return (press ?? focus)?.triggerAttrs(state, id, key, props, role) ?? {};
    },
    on: {
      pointerenter(event, { api, key, props }) {
        if (!props.disabled) api.internal.hover?.enter(event, key, props.payload);
      },
      // Not held back by `disabled`, unlike entering, so a hover that began before the trigger was
      // disabled can still end.
      pointerleave: (event, { api }) => api.internal.hover?.leave(event),
      focusin(event, { api, key, props }) {
        if (!props.disabled) api.internal.focus?.enter(key, props.payload, event);
      },
      focusout: (event, { api }) => api.internal.focus?.leave(event),
      keydown: (event, { api, el, key, props }) =>
        triggerKeydown(api.internal, event, el, key, props),
    },
    press: ({ api, key, props }, event) => api.internal.press?.press(key, props, event),
    bind: (_el, part) => bindTrigger(part),
  };
  return slot(definition);
}

export function popupContent(slot: AnySlotMaker): PopupSlot {
  const definition: Definition = {
    props: {
      ...placementProps,
      initialFocus: 'string',
      finalFocus: 'string',
      keepMounted: 'boolean',
    },
    role: (_state, { api }) => api.internal.role,
    state: ({ open, modal, presentation, payload }) => ({ open, modal, presentation, payload }),
    // Mounted rather than open decides, which keeps the content rendered through its exit. A
    // tooltip's content is present even while closed.
    present: (state, { props, api }) =>
      Boolean(state.mounted || props.keepMounted) || api.internal.role === 'tooltip',
    attrs(state, { id, api }) {
      const { role, press, triggerName } = api.internal;
      // Attributes from `press` and `triggerName` are spread after these, so theirs win where both
      // name the same one.
      const attrs = popupContentAttrs(state, id);
      if (role === 'tooltip') attrs.tabindex = undefined;
      return {
        ...attrs,
        ...press?.contentAttrs(state, id, role),
        ...triggerName?.contentAttrs(state, id),
      };
    },
    on: contentHandlers,
    bind(el, part) {
      settleFlag(part.store, 'titled');
      return bindPopupContent(el, part.api.internal, part.key, part);
    },
  };
  return slot(definition);
}

export function popupTitle(slot: AnySlotMaker): PopupSlot {
  return slot({
    // The id is built from the popup's own id, and the `titled` flag is held while a title is
    // bound, so the content can tell whether there is an element to point to.
    attrs: (_state, { id }) => ({ id: `${id}-title` }),
    bind: (_el, { store }) => flagWhileBound(store, 'titled', true),
  });
}

export function popupDescription(slot: AnySlotMaker): PopupSlot {
  return slot({
    attrs: (_state, { id }) => ({ id: `${id}-description` }),
    bind: (_el, { store }) => flagWhileBound(store, 'described', true),
  });
}

export function popupClose(slot: AnySlotMaker): PopupSlot {
  return slot({
    attrs: () => ({ type: 'button' }),
    press({ api }, event) {
      // Goes through the control with a reason of its own, so listeners can tell it from an escape
      // or an outside press.
      api.internal.control.hide({ reason: 'close-press', event });
    },
  });
}

export function popupArrow(slot: AnySlotMaker): PopupSlot {
  return slot({
    state: ({ open }) => ({ open }),
    attrs: ({ open }) => ({ 'aria-hidden': 'true', ...openAttrs(open) }),
    bind(_el, { api }) {
      // An arrow can appear after the popup was placed, so the placement is asked to follow again.
      // Without a running placement this does nothing.
      api.internal.popup.checkPlacement();
    },
  });
}

/** The element around the content of a popup that is shown as a sheet. */
export function popupViewport(slot: AnySlotMaker): PopupSlot {
  // In any other presentation the element isn't rendered.
  return slot({ present: ({ presentation }) => presentation === 'sheet' });
}
