import { on } from '../kernel/events';
import { sourceOf } from '../kernel/modality';
import type { Cleanup, Optional, Store, Values } from '../kernel/types';
import { isBrowser } from '../platform/env';
import type { Dismissal } from './dismissal';
import type { PopupCore } from './popup';
import { registerPopupElement } from './popup-elements';
import type { PopupBinding, PopupLayer } from './popup-layer';

type Kind = 'popover' | 'dialog' | 'sheet';

type ContentBinding = PopupBinding & Values;

/** The part of the kit that slides popups up from the bottom edge. */
interface SheetModule {
  presentSheet(el: HTMLElement, popup: PopupLayer, config: ContentBinding): Optional<Cleanup>;
  prepareVariables(): void;
}

const PHONE = '(max-width: 640px) and (pointer: coarse)';
const TOUCH = '(pointer: coarse)';

/** Half and full height, for the sheets of lists. */
export const sheetSnapPoints = [0.5, 1];

let loading: Promise<SheetModule> | undefined;

/** Loads the sheet's code, once for the page. */
export function load(): Promise<SheetModule> {
  loading ??= import('./sheet/sheet-presentation');
  return loading;
}

function whenIdle(run: () => void) {
  if ('requestIdleCallback' in window) requestIdleCallback(run);
  else setTimeout(run);
}

/** Keeps an element hidden, whatever its framework writes, until the answer is called. */
function holdHidden(el: HTMLElement): Cleanup {
  const hide = () => {
    if (!el.hasAttribute('hidden')) el.setAttribute('hidden', '');
  };
  hide();
  const observer = new MutationObserver(hide);
  observer.observe(el, { attributeFilter: ['hidden'] });
  return () => observer.disconnect();
}

/** Decides at each opening whether a popup is shown in its own way or as a sheet. */
export function createPresentation(
  store: Store,
  popup: () => PopupLayer,
  setting: () => unknown,
  own: Exclude<Kind, 'sheet'>,
  dismissal?: Dismissal,
) {
  function resolve(): Kind {
    const wanted = setting();
    const isSheet = wanted === 'sheet' || (wanted === 'auto' && matchMedia(PHONE).matches);
    return isSheet ? 'sheet' : own;
  }

  const open = () => store.set({ presentation: resolve() });

  if (setting() === 'sheet') open();
  const mayBeSheet = () =>
    setting() === 'sheet' || (setting() === 'auto' && matchMedia(TOUCH).matches);
  if (isBrowser && !loading && mayBeSheet()) {
    whenIdle(() => {
      load().then(
        (sheets) => sheets.prepareVariables(),
        () => {},
      );
    });
  }

  function bindSheet(el: HTMLElement, config: ContentBinding): Cleanup {
    const unregister = registerPopupElement(el);
    const release = holdHidden(el);
    let unbound = false;
    let unbind: Optional<Cleanup>;
    const arrive = (present: () => Optional<Cleanup>) => {
      release();
      if (!unbound) unbind = present();
    };
    load().then(
      (sheets) =>
        arrive(() => sheets.presentSheet(el, popup(), { ...dismissal?.sheet, ...config })),
      () => arrive(() => popup().bind(el, config)),
    );
    return () => {
      unbound = true;
      release();
      unregister();
      unbind?.();
    };
  }

  return {
    open,
    resolve,
    bind(el: HTMLElement, config: ContentBinding): Cleanup {
      if (setting() === 'auto' && popup().opener() === 'initial' && store.get().open) {
        // Nothing has opened this popup, so nothing has decided yet.
        queueMicrotask(open);
      }
      if (store.get().presentation === 'sheet') return bindSheet(el, config);
      return popup().bind(el, config);
    },
  };
}

export type Presentation = ReturnType<typeof createPresentation>;

export function sheetPresentation(core: PopupCore, dismissal?: Dismissal) {
  const { store, options, preset, rules } = core;
  const own = preset.behavior === 'dialog' ? 'dialog' : 'popover';
  if (own === 'dialog') store.set({ presentation: own });
  const setting = () => (rules?.presentation ? rules.presentation() : options().presentation);
  return createPresentation(store, () => core.popup, setting, own, dismissal);
}

/** Whether a popup's text field has focus, while it moves into or out of the popup's sheet. */
const held = new WeakMap<Store, boolean>();

interface SheetInput {
  store: Store;
  presentation: Pick<Presentation, 'resolve'>;
  open(event: TouchEvent): void;
}

/** Binds a text field that opens a popup, and stands inside of it while that is a sheet. */
export function bindSheetInput(input: HTMLElement, { store, presentation, open }: SheetInput) {
  if (held.get(store) && store.get().presentation === 'sheet' && sourceOf() !== 'touch') {
    queueMicrotask(() => {
      if (input.isConnected) input.focus({ preventScroll: true });
    });
  }
  held.delete(store);

  const stops = [
    on(
      input,
      'touchend',
      (event) => {
        if (store.get().open || !event.cancelable || presentation.resolve() !== 'sheet') return;
        // No click follows, and no on-screen keyboard before the sheet is there.
        event.preventDefault();
        open(event);
      },
      { passive: false },
    ),
    on(input, 'focus', () => held.set(store, true)),
    on(input, 'blur', (event) => {
      if (event.relatedTarget) held.set(store, false);
    }),
  ];
  return () => {
    for (const stop of stops) stop();
    if (input.ownerDocument.activeElement === input) held.set(store, true);
  };
}
