import {
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import type { Cleanup } from 'tessel/core/foundation/kernel/types';
import type { ListInternal } from 'tessel/core/foundation/lists/listbox-parts';
import { type PrimitiveHandle, readIn } from './primitive';

/** Items of the list, by their places among all of them; the end is exclusive. */
interface Span {
  from: number;
  to: number;
}

type ListHandle = PrimitiveHandle<{ open: boolean }, { internal: ListInternal }>;

/** Items come and go in blocks, so that a moving highlight rarely renders anything. */
const BLOCK = 10;

/** The height of an item until one was measured, in px. */
const USUAL_PITCH = 28;

function blocksAround(from: number, to: number): Span {
  return {
    from: Math.max(0, Math.floor(from / BLOCK) * BLOCK),
    to: Math.ceil(to / BLOCK) * BLOCK,
  };
}

function scrollerOf(el: Element) {
  for (let at = el.parentElement; at; at = at.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(at).overflowY)) return at;
  }
  return null;
}

type Watch = (el: Element, span: Span) => Cleanup;

/** Reports which items would be in view where a gap is. */
function createWatch(report: (root: Element | null, visible: Span | undefined) => void): Watch {
  const spans = new Map<Element, Span>();
  let observer: IntersectionObserver | undefined;

  function look(changes: readonly IntersectionObserverEntry[], { root }: IntersectionObserver) {
    let visible: Span | undefined;
    for (const { isIntersecting, target, boundingClientRect: box, rootBounds: view } of changes) {
      const span = spans.get(target);
      if (!isIntersecting || !span || !view) continue;
      const pitch = box.height / (span.to - span.from);
      const itemAt = (y: number) => span.from + (y - box.top) / pitch;
      visible = blocksAround(itemAt(view.top), itemAt(view.bottom));
    }
    report(root as Element | null, visible);
  }

  return (el, span) => {
    // Half a view more on either side is ready before it is scrolled to.
    observer ??= new IntersectionObserver(look, { root: scrollerOf(el), rootMargin: '50% 0px' });
    spans.set(el, span);
    observer.observe(el);
    return () => {
      observer?.unobserve(el);
      spans.delete(el);
    };
  };
}

interface GapProps {
  handle: ListHandle;
  span: Span;
  pitch: number;
  watch: Watch;
}

/** Stands in for items that are out of view. */
function Gap({ handle, span, pitch, watch }: GapProps) {
  const ref = useRef<HTMLDivElement>(null);
  const isOpen = () => handle.instance.get().open;
  useSyncExternalStore(handle.instance.subscribe, isOpen, isOpen);
  // Observed anew after each render, as it may still be in view.
  useEffect(() => (ref.current ? watch(ref.current, span) : undefined));
  return <div ref={ref} aria-hidden="true" style={{ height: (span.to - span.from) * pitch }} />;
}

export interface ListWindow {
  /** The number of items in the whole list. */
  size: number;
  shows(from: number, to: number): boolean;
  gap(from: number, to: number): ReactNode;
}

/** Decides which items of a long list are rendered: those in view, and the highlighted one. */
export function useListWindow(handle: ListHandle, size: number): ListWindow {
  const { listbox, selection } = handle.api.internal;

  /** The block with the item that has, or will have, the highlight. */
  const readBlock = () =>
    readIn(handle as PrimitiveHandle, ({ highlighted }) => {
      const key = highlighted ?? selection.keys()[0];
      const index =
        key === undefined ? -1 : listbox.entries().findIndex((entry) => entry.key === key);
      return Math.max(0, Math.floor(index / BLOCK));
    });
  const block = useSyncExternalStore(handle.instance.subscribe, readBlock, readBlock);
  const kept: Span = { from: (block - 1) * BLOCK, to: (block + 2) * BLOCK };

  // A list that got shorter is another one, of which nobody has seen more than its highlight.
  const [seen, setSeen] = useState({ size, near: kept });
  const near = size >= seen.size ? seen.near : kept;
  const [pitch, setPitch] = useState(USUAL_PITCH);

  const latest = useRef({ size, near, pitch });
  /** An item that is to stay where it is while the gaps get another height. */
  const held = useRef<{ root: Element; el: Element; top: number } | undefined>(undefined);
  useLayoutEffect(() => {
    latest.current = { size, near, pitch };
    if (!held.current) return;
    const { root, el, top } = held.current;
    held.current = undefined;
    const moved = el.getBoundingClientRect().top - top;
    if (moved) root.scrollTop += moved;
  });

  /** Takes the height of the gaps from the items that are shown. */
  function measure(root: Element | null) {
    const { near: shown, pitch: known } = latest.current;
    const elements = listbox
      .entries()
      .slice(shown.from, shown.to)
      .map(({ key }) => listbox.element(key))
      .filter((el) => el !== undefined);
    const tops = elements.map((el) => el.getBoundingClientRect().top);
    const measured = (tops.at(-1)! - tops[0]!) / (tops.length - 1);
    if (!(measured > 0) || Math.abs(measured - known) < known / 10) return;
    const edge = root?.getBoundingClientRect().top ?? 0;
    const at = tops.findIndex((top) => top >= edge);
    if (root && at >= 0) held.current = { root, el: elements[at]!, top: tops[at]! };
    setPitch(measured);
  }

  const [watch] = useState(() =>
    createWatch((root, visible) => {
      measure(root);
      const { size: current, near: before } = latest.current;
      if (!visible || (visible.from === before.from && visible.to === before.to)) return;
      setSeen({ size: current, near: visible });
    }),
  );

  const within = (span: Span, from: number, to: number) => from < span.to && to > span.from;
  return {
    size,
    shows: (from, to) => within(near, from, to) || within(kept, from, to),
    gap: (from, to) => (
      <Gap key={`gap-${from}`} handle={handle} span={{ from, to }} pitch={pitch} watch={watch} />
    ),
  };
}
