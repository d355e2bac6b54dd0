import { expect, test } from 'vitest';
import { z } from 'zod';
import { getSafeUserFacingErrorMessage } from './error-message-utils';

const FALLBACK = "Couldn't update this member.";

function flattened(data: string) {
  return `[CONVEX M(guilds:update)] [Request ID: 4f1c] Server Error\nUncaught ConvexError: ${data}\n    at handler (../convex/guilds.ts:12:9)`;
}

function issues(...list: unknown[]) {
  return JSON.stringify(list);
}

test.each([
  ['name is required', 'Name is required'],
  ['3 items are missing', '3 items are missing'],
  ['Required', 'This field is required'],
  [
    'Invalid type: expected number, received string',
    'Invalid format: must be a number, received string',
  ],
  [new Error('not now'), 'Not now'],
  [{ message: 'not now' }, 'Not now'],
  [
    Object.assign(new Error('Server Error'), { data: { message: 'guild is full' } }),
    'Guild is full',
  ],

  // Nothing to read.
  [null, FALLBACK],
  [404, FALLBACK],
  ['  ', FALLBACK],
  [{ message: 404 }, FALLBACK],

  // Application errors that arrive as text.
  [flattened('{"code":"NOT_FOUND","message":" Guild not found. "}'), 'Guild not found.'],
  [flattened('{"code":"SECRET","message":"Guild not found."}'), FALLBACK],
  [flattened('{"code":404,"message":"Guild not found."}'), FALLBACK],
  [flattened('{"message":"Guild not found."}'), FALLBACK],
  [flattened('{\n"code":"NOT_FOUND","message":"Guild not found."}'), FALLBACK],
  [flattened('{"code":"CONFLICT","message":"Database is busy"}'), FALLBACK],

  // Not for users.
  ['<!DOCTYPE  html><title>502</title>', FALLBACK],
  ['Error code 502', FALLBACK],
  ['column "rank" does not exist', FALLBACK],
  ['Boom\n  at Object.run (C:\\Program Files (x86)\\app\\main.js:10:5)', FALLBACK],
  ['TypeError: x is undefined', FALLBACK],
  ['INTERNAL_SERVER_ERROR', FALLBACK],
  ['internal_server_error', 'Internal_server_error'],
  ['mongodb is fine', 'Mongodb is fine'],
  ['saw a TypeError: once', 'Saw a TypeError: once'],

  // Validation issues.
  [
    issues(
      { path: ['members', 0, 'name'], message: 'Must be at least 1 character' },
      { path: ['note'], message: 'Must be 300 characters or less' },
    ),
    'members → item 1 → name: Must be at least 1 character. note: Must be 300 characters or less',
  ],
  [issues({ message: 'one' }, { message: 'two' }, { message: 'three' }), 'one'],
  [issues({ path: ['a'] }, { path: ['a'], message: '' }, { message: 'b' }), 'a: Invalid value. b'],
  ['[]', '[]'],
  ['[draft', '[draft'],
])('%j reads %j', (error, text) => {
  expect(getSafeUserFacingErrorMessage(error, FALLBACK)).toBe(text);
});

test('a failed schema parse names its field', () => {
  const parse = () => z.object({ level: z.number('Must be a number') }).parse({ level: 'ten' });
  expect(parse).toThrow();
  try {
    parse();
  } catch (error) {
    expect(getSafeUserFacingErrorMessage(error)).toBe('level: Must be a number');
  }
});
