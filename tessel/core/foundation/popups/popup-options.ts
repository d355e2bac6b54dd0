import type { ChangeDetails, OptionKind } from '../kernel/types';

/** What every component with a popup can be told. */
export interface PopupOptions {
  open?: boolean | undefined;
  defaultOpen?: boolean | undefined;
  onOpenChange?: ((open: boolean, details: ChangeDetails) => void) | undefined;
  /** Hears when opening or closing has come to its end. */
  onOpenChangeComplete?: ((open: boolean) => void) | undefined;
  container?: Element | null | undefined;
  controller?: object | undefined;
}

/** For popups that open from several triggers, each with a payload of its own. */
export interface PayloadOptions extends PopupOptions {
  onPayloadChange?: ((payload: unknown, details: ChangeDetails) => void) | undefined;
}

/** For popups that open for the pointer that rests on a trigger. */
export interface HoverOptions extends PayloadOptions {
  /** How long it rests before the popup opens, in ms. */
  delay?: number | undefined;
  closeDelay?: number | undefined;
}

/** For popups that an author may keep open. */
export interface DismissalOptions {
  /** False: only the popup's own buttons, its triggers and its api close it. */
  dismissible?: boolean | undefined;
  onDismissAttempt?: ((attempt: { reason: string; event?: Event }) => void) | undefined;
}

export const popupOptions = {
  open: 'boolean',
  defaultOpen: 'boolean',
  onOpenChange: 'callback',
  onOpenChangeComplete: 'callback',
  container: 'value',
  controller: 'value',
} satisfies Record<string, OptionKind>;

export const payloadOptions = {
  ...popupOptions,
  onPayloadChange: 'callback',
} satisfies Record<string, OptionKind>;

export const hoverOptions = {
  ...payloadOptions,
  delay: 'number',
  closeDelay: 'number',
} satisfies Record<string, OptionKind>;

export const dismissalOptions = {
  dismissible: 'boolean',
  onDismissAttempt: 'callback',
} satisfies Record<string, OptionKind>;

/** The state that an owner's `open` imposes. */
export function syncOpen({ open }: PopupOptions) {
  return open === undefined ? {} : { open };
}
