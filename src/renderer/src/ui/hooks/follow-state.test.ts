import { expect, test, vi } from 'vitest';
import { followState } from './follow-state';

function source() {
  let resolve = (_state: string) => {};
  let reject = (_cause: Error) => {};
  const answer = new Promise<string>((...settle) => {
    [resolve, reject] = settle;
  });
  let push = (_state: string) => {};
  const told: string[] = [];
  const stop = followState(
    () => answer,
    (listener) => {
      push = listener;
      return () => {};
    },
    (state) => told.push(state),
    () => told.push('failed'),
  );
  return { answer, resolve, reject, told, stop, push: (state: string) => push(state) };
}

test.each([
  ['comes first', () => {}, ['answer']],
  ['comes after a push', ({ push }: ReturnType<typeof source>) => push('pushed'), ['pushed']],
  ['comes when nobody listens', ({ stop }: ReturnType<typeof source>) => stop(), []],
])('an answer that %s', async (_when, before, told) => {
  const following = source();
  before(following);
  following.resolve('answer');
  await following.answer;
  expect(following.told).toEqual(told);
});

test('a failure is told, but for one after a push', async () => {
  const [alone, pushed] = [source(), source()];
  pushed.push('pushed');
  for (const { reject } of [alone, pushed]) reject(new Error('away'));
  await vi.waitFor(() => expect(alone.told).toEqual(['failed']));
  expect(pushed.told).toEqual(['pushed']);
});
