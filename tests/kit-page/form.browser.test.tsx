import { StrictMode } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import FormDemo from './demos/form';
import './style.css';

type Step = [role: string, name: string, keys?: string];

const title = page.getByRole('textbox', { name: 'Title' });

/** What the page shows that it was sent. */
const sent = () => JSON.parse(document.querySelector('form > output')?.textContent || 'null');

/** Goes from one tab stop to the next and presses keys on each. */
async function walk(steps: readonly Step[]) {
  for (const [role, name, keys] of steps) {
    await userEvent.keyboard('{Tab}');
    await expect.element(page.getByRole(role, { name, exact: true })).toHaveFocus();
    if (keys) await userEvent.keyboard(keys);
  }
}

/** Answers the system's window that the focused button opens. */
async function choosePicture(name: string) {
  const input = document.querySelector<HTMLInputElement>('input[type=file]')!;
  const opened = new Promise((resolve) => {
    input.addEventListener('click', (event) => resolve(event.preventDefault()), { once: true });
  });
  await userEvent.keyboard('{Enter}');
  await opened;
  await userEvent.upload(input, new File(['x'], name, { type: 'image/png' }));
}

test('a form with every control needs nothing but the keyboard', async () => {
  await page.viewport(1000, 800);
  await render(<FormDemo />, { wrapper: StrictMode });

  // From the last button: nothing is sent while something is missing, and focus shows what.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Enter}');
  await expect.element(title).toHaveFocus();
  await expect.element(title).toHaveAttribute('aria-invalid', 'true');
  await userEvent.keyboard('Friday');
  await expect.element(title).not.toHaveAttribute('aria-invalid');
  await walk([
    ['textbox', 'Tag', 'fun'],
    ['button', 'Clear the tag'],
    ['combobox', 'Boss', '{Enter}{ArrowDown}{Enter}'],
    ['combobox', 'Roles', '{Enter} {ArrowDown} {Escape}'],
    ['combobox', 'Leader', 'noe{Enter}'],
    ['slider', 'Lowest', '{ArrowRight}{ArrowRight}'],
    ['slider', 'Highest', '{PageDown}'],
    ['button', 'Picture Choose'],
  ]);
  await choosePicture('a.png');
  await walk([
    ['tab', 'Once'],
    ['textbox', 'Date', '13 June'],
    // What belongs to it is disabled, and passed over.
    ['switch', 'Voice chat'],
    ['button', 'More', '{Enter}'],
    ['textbox', 'Note', 'Bring food'],
    ['checkbox', 'Everyone has agreed', ' '],
    ['button', 'Reminder', '{Enter}15{Escape}'],
    ['button', 'Start over'],
    ['button', 'Send', '{Enter}'],
  ]);
  await expect.poll(sent).toEqual([
    ['title', 'Friday'],
    ['tag', 'fun'],
    ['boss', 'Mirabel'],
    ['roles', 'Tank'],
    ['roles', 'Healer'],
    ['leader', 'Noël'],
    ['levels', '22/70'],
    ['picture', 'a.png'],
    ['date', '13 June'],
    ['note', 'Bring food'],
    ['agreed', 'on'],
    ['minutes', '15'],
  ]);

  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Enter}');
  await expect.element(page.getByRole('button', { name: 'Keep it' })).toHaveFocus();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(page.getByRole('button', { name: 'Start over' })).toHaveFocus();
  await expect.element(title).toHaveValue('');
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(title).toHaveFocus();

  await userEvent.keyboard('Saturday');
  await walk([
    ['textbox', 'Tag'],
    ['combobox', 'Boss', 'o'],
    ['combobox', 'Roles'],
    ['combobox', 'Leader', '{ArrowDown}{Enter}'],
    ['slider', 'Lowest'],
    ['slider', 'Highest', '{End}'],
    ['button', 'Picture Choose'],
    ['tab', 'Once', '{ArrowRight}'],
    ['textbox', 'Weekday', 'Saturday'],
    ['switch', 'Voice chat', ' '],
    ['combobox', 'Channel', '{End}{Enter}'],
    ['slider', 'Volume', '{Home}'],
    ['button', 'More'],
    ['textbox', 'Note'],
    ['checkbox', 'Everyone has agreed', ' {Enter}'],
  ]);
  await expect.poll(sent).toEqual([
    ['title', 'Saturday'],
    ['tag', ''],
    ['boss', 'Odrik'],
    ['leader', 'Ash'],
    ['levels', '20/100'],
    ['picture', ''],
    ['weekday', 'Saturday'],
    ['voice', 'on'],
    ['channel', 'Lounge'],
    ['volume', '0'],
    ['note', ''],
    ['agreed', 'on'],
    ['minutes', ''],
  ]);
});
