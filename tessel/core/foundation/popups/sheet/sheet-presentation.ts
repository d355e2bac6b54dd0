import { on } from '../../kernel/events';
import type { Cleanup, Optional } from '../../kernel/types';
import type { SnapPoint } from '../../motion/snap-points';
import type { Layer } from '../../platform/layers';
import { writeStyle } from '../../platform/style';
import { slotSelector } from '../popover-reset';
import type { PopupBinding, PopupLayer } from '../popup-layer';
import { attachSheet, type SheetRecord } from './sheet-attachment';
import { type DrillIn, drillIn } from './sheet-drill-in';

export { prepareVariables } from './sheet-effects';

/** How a popup's content takes part in its sheet. */
interface SheetBinding extends PopupBinding {
  dismissible?: () => boolean;
  onDismissAttempt?: (event?: Event) => void;
  snapPoints?: readonly SnapPoint[];
  /** Gets the sheet while there is one. */
  onSheet?: (sheet?: SheetRecord) => void;
  /** Shows the content inside of the sheet that it was opened from. */
  drillIn?: () => DrillIn;
}

const BACKDROP = '--sheet-backdrop';

const sheetLayers = new WeakMap<Layer, () => SheetRecord>();

/** The sheet that a layer was opened from, however many layers lie between. */
export function parentSheet(layer: Layer): (() => SheetRecord) | undefined {
  for (let at = layer.parent; at; at = at.parent) {
    const sheet = sheetLayers.get(at);
    if (sheet) return sheet;
  }
  return undefined;
}

/** The browser gives the backdrop no style of its own that would dim the page. */
function writeBackdropRule(host: HTMLElement) {
  const { slot } = host.dataset;
  if (!slot) return;
  const rule =
    `@layer tessel { :where(${slotSelector(slot)})::backdrop { ` +
    `background: var(${BACKDROP}, rgb(0 0 0 / 0.2)); pointer-events: auto } }`;
  writeStyle(host.ownerDocument, `tessel-sheet-${slot}`, rule);
}

/** Makes a shown popup's content a sheet. */
export function showSheet(
  content: HTMLElement,
  host: HTMLElement,
  popup: PopupLayer,
  config: SheetBinding,
  layer: Layer,
) {
  let snapped: SnapPoint | null = null;
  const parent = parentSheet(layer);
  const hostBackdrop = !config.backdrop?.();

  const sheet = attachSheet(content, {
    host,
    snapPoints: () => config.snapPoints ?? ['content'],
    snapPoint: () => snapped,
    backdrop: config.backdrop,
    hostBackdrop,
    dismissible: config.dismissible,
    onDismissAttempt: config.onDismissAttempt,
    parent: () => parent?.(),
    onSnap(point) {
      snapped = point;
    },
    onDismiss(event) {
      popup.requestClose('swipe', event);
      requestAnimationFrame(() => {
        const back = snapped ?? sheet.snapPoints()[0]?.value;
        // The popup has refused to close.
        if (layer.active() && back !== undefined) sheet.snapTo(back, 'imperative');
      });
    },
  });
  sheetLayers.set(layer, () => sheet);
  config.onSheet?.(sheet);

  const stopFocus = on(content, 'focusin', ({ target }) => {
    const points = sheet.snapPoints();
    if (points.length < 2 || !(target as Element).matches('input, textarea')) return;
    sheet.snapTo(points.at(-1)!.value, 'imperative');
  });

  const color = hostBackdrop ? getComputedStyle(content).getPropertyValue(BACKDROP) : 'transparent';
  if (color) host.style.setProperty(BACKDROP, color);

  if (layer.active()) sheet.open(popup.opener() !== 'initial');

  return {
    sheet,
    hide() {
      stopFocus();
      sheetLayers.delete(layer);
      sheet.destroy();
      config.onSheet?.();
      host.style.removeProperty(BACKDROP);
    },
  };
}

/** Binds a popup's content so that it is a sheet whenever it is shown. */
export function presentSheet(
  content: HTMLElement,
  popup: PopupLayer,
  config: SheetBinding,
): Optional<Cleanup> {
  if (config.drillIn) return drillIn(content, popup, config);
  const host = content.parentElement;
  if (!host) return undefined;
  writeBackdropRule(host);
  let shown: ReturnType<typeof showSheet> | undefined;
  return popup.bind(content, {
    ...config,
    position: undefined,
    host: () => host,
    onShow(layer) {
      shown = showSheet(content, host, popup, config, layer);
      const { hide } = shown;
      return () => {
        shown = undefined;
        hide();
      };
    },
    onClose: () => shown?.sheet.close(),
  });
}
