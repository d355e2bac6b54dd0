import { Activity, type ReactNode, StrictMode, useState } from 'react';
import { createChange } from 'tessel/core/foundation/kernel/change';
import { createController } from 'tessel/core/foundation/kernel/controller';
import { whenKept } from 'tessel/core/foundation/kernel/lifecycle';
import { definePrimitive } from 'tessel/core/foundation/kernel/primitive';
import { selects } from 'tessel/core/foundation/kernel/selects';
import type { ChangeDetails } from 'tessel/core/foundation/kernel/types';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createParts } from './create-parts';
import { usePart, usePartState } from './part';
import { HandleScope, useHandle, usePrimitive } from './primitive';

interface State {
  open: boolean;
  hovered: string | null;
  count: number;
}

interface Options {
  open?: boolean;
  defaultOpen?: boolean;
  onOpenChange?(open: boolean, details: ChangeDetails): void;
  controller?: object;
}

interface Api {
  toggle(event?: Event): void;
  hover(key: string): void;
  count(): void;
  internal: { keyOf(value: unknown): string };
}

interface Slots {
  root: object;
  button: object;
  label: object;
  item: { value: unknown; id?: string };
  mark: { item?: string };
}

const heard: string[] = [];

const box = definePrimitive<State, Api, Options, Slots>({
  name: 'test-box',
  options: {
    open: 'boolean',
    defaultOpen: 'boolean',
    onOpenChange: 'callback',
    controller: 'value',
  },
  state: ({ defaultOpen = false }) => ({ open: defaultOpen, hovered: null, count: 0 }),
  sync: ({ open }) => (open === undefined ? {} : { open }),
  slots: (slot) => ({
    root: slot({ attrs: ({ open }) => ({ 'data-open': open ? '' : undefined }) }),
    button: slot({
      state: ({ open }) => ({ open }),
      attrs: (state, { id }) => ({
        type: 'button',
        'aria-expanded': String(state.open),
        'aria-labelledby': `${id}-label`,
      }),
      press: ({ api }, event) => api.toggle(event),
      bind() {
        heard.push('bind');
        return () => heard.push('unbind');
      },
    }),
    label: slot({ attrs: (_state, { id }) => ({ id: `${id}-label` }) }),
    item: slot({
      props: { value: 'key' },
      state: ({ hovered }, { key }) => ({ hovered: hovered === key }),
      present: ({ open }) => open,
      selects: selects({ hovered: ({ key }) => [key] }),
    }),
    mark: slot({
      props: { item: { kind: 'string', from: 'item.value', required: true } },
      attrs: (_state, { props }) => ({ title: props.item }),
    }),
  }),
  api(context) {
    const { store } = context;
    const change = createChange(context);
    whenKept(() => {
      heard.push('keep');
      return () => heard.push('release');
    });
    context.onDestroy(() => heard.push('destroy'));
    return {
      toggle: (event) => change('open', !store.get().open, { reason: 'press', event }),
      hover: (hovered) => store.set({ hovered }),
      count: () => store.set({ count: store.get().count + 1 }),
      internal: { keyOf: (value) => `key-${value}` },
    };
  },
});

const Box = createParts(box, {
  root: 'section',
  button: 'button',
  label: 'span',
  item: 'li',
  mark: 'i',
});

const microtasks = () => new Promise((resolve) => setTimeout(resolve, 0));

beforeEach(() => {
  heard.length = 0;
});

test('effects that run twice leave one living instance, and nothing once it is gone', async () => {
  const { unmount } = await render(
    <StrictMode>
      <Box.Root>
        <Box.Button>Toggle</Box.Button>
      </Box.Root>
    </StrictMode>,
  );
  await microtasks();
  expect(heard.filter((event) => event === 'keep' || event === 'release')).toEqual(['keep']);
  expect(heard.filter((event) => event.endsWith('bind')).at(-1)).toBe('bind');
  await userEvent.click(page.getByRole('button'));
  await expect.element(page.getByRole('button')).toHaveAttribute('aria-expanded', 'true');
  heard.length = 0;
  await unmount();
  await microtasks();
  expect(heard).toEqual(['unbind', 'release', 'destroy']);
});

const shown: string[] = [];

function Controlled() {
  const [open, setOpen] = useState(false);
  return (
    <Box.Root open={open} onOpenChange={setOpen}>
      <Box.Button>
        {(state) => {
          shown.push(`${open} ${state.open}`);
          return state.open ? 'Open' : 'Closed';
        }}
      </Box.Button>
    </Box.Root>
  );
}

test('a controlled part shows its new options in the same render', async () => {
  shown.length = 0;
  await render(<Controlled />);
  await userEvent.click(page.getByText('Closed'));
  await expect.element(page.getByText('Open')).toHaveAttribute('aria-expanded', 'true');
  expect(new Set(shown)).toEqual(new Set(['false false', 'true true']));
});

const renders: Record<string, number> = {};

function Item({ value }: { value: string }) {
  return (
    <Box.Item value={value}>
      {(state) => {
        renders[value] = (renders[value] ?? 0) + 1;
        return `${value}${state.hovered ? '!' : ''}`;
      }}
    </Box.Item>
  );
}

test('a part renders for what it shows and for nothing else', async () => {
  const controller = createController<Api>();
  await render(
    <Box.Root defaultOpen controller={controller}>
      <Item value="a" />
      <Item value="b" />
      <Item value="c" />
    </Box.Root>,
  );
  await expect.element(page.getByText('c')).toBeVisible();
  const before = { ...renders };
  controller.hover('key-b');
  await expect.element(page.getByText('b!')).toBeVisible();
  controller.count();
  await microtasks();
  expect(renders).toEqual({ ...before, b: before.b! + 1 });
  controller.toggle();
  await expect.element(page.getByText('b!')).not.toBeInTheDocument();
});

test('the author has the last word on names, ids and handlers', async () => {
  const toggled = vi.fn();
  await render(
    <Box.Root onOpenChange={toggled}>
      <Box.Label id="mine">Name</Box.Label>
      <Box.Button onClick={(event) => event.preventDefault()} className="a" type="submit" />
      <Box.Button aria-labelledby="other" title="Second" />
    </Box.Root>,
  );
  const [first, second] = document.querySelectorAll('button');
  await expect.poll(() => first?.getAttribute('aria-labelledby')).toBe('mine');
  expect(second?.getAttribute('aria-labelledby')).toBe('other');
  expect(first?.type).toBe('button');
  first?.click();
  expect(toggled).not.toHaveBeenCalled();
  second?.click();
  expect(toggled).toHaveBeenCalledOnce();
});

function Lost() {
  useHandle(box);
  return null;
}

test('parts take props from the part around them, and say when there is none', async () => {
  await render(
    <Box.Root defaultOpen>
      <Box.Item value="a">
        <Box.Mark />
      </Box.Item>
    </Box.Root>,
  );
  await expect.element(page.getByTitle('key-a')).toBeInTheDocument();

  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const failure = (content: ReactNode) => render(content).then(String, String);
  expect(
    await failure(
      <Box.Root>
        <Box.Mark />
      </Box.Root>,
    ),
  ).toContain('<TestBoxMark> must be used inside <TestBoxItem>.');
  expect(await failure(<Box.Button />)).toContain(
    'The test-box button part must be used inside its root.',
  );
  expect(await failure(<Lost />)).toContain('The test-box parts must be used inside their root.');
  error.mockRestore();
});

function Hideable({ hidden }: { hidden: boolean }) {
  return (
    <Activity mode={hidden ? 'hidden' : 'visible'}>
      <Box.Root>
        <Box.Button>Toggle</Box.Button>
      </Box.Root>
    </Activity>
  );
}

test('a hidden subtree keeps its instance while its elements are in the page', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const button = page.getByRole('button');
  const { container, rerender, unmount } = await render(<Hideable hidden={false} />);
  await userEvent.click(button);
  heard.length = 0;
  await rerender(<Hideable hidden />);
  await microtasks();
  vi.advanceTimersByTime(1000);
  expect(heard.splice(0)).toEqual(['unbind', 'release']);
  await rerender(<Hideable hidden={false} />);
  await microtasks();
  expect(heard.splice(0).toSorted()).toEqual(['bind', 'keep']);
  await expect.element(button).toHaveAttribute('aria-expanded', 'true');

  await rerender(<Hideable hidden />);
  await microtasks();
  container.remove();
  vi.advanceTimersByTime(1000);
  expect(heard.at(-1)).toBe('destroy');
  expect(vi.getTimerCount()).toBe(0);
  document.body.append(container);
  await rerender(<Hideable hidden={false} />);
  // A new instance, in the state in which the old one was.
  await expect.element(button).toHaveAttribute('aria-expanded', 'true');
  await userEvent.click(button);
  await expect.element(button).toHaveAttribute('aria-expanded', 'false');
  heard.length = 0;
  await unmount();
  await microtasks();
  expect(heard).toEqual(['unbind', 'release', 'destroy']);
  vi.useRealTimers();
});

function Own() {
  const handle = usePrimitive(box, { defaultOpen: true });
  const { open } = usePartState(handle, 'button');
  return (
    <HandleScope handle={handle}>
      {usePart(handle, 'button', undefined, { render: <a href="#top">{String(open)}</a> })}
    </HandleScope>
  );
}

test('a component may render its own parts and read their state', async () => {
  await render(<Own />);
  const link = page.getByRole('link', { includeHidden: true });
  await expect.element(link).toHaveTextContent('true');
  await userEvent.click(link);
  await expect.element(link).toHaveTextContent('false');
});

function Idle({ controller }: { controller: object }) {
  return (
    <Box.Root defaultOpen controller={controller}>
      <Box.Label id="mine">Name</Box.Label>
      <Box.Button />
      <Box.Item value="a" />
    </Box.Root>
  );
}

test('an idle component writes nothing', async () => {
  const controller = createController<Api>();
  const { container, rerender } = await render(<Idle controller={controller} />);
  await microtasks();
  const observer = new MutationObserver(() => {});
  observer.observe(container, { subtree: true, attributes: true, childList: true });
  await rerender(<Idle controller={controller} />);
  controller.count();
  await microtasks();
  expect(observer.takeRecords()).toEqual([]);
});

let weighed = 0;

const scale = definePrimitive<
  object,
  { total(): number; internal: object },
  object,
  { root: object; weight: { id: string; grams: number } }
>({
  name: 'test-scale',
  options: {},
  state: () => ({}),
  slots: (slot) => ({
    root: slot({ attrs: (_state, { api }) => ({ title: `${api.total()} g` }) }),
    weight: slot({
      props: { id: 'id', grams: 'number' },
      attrs() {
        weighed += 1;
        return {};
      },
    }),
  }),
  api: ({ parts }) => ({
    total: () => parts().reduce((sum, { props }) => sum + (props.grams ?? 0), 0),
    internal: {},
  }),
});

const Scale = createParts(scale, { root: 'div', weight: 'span' });

function Weights({ grams }: { grams: number }) {
  return (
    <Scale.Root data-testid="scale">
      {Array.from({ length: 200 }, (_each, index) => (
        <Scale.Weight key={index} id={`weight-${index}`} grams={grams} />
      ))}
    </Scale.Root>
  );
}

test('parts learn of the new props of others, and not once for each of them', async () => {
  const { rerender } = await render(<Weights grams={1} />);
  weighed = 0;
  await rerender(<Weights grams={3} />);
  await expect.element(page.getByTestId('scale')).toHaveAttribute('title', '600 g');
  expect(weighed).toBeLessThan(200 * 5);
});
