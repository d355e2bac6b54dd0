import { useState } from 'react';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { keepFocus } from './keep-focus';

let stop = () => {};
beforeEach(() => {
  stop = keepFocus();
});
afterEach(() => stop());

const button = (name: string) => page.getByRole('button', { name });

function Rows() {
  const [rows, setRows] = useState(['Ashgrove', 'Brannoch', 'Corvane']);
  return (
    <>
      <ul>
        {rows.map((row) => (
          <li key={row}>
            <button type="button" onClick={() => setRows(rows.filter((other) => other !== row))}>
              {row}
            </button>
          </li>
        ))}
      </ul>
      <button type="button">After</button>
    </>
  );
}

test('a row that goes leaves the focus to the next one, the last to what follows', async () => {
  await render(<Rows />);
  await userEvent.keyboard('{Tab}{Tab}{Enter}');
  await expect.element(button('Corvane')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Ashgrove')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('After')).toHaveFocus();
});

test('a button that rests while its work runs has the focus again afterwards', async () => {
  const save = (busy: boolean) => (
    <>
      <button type="button" disabled={busy}>
        Save
      </button>
      <button type="button">After</button>
    </>
  );
  const view = await render(save(false));
  await userEvent.keyboard('{Tab}');
  await view.rerender(save(true));
  await expect.poll(() => document.activeElement).toBe(document.body);
  await view.rerender(save(false));
  await expect.element(button('Save')).toHaveFocus();

  await view.rerender(save(true));
  await userEvent.keyboard('{Tab}');
  await view.rerender(save(false));
  await expect.element(button('After')).toHaveFocus();
});

test('a pane that shows another entry has the focus itself, not one of its buttons', async () => {
  const offer = (id: string) => (
    <section key={id} aria-label="Offer">
      <button type="button">Withdraw {id}</button>
    </section>
  );
  const view = await render(offer('Frostpetal'));
  await userEvent.keyboard('{Tab}');
  await view.rerender(offer('Deepvein Bar'));
  await expect.element(page.getByRole('region', { name: 'Offer' })).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  await expect.element(button('Withdraw Deepvein Bar')).toHaveFocus();
});

function Hinted() {
  const [hint, setHint] = useState(false);
  return (
    <>
      <button type="button" onFocus={() => setHint(true)} onBlur={() => setHint(false)}>
        Sort
      </button>
      {hint && <p>Sort by name</p>}
      <button type="button">After</button>
    </>
  );
}

test('what closes as the focus moves on does not hold it back', async () => {
  await render(<Hinted />);
  await userEvent.keyboard('{Tab}{Tab}');
  await expect.element(button('After')).toHaveFocus();
});

test('a focus that was given up stays so', async () => {
  const view = await render(<button type="button">Save</button>);
  await userEvent.keyboard('{Tab}');
  (document.activeElement as HTMLElement).blur();
  await view.rerender(<a href="#next">Next</a>);
  await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
  expect(document.activeElement).toBe(document.body);
});
