import axe from 'axe-core';
import { StrictMode, useState } from 'react';
import type { SelectApi } from 'tessel/core/components/select/select-api';
import { createController } from 'tessel/core/foundation/kernel/controller';
import { expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Field, FieldLabel } from './field';
import { Input } from './input';
import type { ListItemEntry } from './list-items';
import {
  Select,
  SelectClear,
  SelectContent,
  SelectGroup,
  SelectGroupLabel,
  SelectInput,
  SelectItem,
  SelectItemIndicator,
  SelectItems,
  SelectLabel,
  SelectList,
  type SelectProps,
  SelectTrigger,
  SelectValue,
} from './select';

const trigger = page.getByRole('combobox', { name: 'Colour' });
const list = page.getByRole('listbox');
const option = (name: string) => page.getByRole('option', { name, exact: true });
const highlighted = () => document.querySelector('[data-highlighted]')?.textContent;
const focused = () => document.activeElement;

const colours: ListItemEntry[] = [
  { value: 'Red', label: 'Red' },
  'Green',
  { value: 'Grey', label: 'Grey', disabled: true },
  'Blue',
  { value: 'Black', label: 'Black', disabled: true },
];

function Colours({ children, ...props }: SelectProps) {
  return (
    <Select items={colours} placeholder="None" {...props}>
      <SelectTrigger aria-label="Colour" />
      {children}
    </Select>
  );
}

/** Presses a key that the test keyboard doesn't have. */
async function pressForeign(key: string) {
  const session = cdp() as unknown as { send(method: string, given: object): Promise<void> };
  await session.send('Input.dispatchKeyEvent', { type: 'keyDown', key, text: key });
  await session.send('Input.dispatchKeyEvent', { type: 'keyUp', key });
}

test('a press opens the list, a press on an option chooses it', async () => {
  const onValueChange = vi.fn();
  const onOpenChange = vi.fn();
  await render(<Colours onValueChange={onValueChange} onOpenChange={onOpenChange} />);
  await expect.element(trigger).toHaveTextContent('None');
  await userEvent.click(trigger);
  await expect.element(option('Red')).toHaveFocus();
  await userEvent.click(option('Green'));
  await expect.element(list).not.toBeInTheDocument();
  await expect.element(trigger).toHaveTextContent('Green');
  await expect.element(trigger).toHaveFocus();
  await userEvent.click(trigger);
  await userEvent.click(option('Green'));
  await expect.element(list).not.toBeInTheDocument();
  expect(onValueChange.mock.calls).toMatchObject([
    ['Green', { reason: 'item-press', source: 'mouse' }],
  ]);
  expect(onOpenChange.mock.calls.map(([open, { reason }]) => [open, reason])).toEqual([
    [true, 'trigger-press'],
    [false, 'item-press'],
    [true, 'trigger-press'],
    [false, 'item-press'],
  ]);
});

test.each([
  ['{ArrowDown}', 'Green'],
  ['{ArrowUp}', 'Green'],
  ['{Enter}', 'Green'],
  [' ', 'Green'],
  ['{Home}', 'Red'],
  ['{End}', 'Blue'],
  ['{ArrowDown}{ArrowDown}', 'Blue'],
  ['{ArrowDown}{ArrowDown}{ArrowDown}', 'Red'],
  ['{Home}{ArrowUp}', 'Blue'],
  ['{ArrowDown}{PageDown}', 'Blue'],
  ['{ArrowDown}{PageUp}', 'Red'],
  ['{ArrowDown}b', 'Blue'],
])('the keys %s lead to %s', async (keys, label) => {
  await render(<Colours defaultValue="Green" />);
  (trigger.element() as HTMLElement).focus();
  await userEvent.keyboard(keys);
  await expect.element(option(label)).toHaveFocus();
  expect(highlighted()).toBe(label);
  await userEvent.keyboard('{Enter}');
  await expect.element(trigger).toHaveTextContent(label);
  await expect.element(trigger).toHaveFocus();
});

test('Tab moves on from the trigger, Escape goes back to it', async () => {
  await render(
    <>
      <Colours />
      <button type="button">Next</button>
    </>,
  );
  await userEvent.click(trigger);
  await expect.element(option('Red')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(trigger).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(option('Red')).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByText('Next')).toHaveFocus();
  await expect.element(list).not.toBeInTheDocument();
});

test.each([
  ['е', 'Ель'],
  ['E', 'Éclair'],
  ['아', '아이온'],
  ['ö', 'Öl'],
  ['ب', 'باب'],
])('typing %s on the closed trigger chooses %s', async (key, label) => {
  await render(<Colours items={['Apple', 'Ель', 'Éclair', '아이온', 'Öl', 'باب']} />);
  (trigger.element() as HTMLElement).focus();
  await pressForeign(key);
  await expect.element(trigger).toHaveTextContent(label);
  await expect.element(list).not.toBeInTheDocument();
});

test('typing goes on from the chosen option and passes over disabled ones', async () => {
  const onValueChange = vi.fn();
  await render(
    <Colours onValueChange={onValueChange} items={['Green', 'Great Blue', ...colours]} />,
  );
  (trigger.element() as HTMLElement).focus();
  // Each key takes a way of its own to the page, which may be longer than a pause ends the typing.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await userEvent.keyboard('great b');
  vi.useRealTimers();
  await expect.element(trigger).toHaveTextContent('Great Blue');
  expect(onValueChange.mock.calls.map(([value]) => value)).toEqual(['Green', 'Great Blue']);
  expect(onValueChange.mock.calls[0]).toMatchObject([
    'Green',
    { reason: 'list-navigation', source: 'keyboard' },
  ]);
  await expect.element(list).not.toBeInTheDocument();
});

test('a press can be dragged onto an option', async () => {
  await render(<Colours />);
  const at = (el: Element) => {
    const { left, top, width, height } = el.getBoundingClientRect();
    return { x: left + width / 2, y: top + height / 2 };
  };
  const session = cdp() as unknown as { send(method: string, given: object): Promise<void> };
  const frame = window.frameElement?.getBoundingClientRect() ?? { left: 0, top: 0 };
  const scale = (window.frameElement?.getBoundingClientRect().width ?? 1) / window.innerWidth || 1;
  const mouse = (type: string, { x, y }: { x: number; y: number }) =>
    session.send('Input.dispatchMouseEvent', {
      type,
      x: frame.left + x * scale,
      y: frame.top + y * scale,
      button: 'left',
      buttons: type === 'mouseReleased' ? 0 : 1,
      clickCount: 1,
    });
  await mouse('mousePressed', at(trigger.element()));
  await expect.element(option('Blue')).toBeVisible();
  await mouse('mouseMoved', at(option('Blue').element()));
  await mouse('mouseReleased', at(option('Blue').element()));
  await expect.element(trigger).toHaveTextContent('Blue');
  await expect.element(list).not.toBeInTheDocument();
});

test('a press that drags the picture of the trigger away is over', async () => {
  const pixel = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=';
  await render(
    <Select items={colours}>
      <SelectTrigger aria-label="Colour">
        <img src={pixel} width={20} height={20} alt="Brush" />
      </SelectTrigger>
    </Select>,
  );
  await userEvent.dragAndDrop(page.getByAltText('Brush'), document.body);
  await userEvent.keyboard('{Escape}');
  await expect.element(trigger).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(list).toBeVisible();
});

test('several values: options toggle, the list stays, the form gets each', async () => {
  const onSubmit = vi.fn((event: { preventDefault(): void; currentTarget: HTMLFormElement }) => {
    event.preventDefault();
    return [...new FormData(event.currentTarget)];
  });
  await render(
    <form onSubmit={onSubmit}>
      <Select multiple name="colour" items={['Red', 'Green', 'Blue']} defaultValue={['Blue']}>
        <SelectTrigger aria-label="Colour">
          <SelectValue maxLabels={2} />
        </SelectTrigger>
        <SelectClear>Clear</SelectClear>
      </Select>
      <button type="submit">Send</button>
      <button type="reset">Reset</button>
    </form>,
  );
  await userEvent.click(trigger);
  await userEvent.click(option('Green'));
  await userEvent.click(option('Red'));
  await expect.element(trigger).toHaveTextContent('Blue, Green, and 1 more');
  await userEvent.click(option('Blue'));
  await expect.element(option('Blue')).toHaveAttribute('aria-selected', 'false');
  await userEvent.keyboard('{Alt>}{ArrowUp}{/Alt}');
  await expect.element(list).not.toBeInTheDocument();
  const field = document.querySelector<HTMLTextAreaElement>('[data-slot=select-form-input]')!;
  expect([field.value, field.name]).toEqual(['Green,Red', '']);
  await userEvent.click(page.getByText('Send'));
  expect(onSubmit.mock.results[0]?.value).toEqual([
    ['colour', 'Green'],
    ['colour', 'Red'],
  ]);
  await userEvent.click(page.getByText('Clear'));
  await expect.element(page.getByText('Clear')).not.toBeInTheDocument();
  await expect.element(trigger).toHaveFocus();
  await userEvent.click(page.getByText('Reset'));
  await expect.element(trigger).toHaveTextContent('Blue');
});

function OrderForm() {
  const [locked, setLocked] = useState(false);
  return (
    <form onSubmit={(event) => event.preventDefault()}>
      <fieldset disabled={locked}>
        <Colours name="colour" required />
      </fieldset>
      <button type="submit">Send</button>
      <button type="reset">Reset</button>
      <button type="button" onClick={() => setLocked(!locked)}>
        Lock
      </button>
    </form>
  );
}

test('a form validates, resets and disables the select', async () => {
  const onChange = vi.fn();
  await render(<OrderForm />);
  const form = document.querySelector('form')!;
  form.addEventListener('change', onChange);
  await userEvent.click(page.getByText('Send'));
  await expect.element(trigger).toHaveFocus();
  expect(form.checkValidity()).toBe(false);
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(trigger).toHaveTextContent('Red');
  await vi.waitFor(() => expect(onChange).toHaveBeenCalled());
  expect(form.checkValidity()).toBe(true);
  expect([...new FormData(form)]).toEqual([['colour', 'Red']]);

  await userEvent.click(page.getByText('Lock'));
  await expect.element(trigger).toBeDisabled();
  expect([...new FormData(form)]).toEqual([]);
  onChange.mockClear();
  await userEvent.click(page.getByText('Reset'));
  await expect.element(trigger).toHaveTextContent('None');
  expect(onChange).not.toHaveBeenCalled();
  await userEvent.click(page.getByText('Lock'));
  await expect.element(trigger).toBeEnabled();
});

test('a label around the select opens it, and a choice closes it for good', async () => {
  await render(
    // biome-ignore lint/a11y/noLabelWithoutControl: the select is the control
    <label>
      Name <Colours />
    </label>,
  );
  await userEvent.click(page.getByText('Name'));
  await userEvent.click(option('Blue'));
  await expect.element(trigger).toHaveTextContent('Blue');
  await expect.element(list).not.toBeInTheDocument();
  await userEvent.click(trigger);
  await expect.element(list).toBeVisible();
});

test('a controlled select obeys its owner, and a read-only one only shows its list', async () => {
  const onValueChange = vi.fn();
  const { rerender } = await render(<Colours value="Red" onValueChange={onValueChange} />);
  await userEvent.click(trigger);
  await userEvent.click(option('Blue'));
  expect(onValueChange).toHaveBeenCalledOnce();
  await expect.element(trigger).toHaveTextContent('Red');
  await rerender(<Colours value="Blue" readOnly onValueChange={onValueChange} />);
  await expect.element(trigger).toHaveTextContent('Blue');
  await userEvent.click(trigger);
  await userEvent.click(option('Red'));
  await expect.element(list).toBeVisible();
  expect(onValueChange).toHaveBeenCalledOnce();
});

function Servers({ search = false }) {
  return (
    <Select defaultValue={{ id: 2 }}>
      <SelectLabel>Server</SelectLabel>
      <SelectTrigger />
      <SelectContent>
        {search && <SelectInput aria-label="Search" />}
        <SelectGroup>
          <SelectGroupLabel>Europe</SelectGroupLabel>
          <SelectItem value={{ id: 1 }}>
            Siel <SelectItemIndicator>✓</SelectItemIndicator>
          </SelectItem>
          <SelectItem value={{ id: 2 }}>
            <SelectItemIndicator>✓</SelectItemIndicator> Vaizel
          </SelectItem>
        </SelectGroup>
        <SelectItem value="test" label="Test">
          Test server
        </SelectItem>
      </SelectContent>
    </Select>
  );
}

test('items as parts: the label is known before the list was ever rendered', async () => {
  await render(<Servers />);
  const server = page.getByRole('combobox', { name: 'Server' });
  expect(server.element().textContent).toBe('Vaizel');
  expect(document.querySelector('[role=option]')).toBeNull();
  await userEvent.click(page.getByText('Server', { exact: true }));
  await expect.element(server).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByRole('listbox', { name: 'Server' })).toBeVisible();
  await expect.element(page.getByRole('group', { name: 'Europe' })).toBeVisible();
  await expect.element(option('Vaizel')).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(server).toHaveTextContent('Test');
});

test('a search filters, highlights the first match and is told to screen readers', async () => {
  await render(<Servers search />);
  const server = page.getByRole('combobox', { name: 'Server' });
  const search = page.getByRole('combobox', { name: 'Search' });
  await userEvent.click(server);
  await expect.element(search).toHaveFocus();
  await userEvent.keyboard('SÍE');
  await expect.element(option('Vaizel')).not.toBeInTheDocument();
  await expect
    .element(search)
    .toHaveAttribute('aria-activedescendant', option('Siel').element().id);
  await expect.element(page.getByText('1 result')).toBeInTheDocument();
  await userEvent.keyboard('x');
  await expect.element(page.getByRole('group')).not.toBeInTheDocument();
  await expect.element(page.getByText('No results')).toBeInTheDocument();
  await userEvent.keyboard('{Backspace}{Enter}');
  await expect.element(server).toHaveTextContent('Siel');
  await userEvent.click(server);
  await expect.element(search).toHaveValue('');
  await expect.element(option('Vaizel')).toBeVisible();
});

test('a search above the data is no value of the form', async () => {
  await render(
    <form>
      <Field name="colour">
        <Select items={colours} defaultValue="Red">
          <SelectTrigger aria-label="Colour" />
          <SelectContent>
            <SelectInput aria-label="Search" render={<Input />} />
            <SelectList />
          </SelectContent>
        </Select>
      </Field>
    </form>,
  );
  await userEvent.click(page.getByRole('combobox', { name: 'Colour' }));
  await userEvent.keyboard('blu');
  await expect.element(option('Blue')).toBeVisible();
  expect([...new FormData(document.querySelector('form')!)]).toEqual([['colour', 'Red']]);
});

test('a field names, disables and judges the select in it', async () => {
  const shown = (disabled: boolean) => (
    <StrictMode>
      <form>
        <Field name="colour" disabled={disabled}>
          <FieldLabel>Paint</FieldLabel>
          <Select items={colours} required>
            <SelectTrigger />
          </Select>
        </Field>
      </form>
    </StrictMode>
  );
  const { rerender } = await render(shown(false));
  const paint = page.getByRole('combobox', { name: 'Paint' });
  const form = document.querySelector('form')!;
  expect(form.reportValidity()).toBe(false);
  await expect.element(paint).toHaveAttribute('aria-invalid', 'true');
  await userEvent.click(page.getByText('Paint'));
  await expect.element(page.getByRole('listbox', { name: 'Paint' })).toBeVisible();
  await userEvent.click(option('Green'));
  await expect.element(paint).toHaveTextContent('Green');
  await expect.element(paint).not.toHaveAttribute('aria-invalid');
  expect([...new FormData(form)]).toEqual([['colour', 'Green']]);
  await rerender(shown(true));
  await expect.element(paint).toBeDisabled();
  expect([...new FormData(form)]).toEqual([]);
});

test('focus can stay on the trigger', async () => {
  await render(<Colours virtualFocus />);
  await userEvent.click(trigger);
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(trigger).toHaveFocus();
  await expect
    .element(trigger)
    .toHaveAttribute('aria-activedescendant', option('Green').element().id);
  await userEvent.click(option('Blue'));
  await expect.element(trigger).toHaveTextContent('Blue');
  expect(trigger.element().hasAttribute('aria-activedescendant')).toBe(false);
});

function Own() {
  return <SelectContent data-testid="own" />;
}

test('a content anywhere inside takes the place of the default one', async () => {
  const shown = (own: boolean) => <Colours defaultOpen>{own && <Own />}</Colours>;
  const { rerender } = await render(shown(false));
  await expect.element(option('Red')).toBeVisible();
  await rerender(shown(true));
  await expect.element(page.getByTestId('own')).toBeVisible();
  expect(document.querySelectorAll('[role=listbox]')).toHaveLength(1);
  await rerender(shown(false));
  await expect.element(page.getByTestId('own')).not.toBeInTheDocument();
  await expect.element(option('Red')).toBeVisible();
});

test('the chosen option lies over the trigger where there is room', async () => {
  const items = Array.from({ length: 8 }, (_each, index) => `Option ${index}`);
  await render(
    <div style={{ paddingTop: 200 }}>
      <style>{'@keyframes grow { from { scale: 0.5 } }'}</style>
      <Select items={items} defaultValue="Option 3">
        <SelectTrigger aria-label="Colour" />
        <SelectContent alignItemWithTrigger style={{ animation: 'grow 50ms' }} />
      </Select>
    </div>,
  );
  const middle = (el: Element) => {
    const { top, height } = el.getBoundingClientRect();
    return top + height / 2;
  };
  await userEvent.click(trigger);
  await vi.waitFor(() => {
    const off = middle(option('Option 3').element()) - middle(trigger.element());
    expect(Math.abs(off)).toBeLessThan(2);
  });
});

test('two groups may have the same label, and items the same value', async () => {
  const complain = vi.spyOn(console, 'error');
  const group = (...items: string[]): ListItemEntry => ({ type: 'group', label: 'Same', items });
  await render(
    <Colours items={[group('A', 'B'), group('C'), 'A', 'group-Same', 'A']} defaultOpen />,
  );
  await expect.element(option('C')).toBeVisible();
  expect(document.querySelectorAll('[role=group]')).toHaveLength(2);
  expect(document.querySelectorAll('[role=option]')).toHaveLength(6);
  expect(complain).not.toHaveBeenCalled();
});

const many = Array.from({ length: 10_000 }, (_each, index) => `Option ${index + 1}`);

const inGroups = Array.from({ length: 100 }, (_each, index): ListItemEntry => {
  const items = many.slice(index * 100, (index + 1) * 100);
  return { type: 'group', label: `Group ${index + 1}`, items };
});

test.each([
  ['a list', many],
  ['a list of groups', inGroups],
])('%s with 10,000 options renders those in view and the highlighted one', async (_kind, items) => {
  await render(
    <Colours items={items} defaultValue="Option 5000">
      <SelectContent style={{ height: 200, overflow: 'auto', lineHeight: '40px' }}>
        {(state) => (
          <>
            <input aria-label="Other" />
            <SelectItems items={state.items} />
          </>
        )}
      </SelectContent>
    </Colours>,
  );
  const isInView = (name: string) => {
    const box = option(name).element().getBoundingClientRect();
    const view = list.element().getBoundingClientRect();
    return box.top >= view.top && box.bottom <= view.bottom;
  };
  await userEvent.click(trigger);
  await expect.element(option('Option 5000')).toHaveFocus();
  await vi.waitFor(() => expect(isInView('Option 5000')).toBe(true));
  for (const [key, name] of [
    ['{ArrowDown}', 'Option 5001'],
    ['{End}', 'Option 10000'],
    ['{ArrowUp}', 'Option 9999'],
    ['{Home}', 'Option 1'],
    ['{ArrowUp}', 'Option 10000'],
  ] as const) {
    await userEvent.keyboard(key);
    await expect.element(option(name)).toHaveFocus();
    expect(isInView(name)).toBe(true);
  }
  expect(document.querySelectorAll('[role=option]').length).toBeLessThan(120);
  await expect.element(option('Option 10000')).toHaveAttribute('aria-posinset', '10000');
  list.element().scrollTop = list.element().scrollHeight / 2;
  await expect.element(option('Option 5002')).toBeInTheDocument();
  expect(focused()?.textContent).toBe('Option 10000');
  expect(isInView('Option 5002')).toBe(true);
});

test('a long list that grows goes on showing what is in view', async () => {
  const show = (count: number) => (
    <Colours items={many.slice(0, count)}>
      <SelectContent style={{ height: 200, overflow: 'auto', lineHeight: '40px' }} />
    </Colours>
  );
  const { rerender } = await render(show(300));
  await userEvent.click(trigger);
  await expect.element(option('Option 1')).toHaveFocus();
  list.element().scrollTop = list.element().scrollHeight / 2;
  const inView = () => {
    const { x, y } = list.element().getBoundingClientRect();
    return document.elementFromPoint(x + 20, y + 100)?.textContent;
  };
  await expect.poll(inView).toMatch(/^Option \d+$/);
  const before = inView();
  await rerender(show(600));
  expect(inView()).toBe(before);
});

test.each(['text', 'label'])('options are found by the new %s that they get', async (named) => {
  const show = (names: string[]) => (
    <Select>
      <SelectTrigger>pick</SelectTrigger>
      <SelectContent>
        {names.map((name, at) => (
          <SelectItem key={at} value={at} label={named === 'label' ? name : undefined}>
            {named === 'text' ? name : '★'}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
  const { rerender } = await render(show(['Loading 1', 'Loading 2']));
  await userEvent.click(page.getByText('pick'));
  await expect.element(page.getByRole('option').first()).toHaveFocus();
  await rerender(show(['Amsterdam', 'Copenhagen']));
  await userEvent.keyboard('c');
  await expect.element(page.getByRole('option').last()).toHaveFocus();
});

test('an open list that nobody touches writes nothing to the page', async () => {
  await render(<Colours defaultOpen defaultValue="Red" />);
  await expect.element(option('Red')).toBeVisible();
  await new Promise((resolve) => setTimeout(resolve, 300));
  let writes = 0;
  const observer = new MutationObserver((records) => {
    writes += records.length;
  });
  observer.observe(document, {
    subtree: true,
    childList: true,
    attributes: true,
    characterData: true,
  });
  await new Promise((resolve) => setTimeout(resolve, 700));
  observer.disconnect();
  expect(writes).toBe(0);
});

test('code drives the select through its controller', async () => {
  const controller = createController<SelectApi>();
  await render(<Colours controller={controller} />);
  const closed = controller.open();
  await expect.element(option('Red')).toBeVisible();
  expect(controller.setValue('Green')).toBe(true);
  expect(controller.setValue('Green')).toBe(false);
  controller.close();
  await expect(closed).resolves.toMatchObject({ reason: 'imperative', source: 'programmatic' });
  expect(controller.getValue()).toBe('Green');
  controller.clear();
  await expect.element(trigger).toHaveTextContent('None');
});

test('nothing about an open list keeps it from assistive technology', async () => {
  await render(
    <>
      <Colours defaultOpen defaultValue="Red" />
      <Servers search />
    </>,
  );
  await expect.element(option('Red')).toBeVisible();
  const { violations } = await axe.run(document.body, {
    rules: { region: { enabled: false }, 'page-has-heading-one': { enabled: false } },
  });
  expect(violations.map(({ id, nodes }) => [id, nodes.map((node) => node.html)])).toEqual([]);
});
