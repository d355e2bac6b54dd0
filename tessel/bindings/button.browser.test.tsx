import { Activity } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Button } from './button';

const button = page.getByRole('button', { name: 'Save' });

/** An action that stays pending until the test ends it. */
function slowAction() {
  let resolve = () => {};
  const done = new Promise<void>((settle) => {
    resolve = settle;
  });
  return { action: vi.fn((_event: unknown, _details: unknown) => done), resolve: () => resolve() };
}

test('a pending action makes the button busy, refuses presses and is announced', async () => {
  const { action, resolve } = slowAction();
  const onSubmit = vi.fn((event: { preventDefault(): void }) => event.preventDefault());
  await render(
    <form onSubmit={onSubmit}>
      <Button type="submit" onClick={action} pendingAnnouncement="Saving">
        Save
      </Button>
    </form>,
  );
  await userEvent.click(button);
  await userEvent.click(button, { force: true });
  expect(action).toHaveBeenCalledOnce();
  expect(action.mock.calls[0]?.[1]).toEqual({ source: 'mouse' });
  expect(onSubmit).toHaveBeenCalledOnce();
  await expect.element(button).toHaveAttribute('aria-busy', 'true');
  await expect.element(button).toHaveAttribute('data-pending');
  expect((button.element() as HTMLButtonElement).disabled).toBe(false);
  await expect.element(page.getByRole('status'), { timeout: 3000 }).toHaveTextContent('Saving');
  resolve();
  await expect.element(button).not.toHaveAttribute('aria-busy');
});

test('a failure stays with the button until the next press', async () => {
  const action = vi.fn<() => void>().mockImplementationOnce(() => {
    throw new Error('No connection');
  });
  await render(
    <Button aria-label="Save" onClick={action}>
      {({ error }) => (error ? error.message : 'Save')}
    </Button>,
  );
  await userEvent.click(button);
  await expect.element(button).toHaveTextContent('No connection');
  await userEvent.click(button);
  await expect.element(button).toHaveTextContent('Save');
});

test('a disabled button can keep its focus', async () => {
  const onClick = vi.fn();
  const show = (disabled: boolean) => (
    <Button focusableWhenDisabled disabled={disabled} onClick={onClick}>
      Save
    </Button>
  );
  const { rerender } = await render(show(false));
  await userEvent.click(button);
  await rerender(show(true));
  await userEvent.keyboard('{Enter}');
  expect(onClick).toHaveBeenCalledOnce();
  expect(document.activeElement).toBe(button.element());
  await expect.element(button).toHaveAttribute('aria-disabled', 'true');
  expect(button.element().hasAttribute('disabled')).toBe(false);
});

test('a span works like a button', async () => {
  const onClick = vi.fn();
  await render(
    <Button render={<span />} onClick={onClick}>
      Save
    </Button>,
  );
  await userEvent.tab();
  expect(document.activeElement).toBe(button.element());
  await userEvent.keyboard('{Enter}');
  await userEvent.keyboard(' ');
  expect(onClick.mock.calls.map(([, details]) => details.source)).toEqual(['keyboard', 'keyboard']);
});

test('Space presses only what it went down on', async () => {
  const onClick = vi.fn();
  await render(
    <>
      <input
        onKeyDown={({ currentTarget }) => (currentTarget.nextSibling as HTMLElement).focus()}
      />
      <Button render={<span />} onClick={onClick}>
        Save
      </Button>
    </>,
  );
  await userEvent.tab();
  await userEvent.keyboard(' ');
  await expect.element(button).toHaveFocus();
  expect(onClick).not.toHaveBeenCalled();
  await userEvent.keyboard(' ');
  expect(onClick).toHaveBeenCalledOnce();
});

test.each([
  ['as it was', false],
  ['as a link', true],
])('a busy button that was hidden comes back busy, %s', async (_how, changes) => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const show = (hidden: boolean, link: boolean) => (
    <Activity mode={hidden ? 'hidden' : 'visible'}>
      <Button render={link ? <a href="#top">Save</a> : undefined} onClick={slowAction().action}>
        Save
      </Button>
    </Activity>
  );
  const { rerender } = await render(show(false, false));
  await userEvent.click(button);
  await rerender(show(true, false));
  await rerender(show(true, changes));
  vi.advanceTimersByTime(1000);
  await rerender(show(false, changes));
  await expect.element(page.getByText('Save')).toHaveAttribute('data-pending');
  vi.useRealTimers();
});

test('a disabled link leads nowhere', async () => {
  await render(
    <Button disabled render={<a href="#elsewhere">Save</a>}>
      Save
    </Button>,
  );
  const link = page.getByText('Save');
  await userEvent.click(link, { force: true });
  expect(window.location.hash).toBe('');
  await expect.element(link).toHaveAttribute('tabindex', '-1');
});

test('a fieldset disables the button', async () => {
  const show = (disabled: boolean) => (
    <fieldset disabled={disabled}>
      <Button>Save</Button>
    </fieldset>
  );
  const { rerender } = await render(show(true));
  await expect.element(button).toHaveAttribute('data-disabled');
  await rerender(show(false));
  await expect.element(button).not.toHaveAttribute('data-disabled');
  await expect.element(button).toBeEnabled();
});
