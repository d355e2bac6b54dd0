/**
 * How the functions of the local backend are written.
 *
 * One file below `functions/` is one backend module: `functions/quests/lifecycle.ts` answers the
 * paths `quests/lifecycle:…`, and each of its exports is one function. Nothing has to be registered.
 *
 *   import { z } from 'zod';
 *   import { member } from '../../access';
 *   import { mutation, pageArgs, query, refuse } from '../../define';
 *   import { quests } from '../../world/quests';
 *
 *   export const list = query({
 *     args: { guildId: z.string(), paginationOpts: pageArgs },
 *     handler(ctx, { guildId, paginationOpts }) {
 *       member(ctx, guildId, 'view_quests');
 *       const rows = ctx.table(quests).where({ guildId });
 *       return ctx.page(rows, paginationOpts, ({ id, title }) => ({ id, title }));
 *     },
 *   });
 *
 *   export const rename = mutation({
 *     args: { questId: z.string(), title: z.string() },
 *     handler(ctx, { questId, title }) {
 *       if (!title.trim()) refuse('BAD_REQUEST', 'Give the quest a title.');
 *       ctx.table(quests).update(questId, { title });
 *     },
 *   });
 *
 * - A query only reads. It runs again by itself when a table that it read has changed, so nothing
 *   has to be announced. Take the time from `ctx.now` and randomness from nowhere.
 * - A mutation changes tables, at once and as a whole: `refuse` or any error undoes all of it.
 * - An action may wait. Each of its changes counts by itself; `ctx.transact` binds several.
 * - Arguments are checked strictly: an unknown or missing one fails the call.
 * - Tables, with what they hold at the start, are declared in `world/`, one file for each area.
 */
import { ConvexError, type Value } from 'convex/values';
import { z } from 'zod';
import type { Account } from './world/accounts';
import type { Entry, Rows, Table, TableDefinition } from './world/store';

export interface Page<Row> {
  page: Row[];
  isDone: boolean;
  continueCursor: string;
}

export interface QueryContext {
  /** The signed-in account. A call without one is refused. */
  readonly user: Account;
  /** The signed-in account, or null when nobody is signed in or the session was ended. */
  readonly visitor: Account | null;
  readonly now: number;
  table<Row extends Entry>(definition: TableDefinition<Row>): Rows<Row>;
  /** One page of rows that are already in the order to show. */
  page<Row extends Entry>(rows: Row[], page: PageArgs): Page<Row>;
  page<Row extends Entry, Shown>(
    rows: Row[],
    page: PageArgs,
    show: (row: Row) => Shown,
  ): Page<Shown>;
}

export interface MutationContext extends QueryContext {
  table<Row extends Entry>(definition: TableDefinition<Row>): Table<Row>;
}

export interface ActionContext extends MutationContext {
  transact<Result>(work: () => Result): Result;
}

/** The argument `paginationOpts` of every paged query. */
export const pageArgs = z.strictObject({
  cursor: z.string().nullable(),
  numItems: z.number().int().positive(),
  id: z.number().optional(),
});

export type PageArgs = z.infer<typeof pageArgs>;

/** Refuses a call with an application error, the kind whose message pages may show. */
export function refuse(code: string, message: string, meta?: Record<string, Value>): never {
  throw new ConvexError(meta ? { code, message, meta } : { code, message });
}

type Fields = Record<string, z.ZodType>;

export interface BackendFunction<Kind extends string = string, Context = never> {
  readonly kind: Kind;
  readonly args: z.ZodType;
  readonly handler: (ctx: Context, args: never) => unknown;
}

function kind<Kind extends string, Context>(name: Kind) {
  return <Args extends Fields = Record<never, never>>(definition: {
    args?: Args;
    handler: (ctx: Context, args: z.output<z.ZodObject<Args, z.core.$strict>>) => unknown;
  }): BackendFunction<Kind, Context> => ({
    kind: name,
    args: z.strictObject(definition.args ?? {}),
    handler: definition.handler,
  });
}

export const query = kind<'query', QueryContext>('query');
export const mutation = kind<'mutation', MutationContext>('mutation');
export const action = kind<'action', ActionContext>('action');

export type AnyFunction = ReturnType<typeof query | typeof mutation | typeof action>;
