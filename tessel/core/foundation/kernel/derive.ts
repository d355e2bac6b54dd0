import type { Optional, Store, Values } from './types';

type Derivation =
  | {
      from: 'options';
      keys: readonly string[];
      derive: (synced: Values, state: Values, options: Values) => Optional<Values>;
    }
  | { from: 'state'; keys: readonly string[]; derive: (state: Values) => Optional<Values> };

interface Holder {
  store: Store;
}

const derivations = new WeakMap<Store, Derivation[]>();

function register(store: Store, derivation: Derivation) {
  const known = derivations.get(store);
  if (known) known.push(derivation);
  else derivations.set(store, [derivation]);
}

/** Lets state keys follow from the options, in the same write as the options' own keys. */
export function deriveFromOptions(
  { store }: Holder,
  keys: readonly string[],
  derive: (synced: Values, state: Values, options: Values) => Optional<Values>,
) {
  register(store, { from: 'options', keys, derive });
}

/** Lets state keys follow from other state. With `live` off, live-only changes don't count. */
export function deriveState(
  { store }: Holder,
  keys: readonly string[],
  derive: (state: Values) => Optional<Values>,
  { live = true }: { live?: boolean } = {},
) {
  register(store, { from: 'state', keys, derive });
  store.subscribe((liveOnly) => {
    if (liveOnly && !live) return;
    const patch = derive(store.get());
    if (patch) store.set(patch);
  });
}

/** A synced patch with everything that follows from it; nothing when there is nothing to write. */
export function withDerived(
  store: Store,
  options: Values,
  synced: Values | undefined,
  state: Values,
): Values | undefined {
  const known = derivations.get(store);
  if (!known) return synced;
  let result: Values = synced ?? {};
  for (const derivation of known) {
    if (derivation.from === 'options') {
      const derived = derivation.derive(result, state, options);
      if (derived) result = { ...result, ...taken(derivation.keys, derived) };
    } else if (synced) {
      const next = { ...state, ...result };
      const derived = store.view(next, () => derivation.derive(next));
      result = { ...result, ...taken(derivation.keys, next), ...taken(derivation.keys, derived) };
    }
  }
  return synced || Object.keys(result).length > 0 ? result : undefined;
}

function taken(keys: readonly string[], from: Optional<Values>) {
  if (!from) return {};
  return Object.fromEntries(
    keys.filter((key) => Object.hasOwn(from, key)).map((key) => [key, from[key]]),
  );
}
