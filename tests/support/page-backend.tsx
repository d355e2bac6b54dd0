import { QueryClientProvider } from '@tanstack/react-query';
import type { ConnectionState } from 'convex/browser';
import type { ConvexReactClient } from 'convex/react';
import type { DefaultFunctionArgs, FunctionReference } from 'convex/server';
import { ConvexError, convexToJson, type JSONValue, jsonToConvex, type Value } from 'convex/values';
import type { ReactNode } from 'react';
import type { AnyFunction } from 'stand-ins/backend/define';
import { createCalls, type QueryRun } from 'stand-ins/backend/server/calls';
import { createStore } from 'stand-ins/backend/world/store';
import { convexFunctionName } from '@/lib/convex-function-reference';
import { backendClient, queryClient } from '@/renderer/src/backend/page-clients';
import { promptWrites } from '@/renderer/src/backend/prompt-writes';
import { forgetOrders } from '@/renderer/src/backend/use-order';

const modules = import.meta.glob<Record<string, AnyFunction>>([
  '../../stand-ins/backend/functions/**/*.ts',
  '!../../stand-ins/backend/functions/index.ts',
  '!**/*.test.ts',
]);

type Reference = FunctionReference<'query' | 'mutation' | 'action'>;

interface LiveQuery {
  path: string;
  args: DefaultFunctionArgs;
  run: (QueryRun & { version: number }) | null;
  /** Asked anew by a new connection, which tells the answer even if it is still the same. */
  unheard: boolean;
  listeners: Set<() => void>;
}

/** The real client tells the backend's internals in every message; what it refused is in the data. */
function failure(path: string, { message, data }: { message: string; data?: unknown }) {
  const text = `[CONVEX ${path}] ${message}\n  Called by client`;
  if (data === undefined) return new Error(text);
  return Object.assign(new ConvexError(text), { data: jsonToConvex(data as JSONValue) });
}

/**
 * The local world inside the page of a test, in place of the pages' backend client: what a page reads
 * there stays live, and what it writes has its effects. It behaves as the real client does: a refusal
 * is a `ConvexError`, and what is sent without a connection waits for it.
 */
export function openPageBackend(accountId = 'mira') {
  const store = createStore(Date.now());
  const functions = new Map<string, AnyFunction>();
  const identity = { accountId, sessionId: null, expiresAt: Number.POSITIVE_INFINITY };
  const calls = createCalls({ store, functions, clock: Date.now, report: console.error });
  const live = new Map<string, LiveQuery>();
  const held = new Map<string, Promise<void>>();
  const failing = new Map<string, unknown>();
  const sent: { path: string; args: DefaultFunctionArgs }[] = [];
  const watchers = new Set<(state: ConnectionState) => void>();
  let reconnected: Promise<void> | null = null;
  let connectionCount = 1;
  const connection = () =>
    ({ isWebSocketConnected: !reconnected, connectionCount }) as ConnectionState;

  async function load(path: string) {
    const [file, name] = path.split(':') as [string, string];
    if (functions.has(path)) return;
    const exports = await modules[`../../stand-ins/backend/functions/${file}.ts`]?.();
    if (exports?.[name]) functions.set(path, exports[name]);
  }

  function result({ path, run }: LiveQuery) {
    if (failing.has(path)) throw failing.get(path);
    if (!run) return undefined;
    if (run.outcome.success) return jsonToConvex(run.outcome.value);
    throw failure(path, run.outcome);
  }

  function refresh(query: LiveQuery) {
    const { path, args, run, unheard } = query;
    if (reconnected || held.has(path) || !functions.has(path)) return;
    if (run && !unheard && !store.changedSince(run.reads, run.version)) return;
    const next = calls.query(path, convexToJson(args as Value), identity, run?.journal);
    query.run = { ...next, version: store.version() };
    query.unheard = false;
    if (!unheard && JSON.stringify(next.outcome) === JSON.stringify(run?.outcome)) return;
    for (const listener of query.listeners) listener();
  }

  function update() {
    for (const query of live.values()) refresh(query);
  }
  store.onChange(update);

  function keyOf(reference: Reference, args: DefaultFunctionArgs = {}) {
    const path = convexFunctionName(reference as FunctionReference<'query'>);
    return JSON.stringify([path, convexToJson(args as Value)]);
  }

  function watchQuery(reference: Reference, args: DefaultFunctionArgs = {}) {
    const path = convexFunctionName(reference as FunctionReference<'query'>);
    const key = keyOf(reference, args);
    return {
      localQueryResult() {
        const query = live.get(key);
        return query && result(query);
      },
      onUpdate(callback: () => void) {
        const query = live.get(key) ?? {
          path,
          args,
          run: null,
          unheard: false,
          listeners: new Set(),
        };
        const listener = () => callback();
        live.set(key, query);
        query.listeners.add(listener);
        void load(path).then(() => {
          if (failing.has(path)) listener();
          else refresh(query);
        });
        return () => {
          query.listeners.delete(listener);
          if (query.listeners.size === 0 && live.get(key) === query) live.delete(key);
        };
      },
    };
  }

  function query(reference: Reference, args?: DefaultFunctionArgs) {
    const watch = watchQuery(reference, args);
    return new Promise((resolve, reject) => {
      function settle() {
        try {
          const answer = watch.localQueryResult();
          if (answer === undefined) return false;
          resolve(answer);
        } catch (error) {
          reject(error);
        }
        return true;
      }
      if (settle()) return;
      const stop = watch.onUpdate(() => settle() && stop());
    });
  }

  async function send(
    kind: 'mutation' | 'action',
    reference: Reference,
    args: DefaultFunctionArgs = {},
  ) {
    const path = convexFunctionName(reference as FunctionReference<'query'>);
    await reconnected;
    sent.push({ path, args });
    await held.get(path);
    if (failing.has(path)) throw failing.get(path);
    await load(path);
    const outcome = await calls[kind](path, convexToJson(args as Value), identity);
    if (outcome.success) return jsonToConvex(outcome.value);
    throw failure(path, outcome);
  }

  const raw = {
    watchQuery,
    query,
    mutation: (reference: Reference, args?: DefaultFunctionArgs) =>
      send('mutation', reference, args),
    action: (reference: Reference, args?: DefaultFunctionArgs) => send('action', reference, args),
    connectionState: connection,
    subscribeToConnectionState(watcher: (state: ConnectionState) => void) {
      watchers.add(watcher);
      return () => watchers.delete(watcher);
    },
  } as unknown as ConvexReactClient;
  const client = Object.assign(backendClient, promptWrites(raw));
  queryClient.clear();
  forgetOrders();

  return {
    client,
    cache: queryClient,
    table: store.table,
    /** The mutations and actions that the page sent. */
    sent,
    /** Gives no answer to a function until the returned one is called. */
    hold(path: string) {
      let release = () => {};
      held.set(
        path,
        new Promise((resolve) => {
          release = resolve;
        }),
      );
      return () => {
        held.delete(path);
        release();
        update();
      };
    },
    /** Loses the connection until the returned function is called. The client may not tell of it. */
    disconnect({ told = true } = {}) {
      let reconnect = () => {};
      reconnected = new Promise((resolve) => {
        reconnect = resolve;
      });
      if (told) for (const watcher of watchers) watcher(connection());
      return () => {
        reconnected = null;
        connectionCount += 1;
        for (const query of live.values()) query.unheard = true;
        reconnect();
        for (const watcher of watchers) watcher(connection());
        update();
      };
    },
    /** Every call of a function fails until the returned function is called. */
    fail(path: string, error: unknown = new Error('Server Error')) {
      function tell() {
        for (const query of live.values()) {
          if (query.path === path) for (const listener of query.listeners) listener();
        }
      }
      failing.set(path, error);
      tell();
      return () => {
        failing.delete(path);
        update();
        tell();
      };
    },
    /** Puts around a page what it needs to reach this backend. */
    around: (page: ReactNode) => (
      <QueryClientProvider client={queryClient}>{page}</QueryClientProvider>
    ),
  };
}

export type PageBackend = ReturnType<typeof openPageBackend>;
