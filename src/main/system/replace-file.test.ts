import { mkdtempSync, readFileSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { replaceFile } from './replace-file';

vi.mock('node:fs/promises', async (load) => {
  const fs = await load<typeof import('node:fs/promises')>();
  return { ...fs, rename: vi.fn(fs.rename) };
});

test('a file that a virus scanner has open for a moment is replaced all the same', async () => {
  const path = join(mkdtempSync(join(tmpdir(), 'replace-')), 'file');
  for (const code of ['EPERM', 'EACCES', 'EBUSY']) {
    vi.mocked(rename).mockRejectedValueOnce(Object.assign(new Error(code), { code }));
  }
  await replaceFile(path, 'new');
  expect(readFileSync(path, 'utf8')).toBe('new');
});
