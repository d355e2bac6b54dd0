import { type ReactNode, useContext, useEffect, useId, useLayoutEffect, useState } from 'react';
import { runBindWrites } from 'tessel/core/foundation/kernel/after-bind';
import { capitalized } from 'tessel/core/foundation/kernel/change';
import { keep, release, unwatched } from 'tessel/core/foundation/kernel/lifecycle';
import { schemaOf } from 'tessel/core/foundation/kernel/primitive';
import type {
  AnyApi,
  AnyState,
  Primitive,
  PrimitiveInstance,
  Values,
} from 'tessel/core/foundation/kernel/types';
import { rootScope, scopeOf } from './scope';

// biome-ignore lint/suspicious/noExplicitAny: stands for components of every kind
export type AnyPrimitive = Primitive<any, any, any, any>;

/** What a rendered component holds of its instance. */
export interface PrimitiveHandle<State extends object = AnyState, Api = AnyApi> {
  readonly primitive: AnyPrimitive;
  readonly instance: PrimitiveInstance<State, Api>;
  /** The state as this render shows it, before its options have reached the instance. */
  readonly state: State;
  readonly api: Api;
}

/** The state that a render's options will bring once the render is committed. */
export interface Preview {
  options: Values;
  outers: PrimitiveHandle[];
  base: Values;
  state: Values | undefined;
  handed: boolean;
  /** Parts that were rendered from it and have yet to commit. */
  pending: Set<object>;
}

const previews = new WeakMap<object, Preview>();

let handingOver: Preview | undefined;

/** Whether a part is about to compare itself with its new render anyway. */
export function commitsSoon(holder: object) {
  return handingOver?.pending.has(holder) ?? false;
}

/** The preview that a handle shows, until its options have been handed over. */
export function openPreview(handle: PrimitiveHandle) {
  const preview = previews.get(handle);
  return preview?.handed ? undefined : preview;
}

/** Runs a read that sees the state which the outer handles show. */
function within<Result>(outers: readonly PrimitiveHandle[], read: () => Result): Result {
  return outers.reduce<() => Result>((inner, outer) => () => readIn(outer, inner), read)();
}

function previewOf(instance: PrimitiveInstance, outers: PrimitiveHandle[], options: Values) {
  return within(outers, () => instance.preview(options));
}

/** The state that a handle shows. */
export function stateIn<State extends object>(handle: PrimitiveHandle<State>): State {
  const { instance } = handle;
  const now = instance.get();
  const preview = openPreview(handle as PrimitiveHandle);
  if (!preview || now === preview.state) return now;
  if (now !== preview.base) {
    preview.state = previewOf(instance as PrimitiveInstance, preview.outers, preview.options);
    preview.base = now;
  }
  return (preview.state as State | undefined) ?? now;
}

/** Runs a read in which everything of the instance shows what the handle shows. */
export function readIn<State extends object, Result>(
  handle: PrimitiveHandle<State>,
  read: (state: State) => Result,
  around?: Record<string, Values>,
): Result {
  const state = stateIn(handle);
  if (!around && state === handle.instance.get()) return read(state);
  return handle.instance.view(state, () => read(state), around);
}

function createHandle(primitive: AnyPrimitive, instance: PrimitiveInstance): PrimitiveHandle {
  const handle: PrimitiveHandle = {
    primitive,
    instance,
    get state() {
      return stateIn(handle);
    },
    get api() {
      return instance.api;
    },
  };
  return handle;
}

/** A handle of the same instance, showing the same state, with further properties. */
export function extendHandle<Handle extends PrimitiveHandle, Extra extends object>(
  handle: Handle,
  extra: Extra,
): Handle & Extra {
  const extended = Object.defineProperties({} as Handle & Extra, {
    ...Object.getOwnPropertyDescriptors(handle),
    ...Object.getOwnPropertyDescriptors(extra),
    state: { get: () => stateIn(extended), enumerable: true },
  });
  const preview = previews.get(handle);
  if (preview) previews.set(extended, preview);
  return extended;
}

const readers = new WeakMap<object, PrimitiveHandle>();

/** Marks an option function that reads another component, so that previews show both in step. */
export function reading<Read extends (...args: never[]) => unknown>(
  handle: PrimitiveHandle,
  read: Read,
): Read {
  readers.set(read, handle);
  return read;
}

function outersOf(options: Values) {
  const outers: PrimitiveHandle[] = [];
  for (const name in options) {
    const value = options[name];
    const outer = typeof value === 'function' ? readers.get(value) : undefined;
    if (outer) outers.push(outer);
  }
  return outers;
}

/** Default options through which a new instance starts in the state of an old one. */
export function carried(primitive: AnyPrimitive, instance: PrimitiveInstance, options: Values) {
  const schema = schemaOf(primitive).options;
  const defaults: Values = {};
  for (const [key, value] of Object.entries(instance.get())) {
    const name = `default${capitalized(key)}`;
    if (Object.hasOwn(schema, name) && options[key] === undefined) defaults[name] = value;
  }
  return defaults;
}

/** One for each mounted component. */
interface Life {
  mounted: number;
  destroyed: boolean;
  renders: number;
}

const SWEEP_DELAY = 1000;

/** An element of each instance by which to tell whether it is still in the page. */
const anchors = new WeakMap<PrimitiveInstance, Element>();

interface Hidden {
  life: Life;
  /** As many as there were when its element was last seen. */
  renders: number;
  destroy(): void;
}

/** Instances whose components are gone for now while their elements stay, as in a hidden subtree. */
const hidden = new Map<PrimitiveInstance, Hidden>();

let sweeping: ReturnType<typeof setInterval> | undefined;

const reclaimed =
  typeof FinalizationRegistry === 'undefined'
    ? undefined
    : new FinalizationRegistry<PrimitiveInstance>((instance) => instance.destroy());

/** Remembers the outermost element of an instance: those inside may go while it stays. */
export function anchor(instance: PrimitiveInstance, el: Element | undefined) {
  if (!el) return;
  const known = anchors.get(instance);
  if (!known?.isConnected || (el !== known && el.contains(known))) anchors.set(instance, el);
}

function stopSweeping() {
  if (hidden.size > 0) return;
  clearInterval(sweeping);
  sweeping = undefined;
}

function sweep() {
  for (const [instance, entry] of hidden) {
    const { life, renders, destroy } = entry;
    entry.renders = life.renders;
    if (anchors.get(instance)?.isConnected) continue;
    hidden.delete(instance);
    // One that was rendered meanwhile may have other elements, which nobody reports while it is hidden.
    if (life.renders > renders) awaitEnd(instance, life);
    else destroy();
  }
  stopSweeping();
}

/** For an instance of which only its component's record tells whether that is gone for good. */
function awaitEnd(instance: PrimitiveInstance, life: Life) {
  reclaimed?.register(life, instance, life);
}

function comeBack(instance: PrimitiveInstance, life: Life) {
  life.mounted += 1;
  reclaimed?.unregister(life);
  if (hidden.delete(instance)) stopSweeping();
}

/** Ends an instance whose component didn't come back, unless its elements are still there. */
function retire(instance: PrimitiveInstance, life: Life) {
  if (life.mounted > 0 || life.destroyed) return;
  const destroy = () => {
    life.destroyed = true;
    instance.destroy();
  };
  release(instance);
  const el = anchors.get(instance);
  if (!el) {
    awaitEnd(instance, life);
  } else if (el.isConnected) {
    hidden.set(instance, { life, renders: life.renders, destroy });
    sweeping ??= setInterval(sweep, SWEEP_DELAY);
  } else {
    destroy();
  }
}

function make(primitive: AnyPrimitive, { controller: _later, ...options }: Values, id: string) {
  return createHandle(
    primitive,
    unwatched(() => primitive({ ...options, id })),
  );
}

/**
 * Makes the component's instance and feeds it the options of every committed render. Rendering
 * itself changes nothing: it only previews the state that its options will bring.
 */
export function usePrimitive<State extends object, Api, Options extends object>(
  // biome-ignore lint/suspicious/noExplicitAny: the slots don't matter here
  primitive: Primitive<State, Api, Options, any>,
  options: Options,
): PrimitiveHandle<State, Api> {
  const id = `tessel-${useId()}`;
  const [life] = useState<Life>(() => ({ mounted: 0, destroyed: false, renders: 0 }));
  life.renders += 1;
  const [stable, setStable] = useState(() => make(primitive, options, id));
  const { instance } = stable;
  const given: Values = { ...options, id };
  const outers = outersOf(given);
  const base = instance.get();
  const next = previewOf(instance, outers, given);
  const preview: Preview | undefined = next && {
    options: given,
    outers,
    base,
    state: next,
    handed: false,
    pending: new Set(),
  };

  useLayoutEffect(() => keep(instance), [instance]);

  useLayoutEffect(() => {
    const outer = handingOver;
    if (preview) preview.handed = true;
    handingOver = preview;
    try {
      within(outers, () => instance.setOptions(given));
    } finally {
      handingOver = outer;
    }
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new instance starts a new life
  useEffect(() => {
    comeBack(instance, life);
    if (life.destroyed) {
      life.destroyed = false;
      setStable(make(primitive, { ...options, ...carried(primitive, instance, options) }, id));
    }
    return () => {
      life.mounted -= 1;
      // Effects that are torn down only to run again have done so by then.
      queueMicrotask(() => retire(instance, life));
    };
  }, [instance]);

  useEffect(runBindWrites);

  if (!preview) return stable as PrimitiveHandle<State, Api>;
  const showing = extendHandle(stable, {});
  previews.set(showing, preview);
  return showing as PrimitiveHandle<State, Api>;
}

/** Shows a handle to the parts inside. */
export function HandleScope({
  handle,
  children,
}: {
  handle: PrimitiveHandle;
  children?: ReactNode;
}) {
  const { context: Scope } = scopeOf(handle.primitive);
  return <Scope value={rootScope(handle)}>{children}</Scope>;
}

/** The handle of the enclosing component of that kind, if there is one. */
export function useNearest<State extends object, Api>(
  // biome-ignore lint/suspicious/noExplicitAny: only state and api matter here
  primitive: Primitive<State, Api, any, any>,
): PrimitiveHandle<State, Api> | undefined {
  const scope = useContext(scopeOf(primitive).context);
  return scope?.handle as PrimitiveHandle<State, Api> | undefined;
}

export function useHandle<State extends object, Api>(
  // biome-ignore lint/suspicious/noExplicitAny: only state and api matter here
  primitive: Primitive<State, Api, any, any>,
): PrimitiveHandle<State, Api> {
  const handle = useNearest(primitive);
  if (!handle) throw new Error(`The ${primitive.name} parts must be used inside their root.`);
  return handle;
}
