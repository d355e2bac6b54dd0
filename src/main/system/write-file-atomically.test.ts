import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { writeFileAtomically } from './write-file-atomically';

let folder = '';
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'bv-write-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

test('replaces a file with a text or with bytes and leaves nothing beside it', () => {
  const path = join(folder, 'state.json');
  writeFileAtomically(path, '{"größe":1}');
  expect(readFileSync(path, 'utf8')).toBe('{"größe":1}');
  writeFileAtomically(path, new Uint8Array([1, 2]));
  expect([...readFileSync(path)]).toEqual([1, 2]);
  expect(readdirSync(folder)).toEqual(['state.json']);
});

test('a failure between writing and replacing leaves the old file and no other', () => {
  const path = join(folder, 'state.json');
  // A folder in the file's place lets the write succeed and the rename fail.
  mkdirSync(path);
  writeFileSync(join(path, 'kept'), 'old');
  expect(() => writeFileAtomically(path, 'new')).toThrow();
  expect(readdirSync(folder)).toEqual(['state.json']);
  expect(readFileSync(join(path, 'kept'), 'utf8')).toBe('old');
});

test('a failed write raises its own error and leaves the old contents', () => {
  const path = join(folder, 'state.json');
  writeFileSync(path, 'old');
  expect(() => writeFileAtomically(path, { not: 'writable' } as never)).toThrow(
    expect.objectContaining({ code: 'ERR_INVALID_ARG_TYPE' }),
  );
  expect(readFileSync(path, 'utf8')).toBe('old');
  expect(readdirSync(folder)).toEqual(['state.json']);
});
