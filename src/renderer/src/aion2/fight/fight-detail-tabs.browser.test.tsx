import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../ui/ui.css';
import type { FightFocus } from '@/shared/fights/aion2-fight-entries';
import { partyFight } from '../../../../../tests/support/party-fight';
import { CATALOG } from '../../../../../tests/support/saved-fights';
import { TooltipProvider } from '../../ui/flat/tooltip';
import { FightDetailTabs } from './fight-detail-tabs';

type Props = Partial<Parameters<typeof FightDetailTabs>[0]>;

const fight = partyFight({ durationMs: 60_000 });
const other = { ...fight, sourceKey: 'b'.repeat(64), startedAt: fight.startedAt! + 1 };
const [, second, third] = fight.members;

beforeEach(() => localStorage.clear());

async function open(props: Props = {}) {
  const tree = (next: Props) => (
    <TooltipProvider>
      <div style={{ width: 720 }}>
        <FightDetailTabs fight={fight} catalog={CATALOG} {...next} />
      </div>
    </TooltipProvider>
  );
  const screen = await render(tree(props));
  return (next: Props) => screen.rerender(tree(next));
}

const chip = (name: string | null) =>
  page.getByRole('list', { name: 'Player' }).getByRole('button', { name: name! });
const tab = (name: string) => page.getByRole('tab', { name, exact: true });

function focus(fields: Partial<FightFocus> = {}): FightFocus {
  const { scope, sourceKey, startedAt } = fight;
  return { scope, sourceKey, startedAt: startedAt!, ...fields };
}

test('a player and a sample stay chosen for the fight, also when it is saved', async () => {
  const show = await open({ fight: { ...fight, sourceKey: 'live', live: true } });
  await chip(third!.name).click();
  await tab('Timeline').click();
  await expect.element(page.getByRole('application')).toBeVisible();
  (page.getByRole('application').element() as HTMLElement).focus();
  await userEvent.keyboard('{Home}{ArrowRight}{Enter}');
  const sample = page.getByText(/^Selected 0:01 · /);
  await show({ fight });
  await expect.element(chip(third!.name)).toHaveAttribute('aria-pressed', 'true');
  await expect.element(sample).toBeVisible();
  await show({ fight: other });
  await expect.element(chip(third!.name)).toHaveAttribute('aria-pressed', 'false');
  await expect.element(sample).not.toBeInTheDocument();
});

test('a request opens its tab and player once', async () => {
  const asked = focus({ sourceKey: 'live', tab: 'targets', actorKey: second!.key });
  const show = await open({ focus: asked, sequence: 1 });
  await expect.element(tab('Targets')).toHaveAttribute('aria-selected', 'true');
  await expect.element(tab('Targets')).toBeInViewport({ ratio: 1 });
  await expect.element(chip(second!.name)).toHaveAttribute('aria-pressed', 'true');
  await tab('Hits').click();
  await show({ focus: asked, sequence: 1 });
  await expect.element(tab('Hits')).toHaveAttribute('aria-selected', 'true');
  await show({ focus: focus({ startedAt: 5, tab: 'targets' }), sequence: 2 });
  await expect.element(tab('Damage')).toHaveAttribute('aria-selected', 'true');
  await expect.element(chip(second!.name)).toHaveAttribute('aria-pressed', 'false');
});

test('Compare can be asked for where it is not offered', async () => {
  const show = await open({ focus: focus({ tab: 'compare' }) });
  await expect.element(page.getByText('Nothing to compare here')).toBeVisible();
  await expect.element(tab('Compare')).not.toBeInTheDocument();
  await show({ comparison: <p>Side by side</p> });
  await expect.element(tab('Compare')).toBeVisible();
  await expect.element(page.getByText('Side by side')).toBeVisible();
});

test('a fight without a detail says why', async () => {
  const bare = { ...fight, detail: null };
  const show = await open({ fight: bare });
  await expect.element(page.getByText('No detailed statistics were saved')).toBeVisible();
  await show({ fight: { ...bare, hasDetail: true } });
  await expect.element(page.getByText('Saved detail will appear')).toBeVisible();
  expect(page.getByRole('tab').elements()).toHaveLength(0);
});

test('a running fight is not said to lack its skills as soon as it is looked at', async () => {
  const running = { ...fight, detail: null, sourceKey: 'live', live: true };
  const show = await open({ fight: { ...running, durationMs: 60_000 } });
  const reason = 'Skill detail is not available for this fight yet.';
  await expect.element(page.getByRole('status', { name: reason })).toBeVisible();
  expect(page.getByText(reason).query()).toBeNull();
  await show({ fight: { ...running, durationMs: 66_000 } });
  await expect.element(page.getByText(reason)).toBeVisible();
});

test('tabs with nothing to tell are dimmed, and open all the same', async () => {
  const show = await open({ fight: partyFight({ detail: { experimental: undefined } }) });
  const colour = (name: string) => getComputedStyle(tab(name).element()).color;
  expect(colour('Defense')).not.toBe(colour('Targets'));
  await tab('PvP').click();
  await expect.element(page.getByText('This fight predates')).toBeVisible();
  await show({});
  await expect.poll(() => colour('Defense')).toBe(colour('Targets'));
});

test('skills sort by any column and unfold into their parts', async () => {
  await open();
  const table = page.getByRole('table', { name: 'Player skills' });
  const names = () =>
    table
      .getByRole('rowheader')
      .elements()
      .map((head) => head.textContent);
  await expect.element(table).toBeVisible();
  const byDamage = names();
  await table.getByRole('button', { name: 'Sort by Damage' }).click();
  expect(names()).toEqual(byDamage.toReversed());
  await table.getByRole('button', { name: 'Sort by Skill' }).click();
  expect(names()).toEqual(byDamage.toSorted((one, next) => one!.localeCompare(next!)));
  await expect
    .element(table.getByRole('columnheader', { name: 'Skill' }))
    .toHaveAttribute('aria-sort', 'ascending');

  await table.getByRole('button', { name: /^Show direct and DoT damage/ }).click();
  expect(names()).toEqual(expect.arrayContaining(['Direct', 'DoT']));
  await userEvent.keyboard('{Enter}');
  expect(names()).not.toContain('Direct');
});
