import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const never = () => new Promise<void>(() => {});

let shutdown: typeof import('./shutdown');
let steps: string[];

beforeEach(async () => {
  vi.useFakeTimers();
  vi.resetModules();
  shutdown = await import('./shutdown');
  steps = [];
});
afterEach(() => void vi.useRealTimers());

test('who came last is asked first, and sees what those after it have saved', async () => {
  let saved = false;
  shutdown.onShutdown(({ final }) => void steps.push(`${final}, ${saved}`));
  shutdown.onShutdown(({ join }) => {
    steps.push('fight');
    join(
      'a save',
      Promise.resolve().then(() => {
        saved = true;
      }),
    );
  });
  expect(shutdown.isShuttingDown()).toBe(false);
  const ended = shutdown.shutDown({ final: true });
  expect([shutdown.isShuttingDown(), steps]).toEqual([true, ['fight']]);
  await ended;
  expect(steps).toEqual(['fight', 'true, true']);
});

test('nobody is waited for longer than they asked for, and a failure stops nobody', async () => {
  const warning = vi.spyOn(console, 'warn').mockReturnValue();
  let historySaved = () => {};
  shutdown.onShutdown(() => void steps.push('last'));
  shutdown.onShutdown(({ join }) =>
    join(
      'the history',
      new Promise<void>((resolve) => {
        historySaved = resolve;
      }),
    ),
  );
  shutdown.onShutdown(({ join }) => join('a save', Promise.reject(new Error('disk full'))));
  shutdown.onShutdown(() => {
    throw new Error('broken');
  });
  shutdown.onShutdown(({ join }) => join('a save', never(), 1000));
  const ended = shutdown.shutDown({ final: true });
  await vi.advanceTimersByTimeAsync(999);
  expect(warning).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(warning).toHaveBeenCalledTimes(3);
  expect(warning).toHaveBeenLastCalledWith('[shutdown] still waiting for the history');
  expect(steps).toEqual([]);
  historySaved();
  await ended;
  expect(steps).toEqual(['last']);
  warning.mockRestore();
});

test('when Windows ends its session, everybody has their one turn at once', () => {
  shutdown.onShutdown(() => void steps.push('farming session'));
  shutdown.onShutdown(({ join }) => join('a save', never()));
  shutdown.shutDownNow();
  expect(steps).toEqual(['farming session']);
});
