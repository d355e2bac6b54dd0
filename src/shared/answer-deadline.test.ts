import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { answeredWithin } from './answer-deadline';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function after<Answer>(ms: number, settle: () => Answer) {
  return new Promise<Answer>((resolve, reject) => {
    setTimeout(() => {
      try {
        resolve(settle());
      } catch (error) {
        reject(error);
      }
    }, ms);
  });
}

function fail(message: string) {
  return () => {
    throw new Error(message);
  };
}

test('an answer in time counts, a failure too, and nothing after the deadline', async () => {
  const outcomes = Promise.allSettled([
    answeredWithin(after(2999, () => 'shown')),
    answeredWithin(after(1000, fail('no window'))),
    answeredWithin(after(3500, () => 'shown')),
    answeredWithin(after(3500, fail('no window'))),
    answeredWithin(
      after(200, () => 'shown'),
      100,
    ),
  ]);
  await vi.advanceTimersByTimeAsync(4000);
  const late = { status: 'rejected', reason: new Error('No answer in time') };
  expect(await outcomes).toEqual([
    { status: 'fulfilled', value: 'shown' },
    { status: 'rejected', reason: new Error('no window') },
    late,
    late,
    late,
  ]);
});

test('leaves no timer behind an answer', async () => {
  await answeredWithin(Promise.resolve());
  expect(vi.getTimerCount()).toBe(0);
});
