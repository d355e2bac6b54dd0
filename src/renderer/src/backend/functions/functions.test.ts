import { expect, test, vi } from 'vitest';
import type { Question } from '../door';

const areas = import.meta.glob<Record<string, object>>(['./*.ts', '!./*.test.ts'], { eager: true });
const questions = Object.values(areas)
  .flatMap((area) => Object.values(area))
  .flatMap((declared) => Object.values(declared))
  .filter((one): one is Question<object, unknown> => typeof one?.read === 'function' && !one.kind);

test('the log names the question whose answer can’t be read', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  expect(questions.length).toBeGreaterThan(50);
  const unnamed = questions.filter(({ name, read }) => {
    warn.mockClear();
    try {
      read('nonsense');
    } catch {
      return !warn.mock.calls.some(([line]) => line.startsWith(`[reading] ${name}`));
    }
    return false;
  });
  expect(unnamed.map(({ name }) => name)).toEqual([]);
});
