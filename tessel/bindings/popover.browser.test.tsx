import axe from 'axe-core';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  Popover,
  PopoverClose,
  PopoverContent,
  PopoverDescription,
  PopoverShortcut,
  PopoverTitle,
  PopoverTrigger,
} from './popover';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const popover = page.getByRole('dialog');

test('a popover is named by its title, else by its trigger', async () => {
  const { rerender } = await render(
    <Popover defaultOpen>
      <PopoverTrigger>filters</PopoverTrigger>
      <PopoverContent />
    </Popover>,
  );
  await expect.element(popover).toHaveAccessibleName('filters');
  await rerender(
    <Popover defaultOpen>
      <PopoverTrigger>filters</PopoverTrigger>
      <PopoverContent>
        <PopoverTitle>Loot filters</PopoverTitle>
        <PopoverDescription>Hides what nobody needs.</PopoverDescription>
      </PopoverContent>
    </Popover>,
  );
  await expect.element(popover).toHaveAccessibleName('Loot filters');
  await expect.element(popover).toHaveAccessibleDescription('Hides what nobody needs.');
  const { violations } = await axe.run(document.body, {
    runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
  });
  expect(violations.map(({ id }) => id)).toEqual([]);
});

test('a popover that is not dismissible closes from its own button', async () => {
  const onDismissAttempt = vi.fn();
  await render(
    <Popover dismissible={false} onDismissAttempt={onDismissAttempt}>
      <PopoverTrigger style={{ margin: 100 }}>open</PopoverTrigger>
      <PopoverContent>
        <PopoverClose>done</PopoverClose>
      </PopoverContent>
    </Popover>,
  );
  await button('open').click();
  await expect.element(button('done')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await userEvent.click(document.documentElement, { position: { x: 5, y: 5 } });
  expect(onDismissAttempt.mock.calls).toMatchObject([
    [{ reason: 'escape-key' }],
    [{ reason: 'outside-press' }],
  ]);
  await button('done').click();
  await expect.element(popover).not.toBeInTheDocument();
  await expect.element(button('open')).toHaveFocus();
});

test('a shortcut opens the popover at its trigger, unless that is disabled', async () => {
  const shown = (disabled: boolean) => (
    <Popover>
      <PopoverTrigger shortcut="mod+k" payload="found" disabled={disabled} focusableWhenDisabled>
        find
        <PopoverShortcut />
      </PopoverTrigger>
      <PopoverContent>{({ payload }) => payload}</PopoverContent>
    </Popover>
  );
  const { rerender } = await render(shown(true));
  const trigger = page.getByRole('button');
  await expect.element(trigger).toHaveAttribute('aria-keyshortcuts', 'Control+K');
  await expect.element(trigger).toHaveTextContent(/Ctrl\+K/);
  await expect.element(trigger).toHaveAttribute('aria-disabled', 'true');
  await userEvent.keyboard('{Control>}k{/Control}');
  await expect.element(trigger).toHaveAttribute('aria-expanded', 'false');
  await rerender(shown(false));
  await userEvent.keyboard('{Control>}k{/Control}');
  await expect.element(popover).toHaveTextContent('found');
  await expect.element(popover).toHaveFocus();
  await userEvent.keyboard('{Control>}k{/Control}');
  await expect.element(popover).not.toBeInTheDocument();
});
