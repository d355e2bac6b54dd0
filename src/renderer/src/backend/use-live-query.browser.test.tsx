import { makeFunctionReference } from 'convex/server';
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

test('a failure shows at once and goes when the backend answers again', async () => {
  const backend = openPageBackend();
  const { result } = await renderHook(() => useLiveQuery(unread, {}), {
    wrapper: ({ children }) => backend.around(children),
  });
  await vi.waitFor(() => expect(result.current.isSuccess).toBe(true));
  const recover = backend.fail('notifications/inbox:unread');
  await vi.waitFor(() => expect(result.current.isError).toBe(true));
  expect(result.current.data?.count).toBeGreaterThan(0);
  recover();
  await vi.waitFor(() => expect(result.current.isError).toBe(false));
});
