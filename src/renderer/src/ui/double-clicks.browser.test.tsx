import { useState } from 'react';
import { DialogTrigger } from 'tessel/bindings/dialog';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { guardDoubleClicks } from './double-clicks';
import { Dialog } from './flat/dialog';
import { DialogContent, DialogTitle, Dialog as KitDialog } from './raised/dialog';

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

function Opening() {
  return (
    <KitDialog>
      <DialogTrigger>Rename</DialogTrigger>
      <DialogContent>
        <DialogTitle>New name</DialogTitle>
      </DialogContent>
    </KitDialog>
  );
}

test.each([
  ['the app’s', Renaming],
  ['the kit’s', Opening],
])('a double click opens a dialog (%s) and doesn’t close it', async (_whose, Opener) => {
  await render(<Opener />);
  await page.getByRole('button', { name: 'Rename' }).dblClick({ delay: 100 });
  const dialog = page.getByRole('dialog', { name: 'New name' });
  await expect.element(dialog).toBeVisible();
  await userEvent.click(document.documentElement, { position: { x: 4, y: 500 } });
  await expect.element(dialog).not.toBeInTheDocument();
});

function Counter() {
  const [count, setCount] = useState(0);
  return (
    <button type="button" onClick={() => setCount(count + 1)}>
      <b key={count}>{count}</b>
    </button>
  );
}

test('both clicks count on a button that stays', async () => {
  await render(<Counter />);
  await userEvent.dblClick(page.getByText('0'));
  await expect.element(page.getByRole('button')).toHaveTextContent('2');
});
