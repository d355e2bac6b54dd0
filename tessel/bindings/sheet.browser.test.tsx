import { StrictMode } from 'react';
import { activeLayers } from 'tessel/core/foundation/platform/layers';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createFinger, playTouchScreen } from '../../tests/support/touch';
import { Combobox, ComboboxContent, ComboboxInput, ComboboxList } from './combobox';
import {
  Dialog,
  DialogBackdrop,
  DialogClose,
  DialogContent,
  DialogTitle,
  DialogTrigger,
} from './dialog';
import { Select, SelectContent, SelectTrigger } from './select';

const finger = createFinger();

const el = (text: string) => page.getByText(text, { exact: true });
const sheets = () => [...document.querySelectorAll<HTMLElement>('[data-driver]')];
const shown = (at = 0) =>
  Math.round(window.innerHeight - (sheets()[at]?.getBoundingClientRect().top ?? Number.NaN));

const STYLE = { height: 400, background: 'white' };

function Sheet({ children, ...props }: Parameters<typeof Dialog>[0]) {
  return (
    <Dialog presentation="sheet" {...props}>
      <DialogTrigger>open</DialogTrigger>
      <DialogContent style={STYLE}>
        <DialogTitle>Title</DialogTitle>
        {children}
        <DialogClose>done</DialogClose>
      </DialogContent>
    </Dialog>
  );
}

const top = () => ({ x: 250, y: window.innerHeight - 390 });

beforeAll(() => page.viewport(500, 800));
afterEach(() => finger.lift());

test('a dialog slides up, and a swipe closes it', async () => {
  const onOpenChange = vi.fn();
  await render(<Sheet onOpenChange={onOpenChange} />, { wrapper: StrictMode });
  await el('open').click();
  await expect.poll(shown).toBe(400);
  await expect.element(page.getByRole('dialog')).toHaveAccessibleName('Title');
  const host = sheets()[0]!.parentElement!;
  const dim = () => getComputedStyle(host, '::backdrop');
  expect(dim().backgroundColor).toBe('rgba(0, 0, 0, 0.2)');
  await expect.poll(() => dim().opacity).toBe('1');
  await expect.poll(() => el('open').element().closest('[inert]')).not.toBeNull();

  await finger.press(top());
  await finger.drag({ y: 208 });
  await expect.poll(() => Number(dim().opacity)).toBeCloseTo(0.5, 1);
  await finger.drag({ y: 150 });
  await finger.lift();
  await expect.element(el('done')).not.toBeInTheDocument();
  expect(onOpenChange.mock.lastCall).toMatchObject([false, { reason: 'swipe', source: 'touch' }]);
  await expect.element(el('open')).toHaveFocus();
});

test.each([
  ['must not be dismissed', { dismissible: false }, 1],
  ['is kept open by its owner', { open: true }, 0],
])('a sheet that %s comes back after a swipe', async (_case, props, attempts) => {
  const onDismissAttempt = vi.fn();
  const onOpenChange = vi.fn();
  await render(<Sheet defaultOpen {...props} {...{ onDismissAttempt, onOpenChange }} />);
  // Nothing has opened it, so it doesn't slide in.
  await expect.poll(() => sheets().length).toBe(1);
  expect(shown()).toBe(400);
  await finger.swipe(top(), { y: 350 });
  await expect.poll(() => onDismissAttempt.mock.calls.length).toBe(attempts);
  await expect.poll(() => onOpenChange.mock.calls.length).toBe(1 - attempts);
  if (attempts) expect(onDismissAttempt.mock.lastCall).toMatchObject([{ reason: 'swipe' }]);
  await expect.poll(shown).toBe(400);
  await expect.poll(() => sheets()[0]!.getAnimations()).toEqual([]);
  expect(shown()).toBe(400);
});

test('a sheet opened from another one lies on top of it', async () => {
  await render(
    <Sheet>
      <Dialog presentation="sheet">
        <DialogTrigger>more</DialogTrigger>
        <DialogBackdrop data-testid="backdrop" style={{ inset: 0, background: 'black' }} />
        <DialogContent style={{ ...STYLE, height: 200 }}>second</DialogContent>
      </Dialog>
    </Sheet>,
  );
  await el('open').click();
  await expect.poll(shown).toBe(400);
  await el('more').click();
  await expect.poll(() => shown(1)).toBe(200);
  const stack = () => getComputedStyle(sheets()[0]!).getPropertyValue('--drawer-stack');
  await expect.poll(stack).toBe('1');
  // The part that the author has styled dims the page, and nothing else.
  const host = sheets()[1]!.parentElement!;
  expect(getComputedStyle(host, '::backdrop').backgroundColor).toBe('rgba(0, 0, 0, 0)');
  await userEvent.keyboard('{Escape}');
  await expect.element(el('second')).not.toBeInTheDocument();
  expect(stack()).toBe('0');
  await expect.element(el('more')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(el('done')).not.toBeInTheDocument();
});

test('a dialog is a sheet on phones if it may be one, and the page itself scrolls it', async () => {
  playTouchScreen();
  await render(<Sheet presentation="auto" />);
  await finger.tap(el('open').element());
  await expect.poll(shown).toBe(400);
  expect(sheets()[0]!.dataset.driver).toBe('scroll-snap');
  const runs = ({ timeline }: Animation) => timeline === document.timeline;
  await expect.poll(() => sheets()[0]!.getAnimations().some(runs)).toBe(false);
  await finger.swipe(top(), { y: 380 });
  await expect.element(el('done')).not.toBeInTheDocument();
});

test('a dialog that may be a sheet is none where there is a mouse', async () => {
  await render(<Sheet presentation="auto" />);
  await el('open').click();
  await expect.element(el('done')).toBeVisible();
  expect(sheets()).toEqual([]);
});

const items = Array.from({ length: 40 }, (_, at) => `Item ${at}`);

const LIST = { height: '100dvh', overflow: 'auto', background: 'white' };

test('a list opens at half height, and a tap chooses', async () => {
  await render(
    <Select items={items} presentation="sheet">
      <SelectTrigger aria-label="Item" />
      <SelectContent style={LIST} />
    </Select>,
  );
  const trigger = page.getByRole('combobox');
  await finger.tap(trigger.element());
  await expect.poll(shown).toBe(400);
  await expect.poll(() => sheets()[0]!.getAnimations()).toEqual([]);
  await finger.swipe({ x: 250, y: 500 }, { y: -300 });
  await expect.poll(shown).toBe(800);
  await expect.poll(() => sheets()[0]!.getAnimations()).toEqual([]);
  await finger.tap(page.getByRole('option', { name: 'Item 3', exact: true }).element());
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();
  await expect.element(trigger).toHaveTextContent('Item 3');
});

test('a combobox takes its input along into the sheet, and gives it back', async () => {
  await render(
    <Combobox items={items} presentation="sheet">
      <ComboboxInput aria-label="Item" />
      <ComboboxContent style={LIST}>
        <ComboboxList />
      </ComboboxContent>
    </Combobox>,
  );
  const input = page.getByRole('combobox');
  await finger.tap(input.element());
  await expect.poll(shown).toBe(400);
  expect(sheets()[0]!.contains(input.element())).toBe(true);
  // Only a second tap asks for the keyboard, and makes room for the matches.
  await expect.element(input).not.toHaveFocus();
  await expect.poll(() => sheets()[0]!.getAnimations()).toEqual([]);
  await finger.tap(input.element());
  await expect.element(input).toHaveFocus();
  await expect.poll(shown).toBe(800);
  await userEvent.keyboard('39{ArrowDown}{Enter}');
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();
  await expect.element(input).toHaveValue('Item 39');
  expect(sheets()).toEqual([]);
});

test('a finger that pulls a list which opened in a sheet leaves the sheet alone', async () => {
  await render(
    <Sheet defaultOpen>
      <Select items={['Red', 'Green']}>
        <SelectTrigger aria-label="Colour" style={{ width: 100, height: 30 }} />
      </Select>
    </Sheet>,
  );
  await expect.poll(shown).toBe(400);
  await finger.tap(page.getByRole('combobox').element());
  const option = page.getByRole('option', { name: 'Red' });
  await expect.element(option).toBeVisible();
  const { x, y } = option.element().getBoundingClientRect();
  await finger.press({ x: x + 5, y: y + 5 });
  await finger.drag({ y: 250 });
  expect(shown()).toBe(400);
  await finger.lift();
  await expect.element(option).toBeVisible();
});

test('an open sheet that is taken out of the page leaves nothing behind', async () => {
  const { unmount } = await render(<Sheet defaultOpen />, { wrapper: StrictMode });
  await expect.poll(() => document.querySelectorAll('[inert]').length).toBeGreaterThan(0);
  await finger.press(top());
  await finger.drag({ y: 100 });
  await unmount();
  await finger.lift();
  expect(activeLayers()).toEqual([]);
  expect(document.querySelectorAll('[inert], [popover], [data-slot]')).toHaveLength(0);
  expect(document.documentElement.getAttribute('style') ?? '').toBe('');
  expect(document.getAnimations()).toEqual([]);
});
