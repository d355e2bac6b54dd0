import {
  createContext,
  isValidElement,
  type ReactNode,
  useContext,
  useLayoutEffect,
  useReducer,
  useState,
} from 'react';
import type { Values } from 'tessel/core/foundation/kernel/types';
import type { LabelFinder, LearnedLabel } from 'tessel/core/foundation/lists/listbox-value';

/** Counts a content part in; the answer counts it out again. */
type Place = () => () => void;

/** Through which the content parts inside a root let it know of themselves. */
export const PlacementContext = createContext<Place | null>(null);

function createPlacement(rerender: () => void) {
  const placement = {
    count: 0,
    /** Whether the root cares, as it would render a content of its own. */
    wanted: false,
    place() {
      placement.count += 1;
      if (placement.wanted) rerender();
      return () => {
        placement.count -= 1;
        if (placement.count === 0 && placement.wanted) rerender();
      };
    },
  };
  return placement;
}

/** Whether a content part is placed anywhere among a root's children, and how they register. */
export function usePlacedContent(wanted: boolean): [placed: boolean, place: Place] {
  const [, rerender] = useReducer((count: number) => count + 1, 0);
  const [placement] = useState(() => createPlacement(rerender));
  const placed = placement.count > 0;
  useLayoutEffect(() => {
    placement.wanted = wanted;
    if (wanted && placement.count > 0 !== placed) rerender();
  });
  return [placed, placement.place];
}

export function usePlaceContent() {
  const place = useContext(PlacementContext);
  useLayoutEffect(() => place?.(), [place]);
}

/** The elements among children, as they were declared; what components render isn't known yet. */
function* elementsIn(children: ReactNode): Generator<{ type: unknown; props: Values }> {
  if (Array.isArray(children)) {
    for (const child of children) yield* elementsIn(child);
  } else if (isValidElement<Values>(children)) {
    yield children;
  }
}

export function hasChild(children: ReactNode, type: unknown): boolean {
  for (const child of elementsIn(children)) {
    if (child.type === type || hasChild(child.props.children, type)) return true;
  }
  return false;
}

const NOT_LABEL = Symbol.for('tessel.not-label');

function isDecoration({ type, props }: { type: unknown; props: Values }, skip: Set<unknown>) {
  if (skip.has(type) || props['aria-hidden']) return true;
  const marked = typeof type === 'function' || (typeof type === 'object' && type !== null);
  return marked && NOT_LABEL in type;
}

function textIn(children: ReactNode, skip: Set<unknown>): string {
  if (typeof children === 'string' || typeof children === 'number') return String(children);
  if (Array.isArray(children)) return children.map((child) => textIn(child, skip)).join('');
  if (!isValidElement<Values>(children) || isDecoration(children, skip)) return '';
  return textIn(children.props.children, skip);
}

/** Reads the labels of chosen items from their declarations, before they are ever rendered. */
export function learnLabels(
  internal: { learnLabels(find: LabelFinder): unknown; keyOf(value: unknown): string },
  children: ReactNode,
  skip: Set<unknown>,
) {
  internal.learnLabels((wanted) => {
    const found: LearnedLabel[] = [];
    const search = (nodes: ReactNode) => {
      for (const { type, props } of elementsIn(nodes)) {
        const { value, label } = props;
        const isItem = value !== undefined && typeof type !== 'string';
        if (!isItem || !wanted.has(internal.keyOf(value))) {
          search(props.children);
          continue;
        }
        const text = typeof label === 'string' ? label : textIn(props.children, skip);
        const tidy = typeof label === 'string' ? text : text.replace(/\s+/g, ' ').trim();
        if (tidy) found.push({ value, label: tidy });
      }
    };
    search(children);
    return found;
  });
}

/** A part's children for its state, or something else where it has none. */
export function childrenOr(children: unknown, otherwise: (state: Values) => ReactNode) {
  return (state: Values): ReactNode => {
    if (typeof children === 'function') return children(state);
    return (children as ReactNode) ?? otherwise(state);
  };
}
