import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../ui.css';
import { CartesianChart, type CartesianChartProps, type ChartPlotArea } from './chart';

interface Second {
  at: number;
  damage: number;
  died?: number;
}

const SECONDS: Second[] = [
  { at: 0, damage: 100 },
  { at: 30, damage: 300, died: 300 },
  { at: 60, damage: 200 },
];

async function open(props: Partial<CartesianChartProps<Second>> = {}) {
  const plot = vi.fn<(area: ChartPlotArea) => void>();
  await render(
    <div style={{ width: 640, marginLeft: 'auto' }}>
      <CartesianChart
        data={SECONDS}
        x={({ at }) => at}
        series={[
          { key: 'damage', value: ({ damage }) => damage },
          { key: 'died', value: ({ died }) => died, points: true },
        ]}
        config={{ damage: { label: 'Damage' }, died: { label: <b>Died</b> } }}
        continuous
        height={260}
        ariaLabel="Fight"
        onPlotArea={plot}
        {...props}
      />
    </div>,
  );
  const chart = page.getByRole('application', { name: 'Fight' });
  await expect.poll(() => plot.mock.lastCall).toBeDefined();
  const area = plot.mock.lastCall![0];
  const at = (second: number) => ({ position: { x: area.xPosition(second), y: area.y + 20 } });
  return { chart, area, at };
}

const tooltip = () => document.querySelector<HTMLElement>('[popover]');

test('the pointer shows what is known of the nearest row', async () => {
  const { chart, at } = await open({
    tooltipTitle: (row) => `Second ${row.at}`,
    tooltipDetails: (row) => <i>{row.damage} in all</i>,
  });
  await userEvent.hover(chart, at(27));
  expect(tooltip()?.textContent).toBe('Second 30Damage300Died300300 in all');
  await userEvent.hover(chart, at(59));
  expect(tooltip()?.textContent).not.toContain('Died');
  expect(tooltip()!.getBoundingClientRect().right).toBeLessThan(window.innerWidth);
  await userEvent.unhover(chart);
  expect(tooltip()).toBeNull();
});

test('a row is picked by pointer or keys, and nothing beside the plot', async () => {
  const onSelect = vi.fn();
  const { chart, at } = await open({ onSelect });
  await userEvent.click(chart, { position: { x: 2, y: 250 } });
  expect(onSelect).not.toHaveBeenCalled();
  await userEvent.click(chart, at(31));
  expect(onSelect).toHaveBeenLastCalledWith(SECONDS[1]);
  await userEvent.keyboard('{End}{ArrowLeft}{ArrowLeft}{ArrowLeft}{Enter}');
  expect(onSelect).toHaveBeenLastCalledWith(SECONDS[0]);
  expect(chart.element().querySelector('[aria-live]')?.textContent).toBe('0, Damage: 100');
  await userEvent.keyboard('{Escape}{Enter}');
  expect(onSelect).toHaveBeenCalledTimes(2);
});

test('an axis has no label twice', async () => {
  const series = [{ key: 'damage', value: () => 0 }];
  const { chart } = await open({ series, axes: { y: { format: (value) => value.toFixed(0) } } });
  const labels = [...chart.element().querySelectorAll('text')].map(
    ({ textContent }) => textContent,
  );
  expect(labels.slice(0, 2)).toEqual(['0', '1']);
  expect(labels.filter((label) => label === '1')).toHaveLength(1);
});

test('the legend takes its height from the chart', async () => {
  const { chart, area } = await open({ legend: true });
  expect(chart.element().clientHeight).toBe(232);
  expect(area.y + area.height).toBeLessThan(232);
  await expect.element(page.getByRole('listitem').filter({ hasText: 'Died' })).toBeVisible();
});

test('lines break where a value is missing, unless they are told to go on', async () => {
  const data = [1, null, 3, 4].map((damage, at) => ({ at, damage: damage as number }));
  const value = ({ damage }: Second) => damage;
  const { chart } = await open({
    data,
    series: [
      { key: 'broken', value },
      { key: 'whole', value, connectNulls: true },
    ],
  });
  const parts = [...chart.element().querySelectorAll('path[fill="none"]')].map(
    (path) => path.getAttribute('d')?.match(/M/g)?.length,
  );
  expect(parts).toEqual([2, 1]);
});
