import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { flagWhileBound, keyWhileBound, settleFlag } from './bound-keys';
import { applyAttrs, direct, live } from './live';
import { takeOwnId } from './part-ids';
import { attrs, bind, commit, elements, onProps, ref, subscribe } from './parts';
import { definePrimitive } from './primitive';
import { createStore } from './store';
import type { PrimitiveContext, SlotMap, Values } from './types';

afterEach(() => {
  document.body.replaceChildren();
});

function instance(slots: SlotMap, state: Values = {}, more: Values = {}) {
  return definePrimitive({
    name: 'lamp',
    options: {},
    state: () => state,
    slots: () => slots,
    api: (context: PrimitiveContext) => context,
    ...more,
  })({ id: 'tessel-1' });
}

function element(tag = 'div', id = '') {
  const el = document.createElement(tag);
  if (id) el.id = id;
  document.body.append(el);
  return el;
}

const microtask = () => Promise.resolve();

test('a part has the attributes of its slot, its role before all others', () => {
  const lamp = instance({
    root: { role: 'group', attrs: () => ({ role: 'none', title: 'Lamp' }) },
    bulb: { role: () => undefined, attrs: () => ({ role: 'img' }) },
  });
  expect(attrs(lamp.part('root'))).toEqual({ 'data-slot': 'lamp', role: 'group', title: 'Lamp' });
  expect(attrs(lamp.part('bulb'))).toEqual({ 'data-slot': 'lamp-bulb', role: undefined });
});

test('a part stays among the parts while something uses it', async () => {
  const lamp = instance({ bulb: {} });
  const [unused, bound, later] = ['a', 'b', 'c'].map((value) => lamp.part('bulb', { value }, true));
  const unbind = bind(bound!, element());
  await microtask();
  expect(lamp.api.parts()).toEqual([bound]);
  const unsubscribe = subscribe(later!, () => {});
  expect(lamp.api.parts()).toEqual([bound, later]);
  unbind();
  unsubscribe();
  await microtask();
  expect(lamp.api.parts()).toEqual([]);
  expect(unused?.leases).toBe(0);
});

test('references forget the id of a part that never came into the page', async () => {
  const lamp = instance({
    label: { attrs: () => ({ id: 'tessel-1-label' }) },
    bulb: { attrs: () => ({ 'aria-labelledby': 'tessel-1-label' }) },
  });
  const label = () => attrs(lamp.part('bulb'))['aria-labelledby'];
  takeOwnId(lamp.part('label', {}, true), 'mine');
  expect(label()).toBe('mine');
  await vi.waitFor(() => expect(label()).toBe('tessel-1-label'));
});

test('elements are found while they are in the document, in its order', () => {
  const lamp = instance({ bulb: {} });
  const [first, second, gone] = [element(), element(), element()];
  bind(lamp.part('bulb', { value: 'b' }), second);
  bind(lamp.part('bulb', { value: 'a' }), first);
  bind(lamp.part('bulb', { value: 'c' }), gone);
  gone.remove();
  expect(elements(lamp.api, 'bulb').map(({ key }) => key)).toEqual(['a', 'b']);
  expect(lamp.api.element('bulb', 'c')).toBeUndefined();
  expect(lamp.api.element('bulb')).toBe(second);
});

test('references follow the id that an author gives a part, and back', async () => {
  const lamp = instance({
    label: { attrs: (_state, { id }) => ({ id: `${id}-label` }) },
    input: { attrs: (_state, { id }) => ({ 'aria-labelledby': `${id}-label other` }) },
  });
  const input = lamp.part('input');
  const labelled = () => attrs(input)['aria-labelledby'];
  const rerender = vi.fn();
  subscribe(input, rerender);
  const el = element('span', 'mine');
  const unbind = bind(lamp.part('label'), el);
  await microtask();
  expect(labelled()).toBe('mine other');
  expect(rerender).toHaveBeenCalledOnce();
  el.id = 'renamed';
  await microtask();
  await microtask();
  expect(labelled()).toBe('renamed other');
  unbind();
  await microtask();
  expect(labelled()).toBe('tessel-1-label other');
});

test('handlers skip prevented events and composition; a click handler replaces the press', async () => {
  const press = vi.fn();
  const click = vi.fn();
  const keydown = vi.fn();
  const lamp = instance({ plain: { press, on: { keydown } }, own: { press, on: { click } } });
  const [plain, own] = [element('button'), element('button')];
  const unbind = bind(lamp.part('plain'), plain);
  bind(lamp.part('own'), own);
  own.click();
  expect([press.mock.calls.length, click.mock.calls.length]).toEqual([0, 1]);
  plain.focus();
  await userEvent.keyboard('a');
  expect(keydown.mock.lastCall?.[1]).toMatchObject({ el: plain, id: 'tessel-1' });
  plain.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', keyCode: 229 }));
  expect(keydown).toHaveBeenCalledOnce();
  plain.click();
  document.addEventListener('click', (event) => event.preventDefault(), {
    capture: true,
    once: true,
  });
  plain.click();
  expect(press).toHaveBeenCalledOnce();
  unbind();
  plain.click();
  expect(press).toHaveBeenCalledOnce();
});

test('a sleeping instance binds at once only what may, the rest before the first event', () => {
  const heard: string[] = [];
  const slot = {
    asleep: () => void heard.push('asleep'),
    bind: () => {
      heard.push('bind');
      return () => heard.push('unbind');
    },
    press: () => void heard.push('press'),
  };
  const lamp = instance({ a: slot, b: slot }, {}, { asleep: () => true });
  const el = element('button');
  const unbind = bind(lamp.part('a'), el);
  bind(lamp.part('b'), element())();
  expect(heard.splice(0)).toEqual(['asleep', 'asleep']);
  el.click();
  expect(heard.splice(0)).toEqual(['bind', 'press']);
  unbind();
  expect(heard).toEqual(['unbind']);
});

test('a framework host gets natively only the events that it does not deliver', () => {
  const click = vi.fn();
  const pointerenter = vi.fn();
  const lamp = instance({ root: { on: { click, pointerenter } } });
  const el = element();
  const attach = ref(lamp.part('root'), { by: 'framework', attaches: ['click'] });
  attach(el);
  attach(el);
  el.click();
  el.dispatchEvent(new PointerEvent('pointerenter'));
  expect([click.mock.calls.length, pointerenter.mock.calls.length]).toEqual([0, 1]);
  attach(null);
  el.dispatchEvent(new PointerEvent('pointerenter'));
  expect(pointerenter).toHaveBeenCalledOnce();
});

test('hidden parts stay hidden whatever display they are given', () => {
  const lamp = instance({ root: { attrs: () => ({ hidden: undefined }) } });
  const el = element();
  el.className = 'shown';
  document.body.append(
    Object.assign(document.createElement('style'), {
      textContent: '.shown { display: flex }',
    }),
  );
  bind(lamp.part('root'), el);
  el.hidden = true;
  el.dataset.slot = 'lamp';
  expect(getComputedStyle(el).display).toBe('none');
  el.setAttribute('hidden', 'until-found');
  expect(getComputedStyle(el).display).toBe('flex');
});

test('new props are told once', () => {
  const part = instance({ root: {} }).part('root');
  const listener = vi.fn();
  const stop = onProps(part, listener);
  const props = {};
  commit(part, props);
  commit(part, props);
  stop();
  commit(part, {});
  expect(listener).toHaveBeenCalledOnce();
});

test('state that follows from bound parts is written once for all of them', async () => {
  const store = createStore<Values>({ labeled: null, listed: null, keys: ['x'] });
  const listener = vi.fn();
  store.subscribe(listener);
  settleFlag(store, 'labeled');
  settleFlag(store, 'listed');
  const unlabel = flagWhileBound(store, 'labeled');
  keyWhileBound(store, 'keys', 'brief')();
  const leave = keyWhileBound(store, 'keys', 'y');
  await microtask();
  expect(store.get()).toEqual({ labeled: true, listed: false, keys: ['x', 'y'] });
  expect(listener).toHaveBeenCalledOnce();
  unlabel();
  leave();
  leave();
  await microtask();
  expect(store.get()).toEqual({ labeled: false, listed: false, keys: ['x'] });
});

test('live attributes follow the state and leave with the part', () => {
  const slot = live(({ on }) => ({ 'data-on': on ? '' : undefined, style: 'top: 1px; left: 2px' }));
  const lamp = instance({ root: { live: slot } }, { on: true });
  const el = element();
  const unbind = bind(lamp.part('root'), el);
  expect([el.hasAttribute('data-on'), el.style.cssText]).toEqual([true, 'top: 1px; left: 2px;']);
  lamp.api.store.set({ on: false });
  expect(el.hasAttribute('data-on')).toBe(false);
  el.style.color = 'red';
  unbind();
  expect(el.style.cssText).toBe('color: red;');
});

test("channels keep to their own attributes and leave the author's", () => {
  const el = element('input') as HTMLInputElement;
  el.title = 'Mine';
  applyAttrs(el, { title: 'Kit', 'aria-labelledby': 'tessel-a', id: 'tessel-1' }, 'one');
  applyAttrs(el, { id: 'tessel-2', 'data-two': '' }, 'two');
  expect([el.title, el.id]).toEqual(['Mine', 'tessel-1']);
  applyAttrs(el, { 'aria-labelledby': 'tessel-b', id: 'tessel-3' }, 'one');
  expect([el.getAttribute('aria-labelledby'), el.id]).toEqual(['tessel-b', 'tessel-3']);
  el.id = 'mine';
  applyAttrs(el, {}, 'one');
  expect(el.outerHTML).toBe('<input title="Mine" id="mine" data-two="">');

  el.value = 'typed';
  applyAttrs(el, { value: 'written' });
  expect(el.value).toBe('written');
});

test('an idle element is not written to', async () => {
  const lamp = instance({
    root: {
      attrs: ({ on }) => ({ 'data-on': String(on) }),
      direct: direct(['data-on']),
      live: live(() => ({ 'data-live': '', style: 'top: 1px' })),
    },
  });
  const el = element();
  ref(lamp.part('root'), { by: 'framework', attaches: 'all' })(el);
  const observer = new MutationObserver(() => {});
  observer.observe(el, { attributes: true });
  lamp.api.store.set({ other: 1 });
  expect(observer.takeRecords()).toEqual([]);
  lamp.api.store.set({ on: true });
  expect(observer.takeRecords().map(({ attributeName }) => attributeName)).toEqual(['data-on']);
});
