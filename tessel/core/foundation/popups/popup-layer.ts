/*
 * Turns the `open` flag of a store into a popup on the page. `bind` supplies the content element,
 * and a store subscription runs `opened` or `closed` when `open` flips. Showing goes through
 * `show` and `attach`, which builds the layer record, pushes it onto the stack and gathers the
 * cleanups that `hide` runs later. Closing plays the exits first, then sets `mounted` to false and
 * detaches. The closures share `bound` (the content to use), `shown` (what is on the page now) and
 * `layer`, so the order in which these change matters to the callbacks that read them.
 */
import { trackInput } from '../kernel/modality';
import type { Cleanup, Optional, Store } from '../kernel/types';
import { animateIn, animateOut, writeOpen } from '../motion/presence';
import { isBrowser } from '../platform/env';
import {
  activeLayers,
  findLayer,
  type Layer,
  layerCount,
  markClosed,
  openedSince,
  pushLayer,
} from '../platform/layers';
import {
  activeElement,
  composedClosest,
  composedContains,
  supportsTopLayer,
} from '../platform/platform';
import type { PositionAnchor, Positioning, PositionOptions } from '../platform/position';
import { type Behavior, type BehaviorName, resolveBehavior } from './behavior';
import { watchClose } from './close-watcher';
import { guardFrames } from './frame-guards';
import type { CloseRecord } from './opening/open-steps';
import { deriveOpen, type ModalFlags, type Opener } from './popup-attributes';
import { closeOnDialogForm, closeOnFocusLoss } from './popup-dismissals';
import { registerPopupElement } from './popup-elements';
import { createPopupFocus, type FinalFocus, type ReturnMode } from './popup-focus';
import { createIsolation, type Isolation } from './popup-isolation';

export interface DismissDetails {
  event?: Event | undefined;
  /**
   * False leaves focus where it is, as after a press on an input outside of a popup that doesn't
   * consume the press.
   */
  focus?: ReturnMode;
  returnValue?: string | undefined;
}

interface PopupLayerOptions extends Partial<Behavior> {
  preset: BehaviorName;
  /** `open` is read, `mounted` is read and written. */
  store: Store;
  trigger(): HTMLElement | undefined;
  /** Where focus returns first; the trigger unless given. */
  returnTrigger?: () => HTMLElement | undefined;
  /** Which nodes outside of the content belong to the popup; those of the trigger unless given. */
  contains?: (node: Node, event?: Event) => boolean;
  close(reason: string, details: DismissDetails): void;
  modal(): ModalFlags;
  parent?: () => Layer | null | undefined;
  /**
   * These count as inside of the popup when a press is judged, and stay usable while the page is
   * inert. The list is read once per showing.
   */
  persistent?: () => Element[];
  finalFocus?: () => FinalFocus;
  /**
   * Takes the place of the close; the key's default is already prevented when this runs.
   */
  onEscape?: (event: KeyboardEvent) => void;
  onShow?: (layer: Layer) => Optional<Cleanup>;
  /**
   * May reverse the change: `opened` and `closed` read `open` again after this call and stop if it
   * has flipped back.
   */
  onOpenChange?: (open: boolean, record?: CloseRecord) => void;
  /**
   * Not called for the entrance of a popup that was open from the start, since `enterPending` is
   * set in `opened` alone.
   */
  onOpenChangeComplete?: (open: boolean, record?: CloseRecord) => void;
  owner?: { component: string; id: string };
  position?: (
    anchor: () => PositionAnchor,
    el: HTMLElement,
    options: () => PositionOptions | undefined,
  ) => Positioning;
}

/** How a content element takes part in its popup. */
export interface PopupBinding {
  /** The element that goes into the top layer; the content unless given. */
  host?: () => HTMLElement;
  backdrop?: () => HTMLElement | null | undefined;
  /** The content stays where it is in the page. */
  inline?: boolean;
  position?: (() => PositionOptions) | undefined;
  /** What the popup is placed against; the trigger unless given. */
  anchor?: () => PositionAnchor;
  /** Hears when the content's props were rendered again. */
  rendered?: ((listener: () => void) => Cleanup) | undefined;
  initialFocus?: (() => Element | null | undefined) | undefined;
  onShow?: (layer: Layer) => Optional<Cleanup>;
  /**
   * Called as the exit begins, while the element is still shown.
   */
  onClose?: () => void;
}

interface Binding {
  el: HTMLElement;
  config: PopupBinding;
}

interface Shown extends Binding {
  backdrop: HTMLElement | undefined;
  detach: Cleanup;
}

const FOCUSABLE = 'a[href],button,input,select,textarea,summary,[tabindex],[contenteditable]';

/** Above everything, where there is no top layer. */
const TOP = '2147483000';

/** Shows a layer once more, above an element that was shown later but holds its trigger or itself. */
const raises = new WeakMap<Layer, (below: HTMLElement) => void>();

function enterTopLayer(el: HTMLElement) {
  try {
    el.showPopover();
  } catch {
    // It is shown already, or has left the page.
  }
}

function leaveTopLayer(el: HTMLElement | undefined) {
  try {
    el?.hidePopover();
  } catch {
    // It isn't shown, or has left the page.
  }
}

function showOnTop(el: HTMLElement) {
  el.setAttribute('popover', 'manual');
  enterTopLayer(el);
  // An inline z-index that is already there wins over the fallback.
  if (!supportsTopLayer() && !el.style.zIndex) el.style.zIndex = TOP;
}

/** Moves something that may hold the focus. */
function keepingFocus(doc: Document, move: () => void) {
  // Taking an element out of the top layer can drop its focus, so the focused element is noted
  // first and focused again without scrolling.
  const active = activeElement(doc) as HTMLElement | null;
  move();
  if (activeElement(doc) !== active) active?.focus({ preventScroll: true });
}

function isWithinBox(el: Element, { x, y }: { x: number; y: number }) {
  const { left, top, right, bottom } = el.getBoundingClientRect();
  return left <= x && x <= right && top <= y && y <= bottom;
}

/** Whether an event has a place, and that lies outside of the element's box. */
function isBeside(el: Element, event: Event | undefined) {
  // Keyboard and other events without coordinates are never beside the box.
  if (!event || !('clientX' in event)) return false;
  const { clientX: x, clientY: y } = event as MouseEvent;
  return !isWithinBox(el, { x, y });
}

/**
 * Shows a popup in the page while its store says that it is open: in the top layer, next to its
 * anchor, with its animations, its place among the other open popups, and focus.
 */
export function createPopupLayer(options: PopupLayerOptions) {
  const { store, preset } = options;
  const behavior = resolveBehavior(preset, options);
  const isOpen = () => Boolean(store.get().open);
  const startsOpen = isOpen();

  // Starts equal to the store, so a popup that is open from the start doesn't run `opened`; `bind`
  // shows it because it is mounted.
  let wasOpen = startsOpen;
  let opener: Opener = startsOpen ? 'initial' : 'imperative';
  let observer: ((open: boolean) => CloseRecord | undefined) | undefined;
  let returnMode: ReturnMode = true;
  let enterPending = false;
  let bound: Binding | undefined;
  let shown: Shown | undefined;
  let layer: Layer | undefined;
  let stopExit: Cleanup | undefined;
  let stopWatcher: Cleanup | undefined;
  let isolation: Isolation | undefined;
  let positioning: Positioning | undefined;
  let remodal: (() => void) | undefined;

  const byModality = <Value>(value: Value | ((flags: ModalFlags) => Value)) =>
    typeof value === 'function' ? (value as (flags: ModalFlags) => Value)(options.modal()) : value;

  const focus = createPopupFocus({
    store,
    behavior,
    tab: () => byModality(behavior.tab),
    trigger: options.trigger,
    returnTrigger: options.returnTrigger ?? options.trigger,
    finalFocus: () => options.finalFocus?.(),
    element: () => shown?.el,
    opener: () => opener,
    layer: () => layer,
    close: options.close,
  });

  function mountedAs(open: boolean) {
    // A closed popup counts as mounted while something is shown, which leaves its exit time to
    // play.
    return open || (isBrowser && shown !== undefined);
  }

  function showBackdrop(el: HTMLElement, inline: boolean | undefined): Cleanup {
    el.removeAttribute('hidden');
    if (!inline) showOnTop(el);
    const stop = animateIn(el);
    return () => {
      stop();
      // While still mounted, the popup is only being shown again, and `showAgain` takes the
      // backdrop out of the top layer itself.
      if (!store.get().mounted) leaveTopLayer(el);
    };
  }

  function outsidePress(event: Event) {
    const onFocusable = !!composedClosest(event.composedPath()[0], FOCUSABLE);
    // Pressing a text field beside a popup that doesn't consume the press gives `focus: false`, so
    // the field keeps focus. With a consumed press, or one on plain text, focus is to return.
    const keeps = onFocusable && !options.modal().consumeOutsidePress;
    const mode = event.type === 'pointerdown' ? 'later' : true;
    options.close('outside-press', { event, focus: keeps ? false : mode });
  }

  function blurHandler(el: HTMLElement): ((event: Event) => void) | undefined {
    if (behavior.blur === 'never') return undefined;
    if (behavior.blur === 'always') {
      return (event) => options.close('window-blur', { event, focus: false });
    }
    return (event) => {
      // The frame that takes focus is the active element only after that.
      setTimeout(() => {
        // Asking the root node rather than the document finds the active element inside a shadow
        // root too. Focus that went to anything but a frame outside of the content doesn't close
        // the popup here.
        const active = (el.getRootNode() as Document | ShadowRoot).activeElement;
        if (!active || !/^i?frame$/.test(active.localName) || composedContains(el, active)) return;
        options.close('focus-out', { event, focus: false });
      });
    };
  }

  function createRecord(el: HTMLElement, flags: ModalFlags, persistent: Element[]): Layer {
    const belongs =
      options.contains ?? ((node: Node) => options.trigger()?.contains(node) ?? false);
    const trigger = options.trigger();
    const given = options.parent?.();
    // An explicit parent comes first, then the layer around the trigger, then whatever
    // `focus.around` finds. `parent` may answer null, which falls through like undefined.
    return {
      parent: given ?? (trigger ? findLayer(trigger) : focus.around()),
      loose: !given && !trigger,
      active: isOpen,
      // Closed in the store but still mounted, which is the time of the exit animation.
      exiting: () => !isOpen() && Boolean(store.get().mounted),
      modal: flags.consumeOutsidePress,
      blocking: byModality(behavior.blocking),
      outsidePress: behavior.outsidePress,
      shield: behavior.shield,
      hint: !behavior.movesFocus,
      component: options.owner?.component,
      id: options.owner?.id,
      el,
      contains(node, event) {
        // What lies around the box of the popup's own element is its backdrop.
        if (el.contains(node) && !(node === el && isBeside(el, event))) return true;
        return persistent.some((kept) => kept.contains(node)) || belongs(node, event);
      },
      // Reads `shown` when asked, so a backdrop that was added after the showing counts as well.
      overBackdrop: (x, y) =>
        !!shown?.backdrop && isWithinBox(shown.backdrop, { x, y }) && !isWithinBox(el, { x, y }),
      returnTarget: (accepts, strict) => focus.returnTarget(accepts, strict),
      onOutsidePress: outsidePress,
      onEscape(event) {
        event.preventDefault();
        if (options.onEscape) options.onEscape(event);
        else options.close('escape-key', { event, focus: true });
      },
      onTab(event) {
        // One that is pressed in here is heard here.
        if (composedContains(el, event.composedPath()[0])) return;
        // The key was heard outside while focus is in the content, so the content's own key
        // handling has to be called from here.
        if (composedContains(el, activeElement(el.ownerDocument))) focus.keydown(event);
      },
      onBlur: blurHandler(el),
    };
  }

  function place(el: HTMLElement, config: PopupBinding): Cleanup[] {
    if (!config.position || !options.position) return [];
    const anchor = () => config.anchor?.() ?? options.trigger();
    const started = options.position(anchor, el, config.position);
    positioning = started;
    return [
      () => {
        started();
        // A later placement may have taken over by now, and must not be cleared by the cleanup of
        // an earlier one.
        if (positioning === started) positioning = undefined;
      },
      config.rendered?.(started.follow) ?? (() => {}),
    ];
  }

  // Puts the content on the page and answers how to take it off. The order counts: the backdrop
  // enters the top layer before the host, so the host lies above it, and the record is on the
  // stack before the isolation and the focus work that look at the stack.
  function attach({ el, config }: Binding, backdrop: HTMLElement | undefined): Cleanup {
    const host = config.host?.() ?? el;
    const doc = el.ownerDocument;
    const cleanups: Optional<Cleanup>[] = [];
    if (startsOpen && opener === 'initial') focus.shownFromStart(el);

    // Noted before the attribute is removed, so that the cleanup can put it back.
    const wasHidden = el.hasAttribute('hidden');
    el.removeAttribute('hidden');
    host.removeAttribute('hidden');
    if (backdrop) cleanups.push(showBackdrop(backdrop, config.inline));
    if (!config.inline) showOnTop(host);
    cleanups.push(...place(el, config));
    cleanups.push(
      animateIn(el, () => {
        // An entrance that is played again after its end, as when the popup is raised, isn't
        // reported a second time.
        if (!enterPending) return;
        enterPending = false;
        options.onOpenChangeComplete?.(true);
      }),
    );
    trackInput();

    let flags = options.modal();
    const persistent = options.persistent?.() ?? [];
    focus.attached();
    const record = createRecord(el, flags, persistent);
    layer = record;
    cleanups.push(pushLayer(record));
    raises.set(record, raise);
    const modality = createIsolation(record, {
      elements: backdrop ? [el, backdrop] : [el],
      kept: () => [
        shown?.backdrop,
        ...persistent,
        behavior.keepTrigger ? options.trigger() : undefined,
      ],
      isOpen,
    });
    isolation = modality;
    modality.mark(flags.inertAndLock);
    cleanups.push(options.onShow?.(record), config.onShow?.(record));

    // Freezing waits for the first paint. The active element is read just before the page becomes
    // inert and handed to `refocus`, because inert content loses focus.
    if (flags.inertAndLock) {
      modality.freezeLater((active) => focus.refocus(active, config.initialFocus));
    }
    // Reads the modal flags again while the popup is shown. Freezing or thawing happens only if
    // `inertAndLock` changed, and a popup that is closing isn't frozen again.
    const check = () => {
      const { inertAndLock } = flags;
      flags = options.modal();
      record.modal = flags.consumeOutsidePress;
      record.blocking = byModality(behavior.blocking);
      modality.mark(flags.inertAndLock);
      if (flags.inertAndLock === inertAndLock) return;
      if (!flags.inertAndLock) modality.thaw();
      else if (isOpen()) modality.freeze();
    };
    remodal = check;
    cleanups.push(modality.thaw, () => {
      if (remodal === check) remodal = undefined;
    });
    cleanups.push(...modality.exempt());

    if (byModality(behavior.tab) === 'flow' && behavior.dismissOnFocusLoss) {
      cleanups.push(closeOnFocusLoss(el, record, isOpen, options.close));
    }
    cleanups.push(guardFrames(el, () => byModality(behavior.tab) === 'trap'));
    if (behavior.closeWatcher) {
      // Kept outside of the cleanups as well, so `closed` can stop it when the exit starts. The
      // cleanup then calls it a second time, which it has to bear.
      stopWatcher = watchClose((event) => options.close('back', { event, focus: true }));
      cleanups.push(stopWatcher);
    }
    cleanups.push(closeOnDialogForm(el, record, options.close));
    focus.recover(doc);
    // If this element holds the trigger or content of a layer that is already open, that layer
    // would now be covered, so it is shown again on top.
    for (const other of activeLayers()) if (other !== record) raises.get(other)?.(el);
    // Runs after the synchronous work, and so after any raising in the loop above.
    queueMicrotask(() => focus.initialFocus(config.initialFocus));

    return () => {
      for (const cleanup of cleanups) cleanup?.();
      if (layer === record) layer = undefined;
      // Still mounted means that the popup is about to be shown again or its content was unbound;
      // `hidden` and the top layer are then left as they are.
      if (store.get().mounted) return;
      // A popup that opened and closed within one task was never rendered without it.
      if (wasHidden) el.setAttribute('hidden', '');
      if (!config.inline) leaveTopLayer(host);
    };
  }

  function hide() {
    const hidden = shown;
    // Cleared before the cleanups run, so that what they call already finds nothing shown.
    shown = undefined;
    hidden?.detach();
  }

  function show() {
    if (!bound || shown) return;
    const backdrop = bound.config.backdrop?.() ?? undefined;
    // Set before `attach` runs, since the record, the isolation and `raise` read `shown` while
    // attaching. The empty `detach` stands in until the real one is there.
    shown = { ...bound, backdrop, detach: () => {} };
    shown.detach = attach(bound, backdrop);
  }

  /** Shows the popup above all others. */
  function showAgain({ el, config, backdrop }: Shown) {
    // Leaving the top layer and entering it again moves the element to its end, above the rest.
    // `hide` alone doesn't do this, because the popup is still mounted.
    keepingFocus(el.ownerDocument, () => {
      hide();
      leaveTopLayer(config.host?.() ?? el);
      leaveTopLayer(backdrop);
      show();
    });
  }

  let raising = false;

  /** What was shown later covers this popup, although it is what this one was opened from. */
  function raise(below: HTMLElement) {
    // Showing again runs `attach`, which raises other layers in turn; the flag keeps two layers
    // that hold each other's triggers from raising one another without end.
    if (raising || !shown) return;
    if (!composedContains(below, shown.el) && !composedContains(below, options.trigger())) return;
    raising = true;
    showAgain(shown);
    raising = false;
  }

  function opened() {
    observer?.(true);
    options.onOpenChange?.(true);
    // A listener may have closed the popup again, in which case `closed` has run already.
    if (!isOpen()) return;
    // Reopened during its exit: the animation is stopped so that its end doesn't unmount the
    // popup.
    stopExit?.();
    stopExit = undefined;
    if (shown) {
      writeOpen(shown.el, true);
      if (shown.backdrop) writeOpen(shown.backdrop, true);
    }
    enterPending = true;
    returnMode = true;
    if (isBrowser) focus.opened(bound?.el.ownerDocument ?? document);
    // Rendering in answer to this may bind the content and show it before the call returns, so
    // `bound` and `shown` are read afresh below.
    store.set({ mounted: true });
    if (!isBrowser) {
      options.onOpenChangeComplete?.(true);
      return;
    }
    // Without content yet, nothing more is needed: `bind` shows the element when it comes, as
    // `mounted` is true.
    if (!bound) return;
    // If other layers opened since this one, it has to move above them. Otherwise it is attached
    // anew and its element keeps its place in the top layer.
    if (shown && openedSince(layer?.order ?? 0)) {
      showAgain(shown);
    } else {
      hide();
      show();
    }
  }

  function closed() {
    // The mode holds for one closing only and is reset before any listener runs.
    const mode = returnMode;
    returnMode = true;
    focus.closing();
    enterPending = false;
    opener = 'imperative';
    const record = observer?.(false);
    if (layer) markClosed(layer.returnTarget?.());

    const done = () => {
      // Has to come before `hide`: the cleanup restores `hidden` and leaves the top layer only
      // once `mounted` is false.
      store.set({ mounted: false });
      hide();
      options.onOpenChangeComplete?.(false, record);
    };
    // Asked before `onOpenChange`, whose listeners could move focus.
    const held = shown && focus.holdsFocus(shown.el);
    options.onOpenChange?.(false, record);
    if (isOpen()) return;
    if (!shown) {
      done();
      return;
    }
    const { el, config, backdrop } = shown;
    config.onClose?.();
    const order = layerCount();
    leave(backdrop ? [el, backdrop] : [el], done);
    // The page has to be usable before `focus.closed`, as an inert element can't take focus.
    // Scrolling stays locked until the popup is detached.
    isolation?.releasePage();
    stopWatcher?.();
    stopWatcher = undefined;
    focus.closed(el, held ? mode : false, order);
  }

  /** Plays the exits; calls `done` with the last one. */
  function leave(elements: readonly HTMLElement[], done: () => void) {
    // Counted in full beforehand, so an exit that ends at once can't finish the whole. With a
    // backdrop it goes from 2 to 1, which waits, then to 0, which calls `done`.
    let running = elements.length;
    const stops: Cleanup[] = [];
    const stopAll = () => {
      for (const stop of stops) stop();
    };
    const ended = () => {
      running -= 1;
      if (running) return;
      if (stopExit === stopAll) stopExit = undefined;
      done();
    };
    stopExit = stopAll;
    for (const el of elements) {
      writeOpen(el, false);
      stops.push(animateOut(el, ended));
    }
  }

  // Opening sets `mounted` along with `open`. On closing, `mounted` becomes false at once if
  // nothing is shown; with content shown it stays true until `done` clears it.
  deriveOpen({ store }, ['mounted'], (open) =>
    mountedAs(open) === open ? { mounted: open } : undefined,
  );
  store.subscribe(() => {
    const open = isOpen();
    if (open === wasOpen) return;
    // Updated before the handlers run, since their listeners may set the store and come back in
    // here.
    wasOpen = open;
    if (open) opened();
    else closed();
  });

  return {
    /** Makes an element the popup's content; answers the unbind. */
    bind(el: HTMLElement, config: PopupBinding = {}): Cleanup {
      const binding: Binding = { el, config };
      const unregister = registerPopupElement(el);
      let unbound = false;
      const start = () => {
        // Content that isn't in the page yet gets one more try in a microtask, unless it was
        // unbound before that.
        if (unbound || !el.isConnected) return;
        bound = binding;
        if (!store.get().mounted) return;
        if (shown && shown.el !== el) hide();
        show();
      };
      if (el.isConnected) start();
      else queueMicrotask(start);

      return () => {
        if (unbound) return;
        unbound = true;
        unregister();
        // Another element has been bound meanwhile; its binding stays.
        if (bound !== binding) return;
        const setting = options.finalFocus?.();
        bound = undefined;
        if (shown?.el !== el) return;
        const active = activeElement(el.ownerDocument);
        // The browser moves focus to the body when the focused element is removed, so the body, or
        // nothing, counts as focus held by the content.
        const held = !active || active === el.ownerDocument.body || composedContains(el, active);
        hide();
        if (isOpen() && behavior.movesFocus && held) focus.removed(el, setting, () => !!bound);
      };
    },

    keydown: focus.keydown,
    triggerKeydown: focus.triggerKeydown,

    opening(by: Opener, event?: Event) {
      // Call this before the store opens. A closing sets the opener back to 'imperative', which is
      // what an opening without this call counts as.
      opener = by;
      focus.opening(event);
    },
    opener: () => opener,

    /** Hears when the popup opens and closes; the answer to a closing is its record. */
    observe(listener: (open: boolean) => CloseRecord | undefined) {
      observer = listener;
    },

    requestClose(reason: string, event?: Event) {
      options.close(reason, { event, focus: true });
    },

    returnFocus(mode: ReturnMode) {
      // Applies to the next closing; opening the popup resets it to true.
      returnMode = mode;
    },

    initialFocus: focus.initialFocus,
    place: () => positioning?.place(),
    checkPlacement: () => positioning?.follow(),
    updateModal: () => remodal?.(),
    layer: () => layer,
    element: () => shown?.el,
    mountedAs,

    /** Shows a backdrop that appeared after the popup; answers its removal. */
    backdrop(el: HTMLElement): Cleanup {
      if (!shown || shown.backdrop === el) return () => {};
      const { config } = shown;
      shown.backdrop = el;
      const stop = showBackdrop(el, config.inline);
      if (!config.inline) {
        const host = config.host?.() ?? shown.el;
        keepingFocus(el.ownerDocument, () => {
          // The backdrop has just entered the top layer above the content, so the host leaves and
          // enters again to lie over it.
          leaveTopLayer(host);
          enterTopLayer(host);
        });
      }
      // `keep` exists while this layer has the page inert; it keeps the new backdrop usable.
      const undo = layer?.keep?.(el);
      return () => {
        undo?.();
        if (shown?.backdrop === el) shown.backdrop = undefined;
        stop();
      };
    },
  };
}

export type PopupLayer = ReturnType<typeof createPopupLayer>;
