import { on } from '../kernel/events';
import type { Cleanup } from '../kernel/types';
import { findLayer, type Layer, layerContains } from '../platform/layers';
import type { DismissDetails } from './popup-layer';

type Close = (reason: string, details: DismissDetails) => void;

/** Closes a popup when focus moves on to the page. */
export function closeOnFocusLoss(
  el: HTMLElement,
  layer: Layer,
  isOpen: () => boolean,
  close: Close,
): Cleanup {
  const doc = el.ownerDocument;
  let press: MouseEvent | undefined;
  const stopPresses = on(
    doc,
    'mousedown',
    (event) => {
      press = event;
      setTimeout(() => {
        if (press === event) press = undefined;
      });
    },
    true,
  );
  const stopFocus = on(doc, 'focusin', (event) => {
    if (!isOpen()) return;
    const root = el.getRootNode() as Document | ShadowRoot;
    const active = root.activeElement ?? (event.target as Element);
    // A pressed trigger is about to take the popup over.
    if (layerContains(layer, active) || (press && layer.contains(active, press))) return;
    close('focus-out', { event, focus: false });
  });
  return () => {
    stopPresses();
    stopFocus();
  };
}

/** A form of the popup with the method "dialog" closes it with the pressed button's value. */
export function closeOnDialogForm(el: HTMLElement, layer: Layer, close: Close): Cleanup {
  return on(el, 'submit', (event) => {
    const { submitter, target } = event as SubmitEvent;
    const form = target as HTMLFormElement;
    const method = submitter?.getAttribute('formmethod') ?? form.getAttribute('method');
    if (method?.toLowerCase() !== 'dialog' || findLayer(form) !== layer) return;
    event.preventDefault();
    const returnValue = (submitter as HTMLButtonElement | null)?.value || undefined;
    close('close-press', { event, focus: true, returnValue });
  });
}
