import { withSource } from './change';
import { connectController } from './controller';
import { withDerived } from './derive';
import {
  discard,
  extendLifecycle,
  watchWhileKept,
  whileDestroying,
  withLifecycle,
} from './lifecycle';
import { propsRendered, provisional } from './parts';
import { createStore, heldState, renders, sameValue, standFor } from './store';
import type {
  AnyApi,
  ChangeSource,
  Cleanup,
  Feature,
  OptionsListener,
  Owner,
  Part,
  Primitive,
  PrimitiveContext,
  PrimitiveDefinition,
  PrimitiveInstance,
  PrimitiveSchema,
  SlotDefinition,
  SlotMap,
  Store,
  Values,
} from './types';

/** What tells the parts of one slot apart. */
function partKey({ id, value }: Values) {
  return String(id ?? value ?? '');
}

function createInstance(
  definition: PrimitiveDefinition,
  slots: SlotMap,
  initial: Values,
): PrimitiveInstance {
  const id = initial.id as string;
  const { name } = definition;
  const parts = new Map<string, Part>();
  const cleanups: Cleanup[] = [];
  const optionsListeners: OptionsListener[] = [];
  const used = new Set<Feature>();
  const store: Store = createStore(
    { ...definition.state(initial as Values & { id: string }), ...syncOf(initial) },
    definition.live,
  );
  const owner: Owner = {
    name,
    label: definition.label ?? name,
    // Features add to these without touching the definition's.
    slots: Object.create(slots),
    parts,
    released: [],
  };
  let options = initial;
  let api: AnyApi;
  let around: Record<string, Values> | undefined;
  let destroyed = false;

  function syncOf(next: Values) {
    return definition.sync?.(next as Values & { id: string });
  }

  function withId(next: Values): Values {
    return next.id === id ? next : { ...next, id };
  }

  function syncFrom(next: Values, state: Values) {
    return withDerived(store, next, syncOf(next), state);
  }

  function isAsleep(next: Values) {
    return definition.asleep?.(next as Values & { id: string }) ?? false;
  }

  const context: PrimitiveContext = {
    id,
    label: owner.label,
    store,
    options: () => options,
    onOptions(listener) {
      optionsListeners.push(listener);
    },
    onDestroy(cleanup) {
      cleanups.push(cleanup);
    },
    parts: () => [...parts.values()],
    element(slot, key) {
      if (key !== undefined) {
        const el = parts.get(`${slot}:${key}`)?.el;
        return el?.isConnected ? el : undefined;
      }
      for (const part of parts.values()) {
        if (part.slot === slot && part.el?.isConnected) return part.el;
      }
      return undefined;
    },
    props(slot, key = '') {
      const shown = around?.[slot];
      if (shown && partKey(shown) === key) return shown;
      return parts.get(`${slot}:${key}`)?.props;
    },
  };

  function build() {
    api = definition.api(context);
    connectController(context, api);
  }

  function wake() {
    const { sleeping } = owner;
    if (!sleeping) return;
    owner.sleeping = undefined;
    extendLifecycle(instance, build);
    for (const bind of [...sleeping.binds]) bind();
  }

  function makePart(slot: string, key: string, props: Values): Part {
    return {
      slot,
      key,
      id,
      store,
      owner,
      props,
      el: undefined,
      leases: 0,
      get api() {
        return api;
      },
    };
  }

  const instance: PrimitiveInstance = {
    name,
    id,
    get: store.get,
    subscribe: store.subscribe,
    get api() {
      wake();
      return api;
    },
    part(slot, props = {}, rendering = false) {
      const key = partKey(props);
      const known = parts.get(`${slot}:${key}`);
      if (known) {
        // A render may still be dropped, so its props only count once it is committed.
        if (rendering) return known;
        known.props = props;
        propsRendered(known);
        return known;
      }
      const part = makePart(slot, key, props);
      parts.set(`${slot}:${key}`, part);
      if (rendering) provisional(part);
      return part;
    },
    use(feature) {
      if (used.has(feature)) return;
      used.add(feature);
      Object.assign(owner.slots, feature.slots);
      wake();
      feature.extend?.(api);
    },
    preview(next) {
      const state = store.get();
      const synced = syncFrom(withId(next), state);
      if (!synced) return undefined;
      const differs = Object.keys(synced).some((key) => !sameValue(synced[key], state[key]));
      return differs ? { ...state, ...synced } : undefined;
    },
    view(state, read, shown) {
      const outer = around;
      around = shown;
      try {
        return store.view(state, read);
      } finally {
        around = outer;
      }
    },
    setOptions(next) {
      const held = heldState(store);
      options = withId(next);
      if (owner.sleeping && !isAsleep(options)) wake();
      const synced = syncFrom(options, held);
      let source: ChangeSource | undefined;
      for (const listener of optionsListeners) source = listener(options, synced) ?? source;
      const now = heldState(store);
      const landing = now === held ? synced : syncFrom(options, now);
      if (landing) withSource(source, () => store.set(landing, true));
    },
    startState: (next) => definition.state(withId(next) as Values & { id: string }),
    follow(current) {
      let seenOptions: Values | undefined;
      let seenState: Values | undefined;
      let synced: Values | undefined;
      const read = (state: Values = heldState(store), before?: Values) => {
        if (before) return syncFrom(withId(before), state);
        if (destroyed) return synced;
        const next = current();
        if (next !== seenOptions || state !== seenState) {
          synced = syncFrom(withId(next), state);
          seenOptions = next;
          seenState = state;
        }
        return synced;
      };
      store.follow(read);
      return read;
    },
    destroy() {
      if (destroyed) return;
      destroyed = true;
      discard(instance);
      whileDestroying(() => {
        for (const cleanup of cleanups) cleanup();
      });
    },
  };

  if (isAsleep(options)) owner.sleeping = { wake, binds: new Set() };
  else build();
  standFor(instance, store);
  watchWhileKept(instance, parts, definition);
  return instance;
}

/** Turns the description of a component into the function that makes its instances. */
export function definePrimitive<
  State extends object = Values,
  Api = AnyApi,
  Options extends object = Values,
  Slots extends object = Record<string, Values>,
>(
  definition: PrimitiveDefinition<State, Api, Options, Slots>,
): Primitive<State, Api, Options, Slots> {
  const slots = definition.slots((slot) => slot);
  const create = (options: Options & { id: string }) =>
    withLifecycle(() =>
      createInstance(definition as unknown as PrimitiveDefinition, slots as SlotMap, options),
    );
  return Object.defineProperties(create, {
    name: { value: definition.name },
    options: { value: definition.options },
    slots: { value: slots },
  }) as unknown as Primitive<State, Api, Options, Slots>;
}

type AnyPrimitive = Pick<Primitive, 'options'> & { slots: object };

const schemas = new WeakMap<AnyPrimitive, PrimitiveSchema>();

/** What options and slot props a component takes. */
export function schemaOf(primitive: AnyPrimitive): PrimitiveSchema {
  let schema = schemas.get(primitive);
  if (!schema) {
    const slots = Object.entries(primitive.slots as Record<string, SlotDefinition>);
    schema = {
      options: { debug: 'boolean', ...primitive.options },
      slots: Object.fromEntries(slots.map(([name, slot]) => [name, slot.props ?? {}])),
    };
    schemas.set(primitive, schema);
  }
  return schema;
}

/** A count that moves on whenever rendered parts may have changed. */
export function renderVersion(instance: object) {
  return renders(instance);
}
