import { createPopoverController } from 'tessel/core/components/popover/popover';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../ui.css';
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from './popover';
import { SurroundingPopupContext } from './popup-host';

const trigger = page.getByRole('button', { name: 'Rename' });
const panel = page.getByRole('dialog');

test('focus moves into the panel only for those who came by keyboard', async () => {
  const controller = createPopoverController();
  await render(
    <Popover controller={controller}>
      <PopoverTrigger>Rename</PopoverTrigger>
      <PopoverContent>
        <PopoverTitle>Name</PopoverTitle>
        <input />
      </PopoverContent>
    </Popover>,
  );
  const field = page.getByRole('textbox');
  await userEvent.click(trigger);
  await expect.element(panel).toBeVisible();
  await expect.element(trigger).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(panel).not.toBeInTheDocument();

  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(panel).not.toBeInTheDocument();

  controller.open();
  await expect.element(field).toHaveFocus();
  controller.close();
  await expect.element(panel).not.toBeInTheDocument();
  await userEvent.click(trigger);
  await expect.element(panel).toBeVisible();
  await expect.element(trigger).toHaveFocus();
});

test('a backdrop takes every press beside the panel, and none on it', async () => {
  const below = vi.fn();
  const surrounding = vi.fn();
  await render(
    <>
      <Popover dismissible={false}>
        <PopoverTrigger>Rename</PopoverTrigger>
        <PopoverContent backdrop>
          <SurroundingPopupContext.Consumer>{surrounding}</SurroundingPopupContext.Consumer>
          <p>Two lines</p>
        </PopoverContent>
      </Popover>
      <button type="button" onClick={below} style={{ position: 'fixed', inset: '400px 0 0' }}>
        Below
      </button>
    </>,
  );
  await userEvent.click(trigger);
  await expect.element(panel).toBeVisible();
  expect(surrounding.mock.lastCall?.[0]).toBeNull();
  await userEvent.keyboard('{Escape}');
  await userEvent.click(panel, { position: { x: 3, y: 3 } });
  await expect.element(panel).toBeVisible();
  await userEvent.click(document.documentElement, { position: { x: 600, y: 500 }, force: true });
  await expect.element(panel).not.toBeInTheDocument();
  expect(below).not.toHaveBeenCalled();
});
