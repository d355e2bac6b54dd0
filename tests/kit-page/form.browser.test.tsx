import { StrictMode } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import FormDemo from './demos/form';
import './style.css';

type Step = [role: string, name: string, keys?: string];

const sent = () => JSON.parse(page.getByRole('status').element().textContent || 'null');

/** Goes from one tab stop to the next and presses keys on each. */
async function walk(steps: readonly Step[]) {
  for (const [role, name, keys = ''] of steps) {
    await userEvent.keyboard('{Tab}');
    await expect.element(page.getByRole(role, { name, exact: true })).toHaveFocus();
    if (keys) await userEvent.keyboard(keys);
  }
}

async function choosePicture(name: string) {
  const input = document.querySelector<HTMLInputElement>('input[type=file]')!;
  const opened = new Promise((resolve) => {
    input.addEventListener('click', (event) => resolve(event.preventDefault()), { once: true });
  });
  await userEvent.keyboard('{Enter}');
  await opened;
  await userEvent.upload(input, new File(['x'], name, { type: 'image/png' }));
}

const upToPicture: Step[] = [
  ['textbox', 'Tag', 'fun'],
  ['button', 'Clear the tag'],
  ['combobox', 'Boss', '{Enter}{ArrowDown}{Enter}'],
  ['combobox', 'Roles', ' {Enter}{ArrowDown} {Escape}'],
  ['combobox', 'Leader', 'noe{Enter}'],
  ['slider', 'Lowest', '{ArrowRight}{ArrowRight}'],
  ['slider', 'Highest', '{PageDown}'],
  ['button', 'Picture Choose'],
];

const afterVoice: Step[] = [
  ['button', 'More', '{Enter}'],
  ['textbox', 'Note', 'Bring food'],
  ['checkbox', 'Everyone has agreed', ' '],
  ['button', 'Reminder', '{Enter}15{Escape}'],
];

test('a form with every control needs nothing but the keyboard', async () => {
  await page.viewport(1000, 800);
  await render(<FormDemo />, { wrapper: StrictMode });
  const form = page.getByRole('form').element() as HTMLFormElement;
  const entries = () => [...new FormData(form)].map(([name, value]) => [name, value]);
  const untouched = entries();

  // Nothing is sent while something is missing, and focus shows what.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Enter}');
  await expect.element(page.getByRole('textbox', { name: 'Title' })).toHaveFocus();
  expect(sent()).toBeNull();
  await userEvent.keyboard('Friday');
  await walk(upToPicture);
  await choosePicture('a.png');
  await walk([
    ['tab', 'Once'],
    ['textbox', 'Date', 'Monday'],
    ['switch', 'Voice chat'],
    ...afterVoice,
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
    ['date', 'Monday'],
    ['note', 'Bring food'],
    ['agreed', 'on'],
    ['minutes', '15'],
  ]);

  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Enter}');
  await expect.element(page.getByRole('button', { name: 'Keep it' })).toHaveFocus();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.poll(entries).toEqual(untouched);
});
