/*
 * Builds the API of a dialog or alert on top of the shared popup, adding the rules for when it may
 * close, where focus goes and how its close buttons work. A button either closes at once or first
 * runs an action, whose progress is kept in the store as pending and whose failure goes into
 * errors under the button's key. Attempts to close are judged by refusal, which holds most of them
 * back while an action is pending. A generation counter cuts off callbacks from an action whose
 * dialog has closed since.
 */
import { composedTabbables } from '../../foundation/focus/tabbable';
import { announcePending, runAction } from '../../foundation/kernel/actions';
import { isDismissal } from '../../foundation/kernel/change';
import { sourceOf } from '../../foundation/kernel/modality';
import { elements } from '../../foundation/kernel/parts';
import type {
  ChangeSource,
  PrimitiveContext,
  SlotMaker,
  SlotMap,
  Store,
  Values,
} from '../../foundation/kernel/types';
import { isBrowser } from '../../foundation/platform/env';
import { measureViewportEarly } from '../../foundation/platform/keyboard';
import { activeElement, composedContains } from '../../foundation/platform/platform';
import { measureScrollerEarly } from '../../foundation/popups/modal';
import {
  createPopup,
  type PopupCore,
  type PopupPreset,
  type PopupRules,
} from '../../foundation/popups/popup';
import { alertDialogPreset } from '../../foundation/popups/presets';
import { createNesting } from './nesting';

/** What one kind of dialog has over the others. */
export interface DialogExtension {
  preset?: PopupPreset;
  /**
   * Spread in before the dialog's own rules, so a rule of the same name given here is overridden,
   * for example refusal or onEscape.
   */
  rules?(store: Store, options: () => Values): PopupRules;
  // biome-ignore lint/suspicious/noExplicitAny: the slots work with any of a dialog's states
  slots?(slot: SlotMaker<any, any>): SlotMap;
}

/** Runs when its button is pressed; the dialog closes once that has worked. */
export type CloseAction = (event: MouseEvent, details: { source: ChangeSource }) => unknown;

/** Reasons to close that don't wait for a running action. */
const urgent = new Set(['imperative', 'action', 'parent-close']);

const noErrors: ReadonlyMap<string, unknown> = new Map();

// biome-ignore lint/suspicious/noExplicitAny: state and options are the definition's
type DialogContext = PrimitiveContext<any, any>;

/**
 * Each string is a selector that may match several elements or none. The popup gets this as a
 * function, so every call searches the page anew and finds elements added since.
 */
function persistentElements({ persistentElements: given }: Values): Element[] {
  if (!given) return [];
  if (typeof given === 'function') return [...given()];
  return given.flatMap((each: string | Element) =>
    typeof each === 'string' ? [...document.querySelectorAll(each)] : each,
  );
}

/** The element that asks for focus; in an alert, else the first button that closes it. */
function preferredFocus(context: DialogContext, content: HTMLElement, alert: boolean) {
  // Elements that can't be tabbed to, such as a disabled button, are passed over both as the
  // wanted element and as the alert's close button.
  const stops = composedTabbables(content);
  const wanted = content.querySelector<HTMLElement>('[autofocus], [data-autofocus]');
  if (wanted && stops.includes(wanted)) return wanted;
  if (!alert) return undefined;
  return elements(context, 'close').find(({ el }) => stops.includes(el))?.el;
}

export function dialogApi(context: DialogContext, alert: boolean, extension?: DialogExtension) {
  const { store, options } = context;
  // Set when createPopup calls the rules function below. The closures above it use core only when
  // they run, so none of them may be called before that.
  let core: PopupCore;
  /** Moves on when the dialog closes or goes away, after which actions of before no longer count. */
  let generation = 0;
  context.onDestroy(() => {
    generation += 1;
  });

  const nesting = createNesting(store, () => core.control.hide({ reason: 'parent-close' }));

  function closesOnOutsidePress() {
    // An alert never closes this way, whatever the option says. Otherwise the option decides, and
    // without it every dialog closes except one with modal set to false.
    return !alert && (options().closeOnOutsidePress ?? store.get().modal !== false);
  }

  // The pending check comes first, so a running action also holds back reasons that are no
  // dismissal, unless they are urgent. "action" has to be urgent, or a finished action could not
  // close its own dialog.
  function mayClose(reason: string) {
    if (store.get().pending !== null && !urgent.has(reason)) return false;
    if (!isDismissal(reason)) return true;
    return (
      options().dismissible !== false && (reason !== 'outside-press' || closesOnOutsidePress())
    );
  }

  /** A press beside a dialog that leaves the page usable need not be meant for the dialog. */
  function isAttempt(reason: string) {
    return isDismissal(reason) && (reason !== 'outside-press' || store.get().modal === true);
  }

  // While one action is pending, further presses on any close button do nothing, so two actions
  // never run side by side.
  function press(key: string, { action, value }: Values, event: MouseEvent) {
    const { open, pending, errors } = store.get();
    if (!open || pending !== null) return;
    if (!action) {
      core.control.hide({ reason: 'close-press', event, returnValue: value });
      return;
    }
    // Works on a copy, as the map in the store is shared. Trying again drops only this button's
    // old error.
    const forget = new Map(errors);
    if (forget.delete(key)) store.set({ errors: forget });
    // If the action starts at generation 3 and the dialog closes, the counter is 4 and its late
    // callbacks do nothing, even if the dialog has been opened again.
    const started = generation;
    const unlessClosed =
      <Given extends unknown[]>(run: (...given: Given) => void) =>
      (...given: Given) => {
        if (generation === started) run(...given);
      };
    // The click is passed on as the cause only if the action finishes before pending is ever
    // reported. After that it is dropped, and the dialog closes without an event.
    let cause: MouseEvent | undefined = event;
    runAction((details) => (action as CloseAction)(event, details), sourceOf(event), {
      pending: unlessClosed((isPending) => {
        cause = undefined;
        store.set({ pending: isPending ? key : null });
      }),
      done: unlessClosed(() => {
        core.control.hide({ reason: 'action', event: cause, returnValue: value });
      }),
      failed: unlessClosed((error) => {
        // Starts from the errors as they are now, so those of other buttons are kept.
        store.set({ errors: new Map(store.get().errors).set(key, error) });
      }),
    });
  }

  const extra = extension?.rules?.(store, options);
  const popup = createPopup(context, {
    preset: extension?.preset ?? alertDialogPreset,
    rules(made) {
      core = made;
      return {
        ...extra,
        refusal(reason) {
          if (mayClose(reason)) return undefined;
          return isAttempt(reason) ? 'attempt' : 'silent';
        },
        persistent: () => persistentElements(options()),
        preferredFocus: (content) => preferredFocus(context, content, alert),
        onEscape(event) {
          const content = made.popup.element();
          const inside = () =>
            composedContains(content, activeElement(content?.ownerDocument ?? document));
          // A dialog with modal set to false leaves the page usable, so Escape closes it only
          // while focus is inside its content.
          if (store.get().modal !== false || inside()) {
            made.control.hide({ reason: 'escape-key', event });
          }
        },
        open(_request, step) {
          store.set({ errors: noErrors });
          return step();
        },
        onShow: nesting.shown,
        onOpenChange(open) {
          if (!open) {
            // Pending has to be reset here: the action's own report is ignored once the generation
            // has moved on, and a value left behind would block every button after reopening.
            generation += 1;
            store.set({ pending: null });
            nesting.closed();
          } else if (isBrowser) {
            if (store.get().modal === true) measureScrollerEarly(document);
            measureViewportEarly(window);
          }
        },
      };
    },
  });

  announcePending(context, () => store.get().pending !== null);

  // Adds to the popup's own internal object and does not copy it, so code already holding that
  // object sees pressClose too.
  return { ...popup, internal: Object.assign(popup.internal, { pressClose: press }) };
}

export type DialogApi = ReturnType<typeof dialogApi>;
