/*
 * Serves live queries, mutations and actions over one WebSocket per client. Each connection keeps
 * its queries with what they read, its identity and the version last sent. A store change makes
 * the connections rerun the queries it touched and send what differs as a Transition from the old
 * version to the new. Messages that change the identity or the query set end in such a Transition
 * too, as do mutations, right after their own response. Answers to mutations outlive the
 * connection, kept by session.
 */
import type { JSONValue } from 'convex/values';
import type { WebSocket } from 'ws';
import type { Store } from '../world/store';
import type { Calls, Identity, Outcome } from './calls';
import { TokenError, type Tokens } from './tokens';

type ClientMessage =
  | { type: 'Connect'; sessionId: string }
  | {
      type: 'Authenticate';
      tokenType: 'User' | 'Admin' | 'None';
      value?: string;
      baseVersion: number;
    }
  | {
      type: 'ModifyQuerySet';
      newVersion: number;
      modifications: (
        | {
            type: 'Add';
            queryId: number;
            udfPath: string;
            args: JSONValue[];
            journal?: string | null;
          }
        | { type: 'Remove'; queryId: number }
      )[];
    }
  | { type: 'Mutation' | 'Action'; requestId: number; udfPath: string; args: JSONValue[] }
  | { type: 'Event' };

/**
 * `ranAt` is null until the query has run for the current identity, which marks it as stale.
 * `answer` is the last outcome as JSON, kept to tell whether a rerun brought anything new.
 */
interface LiveQuery {
  path: string;
  args: JSONValue;
  journal: string | null;
  ranAt: number | null;
  reads: ReadonlySet<string>;
  answer: string | null;
}

interface Version {
  querySet: number;
  identity: number;
  ts: number;
}

/** Clients give a silent server up after a minute. */
const PING_MS = 20_000;
/** How many answers a client session may ask for again after it lost its connection. */
const KEPT_ANSWERS = 100;

/**
 * The protocol carries times as eight little-endian bytes in base64: 1 becomes `AQAAAAAAAAA=`.
 */
function encodedTime(ts: number) {
  const bytes = Buffer.alloc(8);
  bytes.writeBigUInt64LE(BigInt(ts));
  return bytes.toString('base64');
}

function answered(outcome: Outcome) {
  return outcome.success
    ? { success: true, result: outcome.value, logLines: [] }
    : { success: false, result: outcome.message, errorData: outcome.data, logLines: [] };
}

/** The live half of the backend: clients subscribe to queries and call functions over a socket. */
export function createSync(options: {
  store: Store;
  calls: Calls;
  tokens: Tokens;
  clock: () => number;
}) {
  const { store, calls, tokens, clock } = options;
  const clients = new Set<{ push: () => void; ping: () => void }>();
  /** Answers to mutations by client session: a client that reconnects sends open ones again. */
  const answers = new Map<string, Map<number, object>>();

  const stopListening = store.onChange(() => {
    for (const client of clients) client.push();
  });
  const pings = setInterval(() => {
    for (const client of clients) client.ping();
  }, PING_MS);
  // The timer alone doesn't keep the process running.
  pings.unref();

  function serve(socket: WebSocket) {
    const queries = new Map<number, LiveQuery>();
    let version: Version = { querySet: 0, identity: 0, ts: 0 };
    let identity: Identity | null = null;
    // Answers given so far, by request id. Connect swaps this map for the one its session already
    // has, if any.
    let given = new Map<number, object>();
    let calling = false;

    function send(message: object) {
      if (socket.readyState === socket.OPEN) socket.send(JSON.stringify(message));
    }

    /** Asks the client for a better token. It comes back with one on a new connection. */
    function refuseToken(error: string, baseVersion: number, authUpdateAttempted: boolean) {
      send({ type: 'AuthError', error, baseVersion, authUpdateAttempted });
      leave();
      socket.close(1000);
    }

    // Taken out of the set and deaf to messages, the connection runs nothing more, even before the
    // socket has finished closing.
    function leave() {
      clients.delete(client);
      socket.off('message', receive);
    }

    function expired() {
      if (!identity || identity.expiresAt > clock()) return false;
      // The client hears the version its token was based on: one sent with base version 0 made
      // identity version 1, so 0 goes back.
      refuseToken('The token has expired.', version.identity - 1, false);
      return true;
    }

    function rerun(id: number, query: LiveQuery) {
      // Noted before the run, so that the query isn't taken to cover anything later than what it
      // read.
      const ranAt = store.version();
      const run = calls.query(query.path, query.args, identity, query.journal);
      Object.assign(query, { ranAt, reads: run.reads, journal: run.journal });
      const answer = JSON.stringify(run.outcome);
      // An equal answer yields null, which `push` leaves out of the message. The reads and the
      // journal are renewed all the same.
      if (answer === query.answer) return null;
      query.answer = answer;
      const common = { queryId: id, logLines: [], journal: run.journal };
      if (run.outcome.success) return { type: 'QueryUpdated', value: run.outcome.value, ...common };
      const { message: errorMessage, data: errorData } = run.outcome;
      return { type: 'QueryFailed', errorMessage, errorData, ...common };
    }

    /** Brings the client up to date. `next` forces a message, also when no answer changed. */
    function push(next?: Partial<Version>, removed: number[] = []) {
      const stale = [...queries].filter(
        ([, query]) => query.ranAt === null || store.changedSince(query.reads, query.ranAt),
      );
      // Checked before the reruns, so no query runs for an expired identity. With nothing stale
      // the token isn't looked at.
      if (stale.length > 0 && expired()) return;
      const modifications = [
        ...removed.map((queryId) => ({ type: 'QueryRemoved', queryId })),
        ...stale.flatMap(([id, query]) => rerun(id, query) ?? []),
      ];
      if (!next && modifications.length === 0) return;
      const end = { ...version, ...next, ts: store.version() };
      send({
        type: 'Transition',
        startVersion: { ...version, ts: encodedTime(version.ts) },
        endVersion: { ...end, ts: encodedTime(end.ts) },
        modifications,
        // Client and server share this machine's clock.
        clientClockSkew: 0,
      });
      // The next Transition has to start where this one ended, so the version moves on with each
      // message.
      version = end;
    }

    function mutate(requestId: number, path: string, args: JSONValue) {
      let response = given.get(requestId);
      // A request id that was answered before gets the stored response, and the mutation doesn't
      // run again.
      if (!response) {
        // The caller gets its answer before the changed queries: only then does it drop what it
        // showed in advance.
        calling = true;
        const outcome = calls.mutation(path, args, identity);
        calling = false;
        const ts = encodedTime(store.version());
        response = { type: 'MutationResponse', requestId, ts, ...answered(outcome) };
        given.set(requestId, response);
        // A map keeps the order of insertion, so its first key is the oldest answer. The 101st
        // answer pushes out the first.
        if (given.size > KEPT_ANSWERS) given.delete(given.keys().next().value!);
      }
      send(response);
      // The empty object forces a Transition even when no query changed, so the client learns that
      // it has reached the mutation's time.
      push({});
    }

    function receive(data: unknown) {
      let message: ClientMessage;
      try {
        message = JSON.parse(String(data));
      } catch {
        return socket.close(1007, 'Messages are JSON.');
      }
      switch (message.type) {
        case 'Connect': {
          // The map is shared, not copied: what this connection answers is there for the session's
          // next one.
          given = answers.get(message.sessionId) ?? given;
          answers.set(message.sessionId, given);
          return;
        }
        case 'Authenticate': {
          try {
            identity = message.tokenType === 'None' ? null : tokens.verify(message.value ?? '');
          } catch (error) {
            if (!(error instanceof TokenError)) throw error;
            return refuseToken(error.message, message.baseVersion, true);
          }
          // Another identity may get other answers, so every query reruns. Its old answer stays
          // for comparison, and equal ones aren't sent again.
          for (const query of queries.values()) query.ranAt = null;
          return push({ identity: message.baseVersion + 1 });
        }
        case 'ModifyQuerySet': {
          const removed: number[] = [];
          for (const change of message.modifications) {
            if (change.type === 'Remove') {
              queries.delete(change.queryId);
              removed.push(change.queryId);
              continue;
            }
            // A known id is replaced outright; with no earlier answer to compare, its first result
            // is sent.
            queries.set(change.queryId, {
              path: change.udfPath,
              args: change.args[0] ?? {},
              journal: change.journal ?? null,
              ranAt: null,
              reads: new Set(),
              answer: null,
            });
          }
          return push({ querySet: message.newVersion }, removed);
        }
        case 'Mutation': {
          if (!expired()) mutate(message.requestId, message.udfPath, message.args[0] ?? {});
          return;
        }
        case 'Action': {
          if (expired()) return;
          const { requestId, udfPath, args } = message;
          // Not awaited, so later messages are handled while the action runs. An answer that comes
          // after the socket closed is dropped by `send`.
          void calls.action(udfPath, args[0] ?? {}, identity).then((outcome) => {
            send({ type: 'ActionResponse', requestId, ...answered(outcome) });
          });
        }
      }
    }

    const client = {
      push: () => {
        if (!calling) push();
      },
      ping: () => send({ type: 'Ping' }),
    };
    clients.add(client);
    socket.on('message', receive);
    socket.on('close', leave);
    // Node throws an `error` event that has no listener, which could end the process.
    socket.on('error', () => {});
  }

  return {
    serve,
    stop() {
      stopListening();
      clearInterval(pings);
    },
  };
}
