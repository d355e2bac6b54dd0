import { Activity } from 'react';
import { type CheckboxGroup, checkbox } from 'tessel/core/components/checkbox/checkbox';
import type { Checked } from 'tessel/core/foundation/forms/toggle-control';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Checkbox, CheckboxGroupContext, CheckboxIndicator, type CheckboxProps } from './checkbox';
import type { PrimitiveHandle } from './primitive';

function Box(props: CheckboxProps) {
  return (
    <Checkbox aria-label="Recap" style={{ width: 20, height: 20 }} {...props}>
      <CheckboxIndicator data-testid="mark">x</CheckboxIndicator>
    </Checkbox>
  );
}

const box = page.getByRole('checkbox', { name: 'Recap' });
const mark = page.getByTestId('mark');

test('an indeterminate checkbox becomes checked, and submits then', async () => {
  await render(
    <form>
      <Box defaultChecked="indeterminate" name="recap" value="yes" />
    </form>,
  );
  const sent = () => [...new FormData(document.querySelector('form')!)];
  const input = document.querySelector<HTMLInputElement>('input')!;
  await expect.element(box).toHaveAttribute('aria-checked', 'mixed');
  await expect.element(mark).toHaveAttribute('data-indeterminate');
  expect([input.indeterminate, sent()]).toEqual([true, []]);
  await userEvent.click(box);
  await expect.element(box).toBeChecked();
  expect([input.indeterminate, sent()]).toEqual([false, [['recap', 'yes']]]);
});

test('a label presses it once, and a reset brings the start back', async () => {
  const onCheckedChange = vi.fn();
  await render(
    <form>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the checkbox is the control */}
      <label>
        Send <Box aria-label={undefined} defaultChecked onCheckedChange={onCheckedChange} />
      </label>
      <button type="reset">Reset</button>
    </form>,
  );
  await userEvent.click(page.getByText('Send'));
  await userEvent.click(page.getByText('Reset'));
  await expect.element(page.getByRole('checkbox', { name: 'Send' })).toBeChecked();
  expect(onCheckedChange.mock.calls).toMatchObject([
    [false, { reason: 'press' }],
    [true, { reason: 'reset' }],
  ]);
});

function Fading({ hidden, ...props }: CheckboxProps & { hidden?: boolean }) {
  return (
    <Activity mode={hidden ? 'hidden' : 'visible'}>
      <style>
        {'[data-testid=mark] { transition: opacity 200ms } [data-ending-style] { opacity: 0 }'}
      </style>
      <Box {...props} />
    </Activity>
  );
}

test('the mark leaves after its exit', async () => {
  await render(<Fading defaultChecked />);
  expect(mark.element().hasAttribute('data-starting-style')).toBe(false);
  await userEvent.click(box);
  await expect.element(mark).toHaveAttribute('data-ending-style');
  await expect.element(mark).toHaveAttribute('data-unchecked');
  await expect.element(mark).not.toBeInTheDocument();
});

test('a mark that was hidden during its exit does not come back', async () => {
  const { rerender } = await render(<Fading defaultChecked />);
  await userEvent.click(box);
  await rerender(<Fading hidden />);
  await rerender(<Fading />);
  await expect.element(box).toBeVisible();
  await expect.element(mark).not.toBeInTheDocument();
});

/** A group of two, as small as one can be. */
function createGroup(all: string[]): CheckboxGroup & { values: Set<string> } {
  const values = new Set<string>();
  const listeners = new Set<() => void>();
  const set = (value: string, checked: boolean) => {
    if (checked) values.add(value);
    else values.delete(value);
  };
  const tell = () => {
    for (const listener of listeners) listener();
    return true;
  };
  return {
    values,
    name: 'areas',
    checked: (value) => values.has(value),
    parentChecked: (): Checked =>
      values.size === all.length || (values.size > 0 && 'indeterminate'),
    allEnabledChecked: () => values.size === all.length,
    setChild(value, checked) {
      set(value, checked);
      return tell();
    },
    setAll(checked) {
      for (const value of all) set(value, checked);
      return tell();
    },
    childIds: () => all,
    register: () => () => {},
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    formOwner: () => null,
    internal: { refreshChildren() {} },
  };
}

test('a group decides for its checkboxes', async () => {
  const group = createGroup(['a', 'b']);
  const onCheckedChange = vi.fn();
  const handle = {
    primitive: checkbox,
    instance: { get: () => ({}), view: (_state: object, read: () => unknown) => read() },
    state: {},
    api: group,
  } as unknown as PrimitiveHandle<object, CheckboxGroup>;
  await render(
    <CheckboxGroupContext value={handle}>
      <Box aria-label="All" parent />
      <Box aria-label="A" value="a" onCheckedChange={onCheckedChange} />
      <Box aria-label="B" value="b" />
    </CheckboxGroupContext>,
  );
  const all = page.getByRole('checkbox', { name: 'All' });
  await userEvent.click(page.getByRole('checkbox', { name: 'A', exact: true }));
  await expect.element(all).toHaveAttribute('aria-checked', 'mixed');
  await expect.element(all).toHaveAttribute('aria-controls', 'a b');
  expect(onCheckedChange.mock.calls).toMatchObject([[true, { reason: 'item-press' }]]);
  await userEvent.click(all);
  await expect.element(page.getByRole('checkbox', { name: 'B' })).toBeChecked();
  await userEvent.click(all);
  expect([...group.values]).toEqual([]);
});
