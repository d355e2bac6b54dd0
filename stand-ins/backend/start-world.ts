import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo, Socket } from 'node:net';
import { ConvexError, convexToJson, jsonToConvex, type Value } from 'convex/values';
import { WebSocketServer } from 'ws';
import { serveCdn } from './cdn';
import { functions } from './functions';
import { createCalls, type Identity } from './server/calls';
import { type Control, controlRoutes } from './server/control';
import { type Call, Refusal, type Reply, readCall, sendReply } from './server/http';
import { createHttpCalls } from './server/http-calls';
import { createSync } from './server/sync';
import { createTokens } from './server/tokens';
import { keepSessions } from './web/kept-sessions';
import { createWebApp } from './web/web-app';
import { passActivityTime } from './world/activity-endings';
import { passLootTime } from './world/loot-endings';
import { sendRecaps } from './world/rob-run';
import { sessions } from './world/sessions';
import { createStore } from './world/store';

export interface WorldOptions {
  /** 0, the default, takes a free one. */
  port?: number;
  /** Lets other processes of this machine steer the world under `/_world/`, as tests do. */
  control?: boolean;
  /** Keeps who is signed in until the next start with this file. */
  sessionsFile?: string;
  clock?: () => number;
  /**
   * Receives errors answered with a bare 500; without it they are dropped silently.
   */
  report?: (what: string, error: unknown) => void;
}

export type World = Awaited<ReturnType<typeof startWorld>>;

/**
 * Starts the local world: the hosted backend, the web app and the CDN in one server that only this
 * machine can reach, over one set of tables that begins the same at every start.
 */
export async function startWorld(options: WorldOptions = {}) {
  const { port = 0, control = false, clock = Date.now } = options;
  const report = options.report ?? (() => {});
  const store = createStore(clock());
  if (options.sessionsFile) keepSessions(store, options.sessionsFile, clock());
  const tokens = createTokens(clock);
  const calls = createCalls({ store, functions, clock, report });
  const sync = createSync({ store, calls, tokens, clock });
  const connections = new Set<Socket>();
  let online = true;

  async function run(path: string, args: Record<string, Value>, accountId: string | null) {
    // The identity never expires by the clock and belongs to no session, so ending sessions
    // doesn't touch it.
    const identity: Identity | null = accountId
      ? { accountId, sessionId: null, expiresAt: Number.POSITIVE_INFINITY }
      : null;
    // A path that functions doesn't know is run as a query, which leaves the answer for it to
    // calls.query.
    const kind = functions.get(path)?.kind ?? 'query';
    const given = convexToJson(args);
    const outcome =
      kind === 'query'
        ? calls.query(path, given, identity).outcome
        : await calls[kind](path, given, identity);
    if (outcome.success) return jsonToConvex(outcome.value);
    // A failure that carries data becomes a ConvexError with that data; one without becomes a
    // plain Error with the message alone.
    if (outcome.data === undefined) throw new Error(outcome.message);
    throw new ConvexError(jsonToConvex(outcome.data));
  }

  const world: Control = {
    table: store.table,
    named: store.named,
    run,
    tokenFor: (accountId) => tokens.issue(accountId),
    endSessions(accountId) {
      const table = store.table(sessions);
      // Without an accountId every session matches. The matches are gathered first and then
      // removed in one transaction.
      const ended = table.where((session) => !accountId || session.accountId === accountId);
      store.transact(() => {
        for (const { id } of ended) table.remove(id);
      });
    },
    // Going offline also cuts connections already open, upgraded ones included. The excepted
    // socket stays, so a steering request can still get its reply.
    setOnline(now, except) {
      online = now;
      if (online) return;
      for (const socket of connections) if (socket !== except) socket.destroy();
    },
  };

  // Without control this stays null, and paths under /_world/ are treated like any others.
  const steer = control ? controlRoutes(world) : null;
  const callOverHttp = createHttpCalls({ calls, tokens });
  const webApp = createWebApp({ store, tokens, clock });

  async function answer(call: Call): Promise<Reply> {
    const reply =
      (await callOverHttp(call)) ?? (await webApp(call)) ?? (await serveCdn(call, store));
    return reply ?? { status: 404, body: { error: 'There is nothing at this address.' } };
  }

  async function handle(request: IncomingMessage, response: ServerResponse) {
    const steering = steer !== null && request.url?.startsWith('/_world/');
    // Steering must work while offline, or nobody could bring the world back over HTTP. Everyone
    // else loses the connection without any status, as with an unreachable server.
    if (!online && !steering) return request.socket.destroy();
    try {
      // Reading stands inside the try too, so a Refusal thrown there is sent as its own reply and
      // isn't reported.
      const call = await readCall(request, `http://${request.headers.host ?? 'localhost'}`);
      sendReply(response, steering ? await steer(call, request.socket) : await answer(call));
    } catch (error) {
      if (error instanceof Refusal) return sendReply(response, error.reply);
      report(`${request.method} ${request.url}`, error);
      sendReply(response, { status: 500, body: { error: 'The local world failed.' } });
    }
  }

  const server = createServer((request, response) => void handle(request, response));
  const socketServer = new WebSocketServer({ noServer: true });
  server.on('connection', (socket) => {
    connections.add(socket);
    socket.on('close', () => connections.delete(socket));
  });
  server.on('upgrade', (request, socket, head) => {
    // Upgrades don't pass through handle, so the online check is repeated here. The pattern covers
    // the whole URL: /api/1.2.3/sync matches, while /api/1.2.3/sync?x=1 doesn't.
    if (!online || !/^\/api\/[\w.-]+\/sync$/.test(request.url ?? '')) return socket.destroy();
    socketServer.handleUpgrade(request, socket, head, sync.serve);
  });

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', resolve);
  });
  // With port 0 the system picks the port, so it is known only after listening.
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  // Only now, as a world whose port is taken never begins.
  let passed = clock();
  // Each pass starts where the last one ended, so a late tick or a jump of the clock leaves no gap
  // in activity time.
  const passing = setInterval(() => {
    const now = clock();
    passActivityTime(store, passed, now);
    passLootTime(store, now);
    passed = now;
    sendRecaps(store);
  }, 1000);
  // The timer alone doesn't keep the process running.
  passing.unref();

  return {
    url,
    webOrigin: url,
    cdnOrigin: url,
    world,
    async stop() {
      clearInterval(passing);
      sync.stop();
      // close stops new connections but finishes only when the open ones have ended, so the
      // sockets are destroyed before the wait. Waiting first could hang on a live sync connection.
      const closed = new Promise((resolve) => server.close(resolve));
      for (const socket of connections) socket.destroy();
      await closed;
    },
  };
}
