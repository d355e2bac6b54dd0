import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { observedSeconds } from '@/lib/aion2-combat/intervals';
import '../../../ui/ui.css';
import { partyFight } from '../../../../../../tests/support/party-fight';
import { CATALOG } from '../../../../../../tests/support/saved-fights';
import { TooltipProvider } from '../../../ui/flat/tooltip';
import { fightActors } from '../../history/fight-actors';
import { CombatTimeWindow } from '../combat-time-window';
import { FightTimelineChart } from './fight-timeline-chart';

const fight = partyFight({ durationMs: 60_000 });
const { detail } = fight;
const actors = fightActors(fight, detail);

async function open(shown = detail) {
  const onSelectInterval = vi.fn();
  await render(
    <TooltipProvider>
      <div style={{ width: 700 }}>
        <FightTimelineChart
          fight={fight}
          detail={shown}
          catalog={CATALOG}
          onSelectInterval={onSelectInterval}
        />
      </div>
    </TooltipProvider>,
  );
  return onSelectInterval;
}

const series = page.getByRole('group', { name: 'Visible timeline series' }).getByRole('button');

test('a sample stands for all of its seconds', async () => {
  const onSelectInterval = await open();
  await page.getByRole('tab', { name: '5 s', exact: true }).click();
  await expect.element(page.getByText('Average damage per second in 5 s windows.')).toBeVisible();
  page.getByRole('application').element().focus();
  await userEvent.keyboard('{Home}{ArrowRight}{ArrowRight}{Enter}');
  expect(onSelectInterval).toHaveBeenCalledExactlyOnceWith({ start: 10, end: 15 });
  await expect.element(page.getByRole('status')).toHaveTextContent(/^Selected 0:14 · .* DPS/);
  await page.getByRole('tab', { name: '10 s', exact: true }).click();
  await expect.element(page.getByRole('status')).not.toBeInTheDocument();
});

test('lines can be left out, down to the last one', async () => {
  await open();
  expect(series.elements().map(({ textContent }) => textContent)).toEqual([
    'Party',
    ...actors.map(({ name }) => name),
    'Target HP',
  ]);
  for (const button of series.elements()) await userEvent.click(button);
  await expect.element(page.getByText('Choose a series below')).toBeVisible();
  await series.first().click();
  await expect.element(page.getByRole('application')).toBeVisible();
});

test('without health or times, nothing is made up', async () => {
  await open({ ...detail, targets: [], actors: detail.actors.slice(0, 1) });
  expect(series.elements().map(({ textContent }) => textContent)).toEqual([
    'Total',
    actors[0]!.name,
  ]);
  await open({ ...detail, actors: [] });
  await expect.element(page.getByText('No damage timing was recorded.')).toBeVisible();
});

test('the time window is never empty, and gives the whole fight back', async () => {
  const onChange = vi.fn();
  const onReset = vi.fn();
  const view = (interval: { start: number; end: number }) => (
    <CombatTimeWindow detail={detail} interval={interval} onChange={onChange} onReset={onReset} />
  );
  const { rerender } = await render(view({ start: 0, end: observedSeconds(detail) }));
  const reset = page.getByRole('button', { name: 'Full fight', includeHidden: true });
  await expect.element(reset).not.toBeVisible();
  await rerender(view({ start: 10, end: 11 }));
  page.getByRole('slider', { name: 'Range start' }).element().focus();
  await userEvent.keyboard('{ArrowRight}');
  expect(onChange).not.toHaveBeenCalled();
  await userEvent.keyboard('{ArrowLeft}');
  expect(onChange).toHaveBeenCalledExactlyOnceWith({ start: 9, end: 11 });
  await reset.click();
  expect(onReset).toHaveBeenCalledOnce();
});
