import type { Socket } from 'node:net';
import { ConvexError, convexToJson, jsonToConvex, type Value } from 'convex/values';
import type { Entry, Table, TableDefinition } from '../world/store';
import { type Call, jsonBody, Refusal, type Reply } from './http';

/** How tests steer the world, in the same process or over `/_world/`. */
export interface Control {
  /** A table to read and to change. Clients hear of changes as of any others. */
  table<Row extends Entry>(definition: TableDefinition<Row>): Table<Row>;
  named(name: string): Table<Entry> | undefined;
  /** Calls any function as an account, or as nobody. */
  run(path: string, args: Record<string, Value>, accountId: string | null): Promise<Value>;
  tokenFor(accountId: string): string;
  /** Ends the web sessions of one account, or all of them. */
  endSessions(accountId?: string): void;
  /** Offline, every connection is dropped and new ones fail, until the world is online again. */
  setOnline(online: boolean, except?: Socket): void;
}

/**
 * GET  /_world/tables/NAME                          → its rows
 * POST /_world/run        { path, args?, account? } → the answer, or { error, data? }
 * POST /_world/network    { online }
 * POST /_world/sessions   { end: ACCOUNT | true }
 */
export function controlRoutes(world: Control) {
  return async (call: Call, socket: Socket): Promise<Reply> => {
    const [, , action, name] = call.url.pathname.split('/');
    if (call.method === 'GET' && action === 'tables') {
      const table = world.named(name ?? '');
      if (!table) throw new Refusal(404, `The world has no table "${name}".`);
      return { body: table.all() };
    }
    if (call.method !== 'POST') throw new Refusal(405, 'Use POST.');
    // A page elsewhere can't send this type without being asked, so no web site steers the world.
    if (call.headers['content-type'] !== 'application/json') throw new Refusal(415, 'Send JSON.');
    const body = jsonBody(call);
    switch (action) {
      case 'run': {
        const args = jsonToConvex((body.args ?? {}) as never) as Record<string, Value>;
        const account = typeof body.account === 'string' ? body.account : null;
        try {
          return { body: convexToJson(await world.run(String(body.path), args, account)) };
        } catch (error) {
          const data = error instanceof ConvexError ? convexToJson(error.data) : undefined;
          return { status: 400, body: { error: String(error), data } };
        }
      }
      case 'network':
        world.setOnline(body.online === true, socket);
        return { body: { online: body.online === true } };
      case 'sessions':
        world.endSessions(typeof body.end === 'string' ? body.end : undefined);
        return { body: {} };
      default:
        throw new Refusal(404, `The world can't "${action}".`);
    }
  };
}
