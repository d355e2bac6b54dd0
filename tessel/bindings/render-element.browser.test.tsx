import type { Ref } from 'react';
import type { Values } from 'tessel/core/foundation/kernel/types';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { useControllerEntry, useControllerTarget } from './controller-target';
import { mergeProps, mergeRefs, renderElement } from './render-element';

test.each([
  [
    { id: 'a', title: 'x' },
    { id: undefined, title: null },
    { id: 'a', title: null },
  ],
  [{ className: 'a' }, { className: 'b' }, { className: 'a b' }],
  [{ className: '' }, { className: 'b' }, { className: 'b' }],
  [{ className: 'a' }, { className: null }, { className: 'a' }],
  [{ style: null }, { style: { top: 1 } }, { style: { top: 1 } }],
  [{ style: { top: 1, left: 1 } }, { style: { top: 2 } }, { style: { top: 2, left: 1 } }],
  [{ onClick: null }, { onClick: undefined }, { onClick: null }],
] as [Values, Values, Values][])('%j and %j make %j', (earlier, later, merged) => {
  expect(mergeProps(earlier, undefined, later)).toEqual(merged);
});

test('a style or class that depends on the state still does after merging', () => {
  const merged = mergeProps(
    { style: { top: 1, left: 1 }, className: 'a' },
    {
      style: (state: Values) => ({ top: state.open ? 2 : 3 }),
      className: (state: Values) => (state.open ? 'open' : ''),
    },
  );
  expect(merged.style({ open: true })).toEqual({ top: 2, left: 1 });
  expect(merged.className({ open: true })).toBe('a open');
  expect(merged.className({ open: false })).toBe('a');
});

test('the later handler runs first and can keep the earlier from running', () => {
  const heard: string[] = [];
  const { onClick } = mergeProps(
    { onClick: () => heard.push('earlier') },
    {
      onClick: (event: Event) => {
        heard.push('later');
        event.preventDefault();
      },
    },
  );
  onClick(new Event('click'));
  onClick(new Event('click', { cancelable: true }));
  onClick({ preventDefault() {}, isDefaultPrevented: () => true });
  expect(heard).toEqual(['later', 'earlier', 'later', 'later']);
});

test('two refs become one that stays the same', () => {
  const cleanup = vi.fn();
  const first = vi.fn(() => cleanup);
  const second = vi.fn();
  const third = { current: null as Element | null };
  const el = document.createElement('i');
  expect(mergeRefs(first, undefined)).toBe(first);
  expect(mergeRefs(null, third)).toBe(third);
  const merged = mergeRefs(first as Ref<Element>, mergeRefs(second as Ref<Element>, third));
  expect(mergeRefs(first as Ref<Element>, mergeRefs(second as Ref<Element>, third))).toBe(merged);
  const undo = (merged as (el: Element) => () => void)(el);
  expect([first.mock.calls, second.mock.calls, third.current]).toEqual([[[el]], [[el]], el]);
  undo();
  expect(cleanup).toHaveBeenCalledOnce();
  expect(first).toHaveBeenCalledOnce();
  expect([second.mock.lastCall, third.current]).toEqual([[null], null]);
});

test('a part renders as its tag, by a function, or as an element of the author', async () => {
  const props = {
    className: (state: Values) => (state.open ? 'part open' : 'part'),
    children: 'Part',
    onClick: vi.fn(),
  };
  const own = {
    ref: vi.fn(),
    click: vi.fn((event: { preventDefault(): void }) => event.preventDefault()),
  };
  const partRef = vi.fn();
  const screen = await render(
    <>
      {renderElement('button', props, undefined, { open: true })}
      {renderElement('i', props, (given: Values, state: Values) => (
        <b title={String(state.open)}>{given.className}</b>
      ))}
      {renderElement(
        'i',
        { ...props, ref: partRef },
        <button type="button" className="own" ref={own.ref} onClick={own.click}>
          Own
        </button>,
      )}
    </>,
  );
  expect(screen.container.innerHTML).toBe(
    '<button class="part open">Part</button><b title="undefined">part</b>' +
      '<button type="button" class="part own">Own</button>',
  );
  await screen.getByText('Own').click();
  expect(own.click).toHaveBeenCalledOnce();
  expect(props.onClick).not.toHaveBeenCalled();
  expect(own.ref.mock.lastCall).toEqual(partRef.mock.lastCall);
});

const controller = {};

function Publisher({ value }: { value: string }) {
  useControllerEntry(controller, value);
  return null;
}

function Reader({ by }: { by?: object }) {
  return <p>{useControllerTarget(by, 'nearest')}</p>;
}

function Page({ published }: { published: readonly string[] }) {
  return (
    <>
      <Reader by={controller} />
      <Reader />
      {published.map((value) => (
        <Publisher key={value} value={value} />
      ))}
    </>
  );
}

test('a controller leads to what was published last, else to the nearest', async () => {
  const screen = await render(<Page published={[]} />);
  for (const [published, target] of [
    [[], 'nearest'],
    [['a'], 'a'],
    [['a', 'b'], 'b'],
    [['b'], 'b'],
    [[], 'nearest'],
  ] as const) {
    await screen.rerender(<Page published={published} />);
    expect(screen.container.textContent).toBe(`${target}nearest`);
  }
});
