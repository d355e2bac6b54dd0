/*
 * Checks what `Button` adds to the kit's button: how it treats a handler's error and result, which
 * classes win, and which `data-slot` ends up on the element.
 */
import { Popover, PopoverTrigger } from 'tessel/bindings/popover';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Button } from './button';

const button = page.getByRole('button');

test("a handler's failure goes to the page, and its promise to nobody", async () => {
  // Preventing the default keeps the expected error from being reported further by the browser.
  const failed = vi.fn((event: ErrorEvent) => event.preventDefault());
  window.addEventListener('error', failed);
  // The first click throws; the later ones return a promise that never settles, which would leave
  // a button waiting for it busy for good.
  const onClick = vi
    .fn<() => unknown>(() => new Promise(() => {}))
    .mockImplementationOnce(() => {
      throw new Error('No connection');
    });
  await render(<Button onClick={onClick}>Save</Button>);
  await userEvent.click(button);
  expect(failed.mock.calls[0]?.[0].error.message).toBe('No connection');
  await userEvent.click(button);
  await expect.element(button).not.toHaveAttribute('aria-busy');
  // A third click must still get through while the second promise is pending.
  await userEvent.click(button);
  expect(onClick).toHaveBeenCalledTimes(3);
  window.removeEventListener('error', failed);
});

test("the caller's classes replace those of the table", async () => {
  await render(<Button className="h-11 rounded-none">Close</Button>);
  // `h-9` and `rounded-lg` from the table must be gone, not just outweighed by the order of the
  // stylesheet.
  const { classList } = button.element();
  expect([...classList].filter((name) => /^(h|rounded)-/.test(name))).toEqual([
    'h-11',
    'rounded-none',
  ]);
});

test.each([
  [<Button key="1">Go</Button>, 'button'],
  [<Button key="2" data-slot="pull" render={<a href="#pull">Go</a>} />, 'pull'],
  [
    <Popover key="3">
      <PopoverTrigger render={<Button>Go</Button>} />
    </Popover>,
    'popover-trigger',
  ],
])('the element is named by its slot', async (element, slot) => {
  await render(element);
  await expect.element(page.getByText('Go')).toHaveAttribute('data-slot', slot);
});
