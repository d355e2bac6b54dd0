import { expect, test } from 'vitest';
import { definePrimitive } from './primitive';
import { eachMoved, selects } from './selects';
import { touch } from './store';

test.each([
  [
    [1, 2, 3],
    [1, 4, 3],
    [2, 4],
  ],
  [[1, 1], [1], [1]],
  [{ a: 1, b: 2 }, { a: 1, b: 3, c: 0 }, ['b', 'c']],
  [null, [5], [5]],
  [{ a: 1 }, null, ['a']],
  ['a', 'b', ['a', 'b']],
  [null, 'b', [null, 'b']],
])('from %j to %j', (before, after, moved) => {
  const heard: unknown[] = [];
  eachMoved(before, after, (value) => heard.push(value));
  expect(heard).toEqual(moved);
});

test('a part hears only what concerns it', () => {
  const list = definePrimitive({
    name: 'list',
    options: {},
    state: () => ({ highlighted: '1', scroll: 0, open: false }),
    slots: (slot) => ({
      item: slot({ selects: selects({ highlighted: ({ key }) => [key], scroll: [] }) }),
    }),
    api(context) {
      const heard: string[] = [];
      const { store } = context;
      return { store, heard };
    },
  })({ id: 'tessel-1' });
  const { store, heard } = list.api;
  const { selects: selection } = list.part('item').owner.slots.item!;
  const leaves = ['1', '2', '3'].map((value) => {
    const part = list.part('item', { value });
    return selection?.subscribe(part, () => heard.push(value), part.props);
  });
  expect(selection?.selection(list.part('item', { value: '2' }), {})).toBe(
    '[["highlighted",["2"]]]',
  );
  store.set({ highlighted: '3' });
  expect(heard.splice(0)).toEqual(['1', '3']);
  store.set({ scroll: 10 });
  expect(heard.splice(0)).toEqual([]);
  store.set({ open: true });
  expect(heard.splice(0)).toEqual(['1', '2', '3']);
  touch(store);
  expect(heard.splice(0)).toEqual(['1', '2', '3']);
  for (const leave of leaves) leave?.();
  store.set({ open: false, highlighted: '1' });
  expect(heard).toEqual([]);
});
