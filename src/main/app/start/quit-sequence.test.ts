import { expect, test, vi } from 'vitest';
import { isShuttingDown, onShutdown, stayOpen } from '@/main/system/shutdown';
import { quitSequence } from './quit-sequence';

let unsaved: Promise<void> | null = null;
onShutdown(({ join }) => {
  if (unsaved) join('a save', unsaved);
});

function open() {
  stayOpen();
  let save = () => {};
  unsaved = new Promise((resolve) => {
    save = resolve;
  });
  const [hide, quit] = [vi.fn(), vi.fn()];
  const sequence = quitSequence({ hide, quit });
  /** Whether the app may go on quitting. */
  const ask = () => {
    const preventDefault = vi.fn();
    sequence.request({ preventDefault });
    return preventDefault.mock.calls.length === 0;
  };
  return { ...sequence, ask, hide, quit, save };
}

test('quits at once when nothing can be lost', () => {
  const { ask, hide } = open();
  unsaved = null;
  expect(ask()).toBe(true);
  expect(hide).not.toHaveBeenCalled();
});

test('goes off the screen, saves, and then lets the app quit', async () => {
  const { ask, hide, quit, save } = open();
  expect([ask(), ask()]).toEqual([false, false]);
  expect(hide).toHaveBeenCalledOnce();
  expect(quit).not.toHaveBeenCalled();
  save();
  await vi.waitFor(() => expect(quit).toHaveBeenCalledOnce());
  expect(ask()).toBe(true);
});

test('an installer is held up by nothing, and one that fails leaves the app as it was', async () => {
  const { ask, hide, prepareInstall, save } = open();
  const preparing = prepareInstall();
  save();
  const stay = await preparing;
  unsaved = new Promise(() => {});
  expect([isShuttingDown(), ask()]).toEqual([true, true]);
  stay();
  expect([isShuttingDown(), ask()]).toEqual([false, false]);
  expect(hide).toHaveBeenCalledOnce();
});
