import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Select, type SelectProps, SelectContent, SelectItem, SelectTrigger } from './select';

const trigger = page.getByRole('combobox');
const list = page.getByRole('listbox');
const option = (name: string) => page.getByRole('option', { name, exact: true });

const colours = ['Red', 'Green', 'Grey', 'Blue'];

function Colours(props: SelectProps) {
  return (
    <Select items={colours} placeholder="Colour" {...props}>
      <SelectTrigger aria-label="Colour" />
    </Select>
  );
}

test('a press opens the list, a press on an option chooses it', async () => {
  const onValueChange = vi.fn();
  await render(<Colours onValueChange={onValueChange} />);
  await expect.element(trigger).toHaveTextContent('Colour');
  await userEvent.click(trigger);
  await expect.element(list).toBeVisible();
  await userEvent.click(option('Green'));
  await expect.element(list).not.toBeInTheDocument();
  await expect.element(trigger).toHaveTextContent('Green');
  expect(onValueChange.mock.calls).toMatchObject([
    ['Green', { reason: 'item-press', source: 'mouse' }],
  ]);
});
