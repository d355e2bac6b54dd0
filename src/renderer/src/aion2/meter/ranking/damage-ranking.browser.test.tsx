import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../ui/ui.css';
import { TooltipProvider } from '../../../ui/flat/tooltip';
import { DamageRanking, type DamageRankingProps, type RankingMember } from './damage-ranking';

function member(key: string, damage: number | null, fields: Partial<RankingMember> = {}) {
  return {
    key,
    name: key,
    classId: 'ranger',
    damage,
    dps: damage && damage / 10,
    share: damage && damage / 100,
    bar: damage ? damage / 10 : 0,
    combatPower: 45_000,
    serverId: 1301,
    level: 40,
    ...fields,
  };
}

async function show(props: DamageRankingProps, width = 600) {
  const tree = (next: DamageRankingProps) => (
    <TooltipProvider delay={0}>
      <div style={{ width }}>
        <DamageRanking {...next} />
      </div>
    </TooltipProvider>
  );
  const screen = await render(tree(props));
  return {
    container: screen.container,
    rerender: (next: Partial<DamageRankingProps>) => screen.rerender(tree({ ...props, ...next })),
  };
}

const list = page.getByRole('list');
const rows = page.getByRole('listitem');

function names(container: Element) {
  return [...container.querySelectorAll('li:not([inert]) [data-row-name]')].map(
    (name) => name.textContent,
  );
}

test('shows who did how much, and hides other names when asked', async () => {
  const members = [
    member('Aria', 1000, { own: true }),
    member('Bo', 500, { classId: 'elementalist' }),
    member('Cy', null, { name: null, classId: null, combatPower: 0 }),
    member(':others', 90, { name: 'Others', others: true, classId: null }),
  ];
  const { container, rerender } = await show({ members });
  await expect.element(list).toHaveAccessibleName('Party ranking');
  await expect.element(rows.nth(0)).toHaveTextContent(/^AriaCombat power 45\.0k100\/s10\.0%1k$/);
  await expect.element(rows.nth(2)).toHaveTextContent(/^Unknown playerCombat power ———$/);
  await expect.element(rows.nth(3)).toHaveTextContent(/^Others9\/s0\.9%90$/);
  await expect.element(rows.nth(2).getByRole('img')).toHaveAccessibleName('Class unknown');

  await rerender({ hideOtherNames: true, lobby: true });
  expect(names(container)).toEqual(['Aria', 'Spiritmaster', 'Player', 'Others']);
  await expect.element(rows.nth(0)).toHaveTextContent('Lv 40 · Siel');
  expect(rows.nth(1).element().textContent).not.toContain('Siel');
  await rows.nth(1).hover();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent(/^Spiritmaster50 DPS/);
});

test('rows, scores and deaths can be chosen, and tell more when looked at', async () => {
  const onSelect = vi.fn();
  const onScoreChange = vi.fn();
  const inspect = vi.fn();
  await show({
    members: [member('Aria', 1000), member(':others', 10, { name: 'Others', others: true })],
    onSelect,
    onScoreChange,
    deaths: { count: () => 3, inspect },
    rowHint: () => 'You took none of it',
  });
  const row = page.getByRole('button', { name: 'Inspect Aria' });
  await row.hover();
  const tip = page.getByText('100 DPS · 1,000 damage');
  await expect.element(tip).toBeVisible();
  await expect.element(page.getByText('You took none of it')).toBeVisible();
  // The rows that it covers can still be pressed.
  const { x, y } = tip.element().getBoundingClientRect();
  expect(tip.element()).not.toBe(document.elementFromPoint(x + 1, y + 1));
  await row.click();
  await page.getByRole('button', { name: 'See when Aria died' }).click();
  await page.getByRole('button', { name: 'Combat power 45.0k. Show gear score' }).click();
  expect(onSelect.mock.calls).toEqual([['Aria']]);
  expect(inspect.mock.calls).toEqual([['Aria']]);
  expect(onScoreChange.mock.calls).toEqual([['itemLevel']]);
  expect(page.getByRole('button', { name: 'Inspect Others' }).elements()).toEqual([]);
});

test('names keep their room: first the totals give way, then the scores', async () => {
  const members = [member('Bartholomaeus the Magnificent', 1_234_567)];
  const parts = () => [list.element().dataset.total, list.element().dataset.score].join();
  const { container } = await show({ members }, 500);
  const box = container.querySelector<HTMLElement>('div')!;
  expect(parts()).toBe('fits,fits');
  box.style.width = '262px';
  await expect.poll(parts).toBe('aside,fits');
  box.style.width = '190px';
  await expect.poll(parts).toBe('aside,aside');
  box.style.width = '500px';
  await expect.poll(parts).toBe('fits,fits');
});

test.each([
  ['totals of different widths', 281, [123_400_000, 121_280_000], undefined],
  ['two chips in a row', 290, [9_000_000, 8_000_000], 123_456],
])('a row’s parts don’t come and go by themselves: %s', async (_case, width, damage, remaining) => {
  const health = remaining && { remaining, observedAt: Date.now(), stale: false };
  const fields = { combatPower: 400_000, share: 20, ...(health && { health }) };
  const members = [
    member('Mirabelleduclair', damage[0]!, { ...fields, dps: damage[0]! / 1500 }),
    member('Kestrelheart', damage[1]!, { ...fields, dps: damage[1]! / 1500 }),
  ];
  await show({ members, onScoreChange: () => {}, onSelect: () => {} }, width);
  const seen = new Set<string>();
  for (let frame = 0; frame < 12; frame++) {
    await new Promise(requestAnimationFrame);
    if (frame > 3) seen.add([list.element().dataset.total, list.element().dataset.score].join());
  }
  expect(seen.size).toBe(1);
});

test('the last figures have their order in the end, however soon they came', async () => {
  const { container, rerender } = await show({ members: [member('Aria', 1000), member('Bo', 1)] });
  await rerender({ members: [member('Bo', 2000), member('Aria', 1000)] });
  expect(names(container)).toEqual(['Aria', 'Bo']);
  await expect.poll(() => names(container)).toEqual(['Bo', 'Aria']);
});

test('rows slide to their new places; who leaves fades out where it stood', async () => {
  const members = [member('Aria', 1000), member('Bo', 500), member('Cy', 100)];
  const { container, rerender } = await show({ members });
  // The first frame tells how high the rows are.
  for (const _ of members) await new Promise(requestAnimationFrame);
  const animate = vi.spyOn(Element.prototype, 'animate');
  const motions = () =>
    animate.mock.calls.map(([frames], call) => {
      const row = animate.mock.contexts[call] as HTMLElement;
      return [row.querySelector('[data-row-name]')?.textContent, frames, row.style.transform];
    });
  const slide = (pixels: number) => [
    { transform: `translateY(${pixels}px)` },
    { transform: 'none' },
  ];

  // Another basis is another ranking, whose order holds at once.
  await rerender({ basis: 'total', members: [member('Cy', 2000), ...members.slice(0, 1)] });
  expect(names(container)).toEqual(['Cy', 'Aria']);
  expect(motions()).toEqual([
    ['Bo', { opacity: [1, 0] }, 'translateY(29px)'],
    ['Cy', slide(58), ''],
    ['Aria', slide(-29), ''],
  ]);
  await expect.poll(() => container.querySelector('li[inert]')).toBeNull();

  animate.mockClear();
  await rerender({ still: true, basis: 'still', members: members.slice(1) });
  expect(names(container)).toEqual(['Bo', 'Cy']);
  expect(container.querySelector('li[inert]')).toBeNull();
  expect(animate).not.toHaveBeenCalled();
  animate.mockRestore();
});

test('a tooltip opens with the keyboard too', async () => {
  await show({ members: [member('Aria', 1000)], onSelect: () => {} });
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByText('100 DPS · 1,000 damage')).toBeVisible();
});
