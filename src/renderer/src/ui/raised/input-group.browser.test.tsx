import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../ui.css';
import { Input } from './input';
import { InputGroup, InputGroupAddon, InputGroupButton, InputGroupInput } from './input-group';

const field = page.getByRole('textbox');

test('a field shows numbers, and keeps what is typed unless it is controlled', async () => {
  const { rerender } = await render(<Input value={0} />);
  await expect.element(field).toHaveValue('0');
  await rerender(<Input key="free" defaultValue={7} />);
  await userEvent.type(field, '5');
  await expect.element(field).toHaveValue('75');
});

test('a press on an addon goes to the field, one on its button does not', async () => {
  await render(
    <InputGroup>
      <InputGroupInput aria-label="Amount" aria-invalid />
      <InputGroupAddon>
        gold
        <InputGroupButton size="sm">Clear</InputGroupButton>
      </InputGroupAddon>
    </InputGroup>,
  );
  await userEvent.click(page.getByRole('button'));
  await expect.element(field).not.toHaveFocus();
  await userEvent.click(page.getByText('gold'), { position: { x: 10, y: 10 } });
  await expect.element(field).toHaveFocus();

  const group = document.querySelector('[data-slot=input-group]')!;
  const heights = [group, page.getByRole('button').element()].map((el) => el.clientHeight);
  expect(heights).toEqual([34, 34]);
  expect(getComputedStyle(field.element()).borderWidth).toBe('0px');
  await expect.poll(() => getComputedStyle(group).boxShadow).toMatch(/ 0px 0px 0px 3px/);
  await expect.poll(() => getComputedStyle(field.element()).boxShadow).not.toMatch(/ [1-9]px/);
});
