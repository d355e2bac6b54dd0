import { enforceHidden } from '../platform/style';
import { ignoredKey, on } from './events';
import { inDocumentOrder } from './order';
import { aliased, followId, readIdLater } from './part-ids';
import { context, definitionOf, view } from './part-view';
import { subscribeSkipping } from './store';
import type {
  Attributes,
  Cleanup,
  Host,
  Owner,
  Part,
  PartRef,
  PrimitiveContext,
  SlotDefinition,
  StoreListener,
  Values,
} from './types';

export { context, definitionOf, ownerOf, view } from './part-view';

const CORE: Host = { by: 'core', attaches: [] };

/** Shared by all parts that hear every change, so that they run as one group. */
const NOTHING_SKIPPED = {};

function mapKey(part: Part) {
  return `${part.slot}:${part.key}`;
}

function sweep(owner: Owner) {
  const { released } = owner;
  owner.released = [];
  for (const part of released) {
    if (part.leases > 0) continue;
    // References go back to the id that the kit would have given it.
    if (part.own) readIdLater(part);
    if (owner.parts.get(mapKey(part)) === part) owner.parts.delete(mapKey(part));
  }
}

/** Lets a part go at the next microtask unless someone uses it by then. */
export function provisional(part: Part) {
  const { owner } = part;
  if (owner.released.length === 0) queueMicrotask(() => sweep(owner));
  owner.released.push(part);
}

/** Keeps a part among its instance's parts until the answer is called. */
export function lease(part: Part): Cleanup {
  const { parts } = part.owner;
  const key = mapKey(part);
  if (!parts.has(key)) parts.set(key, part);
  part.leases += 1;
  let leased = true;
  return () => {
    if (!leased) return;
    leased = false;
    part.leases -= 1;
    if (part.leases === 0) provisional(part);
  };
}

/** The attributes that a part's element should have. */
export function attrs(
  part: Part,
  props: Values = part.props,
  state: Values = part.store.get(),
): Attributes {
  const definition = definitionOf(part);
  const seen = view(part, props);
  const { role } = definition;
  const { name } = part.owner;
  const result: Attributes = {
    'data-slot': part.slot === 'root' ? name : `${name}-${part.slot}`,
    ...definition.attrs?.(state, seen),
  };
  if (role !== undefined) result.role = typeof role === 'function' ? role(state, seen) : role;
  return aliased(part, result);
}

export function partState(
  part: Part,
  props: Values = part.props,
  state: Values = part.store.get(),
): Values {
  return definitionOf(part).state?.(state, view(part, props)) ?? {};
}

export function present(
  part: Part,
  props: Values = part.props,
  state: Values = part.store.get(),
): boolean {
  return definitionOf(part).present?.(state, view(part, props)) ?? true;
}

/** The attributes that the part's live writer keeps on its element. */
export function liveAttrs(part: Part, props: Values = part.props): Attributes {
  const { live } = definitionOf(part);
  return live ? aliased(part, live.read(part.store.get(), view(part, props))) : {};
}

/** The rendered attributes that the part's element gets without rendering. */
export function directNames(part: Part) {
  return definitionOf(part).direct?.names;
}

/** Hears the changes that concern a part, after everything that listens to the store itself. */
export function subscribe(
  part: Part,
  listener: StoreListener,
  props: Values = part.props,
): Cleanup {
  const release = lease(part);
  const { selects } = definitionOf(part);
  const leave = selects
    ? selects.subscribe(part, listener, props)
    : subscribeSkipping(part.store, NOTHING_SKIPPED, listener);
  return () => {
    leave();
    release();
  };
}

type EventHandlers = Record<string, (event: Event) => void>;

/** One listener for each kind of event that the part's slot handles. */
export function handlers(part: Part): EventHandlers {
  const { on: slotHandlers = {}, press } = definitionOf(part);
  const result: EventHandlers = {};
  for (const [kind, handler] of Object.entries(slotHandlers)) {
    if (!handler) continue;
    const handle = handler as (event: Event, about: ReturnType<typeof context>) => void;
    result[kind] = (event) => {
      if (event.defaultPrevented || ignoredKey(event)) return;
      part.owner.sleeping?.wake();
      handle(event, context(part));
    };
  }
  if (press && !result.click) {
    result.click = (event) => {
      if (event.defaultPrevented) return;
      part.owner.sleeping?.wake();
      press(context(part), event as MouseEvent);
    };
  }
  return result;
}

/** Hears whenever the part gets new props. */
export function onProps(part: Part, listener: () => void): Cleanup {
  part.propsListeners ??= new Set();
  const listeners = part.propsListeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

export function propsRendered(part: Part) {
  part.propsListeners?.forEach((listener) => {
    listener();
  });
}

/** Makes the props of a finished render the part's own. */
export function commit(part: Part, props: Values) {
  if (part.props === props) return;
  part.props = props;
  propsRendered(part);
}

const hiding = new WeakMap<SlotDefinition, boolean>();

/** Whether the part's slot ever writes `hidden`. */
function canHide(part: Part) {
  const definition = definitionOf(part);
  let hides = hiding.get(definition);
  if (hides === undefined) {
    const written = definition.attrs?.(part.store.get(), view(part, part.props));
    hides = !!written && 'hidden' in written;
    hiding.set(definition, hides);
  }
  return hides;
}

/** Parts are listed in the order in which they first got an element. */
function moveToEnd(part: Part) {
  const { parts } = part.owner;
  const key = mapKey(part);
  const entry = parts.get(key);
  if (part.el || (entry && entry !== part)) return;
  parts.delete(key);
  parts.set(key, part);
}

/** Binds once the instance is awake. */
function bindWhenAwake(part: Part, run: () => Cleanup | undefined, cleanups: Cleanup[]) {
  const { sleeping } = part.owner;
  if (!sleeping) {
    const cleanup = run();
    if (cleanup) cleanups.push(cleanup);
    return;
  }
  let cleanup: Cleanup | undefined;
  const waking = () => {
    cleanup = run();
  };
  sleeping.binds.add(waking);
  cleanups.push(() => {
    sleeping.binds.delete(waking);
    cleanup?.();
  });
}

/** Gives a part its element; the answer takes it back. */
export function bind(part: Part, el: HTMLElement, host: Host = CORE): Cleanup {
  const definition = definitionOf(part);
  const binding = {};
  moveToEnd(part);
  part.el = el;
  part.binding = binding;
  const cleanups = [lease(part)];
  if (canHide(part)) enforceHidden(el.ownerDocument);
  const attached = host.by === 'core' ? [] : host.attaches;
  if (attached !== 'all') {
    for (const [kind, handler] of Object.entries(handlers(part))) {
      if (!attached.includes(kind)) cleanups.push(on(el, kind, handler));
    }
  }
  if (definition.live) cleanups.push(definition.live.attach(part, el));
  if (host.by === 'framework' && definition.direct) {
    cleanups.push(definition.direct.attach(part, el));
  }
  const sleepingCleanup = definition.asleep?.(el, part);
  if (sleepingCleanup) cleanups.push(sleepingCleanup);
  if (definition.bind) {
    bindWhenAwake(part, () => definition.bind?.(el, part) ?? undefined, cleanups);
  }
  if (definition.attrs && typeof MutationObserver !== 'undefined') {
    cleanups.push(followId(part, el));
  }
  return () => {
    for (const cleanup of cleanups) cleanup();
    if (part.binding !== binding) return;
    part.el = undefined;
    part.binding = undefined;
    if (part.own) readIdLater(part);
  };
}

/** The part's one callback for the element that shows it, or null when there is none. */
export function ref(part: Part, host?: Host): PartRef {
  let current: HTMLElement | null = null;
  let unbind: Cleanup | undefined;
  part.ref ??= (el) => {
    if (el && el === current) return;
    unbind?.();
    current = el;
    unbind = el ? bind(part, el, host) : undefined;
  };
  return part.ref;
}

/** The parts of a slot that are in the document, in its order. */
export function elements(about: Pick<PrimitiveContext, 'parts'>, slot: string) {
  const shown: { el: HTMLElement; key: string; props: Values }[] = [];
  for (const { slot: of, el, key, props } of about.parts()) {
    if (of === slot && el?.isConnected) shown.push({ el, key, props });
  }
  return inDocumentOrder(shown);
}
