import { useQuery } from '@tanstack/react-query';
import { ConvexError } from 'convex/values';
import { isAvailable, listings } from 'stand-ins/backend/world/market';
import { notifications } from 'stand-ins/backend/world/notifications';
import { expect, onTestFinished, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { list, number, record, text } from '@/shared/readers';
import { openPageBackend } from '../../../../tests/support/page-backend';
import { ask, follow, order, PATIENCE_MS, question, send } from './door';
import { market } from './functions/market';
import { inbox } from './functions/notifications';
import { READ_AFTER_ORDERS } from './order-calls';
import { queryClient } from './page-clients';
import { Offline } from './prompt-writes';
import { useAnswer, useAnswerOf } from './use-answer';
import { useOrder } from './use-order';
import { usePages } from './use-pages';

const UNREAD = 'notifications/inbox:unread';

const showUnread = () => renderHook(() => useAnswer(inbox.unread, {}));

test('an answer follows the backend, and is there at once when it is asked for again', async () => {
  const backend = openPageBackend();
  const first = await showUnread();
  expect(first.result.current).toMatchObject({ known: false, failed: false });
  await vi.waitFor(() => expect(first.result.current.known).toBe(true));
  const { count } = await ask(inbox.unread, {});
  // Whoever asks while somebody else listens has the answer without any news.
  const told = vi.fn();
  follow(inbox.unread, {}, told, vi.fn())();
  expect(told).toHaveBeenCalledExactlyOnceWith({ count });
  await first.unmount();

  const { id } = backend.table(notifications).find({ accountId: 'mira', readAt: null })!;
  backend.table(notifications).update(id, { readAt: 1 });
  const seen: unknown[] = [];
  await renderHook(() => {
    const answer = useAnswer(inbox.unread, {});
    seen.push(answer.known && answer.value.count);
  });
  await vi.waitFor(() => expect(seen.at(-1)).toBe(count - 1));
  expect(seen[0]).toBe(count);
});

test('what is known outlives a failure, but not a refusal', async () => {
  const backend = openPageBackend();
  const recover = backend.fail(UNREAD);
  const { result } = await showUnread();
  await vi.waitFor(() => expect(result.current).toMatchObject({ known: false, failed: true }));
  recover();
  await vi.waitFor(() => expect(result.current).toMatchObject({ known: true, stale: false }));
  backend.fail(UNREAD);
  await vi.waitFor(() => expect(result.current).toMatchObject({ known: true, stale: true }));
  backend.fail(UNREAD, new ConvexError({ code: 'FORBIDDEN' }));
  await vi.waitFor(() => expect(result.current).toMatchObject({ known: false, failed: true }));
});

test('what can’t be answered without a connection says so, and comes with it', async () => {
  const backend = openPageBackend();
  const reconnect = backend.disconnect();
  const { result } = await renderHook(() => [
    useAnswer(inbox.unread, {}),
    usePages(inbox.list, {}, { size: 2, idOf: ({ id }) => id }),
    useAnswerOf(
      useQuery({ queryKey: ['unread'], queryFn: () => ask(inbox.unread, {}) }, queryClient),
    ),
  ]);
  const all = (answer: object) => expect(result.current).toMatchObject([answer, answer, answer]);
  all({ failed: false });
  await vi.waitFor(() => all({ failed: true }), { timeout: 5000 });
  reconnect();
  await vi.waitFor(() => all({ known: true }));
});

test('a connection that the client closes without a word is missed, too', async () => {
  const backend = openPageBackend();
  const release = backend.hold(UNREAD);
  const { result } = await showUnread();
  backend.disconnect({ told: false });
  await vi.waitFor(() => expect(result.current).toMatchObject({ failed: true }), {
    timeout: 10_000,
  });
  release();
});

test('a list stays while another is read, also after a connection that was lost and came back', async () => {
  const backend = openPageBackend();
  const board = { guildId: 'longway', characterId: 'wow0', status: 'available', now: 1 } as const;
  const drawn: boolean[] = [];
  const { result, rerender } = await renderHook((search?: string) => {
    const args = { ...board, search: search ?? '' };
    const offers = usePages(market.offers, args, { size: 2, idOf: ({ _id }) => _id });
    drawn.push(offers.known);
    return offers;
  });
  const becomes = (known: boolean) =>
    vi.waitFor(() => expect(result.current.known).toBe(known), { timeout: 10_000 });
  await becomes(true);
  const reconnect = backend.disconnect();
  await rerender('a');
  await becomes(false);
  await rerender('');
  await becomes(true);
  reconnect();
  drawn.length = 0;
  await rerender('b');
  expect(drawn).not.toContain(false);
});

test('an answer that can’t be read is a failed question', async () => {
  openPageBackend();
  const odd = question(UNREAD).answers(record({ total: number }));
  const oddRows = { ...inbox.list, read: record({ rows: list(number), next: text }) };
  const { result } = await renderHook(() => [
    useAnswer(odd, {}),
    usePages(oddRows, {}, { size: 2, idOf: String }),
  ]);
  const failed = { known: false, failed: true };
  await vi.waitFor(() => expect(result.current).toMatchObject([failed, failed]));
});

test('rows that can’t be read are named once', async () => {
  openPageBackend();
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const odd = record({ page: list(record({ id: text, title: number })) });
  const args = { paginationOpts: { cursor: null, numItems: 2 } };
  const rows = question<typeof args>('notifications/inbox:list').answers(odd);
  expect([await ask(rows, args), await ask(rows, args)]).toEqual([{ page: [] }, { page: [] }]);
  expect(warn.mock.calls).toEqual([[expect.stringMatching(/inbox:list\.page\.0\.title /)]]);
});

const MARK_READ = 'notifications/inbox:markOneRead';
const ARGS = { notificationId: 'n1' };

test('a long list grows page by page and follows the backend, whatever the time', async () => {
  const backend = openPageBackend();
  const table = backend.table(listings);
  const all = () =>
    table
      .where((offer) => offer.guildId === 'longway' && isAvailable(offer, Date.now()))
      .sort((a, b) => b.publishedAt - a.publishedAt);
  const board = {
    guildId: 'longway',
    characterId: 'wow0',
    search: '',
    status: 'available',
  } as const;
  const { result, rerender } = await renderHook((now?: number) =>
    usePages(market.offers, { ...board, now: now ?? 1 }, { size: 2, idOf: ({ _id }) => _id }),
  );
  const ids = () => result.current.known && result.current.value.map(({ _id }) => _id);
  const first = (count: number) =>
    all()
      .slice(0, count)
      .map(({ id }) => id);
  await vi.waitFor(() => expect(ids()).toEqual(first(2)));
  result.current.loadMore();
  await vi.waitFor(() => expect(ids()).toEqual(first(4)));
  await rerender(2);
  expect(result.current).toMatchObject({ stale: false, updating: false });
  table.remove(first(1)[0]!);
  await vi.waitFor(() => expect(ids()).toEqual(first(3)));
});

/** A button that marks a notification read. */
function showOrder(given: Parameters<typeof useOrder>[0] = inbox.markOneRead, more = {}) {
  const onDone = vi.fn();
  const options = { about: 'n1', otherwise: "Couldn't mark it read.", onDone, ...more };
  return renderHook(() => useOrder(given, options)).then((shown) => ({ ...shown, onDone }));
}

test('one order at a time, also for who left the screen and came back', async () => {
  const backend = openPageBackend();
  const release = backend.hold(MARK_READ);
  const first = await showOrder();
  const outcome = first.result.current.run(ARGS);
  await vi.waitFor(() => expect(first.result.current).toMatchObject({ busy: true, running: ARGS }));
  await first.unmount();

  const { result, onDone } = await showOrder();
  expect(result.current.busy).toBe(true);
  expect(await result.current.run(ARGS)).toBe(false);
  release();
  await vi.waitFor(() => expect(result.current.busy).toBe(false));
  expect(backend.sent).toHaveLength(1);
  expect(await outcome).toBe(false);
  expect(first.onDone).not.toHaveBeenCalled();
  expect(await result.current.run(ARGS)).toBe(true);
  expect(onDone).toHaveBeenCalledOnce();
});

test('without a connection nothing is sent, now or later', async () => {
  const backend = openPageBackend();
  const { result } = await showOrder();
  const reconnect = backend.disconnect();
  for (const _press of ['first', 'second']) {
    expect(await result.current.run(ARGS)).toBe(false);
    await vi.waitFor(() => expect(result.current.failure).toMatch(/^You were offline/));
    expect(result.current).toMatchObject({ busy: false, uncertain: false });
  }
  await expect(send(inbox.markAllRead, {})).rejects.toThrow(Offline);
  reconnect();
  await ask(inbox.unread, {});
  expect(backend.sent).toEqual([]);
});

const refused = new ConvexError({ code: 'CONFLICT', message: 'Required rank: Raider.' });

test.each([
  [refused, {}, 'This field is required rank: Raider.'],
  [refused, { verbatim: true }, 'Required rank: Raider.'],
  [refused, { speaking: new Set(['CONFLICT']) }, 'Required rank: Raider.'],
  [refused, { speaking: new Set(['FORBIDDEN']) }, "Couldn't mark it read."],
  [new Error('[CONVEX M(x)] Server Error'), { verbatim: true }, "Couldn't mark it read."],
])('a failure in words: %s', async (cause, options, words) => {
  const backend = openPageBackend();
  backend.fail(MARK_READ, cause);
  const { result } = await showOrder(inbox.markOneRead, options);
  await result.current.run(ARGS);
  await vi.waitFor(() => expect(result.current.failure).toBe(words));
});

test('an order without an answer is uncertain, and given again it isn’t sent twice', async () => {
  const backend = openPageBackend();
  const release = backend.hold(MARK_READ);
  const { result, onDone } = await showOrder();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const first = result.current.run(ARGS);
  vi.advanceTimersByTime(PATIENCE_MS);
  vi.useRealTimers();
  await vi.waitFor(() => expect(result.current).toMatchObject({ busy: false, uncertain: true }));
  const second = result.current.run(ARGS);
  await vi.waitFor(() => expect(result.current).toMatchObject({ busy: true, failure: null }));
  release();
  expect(await Promise.all([first, second])).toEqual([false, true]);
  expect(onDone).toHaveBeenCalledOnce();
  expect(backend.sent).toHaveLength(1);
});

test('given again after a failure, an order has the same id; another one has its own', async () => {
  const backend = openPageBackend();
  backend.fail(MARK_READ);
  type Args = { text: string; picture: ArrayBuffer; requestId: string };
  const known = order<Args>(MARK_READ).knownBy('requestId');
  const show = () => renderHook(() => useOrder(known, { about: 'x', otherwise: 'No.' }));
  const { result } = await show();
  const [picture, another] = [new ArrayBuffer(1), new ArrayBuffer(1)];
  for (const text of ['a', 'a', 'b']) await result.current.run({ text, picture });
  await result.current.run({ text: 'b', picture: another });
  const [first, again, ...others] = backend.sent.map(({ args }) => args.requestId);
  expect(first).toEqual(expect.any(String));
  expect(again).toBe(first);
  expect(new Set([first, ...others]).size).toBe(3);

  // An hour later it is still tried again where its failure is told, and elsewhere given anew.
  await vi.waitFor(() => expect(result.current.failure).toBe('No.'));
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 3_600_000);
  onTestFinished(() => void vi.restoreAllMocks());
  await result.current.run({ text: 'b', picture: another });
  vi.mocked(Date.now).mockReturnValue(Date.now() + 3_600_000);
  await (await show()).result.current.run({ text: 'b', picture: another });
  const [tried, anew] = backend.sent.slice(-2).map(({ args }) => args.requestId);
  expect(tried).toBe(others.at(-1));
  expect(anew).not.toBe(tried);
});

test('an answer that comes late leaves alone what the form holds by then', async () => {
  openPageBackend();
  const [picture, another] = [new Blob(['a']), new Blob(['b'])];
  for (const [sent, held, isDone] of [
    [{ text: 'a' }, { text: 'a' }, true],
    [{ text: 'a' }, { text: 'b' }, false],
    [{ picture }, { picture: another }, false],
  ] as const) {
    const [onDone, onceDone] = [vi.fn(), vi.fn()];
    const options = { about: 'n1', otherwise: 'No.', onDone, onceDone };
    const { result, rerender } = await renderHook((form: object = sent) =>
      useOrder(inbox.markOneRead, { ...options, form }),
    );
    const outcome = result.current.run(ARGS);
    await rerender(held);
    expect(await outcome).toBe(true);
    expect(onDone).toHaveBeenCalledTimes(Number(isDone));
    expect(onceDone).toHaveBeenCalledExactlyOnceWith(null, !isDone);
  }
});

test('an order is busy until what is on screen has been read again', async () => {
  openPageBackend();
  let readings = 0;
  let finish = () => {};
  const screen = await renderHook(() => {
    const { queryFn, meta } = {
      meta: READ_AFTER_ORDERS,
      queryFn: () =>
        new Promise<number>((resolve) => {
          readings += 1;
          finish = () => resolve(readings);
        }),
    };
    return useQuery({ queryKey: ['polled'], queryFn, meta }, queryClient).data;
  });
  const pressable = new Set<number | undefined>();
  const onDone = vi.fn(() => screen.result.current);
  const { result } = await renderHook(() => {
    const options = { about: 'n1', otherwise: 'No.', patienceMs: 4000, onDone };
    const order = useOrder(inbox.markOneRead, options);
    if (!order.busy) pressable.add(screen.result.current);
    return order;
  });
  finish();
  await vi.waitFor(() => expect(screen.result.current).toBe(1));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  void result.current.run(ARGS);
  await vi.waitFor(() => expect(readings).toBe(2));
  // It was answered, however long the reading takes.
  vi.advanceTimersByTime(4500);
  vi.useRealTimers();
  await vi.waitFor(() => expect(result.current).toMatchObject({ busy: true, failure: null }));
  pressable.clear();
  finish();
  await vi.waitFor(() => expect(result.current.busy).toBe(false));
  expect([...pressable]).toEqual([2]);
  // A dialog closes while the button is still there to which it gives the focus back.
  expect(onDone).toHaveReturnedWith(1);
});
