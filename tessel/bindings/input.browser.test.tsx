import { useState } from 'react';
import type { ChangeDetails } from 'tessel/core/foundation/kernel/types';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Input, InputClear, InputGroup, type InputProps } from './input';

const box = page.getByRole('textbox', { name: 'Note' });
const element = () => box.element() as HTMLInputElement;

test('typing reports each edit and says whether there is text', async () => {
  const onValueChange = vi.fn();
  await render(<Input aria-label="Note" onValueChange={onValueChange} />);
  await userEvent.type(box, 'ab');
  expect(onValueChange.mock.calls).toMatchObject([
    ['a', { reason: 'input-change', source: 'keyboard' }],
    ['ab', { reason: 'input-change' }],
  ]);
  await expect.element(box).toHaveAttribute('data-filled');
  await userEvent.clear(box);
  await expect.element(box).not.toHaveAttribute('data-filled');
});

/** Upper case only, kept by the page. */
function Shouting(props: InputProps) {
  const [value, setValue] = useState('');
  return <Input {...props} value={value} onValueChange={(next) => setValue(next.toUpperCase())} />;
}

test('a controlled input shows what its owner passes', async () => {
  await render(<Shouting aria-label="Note" />);
  await userEvent.type(box, 'mana');
  await expect.element(box).toHaveValue('MANA');
});

function Amount() {
  const [value, setValue] = useState(0);
  return (
    <Input
      type="number"
      step="any"
      aria-label="Amount"
      value={value}
      onValueChange={(next) => setValue(Number(next))}
    />
  );
}

test('a fraction can be typed into an input whose owner keeps a number', async () => {
  await render(<Amount />);
  const amount = page.getByRole('spinbutton', { name: 'Amount' });
  await userEvent.tripleClick(amount);
  await userEvent.keyboard('0.05');
  await expect.element(amount).toHaveValue(0.05);
});

test('a refused edit vanishes and leaves the caret where it was', async () => {
  const noDigits = (value: string, details: ChangeDetails) => {
    if (/\d/.test(value)) details.cancel();
  };
  await render(<Input aria-label="Note" defaultValue="abcd" onValueChange={noDigits} />);
  await userEvent.click(box);
  await userEvent.keyboard('{Home}{ArrowRight}{ArrowRight}7x');
  await expect.element(box).toHaveValue('abxcd');
});

test('an edit can be refused where there is no selection', async () => {
  const failed = vi.fn();
  window.addEventListener('error', failed);
  await render(
    <Input
      type="number"
      aria-label="Amount"
      defaultValue="5"
      onValueChange={(_value, details) => details.cancel()}
    />,
  );
  const amount = page.getByRole('spinbutton');
  await userEvent.type(amount, '1');
  await expect.element(amount).toHaveValue(5);
  window.removeEventListener('error', failed);
  expect(failed).not.toHaveBeenCalled();
});

test('a reset brings the default back, unless that is refused', async () => {
  let refuse = false;
  const onValueChange = vi.fn((_value: string, details: ChangeDetails) => {
    if (refuse) details.cancel();
  });
  await render(
    <form>
      <Input name="note" aria-label="Note" defaultValue="old" onValueChange={onValueChange} />
      <button type="reset">Reset</button>
    </form>,
  );
  await userEvent.fill(box, 'new');
  await userEvent.click(page.getByText('Reset'));
  await expect.element(box).toHaveValue('old');
  expect(onValueChange).toHaveBeenLastCalledWith(
    'old',
    expect.objectContaining({ reason: 'reset', source: 'programmatic' }),
  );
  await userEvent.fill(box, 'new');
  refuse = true;
  await userEvent.click(page.getByText('Reset'));
  await expect.poll(() => onValueChange.mock.calls.length).toBe(4);
  await expect.element(box).toHaveValue('new');
  expect(new FormData(document.querySelector('form')!).get('note')).toBe('new');
});

test('a script may write the element', async () => {
  await render(<Input aria-label="Note" />);
  element().value = 'written';
  await expect.element(box).toHaveAttribute('data-filled');
});

test('the group clears its control and passes presses on to it', async () => {
  const onValueChange = vi.fn();
  const show = (readOnly: boolean) => (
    <InputGroup data-testid="group" style={{ padding: 20 }}>
      <Input aria-label="Note" onValueChange={onValueChange} readOnly={readOnly} />
      <InputClear>Clear</InputClear>
    </InputGroup>
  );
  const { rerender } = await render(show(false));
  const clear = page.getByRole('button', { name: 'Clear' });
  await expect.element(clear).not.toBeInTheDocument();
  await userEvent.click(page.getByTestId('group'), { position: { x: 5, y: 5 } });
  expect(document.activeElement).toBe(element());
  await userEvent.keyboard('x');
  await rerender(show(true));
  await expect.element(clear).not.toBeInTheDocument();
  await rerender(show(false));
  await userEvent.click(clear);
  await expect.element(box).toHaveValue('');
  expect(document.activeElement).toBe(element());
  expect(onValueChange).toHaveBeenLastCalledWith(
    '',
    expect.objectContaining({ reason: 'clear-press', source: 'mouse' }),
  );
  await expect.element(clear).not.toBeInTheDocument();
});

test('the group clears a plain input too', async () => {
  const onChange = vi.fn();
  await render(
    <InputGroup>
      <input aria-label="Note" defaultValue="text" onChange={onChange} />
      <InputClear>Clear</InputClear>
    </InputGroup>,
  );
  await userEvent.click(page.getByRole('button', { name: 'Clear' }));
  await expect.element(box).toHaveValue('');
  expect(onChange).toHaveBeenCalledOnce();
});
