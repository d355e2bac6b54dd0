import { useRef } from 'react';
import { Field } from 'tessel/bindings/field';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../ui.css';
import {
  Combobox,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxInput,
  ComboboxItem,
  ComboboxList,
} from './combobox';

function Winner() {
  const anchor = useRef<HTMLDivElement>(null);
  return (
    <>
      <div ref={anchor} style={{ position: 'absolute', top: 200, left: 300, width: 400 }}>
        Row
      </div>
      <Combobox defaultValue="Dorn">
        <ComboboxInput aria-label="Winner" triggerLabel="Show players" showClear />
        <ComboboxContent anchor={anchor}>
          <ComboboxEmpty>Nobody</ComboboxEmpty>
          <ComboboxList>
            <ComboboxItem value="Dorn">Dorn</ComboboxItem>
            <ComboboxItem value="Isolde">Isolde</ComboboxItem>
          </ComboboxList>
        </ComboboxContent>
      </Combobox>
    </>
  );
}

test('the option that is highlighted as the list opens can be seen', async () => {
  const players = Array.from({ length: 40 }, (_each, at) => `Player ${at + 1}`);
  await render(
    <Combobox items={players}>
      <ComboboxInput aria-label="Winner" />
      <ComboboxContent>
        <ComboboxList />
      </ComboboxContent>
    </Combobox>,
  );
  (page.getByRole('combobox').element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowUp}');
  const last = page.getByRole('option', { name: 'Player 40' });
  await expect.element(last).toHaveAttribute('data-highlighted');
  await expect.poll(() => document.getAnimations()).toEqual([]);
  const list = document.querySelector('[data-slot=combobox-list]')!.getBoundingClientRect();
  expect(last.element().getBoundingClientRect().bottom).toBeLessThanOrEqual(list.bottom);
});

test('a form gets the chosen option, and not its label as well', async () => {
  await render(
    <form>
      <Field name="winner">
        <Combobox items={[{ value: 'id-1', label: 'Dorn' }]} defaultValue="id-1">
          <ComboboxInput aria-label="Winner" />
          <ComboboxContent />
        </Combobox>
      </Field>
    </form>,
  );
  await expect.element(page.getByRole('combobox')).toHaveValue('Dorn');
  const form = document.querySelector('form')!;
  expect([...new FormData(form)]).toEqual([['winner', 'id-1']]);
});

test('the clear button stands in for the arrow while there is something to clear', async () => {
  await render(<Winner />);
  const input = page.getByRole('combobox');
  const clear = page.getByRole('button', { name: 'Clear' });
  const arrow = page.getByRole('button', { name: 'Show players' });
  await expect.element(input).toHaveValue('Dorn');
  await expect.element(arrow).not.toBeInTheDocument();
  await userEvent.click(clear);
  await expect.element(input).toHaveValue('');
  await expect.element(input).toHaveFocus();
  await expect.element(arrow).toBeVisible();

  await userEvent.type(input, 'iso');
  const option = page.getByRole('option');
  await expect.poll(() => option.elements().length).toBe(1);
  const content = document.querySelector('[data-slot=combobox-content]')!;
  expect(content).toHaveAttribute('data-chips', 'true');
  await expect.poll(() => content.getBoundingClientRect()).toMatchObject({ left: 300, width: 400 });
  await userEvent.click(option);
  await expect.element(input).toHaveValue('Isolde');
});
