import axe from 'axe-core';
import type { ComponentProps, ReactNode } from 'react';
import { createDialogController } from 'tessel/core/components/dialog/dialog';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  AlertDialog,
  AlertDialogBackdrop,
  AlertDialogClose,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogTitle,
  AlertDialogTrigger,
} from './alert-dialog';
import {
  Dialog,
  DialogBackdrop,
  DialogClose,
  DialogContent,
  DialogShortcut,
  DialogTitle,
  DialogTrigger,
} from './dialog';

const el = (text: string) => page.getByText(text, { exact: true });
const button = (name: string) => page.getByRole('button', { name, exact: true });
const press = (text: string) => el(text).click({ force: true });
const pressAt = (x: number, y: number) =>
  userEvent.click(document.documentElement, { position: { x, y }, force: true });

const middle = { position: 'fixed', inset: '200px', background: 'white' } as const;

/** The reasons that a callback was given, in order. */
const reasons = (callback: ReturnType<typeof vi.fn>) =>
  callback.mock.calls.map((given) => (given.at(-1) as { reason: string }).reason);

function Ask({ children, ...options }: ComponentProps<typeof AlertDialog>) {
  return (
    <AlertDialog {...options}>
      <AlertDialogTrigger>give away</AlertDialogTrigger>
      <AlertDialogBackdrop style={{ position: 'fixed', inset: 0, background: '#0006' }} />
      <AlertDialogContent style={middle}>
        <AlertDialogTitle>Give the bow away?</AlertDialogTitle>
        <AlertDialogDescription>It can not be taken back.</AlertDialogDescription>
        <a href="#rules">rules</a>
        {children ?? <AlertDialogClose>keep</AlertDialogClose>}
      </AlertDialogContent>
    </AlertDialog>
  );
}

test('an alert dialog starts on its first answer, and needs one', async () => {
  const onDismissAttempt = vi.fn();
  const onOpenChange = vi.fn();
  await render(<Ask onDismissAttempt={onDismissAttempt} onOpenChange={onOpenChange} />);
  await press('give away');
  await expect.element(button('keep')).toHaveFocus();
  const alert = page.getByRole('alertdialog', { name: 'Give the bow away?' });
  await expect.element(alert).toHaveAccessibleDescription('It can not be taken back.');
  const { violations } = await axe.run(document.body, {
    runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
  });
  expect(violations.map(({ id }) => id)).toEqual([]);

  await pressAt(5, 5);
  await expect.element(alert).toBeVisible();
  expect(reasons(onDismissAttempt)).toEqual(['outside-press']);
  await userEvent.keyboard('{Escape}');
  await expect.element(alert).not.toBeInTheDocument();
  expect(reasons(onOpenChange)).toEqual(['trigger-press', 'escape-key']);
  await expect.element(button('give away')).toHaveFocus();
});

test('the element that asks for it gets the focus', async () => {
  await render(
    <Ask>
      <AlertDialogClose>no</AlertDialogClose>
      <AlertDialogClose data-autofocus="">yes</AlertDialogClose>
    </Ask>,
  );
  await press('give away');
  await expect.element(button('yes')).toHaveFocus();
});

test.each([
  { modal: false, closes: false, consumed: false, reported: [] },
  { modal: false, closeOnOutsidePress: true, closes: true, consumed: false, reported: [] },
  { modal: 'trap-focus', closes: true, consumed: false, reported: [] },
  { modal: 'pointer', closes: true, consumed: true, reported: [] },
  { modal: 'pointer', closeOnOutsidePress: false, closes: false, consumed: true, reported: [] },
  { modal: true, closeOnOutsidePress: false, closes: false, reported: ['outside-press'] },
  { modal: true, closes: true, reported: [] },
] as const)('a press beside a dialog: $modal, $closeOnOutsidePress', async (given) => {
  const { closes, reported, ...options } = given;
  const onDismissAttempt = vi.fn();
  const onClick = vi.fn();
  await render(
    <>
      <button type="button" onClick={onClick}>
        beside
      </button>
      <Dialog
        defaultOpen
        modal={options.modal}
        closeOnOutsidePress={
          'closeOnOutsidePress' in options ? options.closeOnOutsidePress : undefined
        }
        onDismissAttempt={onDismissAttempt}
      >
        <DialogContent style={middle}>
          <button type="button">inside</button>
        </DialogContent>
      </Dialog>
    </>,
  );
  await expect.element(button('inside')).toHaveFocus();
  await press('beside');
  if (closes) await expect.element(el('inside')).not.toBeInTheDocument();
  else await expect.element(el('inside')).toBeVisible();
  expect(reasons(onDismissAttempt)).toEqual(reported);
  if ('consumed' in given) expect(onClick).toHaveBeenCalledTimes(given.consumed ? 0 : 1);
});

test('Escape closes a dialog beside the page only from inside of it', async () => {
  const onKeyDown = vi.fn();
  await render(
    <>
      <button type="button">outside</button>
      <Dialog defaultOpen modal={false}>
        <DialogContent style={middle}>
          <button type="button">inside</button>
        </DialogContent>
      </Dialog>
    </>,
  );
  window.addEventListener('keydown', (event) => onKeyDown(event.defaultPrevented), { once: true });
  await press('outside');
  await userEvent.keyboard('{Escape}');
  expect(onKeyDown).toHaveBeenCalledWith(true);
  await expect.element(el('inside')).toBeVisible();
  await press('inside');
  await userEvent.keyboard('{Escape}');
  await expect.element(el('inside')).not.toBeInTheDocument();
});

/** The action of a button, whose work ends when the test says so. */
function slowly() {
  let end: { resolve(): void; reject(reason: string): void } | undefined;
  const action = vi.fn(
    () =>
      new Promise<void>((resolve, reject) => {
        end = { resolve, reject };
      }),
  );
  return { action, last: () => end! };
}

function Saving({ action, ...options }: { action: () => unknown } & ComponentProps<typeof Dialog>) {
  return (
    <Dialog {...options}>
      <DialogTrigger>edit</DialogTrigger>
      <DialogContent style={middle}>
        <DialogClose value="saved" action={action}>
          {({ pending, error }) => (pending ? 'saving' : error ? `failed: ${error}` : 'save')}
        </DialogClose>
        <DialogClose>cancel</DialogClose>
      </DialogContent>
    </Dialog>
  );
}

test('a dialog waits for the action of its button, and shows how it failed', async () => {
  const { action, last } = slowly();
  const onOpenChange = vi.fn();
  const onDismissAttempt = vi.fn();
  await render(<Saving {...{ action, onOpenChange, onDismissAttempt }} />);
  await press('edit');
  await press('save');
  const saving = button('saving');
  await expect.element(saving).toHaveAttribute('aria-busy', 'true');
  await expect.element(saving).not.toHaveAttribute('data-disabled');
  await expect.element(button('cancel')).toHaveAttribute('aria-disabled', 'true');
  await press('saving');
  await press('cancel');
  await userEvent.keyboard('{Escape}');
  await expect.element(saving).toBeVisible();
  expect(action).toHaveBeenCalledOnce();
  expect(reasons(onDismissAttempt)).toEqual(['escape-key']);
  await expect.element(page.getByRole('status')).toHaveTextContent('Loading');

  last().reject('offline');
  await expect.element(el('failed: offline')).toBeVisible();
  await press('failed: offline');
  await expect.element(el('saving')).toBeVisible();
  last().resolve();
  await expect.element(el('cancel')).not.toBeInTheDocument();
  expect(onOpenChange).toHaveBeenCalledTimes(2);
  expect(onOpenChange.mock.lastCall).toMatchObject([
    false,
    { reason: 'action', source: 'mouse', returnValue: 'saved', event: undefined },
  ]);
});

test('the late outcome of an action leaves the next opening alone', async () => {
  const controller = createDialogController();
  const { action, last } = slowly();
  await render(<Saving action={action} controller={controller} />);
  await press('edit');
  await press('save');
  const first = last();
  controller.close();
  await expect.element(el('cancel')).not.toBeInTheDocument();
  await press('edit');
  first.reject('too late');
  await press('save');
  await expect.element(el('saving')).toBeVisible();
  last().reject('offline');
  await expect.element(el('failed: offline')).toBeVisible();
  controller.close();
  await press('edit');
  await expect.element(el('save')).toBeVisible();
});

test('the owner of a dialog that is gone hears no more of its action', async () => {
  const { action, last } = slowly();
  const onOpenChange = vi.fn();
  const { unmount } = await render(<Saving defaultOpen {...{ action, onOpenChange }} />);
  await press('save');
  await unmount();
  last().resolve();
  await new Promise((resolve) => setTimeout(resolve));
  expect(onOpenChange).not.toHaveBeenCalled();
});

function Level({ depth, children }: { depth: number; children?: ReactNode }) {
  return (
    <>
      <DialogTrigger>{`open ${depth}`}</DialogTrigger>
      <DialogContent data-testid={`level ${depth}`}>{children}</DialogContent>
    </>
  );
}

test('dialogs know those above them, and close them along with themselves', async () => {
  const onOpenChange = vi.fn();
  const outer = createDialogController();
  const { action } = slowly();
  await render(
    <Dialog controller={outer}>
      <Level depth={1}>
        <Dialog>
          <Level depth={2}>
            <Dialog onOpenChange={onOpenChange}>
              <Level depth={3}>
                <DialogClose action={action}>work</DialogClose>
              </Level>
            </Dialog>
          </Level>
        </Dialog>
      </Level>
    </Dialog>,
  );
  for (const depth of [1, 2, 3]) await press(`open ${depth}`);
  const depths = () =>
    [1, 2, 3].map((depth) => {
      const { style, dataset } = page.getByTestId(`level ${depth}`).element() as HTMLElement;
      const { nested, nestedOpen } = dataset;
      return [style.getPropertyValue('--dialog-stack'), nested, nestedOpen];
    });
  await expect.poll(depths).toEqual([
    ['2', undefined, ''],
    ['1', '', ''],
    ['0', '', undefined],
  ]);
  await expect.element(page.getByTestId('level 3')).toHaveAccessibleName('open 3');
  await press('work');
  outer.close();
  await expect.element(el('work')).not.toBeInTheDocument();
  expect(document.querySelectorAll('[data-slot=dialog-content]')).toHaveLength(0);
  expect(reasons(onOpenChange)).toEqual(['trigger-press', 'parent-close']);
  await expect.element(button('open 1')).toHaveFocus();
});

test('a trigger works from elsewhere, and by its shortcut', async () => {
  const controller = createDialogController();
  const trigger = (
    <DialogTrigger controller={controller} shortcut="mod+k">
      find <DialogShortcut />
    </DialogTrigger>
  );
  const { rerender } = await render(trigger);
  await expect.element(button('find')).not.toHaveAttribute('aria-haspopup');
  await rerender(
    <>
      {trigger}
      <Dialog controller={controller} modal={false}>
        <DialogContent keepMounted>
          <DialogTitle>Search</DialogTitle>
          <input aria-label="words" />
        </DialogContent>
        <DialogBackdrop data-testid="backdrop" />
      </Dialog>
    </>,
  );
  await expect.element(button('find')).toHaveAttribute('aria-keyshortcuts', 'Control+K');
  await expect.element(page.getByText('Ctrl+K')).toHaveAttribute('aria-hidden', 'true');
  await expect.element(page.getByTestId('backdrop')).not.toBeVisible();
  await userEvent.keyboard('{Control>}k{/Control}');
  await expect.element(page.getByLabelText('words')).toHaveFocus();
  await userEvent.keyboard('{Control>}k{/Control}');
  await expect.element(page.getByLabelText('words')).not.toBeVisible();
  await expect(render(<DialogShortcut />)).rejects.toThrow(
    'Dialog parts must be used inside <Dialog>.',
  );
});
