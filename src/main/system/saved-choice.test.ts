import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { savedChoice } from './saved-choice';

const folder = mkdtempSync(join(tmpdir(), 'choice-'));
vi.mock('electron', () => ({ app: { getPath: () => folder } }));

test('a choice outlives the process that made it', () => {
  const path = join(folder, 'hidden.json');
  const choice = savedChoice('hidden.json');
  expect(choice.current()).toBe(false);
  choice.remember(false);
  expect(existsSync(path)).toBe(false);
  choice.remember(true);
  expect(JSON.parse(readFileSync(path, 'utf8'))).toEqual({ chosen: true });
  expect(savedChoice('hidden.json').current()).toBe(true);
});

test('only a whole yes counts', () => {
  for (const text of ['{"chosen":"true"}', 'null', '{"chos']) {
    writeFileSync(join(folder, 'odd.json'), text);
    expect(savedChoice('odd.json').current()).toBe(false);
  }
});

test('a choice that cannot be written holds for this process', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const choice = savedChoice('late.json');
  rmSync(folder, { recursive: true });
  choice.remember(true);
  expect(choice.current()).toBe(true);
});
