import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import './ui.css';
import { Tip } from './flat/tooltip';
import { keepFocus } from './keep-focus';

let stop = () => {};
beforeEach(() => {
  stop = keepFocus();
});
afterEach(() => stop());

const nextFrame = () =>
  new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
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

test('what takes the place of a button has the focus, though it can only be pressed a moment later', async () => {
  await render(
    <div>
      <button type="button">Post to Discord</button>
      <button type="button">Join</button>
    </div>,
  );
  await userEvent.keyboard('{Tab}{Tab}');
  const leave = document.createElement('button');
  leave.textContent = 'Leave';
  leave.disabled = true;
  document.activeElement!.replaceWith(leave);
  await Promise.resolve();
  requestAnimationFrame(() => {
    leave.disabled = false;
  });
  await expect.element(button('Leave')).toHaveFocus();
});

test('a button that rests while its work runs keeps the focus, and the keys go on from it', async () => {
  const onKeyDown = vi.fn();
  const save = (busy: boolean) => (
    // biome-ignore lint/a11y/noStaticElementInteractions: stands for a popup that Escape closes
    <div onKeyDown={({ key }) => onKeyDown(key)}>
      <button type="button">Before</button>
      <Tip content="Keeps it for good">
        <button type="button" disabled={busy}>
          Save
        </button>
      </Tip>
      <button type="button">After</button>
    </div>
  );
  const ring = () => getComputedStyle(page.getByText('Save').element()).outline;
  const view = await render(save(false));
  await userEvent.keyboard('{Tab}{Tab}');
  const focused = ring();
  expect(focused).toContain('2px');

  await view.rerender(save(true));
  await nextFrame();
  expect(ring()).toBe(focused);
  await userEvent.keyboard('{Escape}');
  expect(onKeyDown).toHaveBeenLastCalledWith('Escape');
  await view.rerender(save(false));
  await expect.element(button('Save')).toHaveFocus();
  // It would cover what came of the work, and take the next Escape.
  await expect.element(page.getByRole('tooltip')).not.toBeInTheDocument();

  await view.rerender(save(true));
  await userEvent.keyboard('{Tab}');
  await view.rerender(save(false));
  await expect.element(button('After')).toHaveFocus();
  expect(ring()).not.toBe(focused);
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
  await nextFrame();
  expect(document.activeElement).toBe(document.body);
});
