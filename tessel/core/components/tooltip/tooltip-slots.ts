import { flag } from '../../foundation/kernel/attributes';
import { trackInput } from '../../foundation/kernel/modality';
import { aliased } from '../../foundation/kernel/part-ids';
import type { Part, SlotMaker } from '../../foundation/kernel/types';
import { ariaKeyshortcuts } from '../../foundation/platform/platform';
import { isActiveTrigger, popupContentAttrs } from '../../foundation/popups/popup-attributes';
import { bindPopupContent } from '../../foundation/popups/popup-content';
import {
  bindTrigger,
  type PlacedContentOptions,
  type PopupSlot,
  placementProps,
  popupArrow,
  popupContent,
  popupTrigger,
} from '../../foundation/popups/popup-slots';
import { adoptPlatform, shortcutSlot } from '../../foundation/shortcuts/slots';
import type { TooltipState } from './tooltip';
import type { TooltipApi } from './tooltip-api';
import { hasOwnName, labelContent } from './tooltip-name';

export interface TooltipTriggerProps {
  id?: string;
  payload?: unknown;
}

export type TooltipContentProps = Omit<PlacedContentOptions, 'keepMounted'>;

export interface TooltipSlots {
  trigger: TooltipTriggerProps;
  content: TooltipContentProps;
  arrow: object;
  shortcut: { shortcut?: string };
}

/** Whether a tooltip names its trigger instead of describing it. */
export function labels({ type, unnamed }: Pick<TooltipState, 'type' | 'unnamed'>) {
  return type ? type === 'label' : unnamed;
}

/** Lets a slot's binding run while the component still sleeps. */
export function asleepToo({ bind, ...definition }: PopupSlot): PopupSlot {
  return { ...definition, asleep: bind };
}

/** The first binding tells whether a trigger needs its tooltip for a name. */
function bindTooltipTrigger(el: HTMLElement, part: Part) {
  const { store, key, id } = part;
  const unbind = bindTrigger(part);
  adoptPlatform(store);
  trackInput();
  queueMicrotask(() => {
    if (store.get().trigger !== key) return;
    const reference = aliased(part, { 'aria-labelledby': `${id}-content` });
    store.set({ unnamed: !hasOwnName(el, reference['aria-labelledby'] ?? '') });
  });
  return unbind;
}

export function tooltipSlots(slot: SlotMaker<TooltipState, TooltipApi>) {
  const trigger = popupTrigger(slot);
  const content = popupContent(slot);

  return {
    trigger: slot<TooltipTriggerProps>({
      props: { id: 'id', payload: 'value' },
      state: (state, { key }) => ({ open: state.open && isActiveTrigger(state, key) }),
      attrs(state, { id, key }) {
        const named = labels(state);
        const described = !named && isActiveTrigger(state, key);
        return {
          type: 'button',
          'aria-labelledby': named ? `${id}-content` : undefined,
          'aria-describedby': described ? `${id}-content` : undefined,
          'aria-keyshortcuts': state.shortcut && ariaKeyshortcuts(state.shortcut, state.apple),
        };
      },
      on: {
        ...trigger.on,
        pointerenter: (event, { api, key, props }) => api.internal.enter(event, key, props.payload),
        pointerleave: (event, { api }) => api.internal.leave(event),
      },
      press: ({ api, key, props }, event) => api.internal.tooltipPress(key, props.payload, event),
      asleep: (el, part) => bindTooltipTrigger(el, part as unknown as Part),
    }),

    content: slot<TooltipContentProps>({
      props: placementProps,
      role: 'tooltip',
      state: ({ open, instant, payload }) => ({ open, instant, payload }),
      attrs: (state, { id }) => ({
        ...popupContentAttrs(state, id),
        tabindex: undefined,
        'data-instant': flag(state.instant),
      }),
      on: content.on,
      asleep: labelContent,
      bind(el, part) {
        const { internal } = part.api;
        internal.group?.join();
        return bindPopupContent(el, internal, part.key, part as unknown as Part);
      },
    }),

    arrow: popupArrow(slot),
    shortcut: asleepToo(shortcutSlot(slot, ({ shortcut }) => shortcut)),
  };
}
