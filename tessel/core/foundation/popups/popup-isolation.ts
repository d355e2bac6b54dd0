import type { Cleanup } from '../kernel/types';
import { activeLayers, type Layer } from '../platform/layers';
import { activeElement } from '../platform/platform';
import { afterPaint } from '../platform/style';
import { inertOutside, lockScroll } from './modal';

/** What each layer consists of, to be kept usable by the modal layers beneath it. */
const partsOf = new WeakMap<Layer, readonly HTMLElement[]>();

/** The layers that make the page inert. */
const freezing = new WeakSet<Layer>();

function* ancestorsOf(layer: Layer) {
  for (let at = layer.parent; at; at = at.parent) yield at;
}

/** Whether a layer stays usable while another one makes the page inert. */
function isAbove(layer: Layer, other: Layer) {
  return [layer, ...ancestorsOf(layer)].some(
    (at) => at === other || (freezing.has(at) && (at.order ?? 0) > (other.order ?? 0)),
  );
}

interface IsolationOptions {
  /** The layer's element, and its backdrop if it has one. */
  elements: readonly HTMLElement[];
  /** What else stays usable. */
  kept(): (Element | undefined)[];
  isOpen(): boolean;
}

/** Makes the page around a layer inert and keeps it from scrolling, while the layer is modal. */
export function createIsolation(layer: Layer, { elements, kept, isOpen }: IsolationOptions) {
  const el = elements[0]!;
  let cancel: Cleanup | undefined;
  let unlock: Cleanup | undefined;
  let release: Cleanup | undefined;
  partsOf.set(layer, elements);

  function releasePage() {
    release?.();
    release = undefined;
    layer.keep = undefined;
  }

  function thaw() {
    cancel?.();
    releasePage();
    unlock?.();
    unlock = undefined;
  }

  function freeze() {
    thaw();
    const above = activeLayers().filter((other) => other !== layer && isAbove(other, layer));
    const usable = [...elements, ...kept(), ...above.flatMap((other) => partsOf.get(other) ?? [])];
    unlock = lockScroll(el.ownerDocument, el);
    const isolation = inertOutside(usable.filter((each) => each !== undefined) as HTMLElement[]);
    release = isolation;
    layer.keep = isolation.keep;
  }

  return {
    freeze,
    thaw,
    /** Makes the page usable again, but not yet its scrolling. */
    releasePage,
    mark(isModal: boolean) {
      if (isModal) freezing.add(layer);
      else freezing.delete(layer);
    },
    /** Layout is cheap again once the popup has been drawn. */
    freezeLater(done: (active: Element | null) => void) {
      cancel = afterPaint(() => {
        if (!isOpen()) return;
        const active = activeElement(el.ownerDocument);
        freeze();
        done(active);
      });
    },
    /** Keeps the layer usable in spite of the modal ones that it was opened from. */
    exempt(): Cleanup[] {
      const beneath = new Set([...activeLayers(), ...ancestorsOf(layer)]);
      beneath.delete(layer);
      return [...beneath]
        .filter((other) => other.keep && isAbove(layer, other))
        .flatMap((other) => elements.map((each) => other.keep?.(each)))
        .filter((undo) => undo !== undefined);
    },
  };
}

export type Isolation = ReturnType<typeof createIsolation>;
