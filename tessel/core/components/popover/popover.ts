import { definePrimitive } from '../../foundation/kernel/primitive';
import type { ChangeDetails, PrimitiveContext, SlotMaker } from '../../foundation/kernel/types';
import { initialApple } from '../../foundation/platform/platform';
import type { PositionAnchor } from '../../foundation/platform/position';
import { createPopup, type PopupState, popupState } from '../../foundation/popups/popup';
import {
  createPopupController,
  type ModalSetting,
  modalAttribute,
} from '../../foundation/popups/popup-attributes';
import type { FinalFocus } from '../../foundation/popups/popup-focus';
import {
  popupArrow,
  popupClose,
  popupContent,
  popupDescription,
  popupTitle,
  popupViewport,
} from '../../foundation/popups/popup-slots';
import { popoverPreset } from '../../foundation/popups/presets';
import type { InitialFocus } from '../../foundation/popups/press-opening';
import {
  type ShortcutTriggerProps,
  shortcutTrigger,
  triggerShortcut,
} from '../../foundation/shortcuts/popup-shortcut';

/** The options of every popup that stands next to its trigger. */
export interface PlacedPopupOptions {
  open?: boolean | undefined;
  defaultOpen?: boolean | undefined;
  onOpenChange?: ((open: boolean, details: ChangeDetails) => void) | undefined;
  /** Hears when opening or closing has come to its end. */
  onOpenChangeComplete?: ((open: boolean) => void) | undefined;
  onPayloadChange?: ((payload: unknown, details: ChangeDetails) => void) | undefined;
  /** How long the pointer rests on the trigger before the popup opens, in ms. */
  delay?: number | undefined;
  closeDelay?: number | undefined;
  container?: Element | null | undefined;
  controller?: object | undefined;
}

export interface PopoverOptions extends PlacedPopupOptions {
  modal?: ModalSetting | undefined;
  /** The popover also opens when the pointer rests on a trigger. */
  openOnHover?: boolean | undefined;
  /** "sheet" or "auto": slides up from the bottom edge, always or on phones. */
  presentation?: string | undefined;
  /** False: only the popover's own buttons, its triggers and its api close it. */
  dismissible?: boolean | undefined;
  onDismissAttempt?: ((attempt: { reason: string; event?: Event }) => void) | undefined;
}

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

export type PopoverApi = ReturnType<typeof popoverApi>;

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
    open: 'boolean',
    defaultOpen: 'boolean',
    onOpenChange: 'callback',
    onOpenChangeComplete: 'callback',
    onPayloadChange: 'callback',
    modal: modalAttribute,
    openOnHover: 'boolean',
    delay: 'number',
    closeDelay: 'number',
    presentation: 'string',
    dismissible: 'boolean',
    onDismissAttempt: 'callback',
    container: 'value',
    controller: 'value',
  },
  state: (options) => ({ ...popupState(options), apple: initialApple }),
  sync: ({ open }) => (open === undefined ? {} : { open }),
  controlled: ['open'],
  slots: popoverSlots,
  api: popoverApi,
  agent: { actions: ['setOpen'] },
});

export function createPopoverController() {
  return createPopupController<PopoverApi>();
}
