/*
 * Lays out a positioned item in a real page and checks that layoutBox reports the same box under a
 * border, a scale, a fractional width or scrolling. Each call of place replaces the whole body, so
 * elements from an earlier call are detached.
 */
import { expect, test } from 'vitest';
import { layoutBox } from './layout';

const ITEM = 'position:absolute;left:10.5px;top:20px;width:30px;height:8px;padding:1px';

/** An item in a container of 100 px that scrolls over 300 px. */
function place(style: string, item = ITEM) {
  document.body.innerHTML = `
    <div style="position:relative;width:100px;height:50px;overflow:auto;scrollbar-width:none;${style}">
      <div style="width:300px;height:50px"></div>
      <div style="${item}"></div>
    </div>`;
  const container = document.body.firstElementChild as HTMLElement;
  return { container, item: container.lastElementChild as HTMLElement };
}

test.each([
  ['at a fraction of a pixel', ''],
  ['inside a border', 'border:2px solid'],
  ['in a scaled container', 'scale:0.5'],
  ['in a container with half a pixel', 'width:100.5px'],
])('the box of an item %s', (_case, style) => {
  const { container, item } = place(style);
  const box = layoutBox(item, container);
  // Padding counts towards the size, so 30 by 8 becomes 32 by 10; right is 300 - (10.5 + 32) =
  // 257.5.
  expect(box).toEqual({ left: 10.5, top: 20, width: 32, height: 10, right: 257.5, bottom: 20 });
});

test('scrolling does not change the box', () => {
  const { container, item } = place('', ITEM.replace('10.5px', '120px'));
  const before = layoutBox(item, container);
  container.scrollLeft = 100;
  // On screen the item is now 20 px from the container's edge; adding scrollLeft gives 120 again.
  expect(layoutBox(item, container)).toEqual(before);
});
