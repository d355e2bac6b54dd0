import { afterAll, beforeAll, expect, test } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Combobox, ComboboxInput } from './combobox';
import { Popover, PopoverContent, PopoverTrigger } from './popover';

const block = async (urls: string[]) => {
  const session = cdp() as unknown as { send(method: string, params?: object): Promise<void> };
  await session.send('Network.enable');
  await session.send('Network.setBlockedURLs', { urls });
};

beforeAll(() => block(['*sheet-presentation*']));
afterAll(() => block([]));

test('a sheet that cannot be loaded is a popover', async () => {
  await render(
    <div style={{ padding: 200 }}>
      <Popover presentation="sheet">
        <PopoverTrigger>open</PopoverTrigger>
        <PopoverContent>content</PopoverContent>
      </Popover>
    </div>,
  );
  const content = page.getByText('content', { exact: true });
  await page.getByText('open', { exact: true }).click();
  await expect.element(content).toBeVisible();
  await expect.element(content).toHaveAttribute('data-side', 'bottom');
  await userEvent.keyboard('{Escape}');
  await expect.element(content).not.toBeInTheDocument();
});

test('and a list stands next to its input all the same', async () => {
  await render(
    <Combobox items={['Apple', 'Grape']} presentation="sheet">
      <ComboboxInput aria-label="Fruit" />
    </Combobox>,
  );
  const input = page.getByRole('combobox');
  await input.click();
  await expect.element(page.getByRole('option', { name: 'Apple' })).toBeVisible();
  await userEvent.keyboard('gra{ArrowDown}{Enter}');
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();
  await expect.element(input).toHaveValue('Grape');
});
