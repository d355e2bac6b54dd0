import { tabbables } from '../focus/tabbable';
import { isAfter } from '../kernel/order';
import { composedContains, composedParent } from '../platform/platform';

interface Step {
  node: Element;
  /** The siblings between which the node stood. They may go, so nothing here holds them. */
  next: WeakRef<Element> | undefined;
  previous: WeakRef<Element> | undefined;
}

/** An element with all that is around it up to the body, as it is now. */
export type ReturnPath = Step[];

function weakly(el: Element | null) {
  return el ? new WeakRef(el) : undefined;
}

export function pathFrom(start: Element | undefined): ReturnPath {
  const path: ReturnPath = [];
  for (let at = start ?? null; at && at.localName !== 'body'; at = composedParent(at)) {
    path.push({
      node: at,
      next: weakly(at.nextElementSibling),
      previous: weakly(at.previousElementSibling),
    });
  }
  return path;
}

/** A tab stop near an element that is still there, but takes no focus. */
function besideNode(node: Element, around: Element[], stopsIn: (root: Element) => HTMLElement[]) {
  for (const root of around) {
    const stops = stopsIn(root);
    const next = stops.find((stop) => isAfter(node, stop) && !node.contains(stop));
    const found = next ?? stops.findLast((stop) => isAfter(stop, node));
    if (found) return found;
  }
  return undefined;
}

/** A tab stop near the place from which an element was removed. */
function besideGap(path: ReturnPath, stopsIn: (root: Element) => HTMLElement[], strict: boolean) {
  const at = path.findIndex(
    ({ node }, index) => !node.isConnected && path[index + 1]?.node.isConnected,
  );
  const removed = path[at];
  const parent = path[at + 1]?.node;
  if (!removed || !parent) return undefined;

  const inPlace = (sibling: WeakRef<Element> | undefined) => {
    const el = sibling?.deref();
    return el?.isConnected && el.parentElement === parent ? el : undefined;
  };
  const next = inPlace(removed.next);
  const previous = inPlace(removed.previous);
  const isClean = () => {
    if (next) return next.previousElementSibling === (removed.previous?.deref() ?? null);
    if (removed.next) return false;
    return removed.previous ? !!previous && !previous.nextElementSibling : !parent.children.length;
  };
  if (strict && !isClean()) return undefined;

  const isBehind = (stop: Element) => {
    if (next) return stop === next || isAfter(next, stop);
    if (previous) return isAfter(previous, stop) && !previous.contains(stop);
    return isAfter(parent, stop);
  };
  for (const { node: root } of path.slice(at + 1)) {
    const stops = stopsIn(root);
    const before =
      previous && stops.findLast((stop) => previous.contains(stop) || isAfter(stop, previous));
    const found = stops.find(isBehind) ?? before ?? stops[0];
    if (found) return found;
  }
  return undefined;
}

/**
 * The tab stop outside of a popup that stands in for the start of a path, when that can't have
 * focus or is gone. With `strict`, none when something else has taken its place.
 */
export function neighbour(path: ReturnPath, popup: Element | undefined, strict: boolean) {
  const node = path[0]?.node;
  if (!node) return undefined;
  const stopsIn = (root: Element) =>
    tabbables(root).filter((stop) => !composedContains(popup, stop));
  if (!node.isConnected || composedContains(popup, node)) return besideGap(path, stopsIn, strict);
  const around = path.slice(1).map((step) => step.node);
  return besideNode(node, [...around, node.ownerDocument.body], stopsIn);
}
