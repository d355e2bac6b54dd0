import { afterEach, expect, test, vi } from 'vitest';
import { select } from '../../components/select/select';
import type { SelectOptions } from '../../components/select/select-state';
import { bind } from '../kernel/parts';
import type { Values } from '../kernel/types';
import { stashContent } from './listbox-parts';
import { createLoadMore } from './listbox-search';

const cleanups: (() => void)[] = [];

afterEach(() => {
  for (const cleanup of cleanups.splice(0).reverse()) cleanup();
  document.body.replaceChildren();
});

function show(
  instance: ReturnType<typeof select>,
  slot: string,
  props: Values = {},
  into: Element = document.body,
) {
  const el = document.createElement(slot === 'input' ? 'input' : 'div');
  into.append(el);
  cleanups.push(bind(instance.part(slot, props), el));
  return el;
}

/** A select whose list is open and searched. */
function openSelect(options: SelectOptions = {}) {
  const instance = select({ id: 'tessel-test', defaultOpen: true, ...options });
  cleanups.push(() => instance.destroy());
  const content = show(instance, 'content');
  show(instance, 'input', {}, content);
  return { instance, content };
}

test('an item marks what was searched for, until it is unbound', () => {
  const { instance, content } = openSelect();
  const text = show(instance, 'item-text', { text: 'Green', write: true, id: 'g' }, content);
  instance.api.setQuery('RÉ');
  expect(text.innerHTML).toBe('G<mark>re</mark>en');
  instance.api.setQuery('x');
  expect(text.innerHTML).toBe('Green');
  instance.api.setQuery('g');
  cleanups.pop()?.();
  expect(text.innerHTML).toBe('Green');
});

test('the highlight leaves with its item, but not when that is only rendered anew', async () => {
  const { instance, content } = openSelect();
  const { listbox } = instance.api.internal;
  const add = () => show(instance, 'item', { id: 'a', value: 'a' }, content);
  add();
  listbox.highlight('a');
  cleanups.pop()?.();
  add();
  await Promise.resolve();
  expect(instance.get()).toMatchObject({ highlighted: 'a' });
  cleanups.pop()?.();
  await Promise.resolve();
  expect(instance.get()).toMatchObject({ highlighted: null });
});

test.each([
  [41, 0],
  [39, 1],
])('%i px above its end, a list asks for more %i times', async (distance, times) => {
  const load = vi.fn();
  const more = createLoadMore({
    store: { subscribe: () => () => {} },
    query: () => '',
    count: () => 20,
    status: () => 'idle',
    onLoadMore: () => load,
  });
  document.body.innerHTML =
    '<div><div style="height: 100px; overflow: auto"><p style="height: 900px; margin: 0"></p></div></div>';
  const outer = document.body.firstElementChild!;
  const scroller = outer.firstElementChild!;
  cleanups.push(more.bind(outer));
  const scrolled = new Promise((resolve) => scroller.addEventListener('scroll', resolve));
  scroller.scrollTop = 800 - distance;
  await scrolled;
  expect(load).toHaveBeenCalledTimes(times);
});

test('a message is only in the page while it applies', () => {
  const el = document.createElement('p');
  el.textContent = 'Nothing here';
  let applies = false;
  let update = () => {};
  const unbind = stashContent(
    el,
    () => applies,
    (listener) => {
      update = listener;
      return () => {};
    },
  );
  expect(el.textContent).toBe('');
  applies = true;
  update();
  expect(el.textContent).toBe('Nothing here');
  applies = false;
  update();
  unbind();
  expect(el.textContent).toBe('Nothing here');
});
