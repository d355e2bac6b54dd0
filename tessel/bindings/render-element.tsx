import { cloneElement, type ElementType, isValidElement, type ReactNode, type Ref } from 'react';
import type { Values } from 'tessel/core/foundation/kernel/types';

type RefCleanup = (() => void) | undefined;

const LAZY = Symbol.for('react.lazy');

const mergedRefs = new WeakMap<object, WeakMap<object, Ref<unknown>>>();

function feed(ref: Exclude<Ref<unknown>, null>, el: unknown): RefCleanup {
  if (typeof ref === 'function') {
    const cleanup = ref(el);
    return typeof cleanup === 'function' ? cleanup : undefined;
  }
  ref.current = el;
  return undefined;
}

/** One ref for two. The same two always give the same one, so that renders don't re-attach it. */
export function mergeRefs<El>(a: Ref<El> | undefined, b: Ref<El> | undefined): Ref<El> | undefined {
  if (!a || !b) return a || b;
  const known = mergedRefs.get(a) ?? new WeakMap<object, Ref<unknown>>();
  mergedRefs.set(a, known);
  let merged = known.get(b);
  if (!merged) {
    const refs = [a, b] as Exclude<Ref<unknown>, null>[];
    merged = (el: unknown) => {
      const cleanups = refs.map((ref) => feed(ref, el));
      return () => {
        refs.forEach((ref, at) => {
          const cleanup = cleanups[at];
          if (cleanup) cleanup();
          else feed(ref, null);
        });
      };
    };
    known.set(b, merged);
  }
  return merged as Ref<El>;
}

/** Joins two values, either of which may depend on the part's state. */
function joinByState(earlier: unknown, later: unknown, join: (a: never, b: never) => unknown) {
  if (typeof earlier !== 'function' && typeof later !== 'function') {
    return join(earlier as never, later as never);
  }
  const read = (value: unknown, state: Values) =>
    (typeof value === 'function' ? value(state) : value) as never;
  return (state: Values) => join(read(earlier, state), read(later, state));
}

function joinClasses(earlier: string | null | undefined, later: string | null | undefined) {
  return earlier && later ? `${earlier} ${later}` : earlier || later;
}

function joinStyles(earlier: object | null | undefined, later: object | null | undefined) {
  return { ...earlier, ...later };
}

function isPrevented(event: { isDefaultPrevented?(): boolean; defaultPrevented?: boolean } | null) {
  return event?.isDefaultPrevented?.() || event?.defaultPrevented;
}

function joinHandlers(
  earlier: (...given: unknown[]) => void,
  later: (...given: unknown[]) => void,
) {
  return (...given: unknown[]) => {
    later(...given);
    if (!isPrevented(given[0] as Event | null)) earlier(...given);
  };
}

function joinProp(name: string, earlier: unknown, later: unknown) {
  if (earlier === undefined || earlier === null) return later;
  if (name === 'className') return joinByState(earlier, later, joinClasses);
  if (name === 'style') return joinByState(earlier, later, joinStyles);
  if (name === 'ref') return mergeRefs(earlier as Ref<unknown>, later as Ref<unknown>);
  if (/^on[A-Z]/.test(name) && typeof earlier === 'function' && typeof later === 'function') {
    return joinHandlers(earlier as () => void, later as () => void);
  }
  return later;
}

/** Later props win; class names, styles, refs and handlers join, the later handler running first. */
export function mergeProps(...sources: readonly (Values | null | undefined)[]): Values {
  const merged: Values = {};
  for (const source of sources) {
    for (const name in source) {
      const value = source[name];
      if (value !== undefined) merged[name] = joinProp(name, merged[name], value);
    }
  }
  return merged;
}

/** The element that a lazily defined one stands for. */
export function resolveLazy(render: unknown): unknown {
  let resolved = render as { $$typeof?: symbol; _init?: unknown; _payload?: unknown } | undefined;
  while (resolved?.$$typeof === LAZY) {
    resolved = (resolved._init as (payload: unknown) => typeof resolved)(resolved._payload);
  }
  return resolved;
}

/** Renders a part as its tag, as the author's element, or by the author's function. */
export function renderElement(
  Tag: ElementType,
  given: Values,
  render?: unknown,
  state: Values = {},
): ReactNode {
  const props = { ...given };
  for (const name of ['className', 'style', 'children']) {
    if (typeof props[name] === 'function') props[name] = props[name](state);
  }
  if (typeof render === 'function') return render(props, state);
  const element = resolveLazy(render);
  if (isValidElement<Values>(element)) {
    return cloneElement(element, mergeProps(props, element.props));
  }
  return <Tag {...props} />;
}
