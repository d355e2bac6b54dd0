import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { LoadMore } from './load-more';
import { NumberInput } from './number-input';
import { PageTabs } from './page-tabs';
import { SegmentedControl } from './segmented-control';

const OPTIONS = [
  { value: 'day', label: 'Day' },
  { value: 'week', label: 'Week' },
  { value: 'season', label: 'Season' },
] as const;

function Pages() {
  const [value, setValue] = useState<'day' | 'week' | 'season'>('season');
  return <PageTabs label="Range" value={value} options={OPTIONS} onChange={setValue} />;
}

test('page tabs are one tab stop, and select what the arrows reach', async () => {
  await render(<Pages />);
  await userEvent.tab();
  const selected = page.getByRole('tab', { selected: true });
  await expect.element(selected).toHaveFocus();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(selected).toHaveTextContent('Day');
  await userEvent.keyboard('{ArrowLeft}');
  await expect.element(selected).toHaveTextContent('Season');
  await userEvent.keyboard('{Home}');
  await expect.element(selected).toHaveTextContent('Day');
  await page.getByText('Week').click();
  await expect.element(selected).toHaveTextContent('Week');
});

test('a page that is not among the tabs underlines none', async () => {
  await render(
    <PageTabs<string> label="Range" value="all" options={OPTIONS} onChange={() => {}} />,
  );
  await expect.element(page.getByRole('tab', { name: 'Day' })).toBeVisible();
  expect(page.getByRole('tab', { selected: true }).elements()).toEqual([]);
});

test('a segmented control tells every click, also on the chosen option', async () => {
  const onChange = vi.fn();
  await render(
    <SegmentedControl label="Range" value="week" options={OPTIONS} onChange={onChange} />,
  );
  await expect.element(page.getByRole('radio', { checked: true })).toHaveTextContent('Week');
  await page.getByRole('radio', { name: 'Week' }).click();
  await page.getByRole('radio', { name: 'Day' }).click();
  expect(onChange.mock.calls).toEqual([['week'], ['day']]);
  await userEvent.tab();
  await expect.element(page.getByRole('radio', { name: 'Week' })).toHaveFocus();
});

test('a number is typed undisturbed, and its owner has the last word', async () => {
  const onChange = vi.fn();
  const field = page.getByRole('spinbutton');
  const view = await render(<NumberInput value={5} onChange={onChange} />);
  await field.fill('');
  expect(onChange).toHaveBeenLastCalledWith(undefined);
  await userEvent.keyboard('007');
  expect(onChange).toHaveBeenLastCalledWith(7);
  await view.rerender(<NumberInput value={7} onChange={onChange} />);
  expect((field.element() as HTMLInputElement).value).toBe('007');
  await userEvent.tab();
  expect((field.element() as HTMLInputElement).value).toBe('7');

  // Refused by the owner, who takes another one instead.
  await field.fill('900');
  await view.rerender(<NumberInput value={100} onChange={onChange} />);
  await expect.element(field).toHaveValue(900);
  await userEvent.tab();
  await expect.element(field).toHaveValue(100);
  await view.rerender(<NumberInput value={null} onChange={onChange} />);
  await expect.element(field).toHaveValue(null);

  await field.click();
  await userEvent.keyboard('1e');
  await userEvent.tab();
  expect((field.element() as HTMLInputElement).validity.badInput).toBe(false);
});

test('the wheel leaves a number alone', async () => {
  const onChange = vi.fn();
  const field = page.getByRole('spinbutton');
  await render(<NumberInput value={5} onChange={onChange} />);
  await field.click();
  await userEvent.wheel(field, { delta: { y: 100 } });
  await expect.element(field).not.toHaveFocus();
  await expect.element(field).toHaveValue(5);
  expect(onChange).not.toHaveBeenCalled();
});

test('more is asked for once, and only where there is more', async () => {
  const onLoadMore = vi.fn();
  const view = await render(<LoadMore hasMore loading={false} onLoadMore={onLoadMore} />);
  await page.getByRole('button', { name: 'Show more' }).click();
  expect(onLoadMore).toHaveBeenCalledOnce();
  await view.rerender(<LoadMore hasMore loading onLoadMore={onLoadMore} />);
  await expect.element(page.getByRole('button', { name: 'Loading…' })).toBeDisabled();
  await view.rerender(<LoadMore hasMore={false} loading onLoadMore={onLoadMore} />);
  expect(view.container.innerHTML).toBe('');
});
