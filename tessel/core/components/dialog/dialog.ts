import { definePrimitive } from '../../foundation/kernel/primitive';
import type { OptionKind } from '../../foundation/kernel/types';
import { initialApple } from '../../foundation/platform/platform';
import { type PopupState, popupState } from '../../foundation/popups/popup';
import {
  createPopupController,
  type ModalSetting,
  modalAttribute,
} from '../../foundation/popups/popup-attributes';
import {
  type DismissalOptions,
  dismissalOptions,
  type PayloadOptions,
  payloadOptions,
  syncOpen,
} from '../../foundation/popups/popup-options';
import { popupViewport } from '../../foundation/popups/popup-slots';
import { dialogPreset } from '../../foundation/popups/presets';
import { type DialogApi, type DialogExtension, dialogApi } from './dialog-api';
import { type DialogSlots, dialogSlots } from './dialog-slots';

export interface AlertDialogOptions extends PayloadOptions, DismissalOptions {
  /** Elements elsewhere in the page that stay usable; pressing them closes nothing. */
  persistentElements?: readonly (string | Element)[] | (() => Iterable<Element>) | undefined;
  /** Spoken when the action of a button takes long. */
  pendingAnnouncement?: string | undefined;
}

export interface DialogOptions extends AlertDialogOptions {
  modal?: ModalSetting | undefined;
  closeOnOutsidePress?: boolean | undefined;
  /** "sheet" or "auto": slides up from the bottom edge, always or on phones. */
  presentation?: string | undefined;
}

export interface DialogState extends PopupState {
  /** Opened from inside of another dialog. */
  nested: boolean;
  /** How many open dialogs lie above this one. */
  stack: number;
  /** The close part whose action is running. */
  pending: string | null;
  /** Close part to the last failure of its action. */
  errors: ReadonlyMap<string, unknown>;
  apple: boolean;
}

/** Describes a kind of dialog. An alert always takes over the page and asks for an answer. */
export function defineDialog<Options extends AlertDialogOptions>(
  name: string,
  alert: boolean,
  options: Record<string, OptionKind> = {},
  extension?: DialogExtension,
) {
  return definePrimitive<DialogState, DialogApi, Options, DialogSlots>({
    name,
    options: {
      ...payloadOptions,
      ...dismissalOptions,
      persistentElements: 'list',
      pendingAnnouncement: 'string',
      ...options,
    },
    state: (given) => ({
      ...popupState(given),
      modal: true,
      presentation: 'dialog',
      nested: false,
      stack: 0,
      pending: null,
      errors: new Map(),
      apple: initialApple,
    }),
    sync: syncOpen,
    slots: (slot) => ({ ...dialogSlots(slot), ...extension?.slots?.(slot) }),
    api: (context) => dialogApi(context, alert, extension),
  });
}

/** A window over the page. */
export const dialog = defineDialog<DialogOptions>(
  'dialog',
  false,
  { modal: modalAttribute, closeOnOutsidePress: 'boolean', presentation: 'string' },
  {
    preset: dialogPreset,
    rules() {
      let sheet: { nudge(): void } | undefined;
      const onSheet = (next: typeof sheet) => {
        sheet = next;
      };
      return { bind: () => ({ onSheet }), refused: () => sheet?.nudge() };
    },
    slots: (slot) => ({ viewport: popupViewport(slot) }),
  },
);

/** A question that has to be answered first. */
export const alertDialog = defineDialog<AlertDialogOptions>('alert-dialog', true);

export function createDialogController() {
  return createPopupController<DialogApi>();
}
