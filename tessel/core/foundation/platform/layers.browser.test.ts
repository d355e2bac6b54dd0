import { afterEach, expect, test, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import {
  escapeLayer,
  findLayer,
  type Layer,
  lastClosed,
  lastEscape,
  layerContains,
  layerCount,
  markClosed,
  openedSince,
  pushLayer,
} from './layers';

interface Input {
  send(method: string, parameters: object): Promise<unknown>;
}

let pops: (() => void)[] = [];

afterEach(() => {
  for (const pop of pops) pop();
  pops = [];
  document.body.replaceChildren();
  document.body.removeAttribute('style');
});

const box = (name: string, x: number, parent: HTMLElement = document.body) => {
  const el = document.createElement('div');
  el.textContent = name;
  el.tabIndex = -1;
  el.style.cssText = `position:fixed; left:${x}px; top:50px; width:80px; height:80px;`;
  parent.append(el);
  return el;
};

/** An open layer that closes when it is asked to, and what closed it. */
function open(name: string, x: number, more: Partial<Layer> = {}) {
  const el = box(name, x);
  let isOpen = true;
  const closed: string[] = [];
  const close = (why: string) => () => {
    isOpen = false;
    closed.push(why);
  };
  const layer: Layer = {
    el,
    active: () => isOpen,
    contains: (node) => el.contains(node),
    outsidePress: 'pointerdown',
    onOutsidePress: close('press'),
    onEscape: close('escape'),
    ...more,
  };
  const pop = pushLayer(layer);
  pops.push(pop);
  return { el, layer, pop, closed, close };
}

/** The tests run in a frame, which the browser's input counts from the outermost page. */
function onScreen(x: number, y: number) {
  const frame = window.frameElement?.getBoundingClientRect();
  const scale = frame ? frame.width / innerWidth : 1;
  return { x: (frame?.x ?? 0) + x * scale, y: (frame?.y ?? 0) + y * scale };
}

const input = () => cdp() as unknown as Input;

async function mouse(
  type: 'mousePressed' | 'mouseReleased',
  x: number,
  y: number,
  button = 'left',
) {
  const event = { type, button, clickCount: 1, ...onScreen(x, y) };
  await input().send('Input.dispatchMouseEvent', event);
}

async function tap(x: number, y: number, moved = 0) {
  const send = (type: string, touchPoints: object[]) =>
    input().send('Input.dispatchTouchEvent', { type, touchPoints });
  await send('touchStart', [onScreen(x, y)]);
  if (moved) await send('touchMove', [onScreen(x, y + moved)]);
  await send('touchEnd', []);
}

test('a press closes what lies outside of it, child first, and nothing around it', async () => {
  const order: string[] = [];
  const parent = open('parent', 0, { onOutsidePress: () => order.push('parent') });
  const child = open('child', 100, {
    parent: parent.layer,
    onOutsidePress: () => order.push('child'),
  });
  await userEvent.click(child.el);
  expect(order).toEqual([]);
  await userEvent.click(box('page', 300));
  expect(order).toEqual(['child', 'parent']);
});

test('of two siblings a press in the lower one closes only the upper one', async () => {
  const [below, above] = [open('below', 0), open('above', 100)];
  await userEvent.click(above.el);
  expect([below.closed, above.closed]).toEqual([[], []]);
  await userEvent.click(below.el);
  expect([below.closed, above.closed]).toEqual([[], ['press']]);
});

test('a shield keeps the press from what lies beneath', async () => {
  const [below, above] = [open('below', 0, { modal: false }), open('above', 100, { shield: true })];
  await userEvent.click(box('page', 300));
  expect([below.closed, above.closed]).toEqual([[], ['press']]);
});

test('a consumed press does nothing else, even when it closes the last layer', async () => {
  const target = box('page', 300);
  const clicked = vi.fn();
  target.addEventListener('click', clicked);
  const modal = open('modal', 0);
  modal.layer.onOutsidePress = () => {
    modal.close('press')();
    modal.pop();
  };
  await userEvent.click(target);
  expect(modal.closed).toEqual(['press']);
  expect(clicked).not.toHaveBeenCalled();
  await userEvent.click(target);
  expect(clicked).toHaveBeenCalledOnce();

  open('menu', 0, { modal: false });
  await userEvent.click(target);
  expect(clicked).toHaveBeenCalledTimes(2);
});

test('after a consumed press a click by key still counts', async () => {
  const button = document.createElement('button');
  document.body.append(button);
  const clicked = vi.fn();
  button.addEventListener('click', clicked);
  const modal = open('modal', 0);
  await mouse('mousePressed', 320, 300);
  expect(modal.closed).toEqual(['press']);
  button.focus();
  await userEvent.keyboard('{Enter}');
  expect(clicked).toHaveBeenCalledOnce();
  await mouse('mouseReleased', 320, 300);
});

test('a layer that waits for the click closes when the press also ends outside', async () => {
  const dialog = open('dialog', 0, { outsidePress: 'click' });
  await mouse('mousePressed', 300, 60);
  await mouse('mouseReleased', 40, 60);
  expect(dialog.closed).toEqual([]);
  await mouse('mousePressed', 300, 60, 'right');
  await mouse('mouseReleased', 300, 60, 'right');
  expect(dialog.closed).toEqual([]);
  await mouse('mousePressed', 300, 60);
  expect(dialog.closed).toEqual([]);
  await mouse('mouseReleased', 320, 60);
  expect(dialog.closed).toEqual(['press']);
});

test('any button closes a layer that goes by the press', async () => {
  const menu = open('menu', 0);
  await mouse('mousePressed', 300, 60, 'right');
  expect(menu.closed).toEqual(['press']);
  await mouse('mouseReleased', 300, 60, 'right');
});

test('a tap closes, a scrolling finger does not', async () => {
  document.body.style.height = '3000px';
  const menu = open('menu', 0);
  await tap(300, 300, -100);
  await expect.poll(() => window.scrollY).toBeGreaterThan(0);
  expect(menu.closed).toEqual([]);
  await tap(300, 300);
  await expect.poll(() => menu.closed).toEqual(['press']);
  window.scrollTo(0, 0);
});

test('pressing a scrollbar closes nothing', async () => {
  const list = box('list', 300);
  list.style.overflow = 'scroll';
  list.style.border = '2px solid';
  // The tested browser draws no scrollbars, so the element tells what it would with them.
  vi.spyOn(list, 'clientWidth', 'get').mockReturnValue(65);
  vi.spyOn(list, 'clientHeight', 'get').mockReturnValue(65);
  const menu = open('menu', 0);
  for (const position of [
    { x: 70, y: 10 },
    { x: 10, y: 70 },
    { x: 70, y: 70 },
  ]) {
    await userEvent.click(list, { position });
    expect(menu.closed).toEqual([]);
  }
  await userEvent.click(list, { position: { x: 60, y: 60 } });
  expect(menu.closed).toEqual(['press']);
});

test('a leaving dialog still covers what lies beneath it', async () => {
  const clicked = vi.fn();
  const target = box('page', 300);
  target.addEventListener('click', clicked);
  const below = open('below', 0, { modal: false });
  open('leaving', 100, {
    active: () => false,
    exiting: () => true,
    overBackdrop: (x) => x < 350,
  });
  await userEvent.click(target, { position: { x: 10, y: 10 } });
  expect(clicked).not.toHaveBeenCalled();
  await userEvent.click(target, { position: { x: 70, y: 10 } });
  expect(clicked).toHaveBeenCalledOnce();
  expect(below.closed).toEqual([]);
});

test('Escape goes to the topmost layer only, wherever focus is', async () => {
  const before = lastEscape();
  const [below, above] = [open('below', 0), open('above', 100)];
  await userEvent.keyboard('{Escape}');
  expect([below.closed, above.closed]).toEqual([[], ['escape']]);
  expect(lastEscape()).toBeGreaterThan(before);

  const deaf = open('deaf', 200, { onEscape: undefined });
  await userEvent.keyboard('{Escape}');
  expect(below.closed).toEqual([]);
  deaf.pop();

  const field = document.createElement('input');
  document.body.append(field);
  field.addEventListener('keydown', (event) => event.preventDefault(), { once: true });
  field.focus();
  await userEvent.keyboard('{Escape}');
  expect(below.closed).toEqual([]);
  await userEvent.keyboard('{Escape}');
  expect(below.closed).toEqual(['escape']);
});

test('a popup that routes Escape itself gets it once, and only on top', () => {
  const [below, above] = [open('below', 0), open('above', 100)];
  const event = () => new KeyboardEvent('keydown', { key: 'Escape', cancelable: true });
  escapeLayer(below.layer, event());
  expect(below.closed).toEqual([]);
  escapeLayer(above.layer, new KeyboardEvent('keydown', { key: 'Escape', isComposing: true }));
  expect(above.closed).toEqual([]);
  escapeLayer(above.layer, event());
  expect(above.closed).toEqual(['escape']);
});

test('the stack knows who holds a node and who came later', () => {
  const count = layerCount();
  const [parent, other] = [open('parent', 0), open('other', 100)];
  const child = open('child', 200, { parent: parent.layer });
  const root = child.el.appendChild(document.createElement('div')).attachShadow({ mode: 'open' });
  const deep = root.appendChild(document.createElement('i'));
  expect(findLayer(deep)).toBe(child.layer);
  expect(layerContains(parent.layer, deep)).toBe(true);
  expect(layerContains(other.layer, deep)).toBe(false);
  expect(findLayer(document.body)).toBeUndefined();
  expect(openedSince(count)).toBe(true);
  expect(openedSince(layerCount())).toBe(false);

  parent.pop();
  parent.pop();
  pops.push(pushLayer(parent.layer));
  expect(parent.layer.order).toBe(layerCount());
  expect(child.layer.order).toBe(count + 3);
});

test('where the last layer returned focus to is known for one task', async () => {
  const [first, second] = [box('first', 0), box('second', 100)];
  markClosed(first);
  markClosed(second);
  expect(lastClosed()).toBe(second);
  await expect.poll(() => lastClosed(), { interval: 1 }).toBeUndefined();
});

test('listeners go with the last layer of a document', () => {
  const add = vi.spyOn(window, 'addEventListener');
  const remove = vi.spyOn(window, 'removeEventListener');
  const [first, second] = [open('first', 0), open('second', 100)];
  const added = add.mock.calls.length;
  expect(added).toBeGreaterThan(0);
  first.pop();
  expect(remove).not.toHaveBeenCalled();
  second.pop();
  expect(remove).toHaveBeenCalledTimes(added);
  vi.restoreAllMocks();
});
