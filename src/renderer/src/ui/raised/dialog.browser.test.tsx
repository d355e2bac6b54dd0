import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../ui.css';
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from './alert-dialog';
import { Dialog, DialogContent, DialogTitle } from './dialog';

const button = (name: string) => page.getByRole('button', { name });

test('a question starts at its first control, with the safe answer where it was asked for', async () => {
  await page.viewport(500, 600);
  const ask = (order: 'primary-first' | 'safe-first', link: boolean) => (
    <AlertDialog key={order} defaultOpen>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>Take it back?</AlertDialogTitle>
          <AlertDialogDescription>
            Read the {link && <a href="#rules">rules</a>}
          </AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter order={order}>
          <AlertDialogCancel>Keep</AlertDialogCancel>
          <AlertDialogCancel variant="default">Take</AlertDialogCancel>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
  const top = (name: string) => button(name).element().getBoundingClientRect().top;
  const { rerender } = await render(ask('primary-first', false));
  await expect.element(button('Keep')).toHaveFocus();
  expect(page.getByRole('alertdialog').element().parentElement).toBe(document.body);
  expect(top('Take')).toBeLessThan(top('Keep'));

  await rerender(ask('safe-first', true));
  await expect.element(page.getByRole('link')).toHaveFocus();
  expect(top('Keep')).toBeLessThan(top('Take'));
  await page.viewport(1280, 800);
  expect(top('Keep')).toBe(top('Take'));
});

test('a dialog stays in the window and closes by its corner', async () => {
  await render(
    <Dialog defaultOpen>
      <DialogContent flush appearance="operational">
        <DialogTitle>Long story</DialogTitle>
        <div style={{ overflow: 'auto' }}>
          <div style={{ height: 3000 }} />
        </div>
      </DialogContent>
    </Dialog>,
  );
  const dialog = page.getByRole('dialog', { name: 'Long story' });
  await expect.element(dialog).toBeVisible();
  await expect
    .poll(() => dialog.element().getBoundingClientRect())
    .toMatchObject({ top: 64, height: 672, left: 448, width: 384 });
  const close = button('Close');
  expect(close.element().getBoundingClientRect()).toMatchObject({ width: 40, height: 40 });
  await userEvent.click(close);
  await expect.element(dialog).not.toBeInTheDocument();
});
