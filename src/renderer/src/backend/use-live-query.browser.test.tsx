import { makeFunctionReference } from 'convex/server';
import { ConvexError } from 'convex/values';
import { notifications } from 'stand-ins/backend/world/notifications';
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { openPageBackend } from '../../../../tests/support/page-backend';
import { useLiveQuery } from './use-live-query';

const unread = makeFunctionReference<'query', Record<string, never>, { count: number }>(
  'notifications/inbox:unread',
);

test('an answer opened again shows at once, and then as it is now', async () => {
  const backend = openPageBackend();
  const wrapper = {
    wrapper: ({ children }: { children: React.ReactNode }) => backend.around(children),
  };
  const first = await renderHook(() => useLiveQuery(unread, {}), wrapper);
  expect(first.result.current.isLoading).toBe(true);
  await vi.waitFor(() => expect(first.result.current.data?.count).toBeGreaterThan(1));
  const before = first.result.current.data!.count;
  await first.unmount();

  const { id } = backend.table(notifications).find({ accountId: 'mira', readAt: null })!;
  backend.table(notifications).update(id, { readAt: 1 });
  const seen: (number | undefined)[] = [];
  const { result } = await renderHook(() => {
    const query = useLiveQuery(unread, {});
    seen.push(query.data?.count);
    return query;
  }, wrapper);
  await vi.waitFor(() => expect(result.current.data?.count).toBe(before - 1));
  expect(seen[0]).toBe(before);
});

test('only a refusal outweighs what is known', async () => {
  const backend = openPageBackend();
  let recover = backend.fail('notifications/inbox:unread');
  const { result } = await renderHook(() => useLiveQuery(unread, {}), {
    wrapper: ({ children }) => backend.around(children),
  });
  await vi.waitFor(() => expect(result.current.isError).toBe(true));
  recover();
  await vi.waitFor(() => expect(result.current.data?.count).toBeGreaterThan(0));
  expect(result.current).toMatchObject({ isError: false, stale: false });

  recover = backend.fail('notifications/inbox:unread');
  await vi.waitFor(() => expect(result.current.stale).toBe(true));
  expect(result.current.isError).toBe(false);
  recover();
  await vi.waitFor(() => expect(result.current.stale).toBe(false));

  backend.fail('notifications/inbox:unread', new ConvexError({ code: 'FORBIDDEN' }));
  await vi.waitFor(() => expect(result.current.isError).toBe(true));
});
