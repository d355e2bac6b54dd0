import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../ui/ui.css';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { partyFight } from '../../../../../tests/support/party-fight';
import { CATALOG } from '../../../../../tests/support/saved-fights';
import { TooltipProvider } from '../../ui/flat/tooltip';
import { FightDetailTabs } from '../fight/fight-detail-tabs';
import { compactMeterNumber } from '../meter/meter-numbers';

const fight = partyFight({ durationMs: 60_000 });

beforeEach(() => localStorage.clear());

async function open(shown: MeterFight = fight) {
  const tree = (next: MeterFight) => (
    <TooltipProvider>
      <div style={{ width: 900 }}>
        <input aria-label="Find a fight" />
        <button type="button">Another fight</button>
        <FightDetailTabs fight={next} catalog={CATALOG} replayable />
      </div>
    </TooltipProvider>
  );
  const screen = await render(tree(shown));
  return (next: MeterFight) => screen.rerender(tree(next));
}

const tab = (name: string) => page.getByRole('tab', { name, exact: true });
const bar = page.getByRole('region', { name: 'Fight replay' });
const moments = page.getByRole('region', { name: 'Moments' });
const marker = (name: string) => page.getByRole('img', { name: new RegExp(`^${name} · `) });
const across = (name: string) => marker(name).element().getBoundingClientRect().x;

test('the tab opens paused at the start, and a moment leads to its place', async () => {
  await open();
  await tab('Replay').click();
  await expect.element(bar.getByRole('button', { name: 'Play' })).toBeVisible();
  const mortal = fight.detail.actors.find(({ deaths }) => deaths!.length > 0)!;
  const { name } = fight.members.find(({ key }) => key === mortal.key)!;
  await expect.element(marker(name!)).toBeVisible();
  const start = across(name!);
  await moments.getByRole('button', { name: `${name} died` }).click();
  bar.element().focus();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(page.getByRole('img', { name: `${name} · down · ` })).toBeVisible();
  expect(across(name!)).not.toBe(start);
  const moment = moments.getByRole('button', { name: `${name} died` });
  await expect.element(moment).toHaveAttribute('aria-current', 'true');
  const edge = () => getComputedStyle(moment.element()).borderLeftColor;
  await expect.poll(edge).not.toBe('rgba(0, 0, 0, 0)');
  const row = page.getByRole('region', { name: 'Party' }).getByRole('listitem');
  const seconds = Math.floor(mortal.deaths![0]!.atMs / 1000) + 1;
  const dealt = mortal.timeline.slice(0, seconds).reduce((sum, damage) => sum + damage, 0);
  await expect
    .element(row.filter({ hasText: name! }))
    .toHaveTextContent(`Down${compactMeterNumber(dealt)}`);
});

test('a look at the map leaves the other tabs as they were', async () => {
  await open();
  await tab('Replay').click();
  await tab('Timeline').click();
  await expect.element(bar).not.toBeInTheDocument();
  await tab('Replay').click();
  await moments.getByRole('button', { name: 'Ludra at 75%' }).click();
  await tab('Buffs').click();
  await expect.element(bar).toBeVisible();
  await expect.element(page.getByRole('meter', { name: /target health 7\d%/ })).toBeVisible();
});

test('playing moves the markers', async () => {
  await open();
  await tab('Replay').click();
  await userEvent.selectOptions(bar.getByLabelText('Replay speed'), '16×');
  const { name } = fight.members[0]!;
  const start = across(name!);
  await bar.getByRole('button', { name: 'Play' }).click();
  await expect.poll(() => Math.abs(across(name!) - start)).toBeGreaterThan(5);
});

test('another fight has a replay of its own, and the bar leaves the focus where it is', async () => {
  const show = await open();
  await tab('Replay').click();
  await userEvent.keyboard('{Tab}');
  await moments.getByRole('button', { name: 'died' }).first().click();
  const elsewhere = page.getByRole('button', { name: 'Another fight' });
  await elsewhere.click();
  await show({ ...fight, sourceKey: 'b'.repeat(64), startedAt: 1 });
  await expect.element(bar).toHaveTextContent('0:00 / 1:0');
  await expect.element(elsewhere).toHaveFocus();

  const search = page.getByRole('textbox', { name: 'Find a fight' });
  await search.click();
  await show({ ...fight, detail: null });
  await expect.element(bar).not.toBeInTheDocument();
  await show(fight);
  await expect.element(bar).toBeVisible();
  await expect.element(search).toHaveFocus();
});

test('without places, or while it is still fought, a fight has no replay', async () => {
  const show = await open();
  await tab('Replay').click();
  await show({ ...fight, live: true });
  await expect.element(page.getByText('This fight is still going')).toBeVisible();
  await expect.element(bar).not.toBeInTheDocument();
  const { replay: _, ...placeless } = fight.detail;
  await show({ ...fight, detail: placeless });
  await expect.element(page.getByText('No positions for this fight')).toBeVisible();
  await expect.element(tab('Replay')).not.toBeInTheDocument();
});

test('figures follow a replay on the timeline, and its end gives the focus back', async () => {
  await open();
  await tab('Timeline').click();
  const range = page.getByRole('region', { name: 'Analysis time range' });
  await range.getByRole('button', { name: 'Replay' }).click();
  await bar.getByRole('button', { name: 'Pause' }).click();
  const chart = page.getByRole('application');
  chart.element().focus();
  await userEvent.keyboard('{Home}{PageDown}{Enter}');
  await expect.element(bar).toHaveTextContent('0:07 /');
  await expect.element(page.getByText('So far').first()).toBeVisible();
  const shade = () => document.querySelector('[data-playhead]')!.getBoundingClientRect();
  expect(shade().x).toBeGreaterThan(chart.element().getBoundingClientRect().x + 60);
  await bar.getByRole('button', { name: 'Exit' }).click();
  await expect.element(range.getByRole('button', { name: 'Replay' })).toHaveFocus();
  await expect.element(range).toHaveTextContent('0:00 to 1:0');
});
