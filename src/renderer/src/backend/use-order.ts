import { ConvexError } from 'convex/values';
import { useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { flushSync } from 'react-dom';
import { getSafeUserFacingErrorMessage, refusalMessage } from '@/lib/error-message-utils';
import { externalValue } from '../ui/hooks/external-value';
import { useStore } from '../ui/hooks/use-store';
import { type Order, PATIENCE_MS } from './door';
import { type Call, callOf, sameFields, screenShown } from './order-calls';
import { Offline, Unanswered } from './prompt-writes';

/** What was ordered about one thing. Once it has worked, nothing is left of it. */
interface Attempt {
  call: Call;
  /** Open is what nobody knows the outcome of: others may follow, but a late answer still counts. */
  state: 'running' | 'open' | 'failed';
  /** Two presses may wait for the same call. */
  press: object;
}

/**
 * The latest, by what it is about and not by its button: leaving the screen and coming back doesn't
 * free the way for a second order.
 */
const attempts = externalValue<ReadonlyMap<string, Attempt>>(new Map());

const attemptAbout = (about: string) => attempts.current().get(about);

function note(about: string, attempt: Attempt | null) {
  const next = new Map(attempts.current());
  if (attempt) next.set(about, attempt);
  else next.delete(about);
  attempts.set(next);
}

/** For tests, whose pages begin anew without being loaded again. */
export function forgetOrders() {
  attempts.set(new Map());
}

/** Whoever comes back later than this, and gives the same order, means another one. */
const REPEATED_MS = 600_000;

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
  /**
   * Called when it has worked, for the screen itself: not once that is gone, is about something else
   * or has another form filled in.
   */
  onDone?: (answer: Answer | null) => void;
  /** Called when it has worked, whatever is on screen by then: for those that outlive it. */
  onceDone?: (answer: Answer | null, changed: boolean) => void;
}

/** For orders whose refusals are written for whoever gives them. */
export const WORD_FOR_WORD = { otherwise: 'Something went wrong.', verbatim: true };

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
  const [failed, setFailed] = useState<{ attempt: Attempt; failure: string } | null>(null);
  // A failure is told until the next order about the same thing, whichever that is.
  const told = failed?.attempt === attempt ? failed : null;

  const filledIn = { about, ...form };
  /** What is filled in by now; null once the screen is gone. */
  const shown = useRef<object | null>(null);
  useEffect(() => {
    shown.current = filledIn;
    return () => {
      shown.current = null;
    };
  });

  function fail(left: Attempt, cause: unknown) {
    note(about, left);
    const said = verbatim && refusalMessage(cause);
    const failure = said || getSafeUserFacingErrorMessage(cause, otherwise, speaking);
    setFailed({ attempt: left, failure });
  }

  /** Tells whether it worked, with the screen still there to go on. It never fails otherwise. */
  async function run(args: Args): Promise<boolean> {
    const last = attemptAbout(about);
    if (last?.state === 'running') return false;
    const open = last?.state === 'open' ? last : null;
    // Who is told here that it may have worked tries again, however long that takes.
    const repeats = open && (told || open.call.age() < REPEATED_MS);
    const call = callOf(order, args, repeats ? open.call : undefined);
    const press = {};
    note(about, { call, press, state: 'running' });
    const timer = setTimeout(() => {
      if (call.stage === 'sent') fail({ call, press, state: 'open' }, new Unanswered());
    }, patienceMs);
    // Given again meanwhile, it is the later press that tells.
    const isLatest = () => attemptAbout(about)?.press === press;
    try {
      const answer = (await call.outcome) as Answer | null;
      if (!isLatest()) return false;
      const now = shown.current;
      const changed = now !== null && !sameFields(now, filledIn);
      // At once, as the new state may take away the button to which a dialog gives the focus back.
      if (now && !changed) flushSync(() => onDone?.(answer));
      // Until that state is on screen, a button would take its second press.
      await screenShown();
      note(about, null);
      onceDone?.(answer, changed);
      return now !== null;
    } catch (cause) {
      if (!isLatest()) return false;
      const unsent = cause instanceof Offline;
      const state = unsent || cause instanceof ConvexError ? 'failed' : 'open';
      // What was never sent leaves open what was open before.
      fail(unsent && open ? { ...open } : { call, press, state }, cause);
      return false;
    } finally {
      clearTimeout(timer);
    }
  }

  const isRunning = attempt?.state === 'running';
  return {
    run,
    /** Something about it is under way, or what is on screen is yet to show it. */
    busy: isRunning,
    /** What this very order is carrying out. */
    running: isRunning && attempt.call.order === order.name ? (attempt.call.args as Args) : null,
    /** Why it didn't work, in words. */
    failure: told?.failure ?? null,
    /** It may have worked all the same; running it again with the same arguments is safe. */
    uncertain: told?.attempt.state === 'open',
  };
}

/** All that an order is carrying out, for a screen that shows it as done already. */
export function useRunning<Args extends object>({ name }: Order<Args, unknown>): Args[] {
  const known = useStore(attempts);
  return useMemo(
    () =>
      [...known.values()]
        .filter(({ call, state }) => state === 'running' && call.order === name)
        .map(({ call }) => call.args as Args),
    [known, name],
  );
}
