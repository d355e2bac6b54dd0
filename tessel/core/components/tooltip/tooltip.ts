import { definePrimitive } from '../../foundation/kernel/primitive';
import { initialApple } from '../../foundation/platform/platform';
import { type PopupState, popupState } from '../../foundation/popups/popup';
import { type HoverOptions, hoverOptions, syncOpen } from '../../foundation/popups/popup-options';
import { type TooltipApi, tooltipApiBody } from './tooltip-api';
import { type TooltipSlots, tooltipSlots } from './tooltip-slots';

export interface TooltipOptions extends HoverOptions {
  disabled?: boolean;
  /** A press on the trigger opens and closes the tooltip. */
  toggleable?: boolean;
  closeOnPress?: boolean;
  /** "label" names the trigger, "description" adds to its name; decided by itself when not given. */
  type?: string;
  /** Shown and announced, but not registered. */
  shortcut?: string;
}

export interface TooltipState extends PopupState {
  /** Opened without delay, right after another tooltip. */
  instant: boolean;
  /** The trigger has no name of its own. */
  unnamed: boolean;
  type: string | undefined;
  shortcut: string | undefined;
  apple: boolean;
}

export const tooltip = definePrimitive<TooltipState, TooltipApi, TooltipOptions, TooltipSlots>({
  name: 'tooltip',
  options: {
    ...hoverOptions,
    disabled: 'boolean',
    toggleable: 'boolean',
    closeOnPress: 'boolean',
    type: 'string',
    shortcut: 'string',
  },
  state: (options) => ({
    ...popupState(options),
    instant: false,
    unnamed: false,
    type: options.type,
    shortcut: options.shortcut,
    apple: initialApple,
  }),
  // Pages have hundreds of tooltips, of which few are ever opened.
  asleep: ({ open, defaultOpen, controller }) => open === undefined && !defaultOpen && !controller,
  sync: (options) => ({
    ...syncOpen(options),
    type: options.type,
    shortcut: options.shortcut,
  }),
  slots: tooltipSlots,
  api: tooltipApiBody,
});
