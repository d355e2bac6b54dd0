/*
 * Lists the features and defaults that each kind of popup hands to `createPopup`. Three partial
 * presets hold what related kinds share, and the exported ones spread them first, so that their
 * own members win. Features are passed as functions, and nothing is built here.
 */
import { createDismissal } from './dismissal';
import { focusOpening } from './opening/focus-opening';
import { hoverOpening } from './opening/hover-opening';
import { pressOpening } from './opening/press-opening';
import { warmGroup } from './opening/warm-group';
import type { PopupPreset } from './popup';
import { createPopupPayload } from './popup-payload';
import { placement } from './popup-placement';
import { sheetPresentation } from './presentation';
import { styleReset } from './style-reset';
import { triggerName } from './trigger-name';

const listPreset = {
  dismissal: createDismissal,
  placement,
  presentation: sheetPresentation,
} satisfies Partial<PopupPreset>;

const windowPreset = {
  behavior: 'dialog',
  payload: createPopupPayload,
  dismissal: createDismissal,
  press: pressOpening,
  triggerName,
  resetStyles: styleReset,
} satisfies PopupPreset;

/**
 * The delay of 600 ms reaches both the tooltip and the hover card, as neither sets its own.
 */
const hintPreset = {
  payload: createPopupPayload,
  placement,
  hover: hoverOpening,
  focus: focusOpening,
  resetStyles: styleReset,
  delay: 600,
} satisfies Partial<PopupPreset>;

export const selectPreset: PopupPreset = { ...listPreset, behavior: 'select', modal: 'pointer' };

export const comboboxPreset: PopupPreset = { ...listPreset, behavior: 'combobox', modal: false };

export const popoverPreset: PopupPreset = {
  behavior: 'popover',
  role: 'dialog',
  modal: false,
  payload: createPopupPayload,
  dismissal: createDismissal,
  placement,
  presentation: sheetPresentation,
  press: pressOpening,
  hover: hoverOpening,
  resetStyles: styleReset,
};

export const dialogPreset: PopupPreset = {
  ...windowPreset,
  role: 'dialog',
  modal: true,
  presentation: sheetPresentation,
};

/**
 * Has neither `modal` nor `presentation`: `createPopup` then leaves the store's `modal` untouched,
 * and no sheet is ever chosen.
 */
export const alertDialogPreset: PopupPreset = { ...windowPreset, role: 'alertdialog' };

export const tooltipPreset: PopupPreset = {
  ...hintPreset,
  behavior: 'tooltip',
  role: 'tooltip',
  group: warmGroup,
  side: 'top',
  closeDelay: 0,
  focusDelay: 0,
};

/**
 * Unlike the tooltip it joins no group, and it has no role of its own.
 */
export const hoverCardPreset: PopupPreset = {
  ...hintPreset,
  behavior: 'hoverCard',
  closeDelay: 300,
};
