import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DataTableSearchField, type DataTableSearchFieldProps } from './data-table-workspace';

const field = page.getByRole('searchbox', { name: 'Search members' });
const clear = page.getByRole('button', { name: 'Clear search' });

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  return () => vi.useRealTimers();
});

/** The field, whose caller takes up nothing by itself. */
async function show(given: Partial<DataTableSearchFieldProps> = {}) {
  const onValueChange = vi.fn<(value: string) => void>();
  const element = (value: string) => (
    <DataTableSearchField
      placeholder="Search members"
      onValueChange={onValueChange}
      {...given}
      value={value}
    />
  );
  const { rerender } = await render(element(''));
  return { onValueChange, apply: (value: string) => rerender(element(value)) };
}

test('a text is published whole once its typing pauses, or at once by Enter', async () => {
  const { onValueChange } = await show();
  await userEvent.type(field, 'tan');
  vi.advanceTimersByTime(249);
  expect(onValueChange).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  await userEvent.type(field, 'k{Enter}{Enter}');
  vi.advanceTimersByTime(1000);
  expect(onValueChange.mock.calls).toEqual([['tan'], ['tank']]);
});

test("the field's own text, taken up late, doesn't undo what was typed since", async () => {
  const { onValueChange, apply } = await show();
  await userEvent.type(field, 'ta{Enter}n');
  await apply('ta');
  await expect.element(field).toHaveValue('tan');
  vi.advanceTimersByTime(250);
  expect(onValueChange).toHaveBeenLastCalledWith('tan');
});

test('another search replaces the text, also when the field once published the same', async () => {
  const onDraftChange = vi.fn();
  const { onValueChange, apply } = await show({ onDraftChange });
  await userEvent.type(field, 'ab{Enter}');
  await apply('ab');
  await userEvent.type(field, 'c');
  await apply('');
  await expect.element(field).toHaveValue('');
  await apply('ab');
  await expect.element(field).toHaveValue('ab');
  vi.advanceTimersByTime(1000);
  expect(onValueChange.mock.calls).toEqual([['ab']]);
  expect(onDraftChange.mock.calls).toEqual([['a'], ['ab'], ['abc']]);
});

function Filter() {
  const [search, setSearch] = useState('');
  return (
    <>
      <DataTableSearchField placeholder="Search members" value={search} onValueChange={setSearch} />
      <button type="button" onClick={() => setSearch('')}>
        Reset
      </button>
      <output>{search}</output>
    </>
  );
}

test('a reset takes back also what was typed just before it', async () => {
  await render(<Filter />);
  await userEvent.type(field, 'ab');
  await userEvent.click(page.getByRole('button', { name: 'Reset' }));
  await expect.element(field).toHaveValue('');
  vi.advanceTimersByTime(1000);
  await expect.element(page.getByRole('status')).toBeEmptyDOMElement();
});

function Names({ onOpen }: { onOpen: (name: string) => void }) {
  const [search, setSearch] = useState('');
  return (
    <>
      <DataTableSearchField placeholder="Search members" value={search} onValueChange={setSearch} />
      {['Ada', 'Cleo']
        .filter((name) => name.toLowerCase().includes(search))
        .map((name) => (
          <button key={name} type="button" onClick={() => onOpen(name)}>
            {name}
          </button>
        ))}
    </>
  );
}

test('a press on what the text is about to filter out still counts', async () => {
  const onOpen = vi.fn();
  await render(<Names onOpen={onOpen} />);
  await userEvent.type(field, 'ada');
  const cleo = page.getByRole('button', { name: 'Cleo' });
  await cleo.click();
  expect(onOpen).toHaveBeenCalledWith('Cleo');
  await expect.element(cleo).not.toBeInTheDocument();
  await expect.element(field).toHaveValue('ada');
});

test('emptying the field takes effect at once, however it is done', async () => {
  const onClear = vi.fn();
  const { onValueChange } = await show({ onClear });
  await expect.element(clear).not.toBeInTheDocument();
  await userEvent.type(field, 'a{Backspace}');
  expect(onClear).toHaveBeenCalledTimes(1);
  await userEvent.type(field, 'a');
  await userEvent.click(clear);
  expect(onClear).toHaveBeenCalledTimes(2);
  await expect.element(field).toHaveValue('');
  await expect.element(field).not.toHaveFocus();
  vi.advanceTimersByTime(1000);
  expect(onValueChange).not.toHaveBeenCalled();
});
