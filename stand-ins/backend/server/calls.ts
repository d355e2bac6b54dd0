/*
 * Runs the backend's functions by path and turns whatever they return or throw into an outcome in
 * Convex's JSON form. Queries, mutations and actions share one way in, which checks the kind and
 * the arguments and builds the context; they differ in how the store is wrapped around them. A
 * query also reports what it read and where its page ended, so that its caller can run it again
 * with the same end.
 */
import { ConvexError, convexToJson, type JSONValue, jsonToConvex, type Value } from 'convex/values';
import { z } from 'zod';
import type { ActionContext, AnyFunction, Page, PageArgs } from '../define';
import { refuse } from '../define';
import { accounts } from '../world/accounts';
import { sessions } from '../world/sessions';
import type { Entry, Store } from '../world/store';
import { cutPage } from './paging';

/** Who calls: an account, and the web session behind its token when there is one. */
export interface Identity {
  accountId: string;
  sessionId: string | null;
  expiresAt: number;
}

export type Outcome =
  { success: true; value: JSONValue } | { success: false; message: string; data?: JSONValue };

export interface QueryRun {
  outcome: Outcome;
  reads: ReadonlySet<string>;
  /** Where a paged query ended; handed back to it when it runs again. */
  journal: string | null;
}

export type Calls = ReturnType<typeof createCalls>;

export function createCalls(options: {
  store: Store;
  functions: ReadonlyMap<string, AnyFunction>;
  clock: () => number;
  /** Hears of errors that no function meant to make. */
  report: (path: string, error: unknown) => void;
}) {
  const { store, functions, clock, report } = options;

  function context(identity: Identity | null, journal: { end: string | null }): ActionContext {
    // Looks the caller up anew at each use, so an action that waits for something notices when the
    // session is gone. An identity without a session needs just its account.
    const visitor = () => {
      if (!identity) return null;
      const { accountId, sessionId } = identity;
      if (sessionId && !store.table(sessions).get(sessionId)) return null;
      return store.table(accounts).get(accountId) ?? null;
    };
    // The getters put off the lookup until a handler asks, so a function open to strangers works
    // without an identity. Copying the whole context would run `user` too and refuse them.
    return {
      get visitor() {
        return visitor();
      },
      get user() {
        return visitor() ?? refuse('UNAUTHORIZED', 'Sign in to Brevane first.');
      },
      now: clock(),
      table: store.table,
      transact: store.transact,
      page<Row extends Entry>(
        rows: Row[],
        args: PageArgs,
        show: (row: Row) => unknown = (row) => row,
      ): Page<never> {
        // Cuts with the end from an earlier run if there is one, then notes the new end for
        // `QueryRun`. `show` sees the rows of this page alone.
        const cut = cutPage(rows, args, journal.end);
        journal.end = cut.continueCursor;
        return { ...cut, page: cut.page.map(show) as never[] };
      },
    };
  }

  function call(
    kind: AnyFunction['kind'],
    path: string,
    args: JSONValue,
    identity: Identity | null,
    journal: { end: string | null } = { end: null },
  ): unknown {
    const found = functions.get(path);
    if (!found) throw new Error(`The backend has no function "${path}".`);
    if (found.kind !== kind) throw new Error(`"${path}" is a ${found.kind}, not a ${kind}.`);
    const checked = found.args.safeParse(jsonToConvex(args));
    if (!checked.success) {
      throw new Error(`The arguments don't fit: ${z.prettifyError(checked.error)}`);
    }
    // The handler gets the parsed arguments, with whatever the schema changed or filled in, and
    // not the raw ones.
    const handler = found.handler as (ctx: ActionContext, args: unknown) => unknown;
    return handler(context(identity, journal), checked.data);
  }

  function succeeded(value: unknown): Outcome {
    // Convex values have no undefined, so a function that returns nothing answers null.
    return { success: true, value: convexToJson((value ?? null) as Value) };
  }

  // A `ConvexError` is an answer meant for the caller: it keeps its data and isn't reported.
  // Anything else goes to `report` as well.
  function failed(path: string, error: unknown): Outcome {
    if (error instanceof ConvexError) {
      const data = convexToJson(error.data as Value);
      const message = `Uncaught ConvexError: ${JSON.stringify(data)}`;
      return {
        success: false,
        message: error.message.startsWith('InvalidCursor') ? error.message : message,
        data,
      };
    }
    report(path, error);
    return { success: false, message: `Uncaught ${error}` };
  }

  return {
    query(
      path: string,
      args: JSONValue,
      identity: Identity | null,
      fixedEnd: string | null = null,
    ): QueryRun {
      const journal = { end: fixedEnd };
      // The error is caught inside `observe`, so a failed query still tells what it read. Handlers
      // of queries have to be synchronous, as nothing here awaits them.
      const { result, reads } = store.observe(() => {
        try {
          return succeeded(call('query', path, args, identity, journal));
        } catch (error) {
          return failed(path, error);
        }
      });
      return { outcome: result, reads, journal: journal.end };
    },

    mutation(path: string, args: JSONValue, identity: Identity | null): Outcome {
      try {
        // The catch is outside, so `transact` sees the error itself, even one from converting the
        // result.
        return store.transact(() => succeeded(call('mutation', path, args, identity)));
      } catch (error) {
        return failed(path, error);
      }
    },

    async action(path: string, args: JSONValue, identity: Identity | null): Promise<Outcome> {
      try {
        // Without the await, a rejected promise would slip past this catch. No transaction spans
        // the action; its handler has `transact` for that.
        return succeeded(await call('action', path, args, identity));
      } catch (error) {
        return failed(path, error);
      }
    },
  };
}
