import {
  type ElementType,
  isValidElement,
  type ReactElement,
  type ReactNode,
  type SyntheticEvent,
  useContext,
  useLayoutEffect,
  useReducer,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { yieldToAuthor } from 'tessel/core/foundation/kernel/attributes';
import { takeOwnId } from 'tessel/core/foundation/kernel/part-ids';
import {
  attrs as attrsOf,
  commit,
  definitionOf,
  directNames,
  handlers,
  partState,
  present,
  ref,
  subscribe,
} from 'tessel/core/foundation/kernel/parts';
import { renderVersion } from 'tessel/core/foundation/kernel/primitive';
import { selectedKeys } from 'tessel/core/foundation/kernel/selects';
import { join, sameSlotState, sameValue } from 'tessel/core/foundation/kernel/store';
import type {
  Attributes,
  Host,
  Part,
  PartRef,
  PrimitiveInstance,
  SlotDefinition,
  Values,
} from 'tessel/core/foundation/kernel/types';
import {
  type AnyPrimitive,
  anchor,
  commitsSoon,
  openPreview,
  type PrimitiveHandle,
  readIn,
} from './primitive';
import { mergeProps, renderElement, resolveLazy } from './render-element';
import { rootScope, type ScopeValue, scopeOf } from './scope';
import { styleObject } from './style-object';

const EMPTY: Values = {};

const propNames: Record<string, string> = {
  class: 'className',
  for: 'htmlFor',
  // The kit's hidden inputs own their state; the framework must not control them.
  checked: 'defaultChecked',
  tabindex: 'tabIndex',
  readonly: 'readOnly',
  inputmode: 'inputMode',
  enterkeyhint: 'enterKeyHint',
  autocomplete: 'autoComplete',
  autocapitalize: 'autoCapitalize',
  autocorrect: 'autoCorrect',
  spellcheck: 'spellCheck',
  contenteditable: 'contentEditable',
  maxlength: 'maxLength',
  minlength: 'minLength',
};

const booleans = new Set([
  'hidden',
  'disabled',
  'readonly',
  'required',
  'inert',
  'checked',
  'multiple',
]);

const eventProps: Record<string, string> = {
  click: 'onClick',
  keydown: 'onKeyDown',
  keyup: 'onKeyUp',
  contextmenu: 'onContextMenu',
  pointerdown: 'onPointerDown',
  mousedown: 'onMouseDown',
  pointerup: 'onPointerUp',
  pointermove: 'onPointerMove',
  dblclick: 'onDoubleClick',
  focusin: 'onFocus',
  focusout: 'onBlur',
  input: 'onChange',
  submit: 'onSubmit',
};

const HOST: Host = { by: 'framework', attaches: Object.keys(eventProps) };

function propName(attribute: string) {
  return propNames[attribute] ?? attribute;
}

function toProps(attrs: Attributes): Values {
  const props: Values = {};
  for (const name in attrs) {
    const value = attrs[name];
    if (value === undefined) continue;
    if (name === 'style') props.style = styleObject(value);
    else props[propName(name)] = booleans.has(name) ? true : value;
  }
  return props;
}

const eventPropsOf = new WeakMap<Part, { definition: SlotDefinition; props: Values }>();

/** The part's handlers as props, the same functions for every render. */
function handlerProps(part: Part): Values {
  const definition = definitionOf(part);
  const known = eventPropsOf.get(part);
  if (known?.definition === definition) return known.props;
  const props: Values = {};
  for (const [kind, handle] of Object.entries(handlers(part))) {
    const name = eventProps[kind];
    if (!name) continue;
    props[name] = (event: SyntheticEvent) => {
      handle(event.nativeEvent);
      // The framework keeps a flag of its own, which other handlers look at.
      if (event.nativeEvent.defaultPrevented && !event.isDefaultPrevented()) event.preventDefault();
    };
  }
  eventPropsOf.set(part, { definition, props });
  return props;
}

const heldRefs = new WeakMap<Part, PartRef>();

/** Binds a part to its element, and keeps it bound while the framework only swaps refs. */
function heldRef(part: Part): PartRef {
  const known = heldRefs.get(part);
  if (known) return known;
  const attach = ref(part, HOST);
  let shown: HTMLElement | null = null;
  const held: PartRef = (el) => {
    shown = el;
    if (el) attach(el);
    else {
      queueMicrotask(() => {
        if (!shown) attach(null);
      });
    }
  };
  heldRefs.set(part, held);
  return held;
}

function propsWith(part: Part, attrs: Attributes, user: Values): Values {
  const yielded = yieldToAuthor(attrs, (name) => user[propName(name)] !== undefined);
  return mergeProps(handlerProps(part), user, toProps(yielded), {
    id: user.id,
    ref: heldRef(part),
  });
}

/** The props of a part's element, with the author's merged in. */
export function elementProps(part: Part, slotProps: Values, user: Values, state: Values): Values {
  takeOwnId(part, user.id);
  return propsWith(part, attrsOf(part, slotProps, state), user);
}

/** A part's element props, for code that renders the element itself. */
export function slotIn(
  handle: PrimitiveHandle,
  slot: string,
  slotProps: Values,
  user: Values = EMPTY,
): Values {
  return readIn(handle, (state) =>
    elementProps(handle.instance.part(slot, slotProps), slotProps, user, state),
  );
}

export function presentIn(handle: PrimitiveHandle, slot: string, slotProps: Values = EMPTY) {
  return readIn(handle, () => present(handle.instance.part(slot, slotProps, true), slotProps));
}

/** What one render of a part showed. */
interface PartRender {
  handle: PrimitiveHandle;
  part: Part;
  around: Record<string, Values> | undefined;
  props: Values;
  snapshot: Values;
  read: Set<string>;
  attrs: Attributes;
  present: boolean;
  version: number;
}

/** Compares a mounted part with its last committed render. */
interface PartWatch {
  last: PartRender | undefined;
  check(full: boolean, forced?: boolean): void;
}

function sameAttrs(a: Attributes, b: Attributes, skipped: readonly string[]) {
  const names = Object.keys(a);
  if (names.length !== Object.keys(b).length) return false;
  return names.every((name) => a[name] === b[name] || skipped.includes(name));
}

/** Whether the part would render otherwise than it last did. */
function isStale(last: PartRender, state: Values, full: boolean, forced: boolean) {
  const { part, props, read } = last;
  let stale = false;
  if (read.size > 0) {
    const now = partState(part, props, state);
    if ([...read].some((key) => !sameSlotState(now[key], last.snapshot[key]))) {
      last.snapshot = now;
      stale = true;
    }
  }
  const shows = present(part, props, state);
  if (shows !== last.present) stale = true;
  const version = renderVersion(last.handle.instance);
  if (version === last.version && !forced) return stale;
  last.version = version;
  if (!shows || stale) return stale;
  const written = full ? [] : (directNames(part) ?? []);
  return !sameAttrs(attrsOf(part, props, state), last.attrs, written);
}

function createWatch(rerender: () => void): PartWatch {
  const watch: PartWatch = {
    last: undefined,
    check(full, forced = false) {
      const { last } = watch;
      if (!last) return;
      const stale = readIn(last.handle, (state) => isStale(last, state, full, forced), last.around);
      if (stale) rerender();
    },
  };
  return watch;
}

const rechecks = new WeakMap<PrimitiveInstance, Set<() => void>>();

const due = new Set<PrimitiveInstance>();

/**
 * Lets every mounted part of an instance look at itself again, as their attributes may tell of each
 * other's props: once for all parts that a render changed, and before the page is drawn.
 */
function recheckSoon(instance: PrimitiveInstance) {
  if (due.size === 0) {
    queueMicrotask(() => {
      const instances = [...due];
      due.clear();
      flushSync(() => {
        for (const each of instances) for (const check of rechecks.get(each) ?? []) check();
      });
    });
  }
  due.add(instance);
}

function sameProps(a: Values, b: Values) {
  if (a === b) return true;
  const same = (name: string) =>
    sameValue(a[name], b[name]) || (typeof a[name] === 'function' && typeof b[name] === 'function');
  return Object.keys(a).every(same) && Object.keys(b).every(same);
}

/** Notes which keys a render looks at, so that it only hears of those. */
function readingView(state: Values, read: Set<string>) {
  return new Proxy(state, {
    get(target, key) {
      if (typeof key === 'string') read.add(key);
      return target[key as string];
    },
  });
}

function usePartRender(
  handle: PrimitiveHandle,
  slot: string,
  props: Values,
  around: Record<string, Values> | undefined,
): PartRender {
  const { instance } = handle;
  const [, rerender] = useReducer((count: number) => count + 1, 0);
  const [watch] = useState(() => createWatch(rerender));
  const part = instance.part(slot, props, true);
  const { render, keys } = readIn(
    handle,
    (state) => ({
      render: {
        handle,
        part,
        around,
        props,
        snapshot: partState(part, props, state),
        read: new Set<string>(),
        attrs: attrsOf(part, props, state),
        present: present(part, props, state),
        version: renderVersion(instance),
      } satisfies PartRender,
      keys: selectedKeys(part, props),
    }),
    around,
  );
  openPreview(handle)?.pending.add(watch);

  useLayoutEffect(() => {
    const differs = !sameProps(part.props, props);
    commit(part, props);
    openPreview(handle)?.pending.delete(watch);
    anchor(instance, part.el);
    watch.last = render;
    watch.check(true);
    if (differs) recheckSoon(instance);
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: other keys mean other changes to hear
  useLayoutEffect(() => {
    const leave = join(rechecks, instance, () => watch.check(true, true));
    const unsubscribe = subscribe(
      part,
      () => {
        if (!commitsSoon(watch)) watch.check(false);
      },
      watch.last?.props,
    );
    return () => {
      leave();
      unsubscribe();
    };
  }, [part, keys, watch]);

  return render;
}

/** A part's state for rendering; the component renders again when something it read changes. */
export function usePartState(
  handle: PrimitiveHandle,
  slot: string,
  slotProps: Values = EMPTY,
  around?: Record<string, Values>,
): Values {
  const { snapshot, read } = usePartRender(handle, slot, slotProps, around);
  return readingView(snapshot, read);
}

function sameScope(a: ScopeValue, b: ScopeValue) {
  const same = (x: Record<string, Values>, y: Record<string, Values>) => {
    const slots = Object.keys(x);
    return (
      slots.length === Object.keys(y).length &&
      slots.every((slot) => {
        const [left, right] = [x[slot]!, y[slot]];
        if (!right || Object.keys(left).length !== Object.keys(right).length) return false;
        return Object.keys(left).every((key) => sameValue(left[key], right[key]));
      })
    );
  };
  return a.handle === b.handle && same(a.around, b.around) && same(a.shown, b.shown);
}

/** The scope that a part's children see. */
function useScopeBelow(
  owner: PrimitiveHandle,
  enclosing: ScopeValue | null,
  slot: string,
  slotProps: Values,
): ScopeValue {
  const [held] = useState<{ value?: ScopeValue }>(() => ({}));
  const { provides, keyed } = scopeOf(owner.primitive);
  const outer = enclosing?.handle === owner ? enclosing : rootScope(owner);
  if (!provides.has(slot)) return outer;
  const handed = keyed.has(slot) ? { ...slotProps, value: slotProps.id } : slotProps;
  const value: ScopeValue = {
    handle: owner,
    around: { ...outer.around, [slot]: handed },
    shown: { ...outer.shown, [slot]: slotProps },
  };
  // An equal scope stays the same one, which spares everything inside a render.
  if (!held.value || !sameScope(held.value, value)) held.value = value;
  return held.value;
}

function idOf(render: unknown) {
  return isValidElement<{ id?: string }>(render) ? render.props.id : undefined;
}

/** Renders one part as an element: the tag, the author's element, or what the author's function gives. */
export function usePart(
  source: PrimitiveHandle | AnyPrimitive,
  slot: string,
  slotProps: Values = EMPTY,
  { render, ...props }: Values = EMPTY,
  tag: ElementType = 'div',
): ReactNode {
  const primitive = typeof source === 'function' ? source : source.primitive;
  const { context: Scope } = scopeOf(primitive);
  const enclosing = useContext(Scope);
  const owner = typeof source === 'function' ? enclosing?.handle : source;
  if (!owner) {
    throw new Error(`The ${primitive.name} ${slot} part must be used inside its root.`);
  }
  const below = useScopeBelow(owner, enclosing, slot, slotProps);
  const shown = usePartRender(owner, slot, slotProps, below.shown);
  const { part } = shown;

  useLayoutEffect(() => () => ref(part, HOST)(null), [part]);

  const element = shown.present
    ? readIn(
        owner,
        (): ReactElement | ReactNode => {
          const resolved = resolveLazy(render);
          const ownId = idOf(resolved);
          const user = ownId === undefined ? props : { ...props, id: ownId };
          takeOwnId(part, user.id);
          return renderElement(
            tag,
            propsWith(part, shown.attrs, user),
            resolved,
            readingView(shown.snapshot, shown.read),
          );
        },
        below.shown,
      )
    : null;
  return below === enclosing ? element : <Scope value={below}>{element}</Scope>;
}
