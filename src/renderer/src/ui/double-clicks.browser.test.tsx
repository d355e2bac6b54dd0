import { useState } from 'react';
import { Select, SelectContent, SelectItem, SelectTrigger } from 'tessel/bindings/select';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sendInput } from '../../../../tests/support/touch';
import { guardDoubleClicks } from './double-clicks';
import './ui.css';
import { Dialog } from './flat/dialog';
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogTitle,
  AlertDialogTrigger,
} from './raised/alert-dialog';

let stop = () => {};
beforeEach(() => {
  stop = guardDoubleClicks();
});
afterEach(() => stop());

function Offers() {
  const [offers, setOffers] = useState(['Frostpetal', 'Deepvein Bar', 'Runecloth Bag']);
  return offers.map((offer) => (
    <button
      key={offer}
      type="button"
      style={{ display: 'block', width: 200 }}
      onClick={() => setOffers(offers.filter((other) => other !== offer))}
    >
      Withdraw {offer}
    </button>
  ));
}

test('a double click leaves alone what moves into the place of the first', async () => {
  await render(<Offers />);
  const button = page.getByRole('button');
  await userEvent.dblClick(button.first());
  await expect.element(button.first()).toHaveTextContent('Withdraw Deepvein Bar');
  await userEvent.click(button.first());
  await expect.element(button.first()).toHaveTextContent('Withdraw Runecloth Bag');
});

function Requests() {
  const [requests, setRequests] = useState(['Ann', 'Bob', 'Cleo']);
  return (
    <button
      key={requests[0]}
      type="button"
      // The page gives the next one the focus.
      ref={(button) => button?.focus()}
      onClick={() => setRequests(requests.slice(1))}
    >
      Decline {requests[0]}
    </button>
  );
}

test('a held key leaves alone what gets the focus after the first press', async () => {
  await render(<Requests />);
  await userEvent.keyboard('{Enter}{Enter}{Enter}');
  await expect.element(page.getByRole('button')).toHaveTextContent('Decline Bob');
});

test('who moves on by key and presses the next one at once is heard', async () => {
  await render(<Offers />);
  (page.getByText('Withdraw Frostpetal').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}{Tab}{Enter}');
  await expect.element(page.getByRole('button')).toHaveTextContent('Withdraw Runecloth Bag');
});

function News({ onOpen }: { onOpen: () => void }) {
  const [count, setCount] = useState(0);
  return (
    <div className="flex w-40 flex-col">
      {Array.from({ length: count }, (_, index) => (
        <button key={index} type="button" onClick={onOpen}>
          News {index}
        </button>
      ))}
      <button type="button" onClick={() => setCount(count + 3)}>
        Show more
      </button>
    </div>
  );
}

test('a double click that shows more opens none of it', async () => {
  const onOpen = vi.fn();
  await render(<News onOpen={onOpen} />);
  await page.getByText('Show more').dblClick({ delay: 100 });
  await expect.element(page.getByText('News 0')).toBeVisible();
  expect(onOpen).not.toHaveBeenCalled();
  await page.getByText('News 0').click();
  expect(onOpen).toHaveBeenCalledOnce();
});

function Saving({ onSave }: { onSave: () => void }) {
  const [resting, setResting] = useState(true);
  return (
    <div onPointerUpCapture={() => setTimeout(() => setResting(false))}>
      <button type="button" disabled={resting} onClick={onSave}>
        Save
      </button>
    </div>
  );
}

test('who clicks on until a button can be pressed is heard', async () => {
  const onSave = vi.fn();
  await render(
    <>
      <Offers />
      <Saving onSave={onSave} />
    </>,
  );
  await page.getByText('Withdraw Frostpetal').click();
  await page.getByText('Save').dblClick({ delay: 100, force: true });
  expect(onSave).toHaveBeenCalledOnce();
});

test('who misses a button by a hair and presses on is heard', async () => {
  const onHide = vi.fn();
  await render(
    <div className="flex">
      <span>Meter</span>
      <button type="button" onClick={onHide}>
        Hide
      </button>
    </div>,
  );
  const { x, y } = page.getByText('Hide').element().getBoundingClientRect();
  for (const detail of [1, 2]) {
    const at = { clientX: detail === 1 ? x - 1 : x + 1, clientY: y + 1 };
    const click = new MouseEvent('click', { ...at, detail, bubbles: true });
    document.elementFromPoint(at.clientX, at.clientY)!.dispatchEvent(click);
  }
  expect(onHide).toHaveBeenCalledOnce();
});

function Renaming() {
  const [open, setOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Rename
      </button>
      {open && <Dialog title="New name" onClose={() => setOpen(false)} />}
    </>
  );
}

test('a double click opens a dialog and doesn’t close it', async () => {
  await render(<Renaming />);
  await page.getByRole('button', { name: 'Rename' }).dblClick({ delay: 100 });
  const dialog = page.getByRole('dialog', { name: 'New name' });
  await expect.element(dialog).toBeVisible();
  await userEvent.click(document.documentElement, { position: { x: 4, y: 4 } });
  await expect.element(dialog).not.toBeInTheDocument();
});

function Deletion({ onConfirm }: { onConfirm: () => void }) {
  const place = { position: 'fixed', inset: '300px auto auto 600px', width: 100 } as const;
  return (
    <AlertDialog>
      <AlertDialogTrigger style={place}>Delete</AlertDialogTrigger>
      <AlertDialogContent>
        <AlertDialogTitle>Delete it?</AlertDialogTitle>
        <button type="button" style={place} onClick={onConfirm}>
          Confirm
        </button>
      </AlertDialogContent>
    </AlertDialog>
  );
}

const confirm = page.getByRole('button', { name: 'Confirm' });

test('a double click asks a question and doesn’t answer it', async () => {
  const onConfirm = vi.fn();
  await render(<Deletion onConfirm={onConfirm} />);
  await page.getByRole('button', { name: 'Delete' }).dblClick({ delay: 100 });
  await expect.element(confirm).toBeVisible();
  expect(onConfirm).not.toHaveBeenCalled();
  await confirm.click();
  expect(onConfirm).toHaveBeenCalledOnce();
});

const question = (
  <AlertDialog defaultOpen>
    <AlertDialogContent>
      <AlertDialogTitle>Delete it?</AlertDialogTitle>
      <AlertDialogCancel>Cancel</AlertDialogCancel>
    </AlertDialogContent>
  </AlertDialog>
);

const list = (
  <Select defaultOpen>
    <SelectTrigger>Outcome</SelectTrigger>
    <SelectContent>
      <SelectItem value="won">Won</SelectItem>
    </SelectContent>
  </Select>
);

test.each([
  ['question', question, 'Cancel'],
  ['list', list, 'Won'],
])('a double click that closes a %s presses nothing behind it', async (_what, popup, choice) => {
  const onClick = vi.fn();
  await render(
    <>
      <button type="button" style={{ position: 'fixed', inset: 0 }} onClick={onClick}>
        Behind
      </button>
      {popup}
    </>,
  );
  await page.getByText(choice).dblClick();
  expect(onClick).not.toHaveBeenCalled();
});

const ENTER = { key: 'Enter', code: 'Enter', windowsVirtualKeyCode: 13, text: '\r' };
const ESCAPE = { key: 'Escape', code: 'Escape', windowsVirtualKeyCode: 27 };

/** Holds a key a little longer than until it has had its effect. */
async function hold(key: object, effect: () => Promise<unknown>) {
  await sendInput('dispatchKeyEvent', { type: 'keyDown', ...key });
  await effect();
  await sendInput('dispatchKeyEvent', { type: 'keyDown', ...key, autoRepeat: true });
  await sendInput('dispatchKeyEvent', { type: 'keyUp', ...key });
}

test('a held key asks a question and doesn’t answer it, or closes that and nothing else', async () => {
  const onConfirm = vi.fn();
  const onClose = vi.fn();
  await render(
    <Dialog title="Herbs" onClose={onClose}>
      <Deletion onConfirm={onConfirm} />
    </Dialog>,
  );
  (page.getByRole('button', { name: 'Delete' }).element() as HTMLElement).focus();
  await hold(ENTER, () => expect.element(confirm).toHaveFocus());
  expect(onConfirm).not.toHaveBeenCalled();
  await hold(ESCAPE, () => expect.element(confirm).not.toBeInTheDocument());
  await expect.element(page.getByRole('dialog', { name: 'Herbs' })).toBeVisible();
  expect(onClose).not.toHaveBeenCalled();
});

function Counter() {
  const [count, setCount] = useState(0);
  return (
    <>
      <label htmlFor="count">One more</label>
      <button type="button" id="count" onClick={() => setCount(count + 1)}>
        <b key={count}>{count}</b>
      </button>
    </>
  );
}

test('both clicks count on a button that stays, and a held key once', async () => {
  await render(<Counter />);
  const button = page.getByRole('button');
  await userEvent.dblClick(page.getByText('0'));
  await expect.element(button).toHaveTextContent('2');
  await page.getByText('One more').dblClick();
  await expect.element(button).toHaveTextContent('4');
  button.element().focus();
  await hold(ENTER, () => expect.element(button).toHaveTextContent('5'));
  await expect.element(button).toHaveTextContent('5');
});
