import { notifyManager } from '@tanstack/react-query';
import { ConvexError } from 'convex/values';
import { useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { getSafeUserFacingErrorMessage, refusalMessage } from '@/lib/error-message-utils';
import { answeredWithin } from '@/shared/answer-deadline';
import { aging } from '@/shared/clock';
import { externalValue } from '../ui/hooks/external-value';
import { useStore } from '../ui/hooks/use-store';
import { deliver, type Order, PATIENCE_MS } from './door';
import { queryClient } from './page-clients';
import { Offline, Unanswered } from './prompt-writes';

/** For queries that don't follow the backend by themselves: an order makes them read again. */
export const READ_AFTER_ORDERS = { readAfterOrders: true };

const READING_MS = 5000;

/** Live answers know of an order as soon as it is done; the rest of the screen is waited for. */
async function screenRead() {
  const polled = queryClient.invalidateQueries({
    predicate: ({ meta }) => meta?.readAfterOrders === true,
  });
  const lists = queryClient.refetchQueries(
    {
      type: 'active',
      fetchStatus: 'fetching',
      predicate: ({ meta }) => meta?.convexFilterScope !== undefined,
    },
    { cancelRefetch: false },
  );
  await answeredWithin(Promise.all([polled, lists]), READING_MS).catch(() => {});
  // Components hear of it a moment later, and until then a button would take its second press.
  await new Promise<void>((heard) => notifyManager.schedule(heard));
}

interface Call {
  order: string;
  /** As the screen gave them. */
  args: object;
  /** As they were sent, with the id by which the backend knows them again. */
  sent: object;
  outcome: Promise<unknown>;
  /** It has worked, though the screen may be yet to show it. */
  done: boolean;
  settled: boolean;
  age: () => number;
}

/** Not running while nobody knows what came of the call. */
type Attempt = { call: Call; running: boolean };

/**
 * What is under way, by what it is about and not by its button: leaving the screen and coming back
 * doesn't free the way for a second order.
 */
const attempts = externalValue<ReadonlyMap<string, Attempt>>(new Map());

const attemptAbout = (about: string) => attempts.current().get(about);

function note(about: string, attempt: Attempt | null) {
  const next = new Map(attempts.current());
  if (attempt) next.set(about, attempt);
  else next.delete(about);
  attempts.set(next);
  return attempt;
}

/** A failure is told until the next order about the same thing, whichever that is. */
const latest = new Map<string, Call>();

/** For tests, whose pages begin anew without being loaded again. */
export function forgetOrders() {
  latest.clear();
  attempts.set(new Map());
}

/** Whoever comes back later than this, and gives the same order, means another one. */
const REPEATED_MS = 600_000;

/** JSON says nothing of bytes, so they must be the very same. */
function sameFields(one: object, other: object) {
  const bytes = (fields: object) =>
    Object.values(fields).find((value) => value instanceof ArrayBuffer || value instanceof Blob);
  return JSON.stringify(one) === JSON.stringify(other) && bytes(one) === bytes(other);
}

/** Given again after an uncertain outcome, an order must not be carried out twice. */
function callOf<Args extends object>(order: Order<Args, unknown>, args: Args, last?: Call): Call {
  const again = last?.order === order.name && sameFields(last.args, args) ? last : null;
  if (again && !again.settled) return again;
  const id = order.id && { [order.id.name]: `${order.id.start}${crypto.randomUUID()}` };
  const sent = again?.sent ?? { ...id, ...args };
  const outcome = deliver(order, sent as Args).then(async (answer) => {
    call.done = true;
    await screenRead();
    return answer;
  });
  const known = { done: false, settled: false, age: aging() };
  const call: Call = { order: order.name, args, sent, outcome, ...known };
  const settle = () => {
    call.settled = true;
  };
  outcome.then(settle, settle);
  return call;
}

interface OrderOptions<Answer> {
  /**
   * The id of what it changes: only one order about it is under way at a time. Where each character
   * answers for itself, the character belongs to it, or an alt is told what the other was refused.
   */
  about: string;
  /** What to say when it fails without a reason that is fit to be read. */
  otherwise: string;
  /** Tells refusals word for word; by default they are made friendlier. */
  verbatim?: boolean;
  /** The codes of the refusals that speak for themselves; by default all do. */
  speaking?: ReadonlySet<unknown>;
  /** How long it may take before nobody can tell what comes of it. */
  patienceMs?: number;
  /** What is filled in. An answer may take so long that it is something else by then. */
  form?: object;
  /** Called when it has worked, unless the screen is gone or its form holds something else by then. */
  onDone?: (answer: Answer | null) => void;
  /** Called when it has worked, whatever is on screen by then: for those that outlive it. */
  onceDone?: (answer: Answer | null, changed: boolean) => void;
}

/** For orders whose refusals are written for whoever gives them. */
export const WORD_FOR_WORD = { otherwise: 'Something went wrong.', verbatim: true };

interface Failed {
  call: Call;
  failure: string;
  uncertain: boolean;
}

/** A change at the backend, as a button or a form gives it. */
export function useOrder<Args extends object, Answer>(
  order: Order<Args, Answer>,
  {
    about,
    otherwise,
    verbatim = false,
    speaking,
    patienceMs = PATIENCE_MS,
    form = {},
    onDone,
    onceDone,
  }: OrderOptions<Answer>,
) {
  const attempt = useSyncExternalStore(attempts.subscribe, () => attemptAbout(about));
  const [failed, setFailed] = useState<Failed | null>(null);
  const shown = useRef<object | null>(null);
  useEffect(() => {
    shown.current = form;
    return () => {
      shown.current = null;
    };
  });

  function fail(call: Call, cause: unknown, uncertain: boolean) {
    const said = verbatim && refusalMessage(cause);
    const failure = said || getSafeUserFacingErrorMessage(cause, otherwise, speaking);
    setFailed({ call, failure, uncertain });
  }

  /** Tells whether it worked, with the screen still there to go on. It never fails otherwise. */
  async function run(args: Args): Promise<boolean> {
    const last = attemptAbout(about);
    if (last?.running) return false;
    setFailed(null);
    // Who is told here that it may have worked tries again, however long that takes.
    const repeats = told !== null || (last && last.call.age() < REPEATED_MS);
    const call = callOf(order, args, repeats ? last?.call : undefined);
    latest.set(about, call);
    let own = note(about, { call, running: true });
    const timer = setTimeout(() => {
      if (call.done) return;
      own = note(about, { call, running: false });
      fail(call, new Unanswered(), true);
    }, patienceMs);
    try {
      const answer = (await call.outcome) as Answer | null;
      // Given again meanwhile, it is the later one's to tell.
      if (attemptAbout(about) !== own) return false;
      note(about, null);
      setFailed(null);
      const changed = shown.current !== null && !sameFields(shown.current, form);
      onceDone?.(answer, changed);
      if (shown.current && !changed) onDone?.(answer);
      return shown.current !== null;
    } catch (cause) {
      if (attemptAbout(about) !== own) return false;
      // What was never sent leaves open only what was open before.
      const unsettled = cause instanceof Offline ? (last ?? null) : { call, running: false };
      const open = cause instanceof ConvexError ? null : unsettled;
      note(about, open);
      fail(call, cause, open !== null);
      return false;
    } finally {
      clearTimeout(timer);
    }
  }

  const own = attempt?.running && attempt.call.order === order.name ? attempt.call : null;
  const told = failed && latest.get(about) === failed.call ? failed : null;
  return {
    run,
    /** Something about it is under way, or what is on screen is yet to show it. */
    busy: attempt?.running === true,
    /** What this very order is carrying out. */
    running: own && (own.args as Args),
    /** Why it didn't work, in words. */
    failure: told?.failure ?? null,
    /** It may have worked all the same; running it again with the same arguments is safe. */
    uncertain: told?.uncertain === true,
  };
}

/** All that an order is carrying out, for a screen that shows it as done already. */
export function useRunning<Args extends object>({ name }: Order<Args, unknown>): Args[] {
  const known = useStore(attempts);
  return useMemo(
    () =>
      [...known.values()]
        .filter(({ call, running }) => running && call.order === name)
        .map(({ call }) => call.args as Args),
    [known, name],
  );
}
