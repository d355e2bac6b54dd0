import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import './ui.css';
import { Choice, Group, Help, Row, SwitchRow, Toggles } from './dense-controls';

const MINUTES = [1, 5, 10, 15, 30].map((value) => ({ value, label: `${value} min` }));

test('a choice lights one pill and tells every press', async () => {
  const onChange = vi.fn();
  const view = await render(
    <Choice label="Warning" value={5} options={MINUTES} onChange={onChange} />,
  );
  const lit = page.getByRole('button', { pressed: true });
  await expect.element(lit).toHaveTextContent('5 min');
  await userEvent.tab();
  await userEvent.tab();
  await userEvent.keyboard(' ');
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  expect(onChange.mock.calls).toEqual([[5], [10]]);
  await view.rerender(<Choice label="Warning" value={7} options={MINUTES} onChange={onChange} />);
  expect(lit.elements()).toEqual([]);
});

test('toggles light what their owner holds', async () => {
  const onToggle = vi.fn();
  await render(<Toggles label="Warning" values={[]} options={MINUTES} onToggle={onToggle} />);
  await page.getByRole('button', { name: '10 min' }).click();
  expect(onToggle.mock.calls).toEqual([[10]]);
  expect(page.getByRole('button', { pressed: true }).elements()).toEqual([]);
});

test('a rail without room wraps its pills', async () => {
  await render(
    <div style={{ width: 120 }}>
      <Choice label="Warning" value={5} options={MINUTES} onChange={() => {}} />
    </div>,
  );
  const rail = page.getByRole('group', { name: 'Warning' }).element();
  expect(rail.scrollWidth).toBe(rail.clientWidth);
  expect(rail.clientHeight).toBeGreaterThan(48);
});

test('a help text describes its switch, and sits right under a row alone', async () => {
  await render(
    <Group title="Alerts">
      <SwitchRow name="Sound" help="Plays once." checked={false} onChange={() => {}} />
      <Help>About all of them.</Help>
      <SwitchRow name="Flash" checked onChange={() => {}} />
      <Row name="Bare" />
      <Help group>About the group.</Help>
    </Group>,
  );
  await expect
    .element(page.getByRole('switch', { name: 'Sound' }))
    .toHaveAccessibleDescription('Plays once.');
  await expect
    .element(page.getByRole('switch', { name: 'Flash' }))
    .not.toHaveAttribute('aria-describedby');
  const margins = page
    .getByRole('paragraph')
    .elements()
    .map((help) => getComputedStyle(help).marginTop);
  expect(margins).toEqual(['-8px', '0px', '0px']);
});
