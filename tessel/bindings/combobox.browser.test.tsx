import axe from 'axe-core';
import { type ReactNode, StrictMode, useState } from 'react';
import type { ComboboxApi } from 'tessel/core/components/combobox/combobox-api';
import { OWNER_TIME } from 'tessel/core/foundation/kernel/change';
import { createController } from 'tessel/core/foundation/kernel/controller';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  Combobox,
  ComboboxClear,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxInput,
  ComboboxItem,
  ComboboxItemIndicator,
  ComboboxLabel,
  ComboboxList,
  type ComboboxProps,
  ComboboxTrigger,
  useCombobox,
} from './combobox';
import { Field, FieldLabel } from './field';

const fruits = ['Apple', 'Apricot', 'Banana', 'Crème', 'Grape'];

const input = page.getByRole('combobox');
const list = page.getByRole('listbox');
const option = (name: string) => page.getByRole('option', { name, exact: true });
const options = () => page.getByRole('option').elements();
const highlighted = () => document.querySelector('[data-highlighted]')?.textContent;

/** Calls of a change callback as [value, reason]. */
const told = (callback: ReturnType<typeof vi.fn>) =>
  callback.mock.calls.map(([value, { reason }]) => [value, reason]);

function Fruits({ children, ...given }: ComboboxProps) {
  return (
    <div style={{ padding: 20 }}>
      <Combobox items={fruits} {...given}>
        <ComboboxLabel>Fruit</ComboboxLabel>
        <ComboboxInput />
        <ComboboxTrigger aria-label="Show fruits">v</ComboboxTrigger>
        <ComboboxClear aria-label="Clear">x</ComboboxClear>
        {children}
      </Combobox>
      <button type="button">next</button>
    </div>
  );
}

test('typing narrows the list, and Enter takes its first match', async () => {
  const onValueChange = vi.fn();
  await render(<Fruits autoHighlight onValueChange={onValueChange} />, { wrapper: StrictMode });
  await userEvent.keyboard('{Tab}ap');
  await expect.element(list).toBeVisible();
  await expect.element(list).toHaveAccessibleName('Fruit');
  expect(options().map((el) => el.textContent)).toEqual(['Apple', 'Apricot', 'Grape']);
  await expect.poll(highlighted).toBe('Apple');
  await expect
    .element(input)
    .toHaveAttribute('aria-activedescendant', option('Apple').element().id);
  await userEvent.keyboard('r');
  await expect.poll(highlighted).toBe('Apricot');
  await userEvent.keyboard('{Enter}');
  await expect.element(list).not.toBeInTheDocument();
  await expect.element(input).toHaveValue('Apricot');
  await expect.element(input).toHaveFocus();
  expect(told(onValueChange)).toEqual([['Apricot', 'item-press']]);

  // The chosen label is no query: the list is whole again.
  await userEvent.keyboard('{ArrowDown}');
  await expect.poll(() => options().length).toBe(5);
});

test.each([
  ['{ArrowDown}', 'Apple'],
  ['{ArrowUp}', 'Grape'],
  ['{ArrowDown}{ArrowUp}', 'Grape'],
  ['{ArrowDown}{ArrowDown}{PageDown}', 'Grape'],
  ['{Alt>}{ArrowDown}{/Alt}', undefined],
])('%s on a closed combobox highlights %s', async (keys, label) => {
  await render(<Fruits />);
  await userEvent.click(page.getByText('Fruit', { exact: true }));
  await expect.element(input).toHaveFocus();
  expect(list.elements()).toHaveLength(0);
  for (const key of keys.match(/\{Alt.*|\{\w+\}/g) ?? []) {
    await userEvent.keyboard(key);
    await expect.element(list).toBeVisible();
  }
  await expect.poll(highlighted).toBe(label);
});

test('emptying the input empties the value, and Escape takes that back', async () => {
  const onValueChange = vi.fn();
  await render(<Fruits defaultValue="Banana" onValueChange={onValueChange} />);
  await input.click();
  await userEvent.keyboard('{Control>}a{/Control}{Backspace}');
  await expect.element(input).toHaveValue('');
  await userEvent.keyboard('{Escape}');
  await expect.element(input).toHaveValue('Banana');
  await userEvent.keyboard('{Control>}a{/Control}{Backspace}');
  await page.getByRole('button', { name: 'next' }).click();
  await expect.element(list).not.toBeInTheDocument();
  await expect.element(input).toHaveValue('');
  expect(told(onValueChange)).toEqual([
    [null, 'input-change'],
    ['Banana', 'escape-key'],
    [null, 'input-change'],
  ]);
});

test('a text that is no option gives way to the label of the value', async () => {
  await render(<Fruits defaultValue="Banana" />);
  await input.fill('zzz');
  await expect.poll(() => options().length).toBe(0);
  await userEvent.keyboard('{Tab}');
  await expect.element(input).toHaveValue('Banana');
  await expect.element(page.getByRole('button', { name: 'Clear' })).toHaveFocus();
  await input.fill('CREME');
  await userEvent.keyboard('{Enter}');
  await expect.element(input).toHaveValue('Crème');
});

test('a text may be the value where that is allowed', async () => {
  const onValueChange = vi.fn();
  const { rerender } = await render(<Fruits allowCustomValue onValueChange={onValueChange} />);
  await input.fill('  Foo ');
  await userEvent.keyboard('{Enter}');
  await expect.element(list).not.toBeInTheDocument();
  await expect.element(input).toHaveValue('  Foo ');
  expect(told(onValueChange)).toEqual([['Foo', 'input-change']]);

  onValueChange.mockClear();
  await rerender(<Fruits key="several" multiple allowCustomValue onValueChange={onValueChange} />);
  for (let time = 0; time < 2; time++) {
    await input.fill('Foo');
    await userEvent.keyboard('{Enter}');
    await expect.element(input).toHaveValue('');
  }
  await expect.element(list).toBeVisible();
  expect(told(onValueChange)).toEqual([[['Foo'], 'input-change']]);
});

test('of several values there are at most so many, and Backspace removes the last', async () => {
  const onValueChange = vi.fn();
  await render(<Fruits multiple maxSelected={2} onValueChange={onValueChange} />);
  await input.click();
  await option('Apple').click();
  await option('Banana').click();
  await expect.element(option('Grape')).toHaveAttribute('aria-disabled', 'true');
  await expect.element(option('Apple')).not.toHaveAttribute('aria-disabled');
  await option('Grape').click({ force: true });
  await option('Apple').click();
  await expect.element(option('Grape')).not.toHaveAttribute('aria-disabled');
  await expect.element(input).toHaveFocus();
  await userEvent.keyboard('{Backspace}');
  await expect.element(page.getByText('Banana removed')).toBeInTheDocument();
  expect(told(onValueChange)).toEqual([
    [['Apple'], 'item-press'],
    [['Apple', 'Banana'], 'item-press'],
    [['Banana'], 'item-press'],
    [[], 'remove-press'],
  ]);
});

function Raiders({ extra }: { extra?: ReactNode }) {
  return (
    <ComboboxContent>
      <ComboboxList>
        <ComboboxItem value={1}>
          Mira
          <ComboboxItemIndicator>✓</ComboboxItemIndicator>
        </ComboboxItem>
        <ComboboxItem value={2} keywords={['guest']}>
          Tom
        </ComboboxItem>
        {extra}
      </ComboboxList>
      <ComboboxEmpty>Nobody</ComboboxEmpty>
    </ComboboxContent>
  );
}

test('keys that are held down too long do no more than was meant', async () => {
  const onSubmit = vi.fn((event) => event.preventDefault());
  const onValueChange = vi.fn();
  await render(
    <form onSubmit={onSubmit}>
      <Fruits autoHighlight onValueChange={onValueChange} />
    </form>,
  );
  await input.click();
  await userEvent.keyboard('ban{Enter>4/}');
  await expect.element(input).toHaveValue('Banana');
  expect(onSubmit).not.toHaveBeenCalled();
  expect(onValueChange).toHaveBeenCalledOnce();
});

test('Backspace that empties the text leaves the chosen values alone', async () => {
  const onValueChange = vi.fn();
  await render(<Fruits multiple defaultValue={fruits} onValueChange={onValueChange} />);
  await input.click();
  await userEvent.keyboard('abc{Backspace>6/}');
  await expect.element(input).toHaveValue('');
  expect(onValueChange).not.toHaveBeenCalled();
});

test.each([
  ['a choice', async () => option('Banana').click()],
  ['to be emptied', async () => page.getByRole('button', { name: 'Clear' }).click()],
])('the text follows a value whose owner refuses %s', async (_what, act) => {
  await render(<Fruits value="Apple" />);
  await input.click();
  await act();
  await expect.element(input).toHaveValue('Apple');
  await new Promise((resolve) => setTimeout(resolve, OWNER_TIME));
  await expect.element(input).toHaveValue('Apple');
});

test.each([
  ['data', (label: string) => ({ items: [{ value: 1, label }] })],
  [
    'parts',
    (label: string) => ({
      children: (
        <ComboboxContent>
          <ComboboxItem value={1}>{label}</ComboboxItem>
        </ComboboxContent>
      ),
    }),
  ],
])('the text follows the name of a chosen option: %s', async (_kind, given) => {
  const show = (name: string) => <Fruits items={undefined} defaultValue={1} {...given(name)} />;
  const { rerender } = await render(show('Apple'));
  await expect.element(input).toHaveValue('Apple');
  await input.click();
  await rerender(show('Apricot'));
  await expect.element(input).toHaveValue('Apricot');
});

test('the first letter finds options that are named by their text', async () => {
  await render(
    <Combobox>
      <ComboboxInput aria-label="Winner" />
      <Raiders />
    </Combobox>,
  );
  await input.fill('m');
  await expect.poll(() => options().map((el) => el.textContent)).toEqual(['Mira', 'Tom']);
});

test('options that are parts of the page give the value its label', async () => {
  const onQueryChange = vi.fn();
  await render(
    <Combobox defaultValue={1} onQueryChange={onQueryChange}>
      <ComboboxInput aria-label="Winner" />
      <Raiders />
    </Combobox>,
  );
  await expect.element(input).toHaveValue('Mira');
  expect(onQueryChange).not.toHaveBeenCalled();
  await input.fill('guest');
  await expect.element(list).toHaveAccessibleName('Winner');
  await expect.poll(() => options().map((el) => el.textContent)).toEqual(['Tom']);
  await input.fill('nobody');
  await expect.element(page.getByText('Nobody')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(input).toHaveValue('Mira');
});

function Controlled() {
  const [value, setValue] = useState<string | null>('Apple');
  const [query, setQuery] = useState('Apple');
  return (
    <>
      <Fruits value={value} onValueChange={setValue} query={query} onQueryChange={setQuery} />
      <button type="button" onClick={() => setValue('Grape')}>
        best
      </button>
      <output>{`${value} ${query}`}</output>
    </>
  );
}

test('a controlled text follows a controlled value', async () => {
  await render(<Controlled />);
  const shown = page.getByText(/^\w+ \w*$/).last();
  await page.getByRole('button', { name: 'best' }).click();
  await expect.element(shown).toHaveTextContent('Grape Grape');
  await expect.element(input).toHaveValue('Grape');
  await page.getByRole('button', { name: 'Clear' }).click();
  await expect.element(shown).toHaveTextContent('null');
  await expect.element(input).toHaveFocus();
  await expect.element(page.getByRole('button', { name: 'Clear' })).not.toBeInTheDocument();
  await userEvent.keyboard('ban');
  await expect.element(input).toHaveValue('ban');
  await option('Banana').click();
  await expect.element(shown).toHaveTextContent('Banana Banana');
});

test('the text of a controlled value is told to those who follow it', async () => {
  const onQueryChange = vi.fn();
  const { rerender } = await render(<Fruits value="Apple" onQueryChange={onQueryChange} />);
  await rerender(<Fruits value="Grape" onQueryChange={onQueryChange} />);
  await expect.element(input).toHaveValue('Grape');
  expect(told(onQueryChange)).toEqual([['Grape', 'imperative']]);
});

test('focus may go to the parts around the input, but nowhere else', async () => {
  const onOpenChange = vi.fn();
  await render(<Fruits onOpenChange={onOpenChange} />);
  await page.getByRole('button', { name: 'Show fruits' }).click();
  await expect.element(list).toBeVisible();
  await expect.element(input).toHaveFocus();
  (page.getByRole('button', { name: 'Show fruits' }).element() as HTMLElement).focus();
  await expect.element(list).toBeVisible();
  await page.getByRole('button', { name: 'Show fruits' }).click();
  await expect.element(list).not.toBeInTheDocument();
  await input.click();
  await userEvent.keyboard('{Tab}');
  await expect.element(list).not.toBeInTheDocument();
  expect(told(onOpenChange)).toEqual([
    [true, 'trigger-press'],
    [false, 'trigger-press'],
    [true, 'trigger-press'],
    [false, 'focus-out'],
  ]);
});

/** Opens the list as a screen reader does, whose press has neither a pointer nor a key. */
function SpokenTrigger() {
  const { show } = useCombobox().api.internal;
  const event = { isTrusted: true, type: 'click', detail: 0 } as MouseEvent;
  return (
    <button type="button" onClick={() => show({ event })}>
      speak
    </button>
  );
}

test('a screen reader gets into the list, and back into the input', async () => {
  await render(
    <Fruits multiple defaultValue={['Apple']}>
      <SpokenTrigger />
    </Fruits>,
  );
  await page.getByRole('button', { name: 'speak' }).click();
  await expect.element(option('Apple')).toHaveFocus();
  await page.getByRole('button', { name: 'Clear' }).click();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(input).toHaveFocus();
  await expect
    .element(input)
    .toHaveAttribute('aria-activedescendant', option('Apricot').element().id);
});

test('its form gets the value, asks for it and takes it back', async () => {
  const onSubmit = vi.fn((event) => event.preventDefault());
  await render(
    <form onSubmit={onSubmit}>
      <Fruits name="fruit" required autoHighlight />
      <button type="submit">send</button>
      <button type="reset">reset</button>
    </form>,
  );
  const form = document.querySelector('form')!;
  const press = (name: string) => page.getByRole('button', { name }).click();
  await press('send');
  await expect.element(input).toHaveFocus();
  expect(onSubmit).not.toHaveBeenCalled();
  await userEvent.keyboard('ban{Enter}');
  await expect.element(input).toHaveValue('Banana');
  await userEvent.keyboard('{Enter}');
  expect(onSubmit).toHaveBeenCalledOnce();
  expect(new FormData(form).get('fruit')).toBe('Banana');
  await press('reset');
  await expect.element(input).toHaveValue('');
  expect(new FormData(form).get('fruit')).toBe('');
});

test('a field names the input and its list', async () => {
  await render(
    <Field name="winner">
      <FieldLabel>Winner</FieldLabel>
      <Combobox items={fruits} defaultValue="Apple">
        <ComboboxInput />
      </Combobox>
    </Field>,
  );
  await page.getByText('Winner').click();
  await expect.element(input).toHaveFocus();
  expect(list.elements()).toHaveLength(0);
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(input).toHaveAccessibleName('Winner');
  await expect.element(list).toHaveAccessibleName('Winner');
  await expect.element(document.querySelector<HTMLElement>('[name=winner]')).toHaveValue('Apple');
});

test('an input inside of the popup is opened from the button', async () => {
  await render(
    <div style={{ padding: 100 }}>
      <Combobox items={fruits} autoHighlight="always">
        <ComboboxTrigger>choose</ComboboxTrigger>
        <ComboboxContent data-testid="popup">
          <ComboboxInput aria-label="Search" />
          <ComboboxList />
        </ComboboxContent>
      </Combobox>
    </div>,
  );
  const button = page.getByRole('button', { name: 'choose' });
  await userEvent.keyboard('{Tab}{ArrowDown}');
  await expect.element(input).toHaveFocus();
  await expect.poll(highlighted).toBe('Apple');
  const below = () =>
    page.getByTestId('popup').element().getBoundingClientRect().top -
    button.element().getBoundingClientRect().bottom;
  await expect.poll(below).toBe(4);
  await userEvent.keyboard('gra{Enter}');
  await expect.element(list).not.toBeInTheDocument();
  await expect.element(button).toHaveFocus();
});

test('each key holds every one of 10,000 options against the text once', async () => {
  const items = Array.from({ length: 10_000 }, (_each, index) => `Option ${index + 1}`);
  const filter = vi.fn((item: { label: string }, query: string) => item.label.includes(query));
  await render(
    <Fruits items={items} filter={filter} autoHighlight>
      <ComboboxContent style={{ height: 200, overflow: 'auto' }} />
    </Fruits>,
  );
  await input.click();
  for (const [key, first] of [
    ['9', 'Option 9'],
    ['7', 'Option 97'],
    ['{Backspace}', 'Option 9'],
  ] as const) {
    filter.mockClear();
    await userEvent.keyboard(key);
    await expect.poll(highlighted).toBe(first);
    expect(filter).toHaveBeenCalledTimes(10_000);
  }
  expect(options().length).toBeLessThan(120);
});

test('code drives a combobox through its controller', async () => {
  const controller = createController<ComboboxApi>();
  await render(<Fruits controller={controller} />);
  expect(controller.highlight('Apple')).toBe(false);
  controller.open();
  await expect.element(list).toBeVisible();
  expect(controller.setQuery('ap')).toBe(true);
  await expect.poll(() => options().length).toBe(3);
  expect(controller.highlight('Banana')).toBe(false);
  expect(controller.highlight('Grape')).toBe(true);
  expect(controller.getHighlighted()).toBe('Grape');
  controller.close();
  expect(controller.setValue('Grape')).toBe(true);
  await expect.element(input).toHaveValue('Grape');
  expect(controller.clear()).toBe(true);
  expect(controller.clear()).toBe(false);
  await expect.element(input).toHaveValue('');
});

test('nothing about it keeps it from assistive technology', async () => {
  await render(
    <>
      <Fruits defaultValue="Apple" />
      <Fruits multiple disabled defaultValue={['Apple']} />
    </>,
  );
  await input.first().click();
  await expect.element(option('Apple')).toHaveAttribute('aria-selected', 'true');
  const { violations } = await axe.run(document.body, {
    runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
  });
  expect(violations.map(({ id, nodes }) => [id, nodes.map((node) => node.html)])).toEqual([]);
});
