/*
 * Defines a hover card from the shared popup pieces: `createPopup` with the hover card preset
 * supplies the api, and the slots build on the common trigger, content and arrow. What it adds is
 * little, namely the `disabled` option and a trigger state that tells several triggers of one card
 * apart.
 */
import { definePrimitive } from '../../foundation/kernel/primitive';
import type { PrimitiveContext, SlotMaker } from '../../foundation/kernel/types';
import { createPopup, type PopupState, popupState } from '../../foundation/popups/popup';
import { isActiveTrigger } from '../../foundation/popups/popup-attributes';
import { type HoverOptions, hoverOptions, syncOpen } from '../../foundation/popups/popup-options';
import {
  type PlacedContentOptions,
  placementProps,
  popupArrow,
  popupContent,
  popupTrigger,
} from '../../foundation/popups/popup-slots';
import { hoverCardPreset } from '../../foundation/popups/presets';

export interface HoverCardOptions extends HoverOptions {
  /** The card no longer opens by itself. */
  disabled?: boolean | undefined;
}

export interface HoverCardTriggerOptions {
  id?: string | undefined;
  payload?: unknown;
}

export interface HoverCardSlots {
  trigger: HoverCardTriggerOptions;
  content: PlacedContentOptions;
  arrow: object;
}

// biome-ignore lint/suspicious/noExplicitAny: state and options are the definition's
function hoverCardApi(context: PrimitiveContext<any, any>) {
  return createPopup(context, { preset: hoverCardPreset });
}

/**
 * Derived from the function, so the type follows whatever `createPopup` returns.
 */
export type HoverCardApi = ReturnType<typeof hoverCardApi>;

/**
 * Keys written after a spread replace those of the shared slot, so `props` must list all that the
 * slot takes, not just the extra ones.
 */
function hoverCardSlots(slot: SlotMaker<PopupState, HoverCardApi>) {
  return {
    trigger: slot<HoverCardTriggerOptions>({
      ...popupTrigger(slot),
      props: { id: 'id', payload: 'value' },
      // `open` is shared by all triggers of the card, so without the second check each of them
      // would look open at once.
      state: (state, { key }) => ({ open: state.open && isActiveTrigger(state, key) }),
    }),
    content: slot<PlacedContentOptions>({
      ...popupContent(slot),
      props: { ...placementProps, keepMounted: 'boolean' },
    }),
    arrow: popupArrow(slot),
  };
}

/** Shows more about a link while the pointer rests on it, or while it has keyboard focus. */
export const hoverCard = definePrimitive<
  PopupState,
  HoverCardApi,
  HoverCardOptions,
  HoverCardSlots
>({
  name: 'hover-card',
  options: {
    ...hoverOptions,
    disabled: 'boolean',
  },
  state: popupState,
  sync: syncOpen,
  slots: hoverCardSlots,
  api: hoverCardApi,
});
