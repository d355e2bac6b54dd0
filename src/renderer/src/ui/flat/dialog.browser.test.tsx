import { useState } from 'react';
import { DialogTrigger } from 'tessel/bindings/dialog';
import { Popover, PopoverContent, PopoverTrigger } from 'tessel/bindings/popover';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Combobox, ComboboxContent, ComboboxInput, ComboboxList } from '../raised/combobox';
import { DialogContent, DialogTitle, Dialog as KitDialog } from '../raised/dialog';
import { usePopupHost } from '../raised/popup-host';
import { Dialog } from './dialog';
import { Tip } from './tooltip';

function frame(name: string) {
  return page.getByRole('dialog', { name });
}

/** Presses at one place and lets go at another, in window coordinates. */
async function drag(from: Element, to: { x: number; y: number }) {
  const box = from.getBoundingClientRect();
  await userEvent.dragAndDrop(from, document.documentElement, {
    sourcePosition: { x: box.width / 2, y: box.height / 2 },
    targetPosition: to,
  });
}

test('opens with the focus in its body, and the first Tab goes to the first field', async () => {
  await render(
    <Dialog title="Rename">
      <input aria-label="Name" />
    </Dialog>,
  );
  expect(document.activeElement).toHaveAttribute('data-dialog-body');
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByRole('textbox')).toHaveFocus();
});

test('while busy neither Escape, the backdrop nor the cross closes it', async () => {
  const onClose = vi.fn();
  const dialog = (busy: boolean) => (
    <Dialog
      title="Save"
      busy={busy}
      onClose={onClose}
      footer={
        <button type="button" disabled={busy}>
          Save
        </button>
      }
    />
  );
  const view = await render(dialog(false));
  // The focus is lost with the button.
  await userEvent.click(page.getByRole('button', { name: 'Save' }));
  await view.rerender(dialog(true));
  // The browser gives a page only one chance to refuse a row of Escapes.
  await userEvent.keyboard('{Escape}{Escape}{Escape}');
  await userEvent.click(document.documentElement, { position: { x: 4, y: 4 } });
  await expect.element(page.getByRole('button', { name: 'Close' })).toBeDisabled();
  await expect.element(frame('Save')).toBeVisible();
  expect(onClose).not.toHaveBeenCalled();

  await view.rerender(dialog(false));
  await userEvent.keyboard('{Escape}');
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
});

test('taken away by its owner, it gives the focus back and reports nothing', async () => {
  const onClose = vi.fn();
  const shown = (open: boolean) => (
    <>
      <button type="button">Rename</button>
      <button type="button">Delete</button>
      {open && (
        <Dialog title="Rename" onClose={onClose} footer={<button type="button">Save</button>} />
      )}
    </>
  );
  const view = await render(shown(false));
  await userEvent.keyboard('{Tab}');
  await view.rerender(shown(true));
  await userEvent.click(page.getByRole('button', { name: 'Save' }));
  await view.rerender(shown(false));
  await expect.element(page.getByRole('button', { name: 'Rename' })).toHaveFocus();
  expect(onClose).not.toHaveBeenCalled();
});

test('a click on the backdrop closes it, a drag that began inside does not', async () => {
  const onClose = vi.fn();
  await render(
    <Dialog title="Offer" onClose={onClose}>
      <p>Twelve ingots of copper</p>
    </Dialog>,
  );
  const text = page.getByText('Twelve ingots of copper');
  await userEvent.click(text);
  await drag(text.element(), { x: 4, y: 4 });
  await expect.element(frame('Offer')).toBeVisible();
  expect(onClose).not.toHaveBeenCalled();

  await userEvent.click(document.documentElement, { position: { x: 4, y: 4 } });
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
});

test('a dialog inside another closes alone', async () => {
  const [outer, inner] = [vi.fn(), vi.fn()];
  const view = await render(<Dialog title="Outer" onClose={outer} />);
  await view.rerender(
    <Dialog title="Outer" onClose={outer}>
      <Dialog title="Inner" onClose={inner} />
    </Dialog>,
  );
  await userEvent.keyboard('{Escape}');
  await vi.waitFor(() => expect(inner).toHaveBeenCalledOnce());
  expect(outer).not.toHaveBeenCalled();
  await expect.element(frame('Outer')).toBeVisible();
});

function Profile() {
  const [open, setOpen] = useState(false);
  return (
    <>
      <Tip content="Open the profile">
        <button type="button" onClick={() => setOpen(true)}>
          Isolde
        </button>
      </Tip>
      {open && <Dialog title="Profile" onClose={() => setOpen(false)} />}
    </>
  );
}

test('closed by Escape, it leaves the tooltip of its button alone', async () => {
  await render(<Profile />);
  const button = page.getByRole('button', { name: 'Isolde' });
  await userEvent.click(button);
  await userEvent.hover(frame('Profile'));
  await userEvent.keyboard('{Escape}');
  await expect.element(button).toHaveFocus();
  expect(page.getByRole('tooltip').query()).toBeNull();
});

function Menu({ onPick }: { onPick: () => void }) {
  const container = usePopupHost();
  return (
    <Popover container={container}>
      <PopoverTrigger>Menu</PopoverTrigger>
      <PopoverContent>
        <button type="button" onClick={onPick}>
          Pick
        </button>
      </PopoverContent>
    </Popover>
  );
}

test('a popup in the dialog can be used, and Escape closes it before the dialog', async () => {
  const [onPick, onClose] = [vi.fn(), vi.fn()];
  await render(
    <Dialog title="Choose" onClose={onClose}>
      <Menu onPick={onPick} />
    </Dialog>,
  );
  await userEvent.click(page.getByRole('button', { name: 'Menu' }));
  await userEvent.click(page.getByRole('button', { name: 'Pick' }));
  expect(onPick).toHaveBeenCalledOnce();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('button', { name: 'Pick' })).not.toBeInTheDocument();
  expect(onClose).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
});

function Winner() {
  return (
    <Combobox items={['Dorn', 'Isolde']}>
      <ComboboxInput aria-label="Winner" />
      <ComboboxContent>
        <ComboboxList />
      </ComboboxContent>
    </Combobox>
  );
}

test.each([
  ['list', <Winner key="" />, () => page.getByRole('combobox'), 'option'],
  ['popover', <Menu key="" onPick={() => {}} />, () => page.getByText('Menu'), 'button'],
] as const)(
  'a press beside the dialog closes the %s that is open in it alone',
  async (_what, field, opener, role) => {
    const onClose = vi.fn();
    await render(
      <Dialog title="Offer" onClose={onClose}>
        {field}
      </Dialog>,
    );
    const choice = page.getByRole(role, { name: /Dorn|Pick/ });
    const pressBeside = () =>
      userEvent.click(document.documentElement, { position: { x: 4, y: 4 } });
    await userEvent.click(opener());
    await expect.element(choice).toBeVisible();
    await pressBeside();
    await expect.element(choice).not.toBeInTheDocument();
    await expect.element(frame('Offer')).toBeVisible();
    expect(onClose).not.toHaveBeenCalled();
    await pressBeside();
    await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  },
);

function Sheet() {
  const [removing, setRemoving] = useState(false);
  return (
    <KitDialog>
      <DialogTrigger>Open</DialogTrigger>
      <DialogContent>
        <DialogTitle>Sheet</DialogTitle>
        <button type="button" onClick={() => setRemoving(true)}>
          Remove
        </button>
        {removing && <Dialog title="Sure?" onClose={() => setRemoving(false)} />}
      </DialogContent>
    </KitDialog>
  );
}

test('opened from a dialog of the kit, each Escape closes one and gives the focus back', async () => {
  await render(<Sheet />);
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(page.getByRole('button', { name: 'Remove' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(frame('Sure?')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('button', { name: 'Remove' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('button', { name: 'Open' })).toHaveFocus();
});
