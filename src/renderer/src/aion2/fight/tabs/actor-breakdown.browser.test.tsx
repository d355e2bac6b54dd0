import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../ui/ui.css';
import { observedSeconds } from '@/lib/aion2-combat/intervals';
import type { ActorDetail } from '@/shared/fights/aion2-combat-detail';
import { createMouse, middleOf } from '../../../../../../tests/support/mouse';
import { partyFight } from '../../../../../../tests/support/party-fight';
import { CATALOG } from '../../../../../../tests/support/saved-fights';
import { TooltipProvider } from '../../../ui/flat/tooltip';
import { ActorBreakdown } from './actor-breakdown';

const fight = partyFight({ durationMs: 90_000 });
const { detail } = fight;
const [actor] = detail.actors;
const whole = { start: 0, end: observedSeconds(detail) };

beforeEach(() => localStorage.clear());

async function open(props: Partial<Parameters<typeof ActorBreakdown>[0]>) {
  const tree = (next: typeof props) => (
    <TooltipProvider delay={0}>
      <div style={{ width: 700 }}>
        <ActorBreakdown
          fight={fight}
          detail={detail}
          catalog={CATALOG}
          actor={actor!}
          tab="skills"
          interval={whole}
          {...next}
        />
      </div>
    </TooltipProvider>
  );
  const screen = await render(tree(props));
  return (next: typeof props) => screen.rerender(tree(next));
}

const text = (shown: string | RegExp) => page.getByText(shown);
const cast = (atMs: number) => ({ atMs, skillCode: 11_050_000, kind: 'cast', remainingMs: 12_000 });
const casting = (...times: number[]) =>
  ({ ...actor!, skillActions: times.map(cast) }) as ActorDetail;

test('the rotation pans by dragging and names the cast under the pointer', async () => {
  await open({ tab: 'rotation', actor: casting(-7000, 1000, 65_430) });
  await expect.element(text(/^0:00 to 0:\d\d of 1:29 · drag to pan$/)).toBeVisible();
  const mouse = createMouse();
  await mouse.moveTo(middleOf(document.querySelector('[data-cast-at="1000"]')!));
  await expect.element(text(/ · 0:01.0 · cast 2 of 3$/)).toBeVisible();
  await mouse.moveBy({ x: 240 });
  await expect.element(text(/drag to pan$/)).toBeVisible();

  await mouse.press();
  await mouse.moveBy({ x: -200 });
  await mouse.release();
  await mouse.moveBy({ x: 100 });
  const strip = document.querySelector('.cursor-grab')!;
  expect(strip.scrollLeft).toBe(200);
  await expect.element(text(/^0:03 to/)).toBeVisible();

  // A press on the scroll bar captures nothing, and nothing tells of its end.
  strip.dispatchEvent(new PointerEvent('pointerdown', { pointerId: 1, bubbles: true }));
  await mouse.moveBy({ x: -50 });
  expect(strip.scrollLeft).toBe(200);
});

test.each([
  [undefined, 'No cast timing was saved for this fight.'],
  [[], 'No casts were recorded.'],
])('with the casts %j, the rotation says why it is empty', async (skillActions, reason) => {
  await open({ tab: 'rotation', actor: { ...actor!, skillActions } });
  await expect.element(text(reason)).toBeVisible();
  const gaps = text('Cooldown gaps and unused ready time').elements();
  expect(gaps).toHaveLength(skillActions ? 1 : 0);
});

test('the cast timeline measures from the cast before, and stays when it is closed', async () => {
  await open({ tab: 'rotation', actor: casting(-2000, 1000, 4500) });
  const summary = text('Cooldown gaps and unused ready time');
  const timeline = page.getByRole('region', { name: 'Skill cast timeline' });
  expect(timeline.elements()).toHaveLength(0);
  await summary.click();
  await expect.element(timeline.getByText('-2.00s', { exact: true })).toBeVisible();
  await expect.element(timeline.getByText(/^3 activations · 0.02 post-pull\/s$/)).toBeVisible();
  await timeline.getByRole('button', { name: /activation at 4.50s$/ }).click();
  const status = timeline.getByRole('status');
  await expect.element(status).toHaveTextContent('Gap since previous activation: 3.50s.');
  await summary.click();
  await summary.click();
  await expect.element(status).toBeVisible();

  await timeline.getByRole('checkbox', { name: 'Cooldown starts only' }).click();
  expect(status.elements()).toHaveLength(0);
  await expect.element(timeline.getByText(/^3 cooldown starts/)).toBeVisible();
});

test('a skill stays unfolded beside the party, however the table is sorted', async () => {
  const show = await open({});
  await text('Compare with the party').click();
  const table = page.getByRole('table', { name: 'Skill damage and party modifier comparison' });
  const names = () =>
    table
      .getByRole('rowheader')
      .elements()
      .map(({ textContent }) => textContent);
  await expect.element(table).toBeVisible();
  expect(names()[0]).toBe('Party total / rates');
  await table.getByRole('button', { name: /^Show direct and DoT damage of/ }).click();
  await table.getByRole('button', { name: 'Sort by Skill' }).click();
  const joined = names().findIndex((name) => name?.endsWith('+ DoT'));
  expect(names().slice(joined + 1, joined + 3)).toEqual(['Direct', 'DoT']);
  await table.getByRole('button', { name: 'Sort by Damage' }).click();
  await expect
    .element(table.getByRole('columnheader', { name: 'Damage' }))
    .toHaveAttribute('aria-sort', 'descending');
  expect(names()).toEqual(expect.arrayContaining(['Direct', 'DoT']));

  await show({ detail: { ...detail, hitFlags: undefined } });
  await expect.element(table.getByText('No comparison').first()).toBeVisible();
});

test('effects of a part of the fight stand below what was done in it', async () => {
  const show = await open({ tab: 'buffs' });
  const figures = text(/^This player's selected window/);
  await expect.element(page.getByRole('list', { name: 'Effects' })).toBeVisible();
  expect(figures.elements()).toHaveLength(0);
  await show({ tab: 'buffs', interval: { start: 10, end: 30 } });
  await expect.element(figures).toHaveTextContent(/ DPS · \d+\.\d% of captured damage$/);
  const untimed = { ...actor!, timeline: [] };
  const actors = [untimed, ...detail.actors.slice(1)];
  await show({ tab: 'buffs', interval: { start: 10, end: 30 }, detail: { ...detail, actors } });
  await expect.element(figures).toHaveTextContent(/ · — damage · — DPS$/);
});

test('lanes tell the keyboard about their casts', async () => {
  await open({ tab: 'rotation', actor: casting(1000, 65_430) });
  await expect.element(page.getByRole('list', { name: 'Skill rotation' })).toBeVisible();
  await userEvent.tab();
  await expect
    .element(page.getByRole('tooltip'))
    .toHaveTextContent(/ · 2 casts\s*First 0:01.0 · last 1:05.4$/);
});
