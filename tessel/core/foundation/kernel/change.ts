import { isDestroying } from './lifecycle';
import { sourceOf, trackInput } from './modality';
import { sameValue } from './store';
import type {
  Change,
  ChangeContext,
  ChangeDetails,
  ChangeSource,
  Cleanup,
  Commit,
  CommitDetails,
  GivenDetails,
  InputSource,
  SourceResolver,
  Store,
  Values,
} from './types';
import { watchers } from './watchers';

const dismissReasons = new Set([
  'escape-key',
  'outside-press',
  'focus-out',
  'window-blur',
  'back',
  'swipe',
]);

/** Reasons that are never the user's doing, whatever event goes with them. */
const programmaticReasons = new Set([
  'image-load',
  'image-error',
  'imperative',
  'item-removed',
  'unmount',
  'reset',
  'restore',
  'timeout',
  'resize',
  'page-hide',
]);

/** What causes the changes that are being made right now. */
let cause: ChangeSource | undefined;

/** Runs something whose changes, unless they know better, come from `source`. */
export function withSource<Result>(source: ChangeSource | null | undefined, run: () => Result) {
  const outer = cause;
  cause = source ?? undefined;
  try {
    return run();
  } finally {
    cause = outer;
  }
}

export function resolveSource(reason: string, eventSource?: () => InputSource): ChangeSource {
  if (cause === 'agent') return 'agent';
  if (programmaticReasons.has(reason)) return 'programmatic';
  const source = eventSource?.() ?? 'programmatic';
  return source === 'programmatic' ? (cause ?? source) : source;
}

export const changeSource: SourceResolver = (reason, event) =>
  resolveSource(reason, event && (() => sourceOf(event)));

/** Starts following the page's input and answers how to tell the source of a change. */
export function inputSource() {
  trackInput();
  return changeSource;
}

export function isDismissal(reason: string) {
  return dismissReasons.has(reason);
}

export function createDetails(
  given: GivenDetails,
  source: ChangeSource,
  cancelable?: true,
): ChangeDetails;
export function createDetails(
  given: GivenDetails,
  source: ChangeSource,
  cancelable: false,
): CommitDetails;
export function createDetails(given: GivenDetails, source: ChangeSource, cancelable = true) {
  if (!cancelable) return { ...given, source };
  let canceled = false;
  return {
    ...given,
    source,
    cancel() {
      canceled = true;
    },
    get canceled() {
      return canceled;
    },
  };
}

export function capitalized<Key extends string>(key: Key) {
  return (key.charAt(0).toUpperCase() + key.slice(1)) as Capitalize<Key>;
}

/** The option that hears of a key: "onOpenChange" for changes of `open`. */
export function callbackName(key: string, kind: 'Change' | 'Commit') {
  return `on${capitalized(key)}${kind}`;
}

/**
 * Makes the function through which a component changes its state: it asks the author's callback,
 * which may cancel, and writes the store unless the author controls the key.
 */
export function changeFrom(context: ChangeContext, source: SourceResolver): Change {
  const requested = new Map<string, { value: unknown; source: ChangeSource }>();
  const asked = new Map<string, number>();
  const changing = new Map<string, { value: unknown }>();

  // The author's new value may arrive long after the input that asked for it.
  context.onOptions((_options, synced) => {
    if (!synced || requested.size === 0) return undefined;
    let landing: ChangeSource | undefined;
    for (const [key, request] of requested) {
      if (!Object.hasOwn(synced, key)) continue;
      requested.delete(key);
      if (sameValue(synced[key], request.value)) landing = request.source;
    }
    return landing;
  });

  return (key, value, given) => {
    const outer = changing.get(key);
    if (outer && sameValue(outer.value, value)) return false;
    const ask = (asked.get(key) ?? 0) + 1;
    asked.set(key, ask);
    const previous = context.store.get()[key];
    if (sameValue(previous, value)) return false;

    const details = createDetails(given, given.source ?? source(given.reason, given.event));
    const options = context.options();
    const controlled = options[key] !== undefined;
    changing.set(key, { value });
    try {
      withSource(details.source, () => {
        const callback = options[callbackName(key, 'Change')];
        if (typeof callback === 'function') callback(value, details);
        if (details.canceled || controlled || asked.get(key) !== ask) return;
        context.store.set({ [key]: value });
      });
    } finally {
      if (outer) changing.set(key, outer);
      else changing.delete(key);
    }
    if (details.canceled) return false;

    watchers.change?.(context.id, key, value, details, previous);
    if (controlled) requested.set(key, { value, source: details.source });
    return true;
  };
}

export function createChange(context: ChangeContext, source = inputSource()) {
  return changeFrom(context, source);
}

/** How long the owner of a value may take to pass on what it was asked for, in ms. */
export const OWNER_TIME = 50;

/**
 * Makes the function that waits for an owner's answer: until the state holds what was asked for, or
 * the owner has let its time pass. Anything else may still answer what was asked for before.
 */
export function createAnswerWait({
  store,
  onDestroy,
}: {
  store: { get(): object; subscribe: Store['subscribe'] };
  onDestroy(cleanup: Cleanup): void;
}) {
  const waiting = new Set<Cleanup>();
  onDestroy(() => {
    for (const stop of waiting) stop();
  });

  return (key: string, asked: unknown, done: () => void) => {
    const isAnswered = () => sameValue((store.get() as Values)[key], asked);
    if (isAnswered()) {
      done();
      return;
    }
    const stop = () => {
      waiting.delete(stop);
      clearTimeout(timer);
      unsubscribe();
    };
    const end = () => {
      stop();
      done();
    };
    const timer = setTimeout(end, OWNER_TIME);
    const unsubscribe = store.subscribe(() => {
      if (isAnswered()) end();
    });
    waiting.add(stop);
  };
}

/** Makes the function that reports a finished gesture, such as the end of a slider's drag. */
export function createCommit(
  context: Pick<ChangeContext, 'id' | 'options'>,
  source = inputSource(),
): Commit {
  return (key, value, given) => {
    if (isDestroying()) return;
    const details = createDetails(given, source(given.reason, given.event), false);
    const callback = context.options()[callbackName(key, 'Commit')];
    if (typeof callback === 'function') {
      withSource(details.source, () => callback(value, details));
    }
    watchers.commit?.(context.id, key, value, details);
  };
}
