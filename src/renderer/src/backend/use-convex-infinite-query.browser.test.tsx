import type { ConvexReactClient } from 'convex/react';
import { ConvexError } from 'convex/values';
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { backendClient, queryClient } from './page-clients';
import { useConvexCursorInfiniteQuery } from './use-convex-infinite-query';

interface Args extends Record<string, unknown> {
  guild: string;
  search: string;
  paginationOpts: { cursor: string | null; numItems: number; id?: number };
}

interface Page {
  page: string[];
  isDone: boolean;
  continueCursor: string;
}

/** Lists of rows, two on a page, as the backend's client shows them to a page. */
function createBackend() {
  const guilds: Record<string, string[] | null> = {
    owls: ['Ada', 'Ben', 'Cleo', 'Dov', 'Eve'],
    foxes: ['Finn'],
  };
  const watches = new Set<() => void>();
  const reads: Args['paginationOpts'][] = [];
  /** The cursors that the backend has forgotten, for reads without an id. */
  const stale = new Set<string | null>();
  let held: Promise<unknown> = Promise.resolve();

  function read({ guild, search, paginationOpts: { cursor, id } }: Args): Page {
    if (!id && stale.has(cursor)) throw new ConvexError({ paginationError: 'InvalidCursor' });
    if (!guilds[guild]) throw new ConvexError({ code: 'FORBIDDEN' });
    const rows = guilds[guild].filter((name) => name.includes(search));
    const end = Number(cursor) + 2;
    return {
      page: rows.slice(end - 2, end),
      isDone: end >= rows.length,
      continueCursor: String(end),
    };
  }

  const client = {
    async query(_query: unknown, args: Args) {
      reads.push(args.paginationOpts);
      await held;
      return read(args);
    },
    watchQuery: (_query: unknown, args: Args) => ({
      localQueryResult: () => read(args),
      onUpdate(callback: () => void) {
        const update = () => callback();
        watches.add(update);
        return () => watches.delete(update);
      },
    }),
  };
  return {
    client: client as unknown as ConvexReactClient,
    reads,
    stale,
    watches,
    /** Keeps every read waiting until the returned function is called. */
    hold() {
      let release = () => {};
      held = new Promise<void>((resolve) => {
        release = resolve;
      });
      return release;
    },
    /** Null for a guild that may not be read. */
    change(guild: string, rows: string[] | null) {
      guilds[guild] = rows;
      for (const update of [...watches]) update();
    },
  };
}

const ALL_OWLS = { guild: 'owls', search: '' };

async function showList(
  options: { enabled?: boolean; reactive?: boolean } = {},
  backend = createBackend(),
) {
  Object.assign(backendClient, backend.client);
  queryClient.clear();
  const { result, rerender, unmount } = await renderHook(
    // A component is only drawn again for what it has read: here, everything.
    ({ guild, search }: typeof ALL_OWLS = ALL_OWLS) => ({
      ...useConvexCursorInfiniteQuery({
        query: 'guilds:members',
        queryKey: ['members', guild, search],
        initialPageParam: null,
        getPageArgs: (cursor): Args => ({
          guild,
          search,
          paginationOpts: { cursor, numItems: 2 },
        }),
        getNextPageParam: (last: Page) => (last.isDone ? null : last.continueCursor),
        ...options,
      }),
    }),
  );
  const rows = () => result.current.data?.pages.flatMap(({ page }) => page).join(' ');
  return { ...backend, result, rerender, unmount, rows };
}

test('every loaded page follows the backend for as long as the list is shown', async () => {
  const { result, rows, change, watches, reads, unmount } = await showList();
  await vi.waitFor(() => expect(rows()).toBe('Ada Ben'));
  await result.current.fetchNextPage();
  await vi.waitFor(() => expect(watches.size).toBe(2));
  expect(rows()).toBe('Ada Ben Cleo Dov');

  const count = reads.length;
  change('owls', ['Ada', 'Ben', 'Cleo', 'Dov']);
  await vi.waitFor(() => expect(result.current.hasNextPage).toBe(false));
  change('owls', ['Abe', 'Ada', 'Ben', 'Cleo', 'Dov']);
  await vi.waitFor(() => expect(rows()).toBe('Abe Ada Ben Cleo'));
  expect(result.current.hasNextPage).toBe(true);
  expect(reads.length).toBeLessThanOrEqual(count + 8);

  await unmount();
  await vi.waitFor(() => expect(watches.size).toBe(0));
});

test('rows stay while only the search changes, and go with their guild', async () => {
  const { result, rows, rerender, hold } = await showList();
  await vi.waitFor(() => expect(rows()).toBe('Ada Ben'));

  let release = hold();
  await rerender({ guild: 'owls', search: 'v' });
  expect(rows()).toBe('Ada Ben');
  expect(result.current).toMatchObject({ isPlaceholderData: true, hasNextPage: false });
  release();
  await vi.waitFor(() => expect(rows()).toBe('Dov Eve'));

  release = hold();
  await rerender({ guild: 'foxes', search: '' });
  expect(result.current).toMatchObject({ data: undefined, isPending: true });
  release();
  await vi.waitFor(() => expect(rows()).toBe('Finn'));
});

test('a stale cursor on a later page starts the list again', async () => {
  const { result, rows, stale, reads, change } = await showList();
  await vi.waitFor(() => expect(rows()).toBe('Ada Ben'));
  await result.current.fetchNextPage();

  stale.add('4');
  reads.length = 0;
  const { isError } = await result.current.fetchNextPage();
  expect(isError).toBe(false);
  await vi.waitFor(() =>
    expect(reads.map(({ cursor, id }) => [cursor, id])).toEqual([
      ['4', undefined],
      [null, 1],
      ['2', 1],
    ]),
  );
  await vi.waitFor(() =>
    expect(result.current).toMatchObject({ isError: false, isFetching: false }),
  );
  await result.current.fetchNextPage();
  await vi.waitFor(() => expect(rows()).toBe('Ada Ben Cleo Dov Eve'));

  change('owls', ['Ada']);
  await vi.waitFor(() => expect(rows()).toBe('Ada'));
});

test('a first page whose place is lost stays live under its new id', async () => {
  const { rows, stale, reads, change } = await showList();
  await vi.waitFor(() => expect(rows()).toBe('Ada Ben'));
  stale.add(null);
  reads.length = 0;
  change('owls', ['Ada', 'Ben']);
  await vi.waitFor(() => expect(reads.map(({ id }) => id)).toEqual([undefined, 1]));
  change('owls', ['Eve']);
  await vi.waitFor(() => expect(rows()).toBe('Eve'));
});

test('a refused list says so at once, and comes when it may be read', async () => {
  const backend = createBackend();
  backend.change('owls', null);
  const { result, rows, reads } = await showList({}, backend);
  await vi.waitFor(() => expect(result.current.isError).toBe(true), { timeout: 500 });
  expect(reads).toHaveLength(1);
  await vi.waitFor(() => expect(backend.watches.size).toBe(1));
  backend.change('owls', ['Ada']);
  await vi.waitFor(() => expect(rows()).toBe('Ada'));
});

test('a page that is on its way comes, also when the list changes meanwhile', async () => {
  const { result, rows, hold, change } = await showList();
  await vi.waitFor(() => expect(rows()).toBe('Ada Ben'));
  const release = hold();
  void result.current.fetchNextPage();
  await vi.waitFor(() => expect(result.current.isFetchingNextPage).toBe(true));
  change('owls', ['Abe', 'Ben', 'Cleo', 'Dov', 'Eve']);
  release();
  await vi.waitFor(() => expect(rows()).toBe('Abe Ben Cleo Dov'));
});

test('a list that is not live is read once, and one that is off not at all', async () => {
  const once = await showList({ reactive: false });
  await vi.waitFor(() => expect(once.rows()).toBe('Ada Ben'));
  expect(once.watches.size).toBe(0);

  const off = await showList({ enabled: false });
  expect(off.result.current.fetchStatus).toBe('idle');
  expect(off.reads).toEqual([]);
});
