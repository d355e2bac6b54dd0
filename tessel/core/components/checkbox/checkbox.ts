/*
 * Adds a third, indeterminate state, groups and an animated mark to the shared toggle control.
 * Alone, a checkbox keeps its own `checked`; in a group the group holds the truth, and the store
 * follows it through `joinGroup`. A press in a group goes to the group first, and is reported as a
 * change of this checkbox only if the group accepts it. `exiting` keeps the indicator present
 * until its exit animation calls `finishExit`.
 */
import { isDisabled } from '../../foundation/forms/form';
import {
  type Checked,
  checkedAttribute,
  switchState,
  syncToggle,
  type ToggleApi,
  type ToggleDetails,
  type ToggleOptions,
  type ToggleState,
  toggleControl,
  toggleDataAttrs,
  toggleOptions,
  toggleSlots,
  toggleState,
} from '../../foundation/forms/toggle-control';
import { checkedAttrs } from '../../foundation/kernel/attributes';
import { createChange } from '../../foundation/kernel/change';
import { deriveFromOptions } from '../../foundation/kernel/derive';
import { live } from '../../foundation/kernel/live';
import { subscribe } from '../../foundation/kernel/parts';
import { definePrimitive } from '../../foundation/kernel/primitive';
import type { Cleanup, Part, PrimitiveContext, SlotMaker } from '../../foundation/kernel/types';
import { animateIn, animateOut } from '../../foundation/motion/presence';

/** What a checkbox needs of the group that it belongs to. */
export interface CheckboxGroup {
  readonly name?: string;
  readonly disabled?: boolean;
  readonly readOnly?: boolean;
  readonly form?: string;
  checked(value: string): boolean;
  parentChecked(): Checked;
  allEnabledChecked(): boolean;
  /**
   * Answers whether the group took the change; after false the checkbox reports no change either.
   */
  setChild(value: string, checked: boolean, details: ToggleDetails): boolean;
  setAll(checked: boolean, details: ToggleDetails): boolean;
  childIds(): string[];
  /**
   * The returned function takes the checkbox out again. `isDisabled` is a function, so the group
   * can ask for the present state at any time.
   */
  register(value: string, el: HTMLElement, isDisabled: () => boolean): Cleanup;
  subscribe(listener: () => void): Cleanup;
  formOwner(): HTMLFormElement | null;
  internal: { refreshChildren(): void };
}

export interface CheckboxOptions extends ToggleOptions {
  /** Stands for all checkboxes of its group. */
  parent?: boolean;
  group?(): CheckboxGroup;
}

export interface CheckboxState extends ToggleState {
  /** Whether the mark is on its way out. */
  exiting: boolean;
  /** The ids of the checkboxes that a parent stands for. */
  controls: string | undefined;
}

export interface CheckboxApi extends ToggleApi {
  isChanged(): boolean;
  internal: ToggleApi['internal'] & {
    joinGroup(el: HTMLElement): Cleanup | undefined;
    finishExit(): void;
  };
}

interface IndicatorSlotProps {
  keepMounted?: boolean;
}

interface CheckboxSlots {
  root: object;
  input: object;
  indicator: IndicatorSlotProps;
}

/**
 * A checkbox without a value counts as `on`, the value that HTML gives it in a form.
 */
function checkedIn(group: CheckboxGroup, { parent, value = 'on' }: CheckboxOptions) {
  return parent ? group.parentChecked() : group.checked(value);
}

/** What a group decides for its checkboxes. */
function fromGroup(group: CheckboxGroup, options: CheckboxOptions) {
  // Disabled and read-only add up, so a checkbox can't free itself from its group. Its own name
  // and form come before those of the group, while a parent gets no name, as it only stands for
  // others.
  return {
    checked: checkedIn(group, options),
    disabled: !!options.disabled || !!group.disabled,
    readOnly: !!options.readOnly || !!group.readOnly,
    name: options.parent ? undefined : (options.name ?? group.name),
    form: options.form ?? group.form,
  };
}

/**
 * The group's part is spread last and so overrules the `checked` of the options.
 */
function syncCheckbox(options: CheckboxOptions): Partial<CheckboxState> {
  const group = options.group?.();
  return { ...syncToggle(options), ...(group && fromGroup(group, options)) };
}

/**
 * `initial` is taken after the group has been asked, so it holds the group's answer and not the
 * checkbox's own default.
 */
function initialState(options: CheckboxOptions): CheckboxState {
  const group = options.group?.();
  const state = { ...toggleState(options), ...(group && fromGroup(group, options)) };
  return { ...state, initial: state.checked, exiting: false, controls: undefined };
}

export function checkboxApiBody(
  context: PrimitiveContext<CheckboxState, CheckboxOptions>,
): CheckboxApi {
  const { store, options } = context;
  const change = createChange(context);
  let seen = store.get().checked;
  let isChanged = false;
  let isWriting = false;

  /** The mark may only go once it has played its exit. */
  const exits = (before: Checked, now: Checked) =>
    before !== false && now === false && context.element('indicator') !== undefined;

  // Sets `exiting` together with a `checked` that comes from the options. Without `checked`, or
  // with the same one, an exit under way is left alone.
  deriveFromOptions(context, ['exiting'], ({ checked }, held) => {
    if (checked === undefined || checked === held.checked) return undefined;
    return { exiting: exits(held.checked, checked) };
  });
  context.onDestroy(
    store.subscribe(() => {
      // `seen` has to be updated before the store is written: the write can call this listener
      // again, which then finds nothing new and stops.
      const { checked } = store.get();
      if (checked === seen) return;
      const before = seen;
      seen = checked;
      isChanged = true;
      store.set({ exiting: exits(before, checked) });
    }),
  );

  function writeInGroup(group: CheckboxGroup, checked: Checked, given: ToggleDetails) {
    const { parent, value = 'on' } = options();
    const { reason = 'imperative', event } = given;
    const details = { reason: reason === 'press' ? 'item-press' : reason, event };
    // What the group tells meanwhile is left for the change, which the author hears of.
    isWriting = true;
    try {
      // Example for a parent: two enabled children are checked and a disabled one is not. A press
      // that asks for `true` finds all enabled ones checked and clears them instead; asking for
      // `true` again would change nothing.
      const accepted = parent
        ? group.setAll(checked === true && !group.allEnabledChecked(), details)
        : group.setChild(value, checked === true, details);
      // The state is read back from the group instead of using the one asked for, because the
      // result can differ, as with a parent that ends up indeterminate.
      return accepted && change('checked', checkedIn(group, options()), details);
    } finally {
      // In `finally`, since after an error a flag left on would make `follow` ignore the group for
      // good.
      isWriting = false;
    }
  }

  function joinGroup(el: HTMLElement) {
    const group = options().group?.();
    if (!group) return undefined;
    const isOff = () => isDisabled(store.get());
    let leave: Cleanup | undefined;
    let value: string | undefined;
    let wasOff = isOff();

    function follow() {
      if (!group || isWriting) return;
      // No child ids give an empty string, which becomes undefined below, so `aria-controls` is
      // left out.
      const controls = options().parent ? group.childIds().join(' ') : '';
      store.set({ ...fromGroup(group, options()), controls: controls || undefined });
    }

    // Registers anew when the value changes, after leaving under the old one. If only the disabled
    // state changes, the group is told to refresh, as it counts enabled checkboxes. A parent never
    // registers as a child.
    function enroll() {
      if (!group || options().parent) return;
      const state = store.get();
      if (state.value !== value) {
        leave?.();
        value = state.value;
        leave = group.register(value, el, isOff);
      } else if (isOff() !== wasOff) {
        group.internal.refreshChildren();
      }
      wasOff = isOff();
    }

    const stops = [group.subscribe(follow), store.subscribe(enroll)];
    // The first `enroll` finds `value` still undefined and therefore registers.
    follow();
    enroll();
    // The subscriptions end before the checkbox leaves, so `follow` doesn't react to its own
    // departure.
    return () => {
      for (const stop of stops) stop();
      leave?.();
    };
  }

  const toggle = toggleControl(context, change, {
    owner: () => options().group?.(),
    write: writeInGroup,
  });
  // Extended in place: the form it belongs to is read anew each time.
  return Object.assign(toggle, {
    isChanged: () => isChanged,
    internal: {
      ...toggle.internal,
      joinGroup,
      finishExit: () => store.set({ exiting: false }),
    },
  });
}

function checkboxState(state: CheckboxState) {
  return { ...switchState(state), indeterminate: state.checked === 'indeterminate' };
}

function bindIndicator(
  el: HTMLElement,
  part: Part<CheckboxState, CheckboxApi, IndicatorSlotProps>,
): Cleanup {
  const { store, api } = part;
  const isVisible = () => store.get().checked !== false;
  let visible = isVisible();
  // A mark that is there from the start appears without animation; one that is mounted by a later
  // change plays its entry.
  let stopAnimation = visible && api.isChanged() ? animateIn(el) : undefined;

  const unsubscribe = subscribe(part, () => {
    const { checked, exiting } = store.get();
    for (const [name, value] of Object.entries(checkedAttrs(checked))) {
      el.toggleAttribute(name, value !== undefined);
    }
    // A step between `true` and `indeterminate` changes the attributes above but keeps the mark
    // visible, so no animation starts.
    if (isVisible() === visible) return;
    visible = !visible;
    stopAnimation?.();
    stopAnimation = undefined;
    if (visible) stopAnimation = animateIn(el);
    else if (exiting || part.props.keepMounted) {
      // An indicator that stays mounted plays its exit too, even if `exiting` is false.
      stopAnimation = animateOut(el, api.internal.finishExit);
    }
  });
  // Removed during its exit, the indicator can't finish it any more; `exiting` would stay true and
  // keep it present.
  return () => {
    unsubscribe();
    stopAnimation?.();
    if (store.get().exiting) api.internal.finishExit();
  };
}

export const checkbox = definePrimitive<CheckboxState, CheckboxApi, CheckboxOptions, CheckboxSlots>(
  {
    name: 'checkbox',
    options: {
      ...toggleOptions,
      checked: checkedAttribute,
      defaultChecked: checkedAttribute,
      parent: 'boolean',
      group: 'value',
    },
    state: initialState,
    sync: syncCheckbox,
    live: ['controls'],
    slots(slot) {
      const { root, input } = toggleSlots(
        'checkbox',
        slot as unknown as SlotMaker<ToggleState, ToggleApi>,
        (state) => checkboxState(state as CheckboxState),
      );
      return {
        root: {
          ...root,
          live: live<CheckboxState>(({ controls }) => ({ 'aria-controls': controls })),
          bind: (el, { api }) => api.internal.joinGroup(el),
        },
        input,
        indicator: slot<IndicatorSlotProps>({
          props: { keepMounted: 'boolean' },
          state: checkboxState,
          attrs: toggleDataAttrs,
          // `exiting` holds the indicator after `checked` has become false, which gives the exit
          // time to play.
          present: ({ checked, exiting }, { props }) =>
            props.keepMounted || checked !== false || exiting,
          bind: bindIndicator,
        }),
      };
    },
    api: checkboxApiBody,
  },
);
