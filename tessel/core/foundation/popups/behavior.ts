import type { ModalFlags } from './popup-attributes';

/**
 * What Tab does in a popup: "close" it, stay with the browser ("native"), visit the popup right
 * after its trigger ("flow"), or go round inside of it ("trap").
 */
export type TabMode = 'close' | 'native' | 'flow' | 'trap';

type ByModality<Value> = Value | ((flags: ModalFlags) => Value);

export interface Behavior {
  tab: ByModality<TabMode>;
  /** When leaving the window closes the popup; "iframe": only for a frame of the page. */
  blur: 'always' | 'iframe' | 'never';
  outsidePress: 'pointerdown' | 'click';
  /** A press outside that closes the popup closes none beneath it. */
  shield: boolean;
  /** The trigger stays usable while the popup makes the page inert. */
  keepTrigger: boolean;
  /** Also a popup that is open from the start takes focus. */
  focusOnMount: boolean;
  dismissOnFocusLoss: boolean;
  /** The system's back gesture closes the popup. */
  closeWatcher: boolean;
  /** Page shortcuts beneath the popup stay quiet. */
  blocking: ByModality<boolean>;
  movesFocus: boolean;
}

export type BehaviorName =
  | 'plain'
  | 'menu'
  | 'select'
  | 'combobox'
  | 'popover'
  | 'dialog'
  | 'tooltip'
  | 'hoverCard'
  | 'navigationMenu';

const plain: Behavior = {
  tab: 'close',
  blur: 'always',
  outsidePress: 'pointerdown',
  shield: false,
  keepTrigger: true,
  focusOnMount: false,
  dismissOnFocusLoss: true,
  closeWatcher: false,
  blocking: false,
  movesFocus: true,
};

const trapOrFlow = ({ trapFocus }: ModalFlags): TabMode => (trapFocus ? 'trap' : 'flow');

export const popupPresets: Record<BehaviorName, Behavior> = {
  plain,
  menu: plain,
  select: plain,
  combobox: { ...plain, tab: 'native' },
  popover: { ...plain, tab: trapOrFlow, blur: 'iframe' },
  dialog: {
    ...plain,
    tab: trapOrFlow,
    blur: 'never',
    outsidePress: 'click',
    shield: true,
    keepTrigger: false,
    focusOnMount: true,
    dismissOnFocusLoss: false,
    closeWatcher: true,
    blocking: ({ inertAndLock }) => inertAndLock,
  },
  tooltip: { ...plain, tab: 'native', movesFocus: false },
  hoverCard: { ...plain, tab: 'flow' },
  navigationMenu: { ...plain, tab: 'flow', blur: 'never' },
};

/** A behaviour with the fields that a component decides differently. */
export function resolveBehavior(name: BehaviorName, overrides: Partial<Behavior> = {}): Behavior {
  const given = Object.keys(plain)
    .map((field) => [field, overrides[field as keyof Behavior]])
    .filter(([, value]) => value !== undefined);
  return { ...popupPresets[name], ...Object.fromEntries(given) };
}
