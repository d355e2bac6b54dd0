/*
 * Defines a popover by joining the shared popup machinery to a preset, a set of options and a set
 * of parts. Options build the first state and are synced into it through syncOpen; the parts
 * render from that state and act through the api that createPopup returns. Most parts are taken
 * over unchanged from the shared popup slots, so a change there reaches this component too.
 */
import { definePrimitive } from '../../foundation/kernel/primitive';
import type { PrimitiveContext, SlotMaker } from '../../foundation/kernel/types';
import { initialApple } from '../../foundation/platform/platform';
import type { InitialFocus } from '../../foundation/popups/opening/press-opening';
import { createPopup, type PopupState, popupState } from '../../foundation/popups/popup';
import {
  createPopupController,
  type ModalSetting,
  modalAttribute,
} from '../../foundation/popups/popup-attributes';
import type { FinalFocus } from '../../foundation/popups/popup-focus';
import {
  type DismissalOptions,
  dismissalOptions,
  type HoverOptions,
  hoverOptions,
  syncOpen,
} from '../../foundation/popups/popup-options';
import {
  type PlacedContentOptions,
  popupArrow,
  popupClose,
  popupContent,
  popupDescription,
  popupTitle,
  popupViewport,
} from '../../foundation/popups/popup-slots';
import { popoverPreset } from '../../foundation/popups/presets';
import {
  type ShortcutTriggerProps,
  shortcutTrigger,
  triggerShortcut,
} from '../../foundation/shortcuts/popup-shortcut';

/**
 * The three members declared here each need an entry in the options table of the definition below,
 * which tells how the value is read; the inherited ones are covered by the two spreads there.
 */
export interface PopoverOptions extends HoverOptions, DismissalOptions {
  modal?: ModalSetting | undefined;
  /** The popover also opens when the pointer rests on a trigger. */
  openOnHover?: boolean | undefined;
  /** "sheet" or "auto": slides up from the bottom edge, always or on phones. */
  presentation?: string | undefined;
}

export interface PopoverContentOptions extends PlacedContentOptions {
  initialFocus?: InitialFocus;
  finalFocus?: FinalFocus;
  /** Stays where it is in the page. */
  inline?: boolean | undefined;
}

export interface PopoverSlots {
  trigger: ShortcutTriggerProps;
  content: PopoverContentOptions;
  viewport: object;
  title: object;
  description: object;
  close: object;
  arrow: object;
  shortcut: { shortcut?: string | undefined };
}

interface PopoverState extends PopupState {
  apple: boolean;
}

// biome-ignore lint/suspicious/noExplicitAny: state and options are the definition's
function popoverApi(context: PrimitiveContext<any, any>) {
  return createPopup(context, { preset: popoverPreset });
}

/**
 * Derived from the function, so whatever createPopup returns for this preset reaches the slots and
 * the controller type without a second declaration.
 */
export type PopoverApi = ReturnType<typeof popoverApi>;

/**
 * The shared content part is built first because it is extended: its props are spread again beside
 * inline, since a bare props object would replace them all.
 */
function popoverSlots(slot: SlotMaker<PopoverState, PopoverApi>) {
  const content = popupContent(slot);
  return {
    trigger: shortcutTrigger(slot),
    content: slot<PopoverContentOptions>({
      ...content,
      props: { ...content.props, inline: 'boolean' },
    }),
    viewport: popupViewport(slot),
    title: popupTitle(slot),
    description: popupDescription(slot),
    close: popupClose(slot),
    arrow: popupArrow(slot),
    shortcut: triggerShortcut(slot),
  };
}

/** A small window next to the button that opens it. */
export const popover = definePrimitive<PopoverState, PopoverApi, PopoverOptions, PopoverSlots>({
  name: 'popover',
  options: {
    ...hoverOptions,
    ...dismissalOptions,
    modal: modalAttribute,
    openOnHover: 'boolean',
    presentation: 'string',
  },
  // The platform flag starts from initialApple and is added to the shared popup state, which knows
  // nothing of it.
  state: (options) => ({ ...popupState(options), apple: initialApple }),
  sync: syncOpen,
  slots: popoverSlots,
  api: popoverApi,
});

export function createPopoverController() {
  return createPopupController<PopoverApi>();
}
