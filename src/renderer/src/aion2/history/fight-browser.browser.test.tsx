import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../ui/ui.css';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { FightList } from '../../../../../tests/support/fight-list';
import { savedFights } from '../../../../../tests/support/saved-fights';

const list = () => page.getByRole('list', { name: 'Fights on this PC', exact: true });
const pane = () => page.getByRole('region', { name: 'Fight' });
const rows = () =>
  [...list().element().children].map((item) => item.textContent).filter((text) => text !== '');

/** An evening of fights, the running one first. */
function evening(): MeterFight[] {
  const [last, ...others] = savedFights(9);
  return [{ ...last!, sourceKey: 'live', live: true }, ...others];
}

async function show(fights = evening(), { width = 1000, height = 700, ...props } = {}) {
  const view = (sequence: number) => (
    <div style={{ width, height, display: 'flex' }}>
      <FightList fights={fights} sequence={sequence} {...props} />
    </div>
  );
  const { rerender } = await render(view(1));
  return (sequence: number) => rerender(view(sequence));
}

beforeEach(() => page.viewport(1280, 800));

test('a run opens with its fights, and gives way to one of them', async () => {
  await show();
  const run = list().getByRole('button', { name: /^Krao Cave/ });
  await expect.element(run).toHaveTextContent('14:29 · 2/3 bosses · 1 wipe');
  await run.click();
  await expect.element(run).toHaveAttribute('aria-current', 'true');
  await expect.element(pane().getByRole('heading', { name: 'Krao Cave' })).toBeVisible();

  const tries = page.getByRole('list', { name: 'Krao Cave tries' });
  await expect
    .element(tries)
    .toHaveTextContent(/Try 1.*Killtry 2.*Wipetry 1.*Kill.*1 trash fight$/);
  await tries.getByRole('button', { name: '1 trash fight' }).click();
  const [trash] = page.getByRole('list', { name: 'Trash fights' }).getByRole('button').all();
  await trash!.click();
  await expect.element(trash!).toHaveAttribute('aria-current', 'true');
  await expect.element(run).not.toHaveAttribute('aria-current');
  await expect.element(run).toHaveAttribute('aria-expanded', 'true');
});

test('filters narrow the list, and reset together', async () => {
  await show();
  const search = page.getByRole('searchbox');
  await search.fill('kernon');
  await expect.poll(rows).toHaveLength(2);
  expect(rows()[0]).toContain('Live');
  expect(rows()[1]).toContain('Kernon of the West');
  await page.getByRole('radio', { name: 'Practice' }).click();
  await expect.poll(rows).toHaveLength(1);
  await page.getByLabelText('Class', { exact: true }).selectOptions('Gladiator');
  await page.getByText('Date filters').click();
  await page.getByLabelText('Through').fill('2020-01-31');
  await expect.element(page.getByText('Date filters · active')).toBeVisible();

  await page.getByRole('button', { name: 'Reset' }).click();
  await expect.poll(rows).toHaveLength(5);
  await expect.element(search).toHaveValue('');
  await expect.element(page.getByText('Date filters', { exact: true })).toBeVisible();
  await expect.element(page.getByRole('radio', { name: 'All' })).toBeChecked();
});

test('a reset drops a search that is still being typed', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await show();
  const before = rows();
  await page.getByRole('searchbox').fill('nobody');
  await page.getByRole('button', { name: 'Reset' }).click();
  vi.advanceTimersByTime(1000);
  await expect.element(page.getByRole('searchbox')).toHaveValue('');
  expect(rows()).toEqual(before);
});

test('a choice that the list no longer has stays on offer', async () => {
  const { rerender } = await render(<FightList fights={evening()} />);
  const target = page.getByLabelText('Target', { exact: true });
  await target.selectOptions('Kernon of the West');
  const chosen = (target.element() as HTMLSelectElement).value;
  await rerender(<FightList fights={[]} />);
  await expect.element(list()).toHaveTextContent('No fights match these filters.');
  await expect.element(target).toHaveValue(chosen);
  expect(target.element().children).toHaveLength(2);
});

test('where it is narrow, the list and the open fight take turns', async () => {
  const navigate = await show(evening(), { width: 700 });
  await expect.element(list()).toBeVisible();
  await list()
    .getByRole('button', { name: /Kernon/ })
    .click();
  await expect.element(list()).not.toBeInTheDocument();

  const picker = pane().getByRole('button', { name: /^Kernon of the West/ });
  await expect.element(picker).toHaveFocus();
  await picker.click();
  const options = page.getByRole('option');
  await expect.element(options.nth(3)).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.element(options.first()).toHaveFocus();
  await userEvent.keyboard('{End}{ArrowUp}{Enter}');
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();

  await picker.click();
  await page.getByRole('button', { name: 'All fights and filters' }).click();
  await expect.element(list()).toBeVisible();
  await navigate(2);
  await expect.element(pane()).toBeVisible();
});

test('in a low window, the list keeps room for two fights', async () => {
  await show(evening(), { height: 280 });
  const [first, second] = list().getByRole('button').all();
  await second!.click();
  await expect.element(first!).toBeInViewport({ ratio: 0.9 });
  await expect.element(second!).toBeInViewport({ ratio: 0.9 });
});

test('history is cleared by a second press', async () => {
  const onClear = vi.fn(async () => {});
  await show(evening(), { onClear } as object);
  await page.getByRole('button', { name: 'Clear history' }).click();
  expect(onClear).not.toHaveBeenCalled();
  await page
    .getByRole('button', { name: 'Click again to delete 8 fights. Favorites stay.' })
    .click();
  expect(onClear).toHaveBeenCalledOnce();
  await expect.element(page.getByRole('button', { name: 'History cleared' })).toBeEnabled();
});

test('a failed clear says so', async () => {
  await show(evening(), { onClear: () => Promise.reject(new Error('disk')) } as object);
  await page.getByRole('button', { name: 'Clear history' }).click();
  await page.getByRole('button', { name: /^Click again/ }).click();
  const status = page.getByText('Could not clear your fights. Try again.');
  await expect.element(status).toBeVisible();
  await page.getByRole('button', { name: 'Clear history' }).click();
  await expect.element(status).not.toBeInTheDocument();
});

test('a tip shows for what the pointer rests on', async () => {
  await show();
  await list().getByText('Kill').first().hover();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('The boss died');
  await list().getByText('Own', { exact: true }).hover();
  await expect.element(page.getByRole('tooltip')).not.toBeInTheDocument();
});

test('of hundreds of fights, only those near the view are drawn, in any order', async () => {
  await show(savedFights(500), { paginated: true } as object);
  const scroller = list().element();
  expect(scroller.children).toHaveLength(500);
  scroller.scrollTop = scroller.scrollHeight;
  await expect.poll(() => scroller.lastElementChild?.textContent).not.toBe('');
  expect(rows().length).toBeLessThan(100);

  const newest = scroller.firstElementChild?.textContent;
  await page.getByRole('radio', { name: 'Oldest' }).click();
  await expect.poll(() => scroller.firstElementChild?.textContent).not.toBe(newest);
  expect(rows().length).toBeLessThan(100);
});
