/*
 * Holds the checked state of a checkbox or switch and describes its two elements: a visible root
 * and a hidden native checkbox for the form. A press, the Space key or a label's click leads to
 * setChecked, which asks the group or change. The hidden checkbox follows the store by
 * subscription and sends input and change events afterwards. A form reset or a disabling fieldset
 * is noticed at the hidden checkbox and comes back through the internal methods.
 */
import { checkedAttrs, flag, truth } from '../kernel/attributes';
import { isSpacePress } from '../kernel/modality';
import type {
  Attributes,
  Change,
  ChangeDetails,
  OptionKind,
  PartContext,
  PrimitiveContext,
  SlotMaker,
  Values,
} from '../kernel/types';
import {
  bindHiddenInput,
  dispatchChange,
  hiddenInputStyle,
  isDisabled,
  submitImplicitly,
} from './form';
import { keepsValueOnReset } from './value';

export type Checked = boolean | 'indeterminate';

export interface ToggleOptions<Value extends Checked = Checked> {
  checked?: Value;
  defaultChecked?: Value;
  onCheckedChange?(checked: Value, details: ChangeDetails): void;
  disabled?: boolean;
  readOnly?: boolean;
  required?: boolean;
  name?: string;
  value?: string;
  form?: string;
  controller?: object;
}

export const toggleOptions = {
  onCheckedChange: 'callback',
  disabled: 'boolean',
  readOnly: 'boolean',
  required: 'boolean',
  name: 'string',
  value: 'string',
  form: 'string',
  controller: 'value',
} satisfies Record<string, OptionKind>;

export interface ToggleState {
  checked: Checked;
  /** What a form reset returns to. */
  initial: Checked;
  /**
   * The toggle's own option, kept apart from formDisabled so that enabling a fieldset can't undo
   * it; isDisabled joins the two.
   */
  disabled: boolean;
  readOnly: boolean;
  required: boolean;
  name: string | undefined;
  value: string;
  form: string | undefined;
  /** Whether a fieldset around the toggle disables it. */
  formDisabled: boolean;
}

export interface ToggleDetails {
  reason?: string;
  event?: Event;
}

export interface ToggleApi {
  getChecked(): Checked;
  setChecked(checked: Checked, details?: ToggleDetails): boolean;
  toggle(details?: ToggleDetails): boolean;
  focus(): void;
  readonly form: HTMLFormElement | null;
  internal: {
    /** For a host that is itself a form control, to which the browser returns what it saved. */
    restore(saved: string): void;
    reset(): void;
    setFormDisabled(formDisabled: boolean): void;
    root(): HTMLElement | undefined;
  };
}

interface GroupOwner {
  formOwner?(): HTMLFormElement | null;
}

/** Through which a checkbox that belongs to a group leaves its state to the group. */
interface ToggleGroup<Owner extends GroupOwner = GroupOwner> {
  owner(): Owner | null | undefined;
  write(owner: Owner, checked: Checked, details: ToggleDetails): boolean;
}

/** Reads a checked option that is given as an attribute. */
export function checkedAttribute(text: string | null | undefined): Checked | undefined {
  if (text === null || text === undefined) return undefined;
  // Mere presence counts as checked: an empty attribute gives true, and only the text false gives
  // false.
  return text === 'indeterminate' ? text : text !== 'false';
}

/**
 * Used at the start and on each sync, so a dropped option falls back to false or undefined, and
 * value to what a native checkbox submits by default.
 */
function mirrored({ disabled, readOnly, required, name, value, form }: ToggleOptions) {
  return {
    disabled: !!disabled,
    readOnly: !!readOnly,
    required: !!required,
    name,
    value: value ?? 'on',
    form,
  };
}

export function toggleState(options: ToggleOptions): ToggleState {
  const checked = options.checked ?? options.defaultChecked ?? false;
  return { ...mirrored(options), checked, initial: checked, formDisabled: false };
}

/**
 * Leaves out checked when it isn't given, so that new options don't undo what the user chose, and
 * formDisabled, which comes from the fieldsets.
 */
export function syncToggle(options: ToggleOptions): Partial<ToggleState> {
  const { checked, defaultChecked } = options;
  return {
    ...mirrored(options),
    ...(defaultChecked !== undefined && { initial: defaultChecked }),
    ...(checked !== undefined && { checked }),
  };
}

export function toggleControl(
  context: PrimitiveContext<ToggleState, ToggleOptions>,
  change: Change,
  group?: ToggleGroup,
): ToggleApi {
  const { store } = context;
  const root = () => context.element('root');
  const input = () => context.element('input') as HTMLInputElement | undefined;

  function setChecked(checked: Checked, { reason = 'imperative', event }: ToggleDetails = {}) {
    const state = store.get();
    // Holds for calls from code and for restore as well as for presses.
    if (isDisabled(state) || state.readOnly) return false;
    const owner = group?.owner();
    const details = { reason, event };
    const changed =
      group && owner ? group.write(owner, checked, details) : change('checked', checked, details);
    // A restored state is no edit, so it raises no events; neither does a change that was refused.
    if (changed && reason !== 'restore') dispatchChange(input());
    return changed;
  }

  return {
    getChecked: () => store.get().checked,
    setChecked,
    // Indeterminate is not true, so toggling it checks it.
    toggle: (details) => setChecked(store.get().checked !== true, details),
    focus: () => root()?.focus(),
    get form() {
      return input()?.form ?? group?.owner()?.formOwner?.() ?? null;
    },
    internal: {
      restore(saved) {
        setChecked(saved === 'indeterminate' ? saved : saved === 'true', { reason: 'restore' });
      },
      reset() {
        const { checked, defaultChecked } = context.options();
        // In a group the state is the group's, and a controlled toggle without a default has
        // nothing to return to. Otherwise change is called directly, so the disabled and read-only
        // check in setChecked doesn't stop a reset.
        if (group?.owner() || keepsValueOnReset(checked, defaultChecked)) return;
        change('checked', store.get().initial, { reason: 'reset' });
      },
      setFormDisabled: (formDisabled) => store.set({ formDisabled }),
      root,
    },
  };
}

export function toggleDataAttrs(state: ToggleState): Attributes {
  return {
    ...checkedAttrs(state.checked),
    'data-disabled': flag(isDisabled(state)),
    'data-readonly': flag(state.readOnly),
    'data-required': flag(state.required),
  };
}

/** What the switch's components render from. */
export function switchState(state: ToggleState) {
  return {
    checked: state.checked === true,
    disabled: isDisabled(state),
    readOnly: state.readOnly,
    required: state.required,
  };
}

export function isNativeButton(el: Element) {
  return el.localName === 'button';
}

type ToggleContext = PartContext<ToggleState, ToggleApi>;

function keydown(event: KeyboardEvent, { el, api }: ToggleContext) {
  if (event.key === 'Enter') {
    // Enter would click a native button; here it submits the form instead, once however long the
    // key is held.
    event.preventDefault();
    if (!event.repeat) submitImplicitly(api.form);
  } else if (event.key === ' ' && !isNativeButton(el)) {
    // Else the page scrolls.
    event.preventDefault();
  }
}

function keyup(event: KeyboardEvent, { el, api }: ToggleContext) {
  // A native button makes its own click from Space, so toggling here as well would flip it back.
  if (isSpacePress(event) && !isNativeButton(el)) api.toggle({ reason: 'press', event });
}

/** The visible toggle, and the hidden native checkbox that takes part in forms for it. */
export function toggleSlots(
  role: 'checkbox' | 'switch',
  slot: SlotMaker<ToggleState, ToggleApi>,
  publicState: (state: ToggleState) => Values,
) {
  return {
    root: slot({
      role,
      state: publicState,
      // Only the toggle's own option sets disabled, while aria-disabled and the missing tabindex
      // also cover a fieldset. The button type keeps a native button from submitting the form.
      attrs: (state) => ({
        type: 'button',
        'aria-checked': state.checked === 'indeterminate' ? 'mixed' : String(state.checked),
        'aria-readonly': truth(state.readOnly),
        'aria-required': truth(state.required),
        'aria-disabled': truth(isDisabled(state)),
        disabled: flag(state.disabled),
        tabindex: isDisabled(state) ? undefined : '0',
        ...toggleDataAttrs(state),
      }),
      press({ api }, event) {
        event.preventDefault();
        api.toggle({ reason: 'press', event });
      },
      on: { keydown, keyup },
    }),
    input: slot({
      // The checked attribute is the default that a browser reset returns to, so it follows
      // initial; bindHiddenInput writes the live state as a property.
      attrs: (state) => ({
        type: 'checkbox',
        name: state.name,
        value: state.value,
        form: state.form,
        checked: flag(state.initial === true),
        required: flag(state.required),
        disabled: flag(state.disabled),
        'aria-hidden': 'true',
        tabindex: '-1',
        style: hiddenInputStyle,
      }),
      bind(el, { store, api }) {
        const { internal } = api;
        return bindHiddenInput(el as HTMLInputElement, {
          // A mixed state gives checked false and indeterminate true, so the form submits no value
          // for it.
          checked: () => store.get().checked === true,
          indeterminate: () => store.get().checked === 'indeterminate',
          subscribe: store.subscribe,
          focus: api.focus,
          control: internal.root,
          // Runs when a click, such as a label's, lands on the hidden checkbox and the root is an
          // element that labels can't be tied to, like a span.
          activate: (event) => api.toggle({ reason: 'press', event }),
          reset: internal.reset,
          disabled: internal.setFormDisabled,
        });
      },
    }),
  };
}
