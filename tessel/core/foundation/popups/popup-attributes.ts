import { flag, openAttrs, truth } from '../kernel/attributes';
import { createController } from '../kernel/controller';
import { deriveFromOptions } from '../kernel/derive';
import { sourceOf } from '../kernel/modality';
import type { Attributes, Optional, Store, Values } from '../kernel/types';

/** How much of the page a popup takes over while it is open. */
export type ModalSetting = boolean | 'pointer' | 'trap-focus';

export interface ModalFlags {
  /** A press outside only closes the popup. */
  consumeOutsidePress: boolean;
  trapFocus: boolean;
  /** The page behind can be neither used nor scrolled. */
  inertAndLock: boolean;
}

/** What a popup was opened by; "initial" when it was open from the start. */
export type Opener = 'initial' | 'imperative' | 'pointer' | 'touch' | 'keyboard' | 'hover';

/** Reads the `modal` setting from an attribute, whose mere presence means true. */
export function modalAttribute(text: string | null): ModalSetting | undefined {
  if (text === null) return undefined;
  if (text === 'false') return false;
  return text === 'pointer' || text === 'trap-focus' ? text : true;
}

export function modalTriple(modal: unknown): ModalFlags {
  return {
    consumeOutsidePress: modal === true || modal === 'pointer',
    trapFocus: modal === true || modal === 'trap-focus',
    inertAndLock: modal === true,
  };
}

export function openerOf(event?: Event | null): Opener {
  if (!event) return 'imperative';
  const source = sourceOf(event);
  if (source === 'touch') return 'touch';
  if (source === 'keyboard' || source === 'virtual') return 'keyboard';
  return source === 'programmatic' ? 'imperative' : 'pointer';
}

/** Lets state keys follow from an `open` that the options change. */
export function deriveOpen(
  context: { store: Store },
  keys: readonly string[],
  derive: (open: boolean, state: Values) => Optional<Values>,
) {
  deriveFromOptions(context, keys, (synced, state) => {
    if (synced.open === undefined || synced.open === state.open) return undefined;
    return derive(Boolean(synced.open), state);
  });
}

export function createPopupController<Api extends object>(): Api {
  return createController<Api>();
}

/** Whether a trigger is the one that the popup belongs to now; all are while none was used. */
export function isActiveTrigger(state: Values, key: string) {
  return state.trigger === undefined || state.trigger === null || state.trigger === key;
}

export function popupTriggerAttrs(
  state: Values,
  id: string,
  haspopup: string | undefined,
  key = '',
): Attributes {
  const active = isActiveTrigger(state, key);
  const open = active && Boolean(state.open);
  return {
    id: active ? `${id}-trigger` : undefined,
    'aria-haspopup': haspopup,
    'aria-expanded': String(open),
    'aria-controls': active && state.mounted ? `${id}-content` : undefined,
    ...openAttrs(open),
  };
}

export function disabledTriggerAttrs({ disabled, focusableWhenDisabled }: Values): Attributes {
  return {
    disabled: flag(disabled && !focusableWhenDisabled),
    'aria-disabled': truth(disabled && focusableWhenDisabled),
    'data-disabled': flag(disabled),
  };
}

export function popupContentAttrs(state: Values, id: string): Attributes {
  return {
    id: `${id}-content`,
    tabindex: '-1',
    hidden: state.mounted ? undefined : '',
    ...openAttrs(Boolean(state.open)),
  };
}
