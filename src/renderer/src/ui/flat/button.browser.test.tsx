import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Switch } from '../switch';
import { Button } from './button';
import '../ui.css';

test('only a submit button submits its form', async () => {
  const onSubmit = vi.fn((event: { preventDefault(): void }) => event.preventDefault());
  await render(
    <form onSubmit={onSubmit}>
      <Button>Preview</Button>
      <Button type="submit">Save</Button>
    </form>,
  );
  await page.getByRole('button', { name: 'Preview' }).click();
  expect(onSubmit).not.toHaveBeenCalled();
  await page.getByRole('button', { name: 'Save' }).click();
  expect(onSubmit).toHaveBeenCalledOnce();
});

test('a switch shows what its owner says, and tells only what the user does', async () => {
  const onChange = vi.fn();
  const view = await render(<Switch label="Sounds" checked={false} onChange={onChange} />);
  const control = page.getByRole('switch', { name: 'Sounds' });
  (control.element() as HTMLElement).focus();
  await userEvent.keyboard(' ');
  expect(onChange.mock.calls).toEqual([[true, expect.anything()]]);
  await expect.element(control).not.toBeChecked();

  await view.rerender(<Switch label="Sounds" checked onChange={onChange} />);
  await expect.element(control).toBeChecked();
  await view.rerender(<Switch label="Sounds" checked disabled onChange={onChange} />);
  await userEvent.keyboard(' ');
  expect(onChange).toHaveBeenCalledOnce();
});

test('only a button that can be pressed lights up under the pointer', async () => {
  const view = await render(<Button disabled>Wait</Button>);
  const button = page.getByRole('button').element();
  const colour = () => getComputedStyle(button).backgroundColor;
  const atRest = colour();
  await userEvent.hover(button, { force: true });
  await Promise.all(button.getAnimations().map(({ finished }) => finished));
  expect(colour()).toBe(atRest);
  await view.rerender(<Button>Wait</Button>);
  await expect.poll(colour).not.toBe(atRest);
});
