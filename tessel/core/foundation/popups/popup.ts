/*
 * Assembles a popup component from a preset, which names its features, and optional rules, which
 * replace single steps. `createPopup` fills one shared `core` object, hands it to each feature in
 * turn, and only then adds the layer and the open steps to it. Requests to open or close run
 * through those steps, and the layer calls back when `open` changes, which updates the features
 * and the `modal` state. All of them read and write the same store, so the order of the calls in
 * `createPopup` matters.
 */
import { createChange } from '../kernel/change';
import { deriveFromOptions } from '../kernel/derive';
import { whenKept } from '../kernel/lifecycle';
import { elements } from '../kernel/parts';
import type {
  Cleanup,
  GivenDetails,
  Optional,
  PrimitiveContext,
  Store,
  Values,
} from '../kernel/types';
import type { Layer } from '../platform/layers';
import type { Behavior, BehaviorName } from './behavior';
import type { createDismissal, Dismissal } from './dismissal';
import type { FocusOpening, focusOpening } from './opening/focus-opening';
import type { HoverOpening, hoverOpening } from './opening/hover-opening';
import {
  type CloseRecord,
  createOpenSteps,
  type OpenDetails,
  type OpenSteps,
  type StepRules,
} from './opening/open-steps';
import type { PressOpening, pressOpening } from './opening/press-opening';
import type { WarmGroup, warmGroup } from './opening/warm-group';
import { type ModalFlags, type ModalSetting, modalTriple } from './popup-attributes';
import type { ReturnMode } from './popup-focus';
import {
  createPopupLayer,
  type DismissDetails,
  type PopupBinding,
  type PopupLayer,
} from './popup-layer';
import type { createPopupPayload } from './popup-payload';
import type { Placement } from './popup-placement';
import type { Presentation, sheetPresentation } from './presentation';
import type { StyleReset } from './style-reset';
import type { TriggerName, triggerName } from './trigger-name';

/** What a kind of popup is built from. A feature that isn't named isn't there. */
export interface PopupPreset {
  behavior: BehaviorName;
  role?: string;
  modal?: ModalSetting;
  payload?: typeof createPopupPayload;
  dismissal?: typeof createDismissal;
  placement?: Placement;
  presentation?: typeof sheetPresentation;
  press?: typeof pressOpening;
  hover?: typeof hoverOpening;
  focus?: typeof focusOpening;
  group?: typeof warmGroup;
  triggerName?: typeof triggerName;
  resetStyles?: StyleReset;
  /** On which side of its trigger the content stands unless it says otherwise. */
  side?: string;
  /** Waiting times in ms. */
  delay?: number;
  closeDelay?: number;
  focusDelay?: number;
}

/** Where a component does something its own way. */
export interface PopupRules extends StepRules {
  /**
   * Replaces the lookup by slot and key altogether. Focus then returns to this element too,
   * without regard to which trigger opened the popup.
   */
  trigger?: () => HTMLElement | undefined;
  /**
   * Decides alone when given: neither the trigger nor the press feature is asked any more.
   */
  contains?: (node: Node, event?: Event) => boolean;
  modal?: () => ModalFlags;
  parent?: () => Layer | null | undefined;
  persistent?: () => Element[];
  onEscape?: (event: KeyboardEvent) => void;
  onShow?: (layer: Layer) => Optional<Cleanup>;
  onOpenChange?: (open: boolean, record?: CloseRecord) => void;
  onOpenChangeComplete?: (open: boolean, record?: CloseRecord) => void;
  /** Takes the requests to close that come from outside of the component. */
  dismiss?: (reason: string, details: DismissDetails) => void;
  /** Further details of every change of `open`. */
  details?: () => Values;
  returnFocus?: () => ReturnMode | undefined;
  presentation?: () => string | undefined;
  /** Refuses a reason to close: "attempt" tells the author, anything else doesn't. */
  refusal?: (reason: string) => string | undefined;
  refused?: (reason: string) => void;
  bind?: (el: HTMLElement) => Partial<PopupBinding> & Values;
  preferredFocus?: (el: HTMLElement) => Element | null | undefined;
}

/** What a popup's slots and features work with: the `internal` member of its api. */
export interface PopupCore
  extends Pick<PrimitiveContext, 'store' | 'options' | 'onOptions' | 'onDestroy'>,
    Pick<PrimitiveContext, 'element' | 'parts'> {
  label: string;
  role: string | undefined;
  preset: PopupPreset;
  /**
   * Missing while the features are being built. A feature must read it late, as
   * `sheetPresentation` does by passing `() => core.popup`. The same goes for `control`.
   */
  popup: PopupLayer;
  control: OpenSteps;
  triggerElement(): HTMLElement | undefined;
  triggerSlot: string;
  triggerDisabled(key: string): boolean;
  contentProps(key?: string): Values;
  rules?: PopupRules | undefined;
  dismissal?: Dismissal | undefined;
  presentation?: Presentation | undefined;
  press?: PressOpening | undefined;
  group?: WarmGroup | undefined;
  hover?: HoverOpening | undefined;
  focus?: FocusOpening | undefined;
  triggerName?: TriggerName | undefined;
}

interface PopupConfig {
  preset: PopupPreset;
  /** The content's slot. */
  slot?: string;
  /** The triggers' slot. */
  trigger?: string;
  role?: string | undefined;
  /**
   * Called once, before any feature exists, so the rules may keep `core` but can use its `popup`
   * and `control` only in later calls.
   */
  rules?: (core: PopupCore) => PopupRules;
  behavior?: Partial<Behavior>;
}

export interface PopupState {
  open: boolean;
  /** Also true while the popup is closing. */
  mounted: boolean;
  /**
   * The key of the trigger in use, or null when none is named; the lookup then asks for the slot's
   * element without a key.
   */
  trigger: string | null;
  payload?: unknown;
  /** Whether there is a title; null until that is known. */
  titled: boolean | null;
  described: boolean;
  modal: ModalSetting;
  presentation: 'popover' | 'dialog' | 'sheet';
}

export function popupState(options: Values): PopupState {
  // Only null and undefined are passed over, so `open: false` with `defaultOpen: true` starts
  // closed.
  const open = Boolean(options.open ?? options.defaultOpen ?? false);
  return {
    open,
    mounted: open,
    trigger: null,
    payload: undefined,
    titled: null,
    described: false,
    modal: false,
    presentation: 'popover',
  };
}

/** What the change of a key in a patch means for those who only follow that key. */
function onKey(store: Store, key: string, listener: (value: unknown) => void) {
  // Listeners of the store aren't told which key changed, so the last value is kept and compared
  // by identity. The value at the time of subscribing is never reported.
  let last = store.get()[key];
  store.subscribe(() => {
    const value = store.get()[key];
    if (value === last) return;
    // Stored before the listener runs: if that sets the store and causes another notification, the
    // value is no longer new and the listener isn't called twice for it.
    last = value;
    listener(value);
  });
}

/** Where focus returns to: never to another trigger than the one that the popup was opened from. */
function followTrigger(
  context: PrimitiveContext,
  slot: string,
  find: () => HTMLElement | undefined,
) {
  const { store } = context;
  // No trigger at all counts as single too.
  const isSingle = () => elements(context, slot).length <= 1;
  let goneAtOpening: unknown;
  /** Not known of a popup that was open from the start. */
  let wasSingle: boolean | undefined;
  // Both facts are taken at the moment of opening, because the triggers may be rendered anew or
  // removed while the popup is open.
  onKey(store, 'open', (open) => {
    if (!open) return;
    const { trigger } = store.get();
    // A key that had no element even at opening says nothing about a trigger that was lost since,
    // so it is remembered and later treated like no key.
    goneAtOpening = trigger !== null && !context.element(slot, trigger) ? trigger : undefined;
    wasSingle = isSingle();
  });
  return () => {
    const { trigger } = store.get();
    if (trigger === null || trigger === undefined || trigger === goneAtOpening) return find();
    const own = context.element(slot, trigger);
    // If the popup was opened from "b" among three triggers and "b" is gone, the answer is
    // undefined rather than "a". If there was only one trigger and it came back under another key,
    // the slot's element is taken, since it can't be a different trigger.
    return own ?? ((wasSingle ?? isSingle()) ? context.element(slot) : undefined);
  };
}

/** Builds the behaviour of a popup component; the answer is the component's api. */
export function createPopup(context: PrimitiveContext, config: PopupConfig) {
  const { store, options, element, parts } = context;
  const { preset, slot = 'content', trigger: triggerSlot = 'trigger' } = config;
  const change = createChange(context);

  // Must not be called before `rules` is initialised further down, or reading that constant
  // throws. `followTrigger` only keeps the function, and `config.rules` must not call it while it
  // runs.
  function triggerElement() {
    if (rules?.trigger) return rules.trigger();
    const { trigger } = store.get();
    const own = typeof trigger === 'string' ? element(triggerSlot, trigger) : undefined;
    return own ?? element(triggerSlot);
  }

  const openedFrom = followTrigger(context, triggerSlot, triggerElement);

  const core = {
    label: context.label,
    role: config.role ?? preset.role,
    store,
    options,
    onOptions: context.onOptions,
    onDestroy: context.onDestroy,
    element,
    parts,
    preset,
    triggerElement,
    triggerSlot,
    triggerDisabled: (key) => Boolean(context.props(triggerSlot, key)?.disabled),
    contentProps(key) {
      const own = key === undefined ? undefined : context.props(slot, key);
      // A function, so that the list of elements is gone through only when the key has given no
      // props.
      const shown = () => elements(context, slot)[0]?.props;
      return own ?? shown() ?? context.props(slot) ?? {};
    },
  } as PopupCore;

  // The order counts: the features get a core that already has its rules, the presentation is
  // given the dismissal, and hover is given the group.
  const rules = config.rules?.(core);
  core.rules = rules;
  core.dismissal = preset.dismissal?.(options, rules);
  core.presentation = preset.presentation?.(core, core.dismissal);
  core.press = preset.press?.(core);
  core.group = preset.group?.(core);
  core.hover = preset.hover?.(core, core.group);
  core.focus = preset.focus?.(core);
  core.triggerName = preset.triggerName?.(core);
  whenKept(() => {
    preset.resetStyles?.prepare(core.label, slot);
    preset.placement?.prepare();
  });

  const { dismissal, presentation, group, hover, focus } = core;

  /** A sheet covers the page, so it is modal unless the author says otherwise. */
  function modalFor({ modal }: Values, { presentation: shownAs }: Values) {
    // With no `modal` option, a popover whose preset says false becomes modal as a sheet. An
    // explicit `modal: false` stays false there, since `??` passes over only null and undefined.
    return modal ?? (shownAs === 'sheet' ? true : preset.modal);
  }
  function applyModal() {
    // A preset without `modal` leaves the store's value alone, as with the alert dialog.
    if (preset.modal !== undefined) store.set({ modal: modalFor(options(), store.get()) });
  }

  const popup = createPopupLayer({
    ...config.behavior,
    preset: preset.behavior,
    position: preset.placement?.position,
    owner: { component: context.label, id: context.id },
    store,
    trigger: triggerElement,
    returnTrigger: () => (rules?.trigger ? triggerElement() : openedFrom()),
    contains: (node, event) => {
      if (rules?.contains) return rules.contains(node, event);
      // The trigger counts as inside of the popup, and so does whatever the press feature claims
      // for itself.
      return !!triggerElement()?.contains(node) || !!core.press?.contains(node, event);
    },
    // `control` is declared below, which works because this runs only on a later request. `reason`
    // comes after the spread, so it wins over one in the details.
    close(reason, details) {
      if (rules?.dismiss) rules.dismiss(reason, details);
      else control.hide({ ...details, reason });
    },
    modal: () => rules?.modal?.() ?? modalTriple(store.get().modal),
    parent: () => rules?.parent?.(),
    persistent: () => rules?.persistent?.() ?? [],
    finalFocus: () => core.contentProps().finalFocus,
    onEscape: rules?.onEscape,
    onShow: (layer) => rules?.onShow?.(layer),
    // The component's rule hears of the change before the features do. On opening, the
    // presentation has to be resolved before `applyModal`, which reads it from the store; the
    // other way round, a sheet would get the mode of the previous presentation.
    onOpenChange(open, record) {
      rules?.onOpenChange?.(open, record);
      group?.change(open);
      if (open) {
        presentation?.open();
        applyModal();
      } else {
        hover?.clear();
        focus?.clear();
      }
    },
    onOpenChangeComplete(open, record) {
      rules?.onOpenChangeComplete?.(open, record);
      options().onOpenChangeComplete?.(open);
    },
  });
  core.popup = popup;

  const control: OpenSteps = createOpenSteps({
    popup,
    store,
    dismissal,
    payload: preset.payload?.(store, (payload, details) => change('payload', payload, details)),
    // Details from the rules are spread last and replace those of the same name.
    change: (open: boolean, details: OpenDetails) =>
      change('open', open, { ...details, ...rules?.details?.() } as GivenDetails),
    onDestroy: context.onDestroy,
    returnFocus: () => rules?.returnFocus?.(),
    rules: {
      // Hover is cleared and the group told even if the rule then refuses, as `step` runs only
      // when the rule calls it.
      open(request, step) {
        hover?.clear();
        group?.opening(request.event);
        return rules?.open ? rules.open(request, step) : step();
      },
      // Opening what is already open can only move it to another trigger. With "a" current, a
      // request from "b" is handed to `takeOver`, while one from "a" or without a trigger changes
      // nothing. The answer is false in each case unless a rule gives its own.
      reopen(request, step) {
        hover?.clear();
        if (rules?.reopen) return rules.reopen(request, step);
        const { trigger, payload, payloadReason: reason, event } = request;
        if (trigger !== undefined && trigger !== store.get().trigger) {
          control.takeOver({ trigger, payload, reason, event });
        }
        return false;
      },
      close: (request, step) => (rules?.close ? rules.close(request, step) : step()),
    },
  });
  core.control = control;

  if (preset.modal !== undefined) {
    // Sets the mode once now, before the listener below is added. That listener therefore starts
    // from this value and passes only later changes to the layer.
    applyModal();
    deriveFromOptions(context, ['modal'], (_synced, state, given) => ({
      modal: modalFor(given, state),
    }));
  }
  onKey(store, 'modal', popup.updateModal);

  return {
    ...control.api,
    getPayload: () => store.get().payload,
    focus: () => triggerElement()?.focus(),
    internal: core,
  };
}

export type PopupApi = ReturnType<typeof createPopup>;
