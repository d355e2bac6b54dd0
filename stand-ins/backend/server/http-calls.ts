/*
 * Answers one-shot queries, mutations and actions posted over HTTP. The URL names the kind of
 * function, the bearer token becomes an identity, and the JSON body gives the function's path and
 * arguments. The outcome of the run is then wrapped in a reply whose status tells success from
 * failure.
 */
import type { JSONValue } from 'convex/values';
import type { Calls, Outcome } from './calls';
import { type Call, jsonBody, type Reply } from './http';
import { TokenError, type Tokens } from './tokens';

/** Tells the client that the function ran and failed, in contrast to a failure on the way. */
const FUNCTION_FAILED = 560;

const OPEN_TO_PAGES = {
  'access-control-allow-origin': '*',
  'access-control-allow-headers': 'authorization, content-type, convex-client',
  'access-control-max-age': '86400',
};

function reply(outcome: Outcome): Reply {
  const { success } = outcome;
  return {
    status: success ? 200 : FUNCTION_FAILED,
    headers: OPEN_TO_PAGES,
    body: success
      ? { status: 'success', value: outcome.value, logLines: [] }
      : {
          status: 'error',
          errorMessage: outcome.message,
          errorData: outcome.data,
          logLines: [],
        },
  };
}

/** One-shot calls over HTTP. Null when the path is none of theirs. */
export function createHttpCalls({ calls, tokens }: { calls: Calls; tokens: Tokens }) {
  return async (call: Call): Promise<Reply | null> => {
    const kind = /^\/api\/(query|mutation|action)$/.exec(call.url.pathname)?.[1];
    if (!kind) return null;
    // A browser asks with OPTIONS before it posts these headers from another origin. The headers
    // alone answer it, so no token or body is looked at.
    if (call.method === 'OPTIONS') return { status: 204, headers: OPEN_TO_PAGES };
    if (call.method !== 'POST') return { status: 405, headers: { allow: 'POST' } };

    const bearer = /^Bearer (.+)$/.exec(call.headers.authorization ?? '')?.[1];
    // Without a bearer token the function runs with a null identity. A token that fails to verify
    // ends the call with 401 before any function runs.
    let identity = null;
    try {
      identity = bearer ? tokens.verify(bearer) : null;
    } catch (error) {
      if (!(error instanceof TokenError)) throw error;
      const body = { code: 'Unauthenticated', message: error.message };
      return { status: 401, headers: OPEN_TO_PAGES, body };
    }

    const { path, args } = jsonBody(call);
    // Arguments come as an array of which the first element counts; an empty array gives `{}`.
    const [given = {}] = args as JSONValue[];
    if (kind === 'mutation') return reply(calls.mutation(String(path), given, identity));
    if (kind === 'action') return reply(await calls.action(String(path), given, identity));
    return reply(calls.query(String(path), given, identity).outcome);
  };
}
