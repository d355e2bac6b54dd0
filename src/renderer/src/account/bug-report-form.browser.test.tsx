import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { BugReportForm } from './bug-report-form';

const text = page.getByRole('textbox', { name: 'What went wrong?' });
const save = page.getByRole('button', { name: 'Save report' });
const discord = page.getByRole('button', { name: 'Open Discord' });

test('saves one report at a time and leads on to the support chat', async () => {
  let finish = (_outcome: 'saved' | 'cancelled') => {};
  const saveBugReport = vi.fn(
    () =>
      new Promise<'saved' | 'cancelled'>((resolve) => {
        finish = resolve;
      }),
  );
  await render(<BugReportForm bridge={{ saveBugReport }} onGetHelp={() => {}} />);
  await expect.element(save).toBeDisabled();
  await text.fill('   too few   ');
  await expect.element(page.getByText(/Add a little more detail/)).toBeVisible();
  await expect.element(save).toBeDisabled();

  await text.fill(' 1234567890 ');
  await save.click();
  const saving = page.getByRole('button', { name: 'Saving…' });
  await expect.element(saving).toHaveAttribute('aria-disabled', 'true');
  (saving.element() as HTMLElement).click();
  expect(saveBugReport.mock.calls).toEqual([[' 1234567890 ']]);

  finish('cancelled');
  await expect.element(page.getByText(/Save cancelled/)).toBeVisible();
  await save.click();
  finish('saved');
  await expect.element(page.getByText('Report saved.')).toBeVisible();
  await expect.element(discord).toHaveFocus();

  await text.click();
  await userEvent.keyboard('!');
  await expect.element(page.getByText('Report saved.')).not.toBeInTheDocument();
});

test('failures keep the description and say what to do', async () => {
  const saveBugReport = vi.fn(() => Promise.reject(new Error('A report is already being saved.')));
  const onGetHelp = vi.fn(() => Promise.reject(new Error('no browser')));
  await render(<BugReportForm bridge={{ saveBugReport }} onGetHelp={onGetHelp} />);
  await text.fill('The meter stays empty.');
  await save.click();
  await expect.element(page.getByText(/Could not save the report/)).toBeVisible();
  await expect.element(text).toHaveValue('The meter stays empty.');
  await discord.click();
  await expect.element(page.getByText('Could not open Discord. Try again.')).toBeVisible();
});
