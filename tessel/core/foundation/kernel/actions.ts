import { announce } from '../platform/announce';
import { withSource } from './change';
import type { ChangeSource, PrimitiveContext } from './types';

export const DEFAULT_PENDING_ANNOUNCEMENT = 'Loading';

/** Most actions are done before anyone needs to hear that they are running. */
export const PENDING_ANNOUNCE_DELAY = 1000;

/** What an action answers when it did nothing. */
export const canceledAction = Symbol('canceled');

const popupResults = new WeakSet<object>();

/** Marks a promise that stands for a popup's outcome, not for work that is going on. */
export function popupResult<Result extends PromiseLike<unknown>>(promise: Result) {
  popupResults.add(promise);
  return promise;
}

export function isPromise(value: unknown): value is PromiseLike<unknown> {
  if ((typeof value !== 'object' && typeof value !== 'function') || value === null) return false;
  return typeof (value as { then?: unknown }).then === 'function' && !popupResults.has(value);
}

interface ActionHandlers {
  pending(pending: boolean): void;
  done(): void;
  failed(error: unknown): void;
}

/** Runs an author's action, which may take its time, and tells how it goes. */
export function runAction(
  action: (details: { source: ChangeSource }) => unknown,
  source: ChangeSource,
  { pending, done, failed }: ActionHandlers,
) {
  let result: unknown;
  try {
    result = action({ source });
  } catch (error) {
    failed(error);
    return;
  }
  if (result === canceledAction) return;
  if (!isPromise(result)) {
    withSource(source, done);
    return;
  }
  pending(true);
  result.then(
    () => {
      pending(false);
      withSource(source, done);
    },
    (error: unknown) => {
      pending(false);
      failed(error);
    },
  );
}

/** Speaks the `pendingAnnouncement` option when an action takes long. */
export function announcePending(
  context: Pick<PrimitiveContext, 'store' | 'options' | 'onDestroy'>,
  isPending: () => boolean,
) {
  let pending = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function speak() {
    announce(context.options().pendingAnnouncement ?? DEFAULT_PENDING_ANNOUNCEMENT);
  }

  const unsubscribe = context.store.subscribe(() => {
    const now = isPending();
    if (now === pending) return;
    pending = now;
    clearTimeout(timer);
    if (pending) timer = setTimeout(speak, PENDING_ANNOUNCE_DELAY);
  });
  context.onDestroy(() => {
    pending = false;
    clearTimeout(timer);
    unsubscribe();
  });
}
