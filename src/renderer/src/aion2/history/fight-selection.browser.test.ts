import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { CATALOG, savedFights } from '../../../../../tests/support/saved-fights';
import { useFightSelection, useRunSelection } from './fight-selection';
import { type HistoryEntry, historyEntries } from './runs/dungeon-runs';

test('a fight that was left while another one opened closes nothing', async () => {
  const fights = savedFights(3);
  const { result, act } = await renderHook(() => useFightSelection(fights, fights, null, 0));
  await act(() => result.current.choose(fights[1]!));
  await act(() => result.current.choose(null, fights[0]!));
  expect(result.current.selected).toBe(fights[1]);
});

test('a run stays open when the history drops its first fight', async () => {
  const fights = savedFights(9);
  const entries = (count: number) => historyEntries(fights.slice(0, count), CATALOG);
  const { result, rerender, act } = await renderHook(
    (shown: HistoryEntry[] = entries(9)) => useRunSelection(shown, null, 0),
    {},
  );
  const last = entries(9).at(-1)!;
  if (last.kind !== 'run') throw new Error('The evening began in no dungeon.');
  await act(() => result.current.openRun(last.run));
  expect(result.current.selectedRun).toBe(last.run);
  await rerender(entries(8));
  expect(result.current.selectedRun?.pulls).toHaveLength(last.run.pulls.length - 1);
});
