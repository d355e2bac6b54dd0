import { expect, test } from 'vitest';
import { guideFailure } from './use-guide-work';

test.each([
  ['The Armory is closed.', 'The Armory is closed.'],
  ['TimeoutError: The operation was aborted due to timeout', 'Try later.'],
  ['TypeError: fetch failed', 'Try later.'],
])('what the main process passes on as %j reads %j', (reason, text) => {
  expect(guideFailure(new Error(reason), 'Try later.')).toBe(text);
});
