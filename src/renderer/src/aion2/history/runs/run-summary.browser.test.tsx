import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { CATALOG, savedFights } from '../../../../../../tests/support/saved-fights';
import { type FightRun, historyEntries } from './dungeon-runs';
import { RunSummary } from './run-summary';

const runs = historyEntries(savedFights(18), CATALOG).flatMap((entry) =>
  entry.kind === 'run' ? entry.run : [],
);
const caves = runs.filter(({ dungeon }) => dungeon.name === 'Krao Cave');
const ludra = runs.find(({ dungeon }) => dungeon.name !== 'Krao Cave')!;

const onOpen = vi.fn();
const view = (run: FightRun) => <RunSummary run={run} catalog={CATALOG} onOpen={onOpen} />;

test('a run tells how far it came, and leads on to its fights', async () => {
  const [run] = caves;
  await render(view(run!));
  await expect.element(page.getByRole('heading', { name: /2 of 3 bosses/ })).toBeVisible();
  await expect.element(page.getByText(/^1 wipe · 1 try without a result · /)).toBeVisible();

  const wipe = page.getByRole('button', {
    name: 'Brood Matron Ishka, wipe, 0:39, 6:00 into the run',
  });
  await wipe.click();
  expect(onOpen).toHaveBeenLastCalledWith(run!.pulls[2]!.fight);
  await expect
    .element(page.getByRole('button', { name: /, trash, 0:19, 4:00 into/ }))
    .toBeVisible();

  const bosses = page.getByRole('region', { name: 'Bosses' }).getByRole('listitem');
  await expect.element(bosses.nth(1)).toHaveTextContent(/Kill0:59 · 2 tries, 1 wipe· Top /);
  await bosses.nth(1).getByRole('button').click();
  expect(onOpen).toHaveBeenLastCalledWith(run!.pulls[3]!.fight);
});

test('the ranking is the run’s until a boss is chosen, and again for another run', async () => {
  const { rerender } = await render(view(caves[0]!));
  const whole = page.getByRole('radio', { name: 'Whole run' });
  await expect.element(whole).toBeChecked();
  await page.getByRole('radio', { name: 'Toruk the Cave Warden' }).click();
  await expect.element(whole).not.toBeChecked();
  await rerender(view(caves[1]!));
  await expect.element(whole).toBeChecked();
});

test('a run without an open end is cleared', async () => {
  await render(view(ludra));
  await expect.element(page.getByText('Cleared')).toBeVisible();
  await expect.element(page.getByText(/^no wipes · /)).toBeVisible();
});
