import { expect, test, vi } from 'vitest';
import { afterBind, runBindWrites } from './after-bind';
import { createChange, createCommit } from './change';
import { createController } from './controller';
import { deriveFromOptions, deriveState } from './derive';
import { discard, keep, release, whenKept } from './lifecycle';
import { definePrimitive, schemaOf } from './primitive';
import type { PrimitiveContext, PrimitiveDefinition, Values } from './types';

function define(more: Partial<PrimitiveDefinition> = {}) {
  return definePrimitive({
    name: 'lamp',
    options: { on: 'boolean', controller: 'value' },
    state: ({ defaultOn = false }: Values) => ({ on: defaultOn }),
    sync: ({ on }: Values) => (on === undefined ? {} : { on }),
    slots: (slot) => ({ root: slot({ props: { value: 'key' } }), bulb: slot({}) }),
    api: (context: PrimitiveContext) => {
      const change = createChange(context);
      return { isOn: () => context.store.get().on, set: (on: boolean) => change('on', on, press) };
    },
    ...more,
  });
}

const press = { reason: 'press' };

test('options arrive as one write, and keep the instance its id', () => {
  const lamp = define()({ id: 'tessel-1', defaultOn: true });
  expect(lamp.get()).toEqual({ on: true });
  expect(lamp.preview({ on: true })).toBeUndefined();
  expect(lamp.preview({ on: false })).toEqual({ on: false });
  expect(lamp.get()).toEqual({ on: true });
  const heard = vi.fn();
  lamp.subscribe(heard);
  lamp.setOptions({ id: 'other', on: false });
  expect(lamp.get()).toEqual({ on: false });
  expect(heard).toHaveBeenCalledExactlyOnceWith(false, true, ['on']);
  expect(lamp.id).toBe('tessel-1');
});

test('a listener that writes while options arrive does not lose to an outdated patch', () => {
  const lamp = define({
    sync: ({ size }) => ({ size }),
    api(context) {
      deriveFromOptions(context, ['double'], ({ size }, { factor = 2 }) => ({
        double: size * factor,
        stray: true,
      }));
      context.onOptions(({ factor }) => context.store.set({ factor }));
    },
  })({ id: 'tessel-1', size: 1 });
  lamp.setOptions({ size: 4, factor: 3 });
  expect(lamp.get()).toMatchObject({ size: 4, double: 12 });
  expect(lamp.get()).not.toHaveProperty('stray');
});

test('state that follows from state does so at once, and in previews', () => {
  const lamp = define({
    api: (context) => deriveState(context, ['label'], ({ on }) => ({ label: on ? 'on' : 'off' })),
  })({ id: 'tessel-1' });
  lamp.setOptions({ on: true });
  expect(lamp.get()).toEqual({ on: true, label: 'on' });
  expect(lamp.preview({ on: false })).toEqual({ on: false, label: 'off' });
});

test('an instance asleep wakes when it is needed', () => {
  const build = vi.fn(() => ({}));
  const create = define({ asleep: ({ busy }) => !busy, api: build });
  const [read, fed, extended] = ['a', 'b', 'c'].map((id) => create({ id }));
  expect(build).not.toHaveBeenCalled();
  expect(read?.api).toBeDefined();
  fed?.setOptions({});
  expect(build).toHaveBeenCalledTimes(1);
  fed?.setOptions({ busy: true });
  expect(build).toHaveBeenCalledTimes(2);
  const feature = { slots: { extra: {} }, extend: vi.fn() };
  extended?.use(feature);
  extended?.use(feature);
  expect(build).toHaveBeenCalledTimes(3);
  expect(feature.extend).toHaveBeenCalledOnce();
});

test('kept work starts and stops with the instance, and with one that contains it', () => {
  const heard: string[] = [];
  const work = (name: string) =>
    whenKept(() => {
      heard.push(`start ${name}`);
      return () => void heard.push(`stop ${name}`);
    });
  const inner = define({ api: () => work('inner') });
  const outer = define({
    api() {
      work('outer');
      inner({ id: 'inner' });
    },
  })({ id: 'outer' });
  expect(heard).toEqual([]);
  keep(outer);
  keep(outer);
  expect(heard.splice(0)).toEqual(['start outer', 'start inner']);
  release(outer);
  expect(heard.splice(0)).toEqual(['stop outer', 'stop inner']);
  keep(outer);
  discard(outer);
  keep(outer);
  expect(heard).toEqual(['start outer', 'start inner', 'stop outer', 'stop inner']);
  work('stray');
});

test('destroying cleans up once and reports no commits', () => {
  const onSizeCommit = vi.fn();
  const cleanup = vi.fn();
  const lamp = define({
    api(context) {
      const commit = createCommit(context);
      context.onDestroy(() => commit('size', 1, press));
      context.onDestroy(cleanup);
    },
  })({ id: 'tessel-1', onSizeCommit });
  lamp.destroy();
  lamp.destroy();
  expect(cleanup).toHaveBeenCalledOnce();
  expect(onSizeCommit).not.toHaveBeenCalled();
});

test('a controller stands for an api that comes, goes and is replaced', () => {
  interface LampApi {
    isOn(): boolean;
    set(on: boolean): boolean;
  }
  const controller = createController<LampApi & Values>();
  const { set } = controller;
  expect(set(true)).toBeUndefined();
  expect([controller.then, controller.toJSON, controller.internal]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
  expect(Object.keys(controller)).toEqual([]);

  const create = define();
  const first = create({ id: '1', controller });
  const second = create({ id: '2' });
  expect(controller.isOn()).toBeUndefined();
  keep(first);
  keep(second);
  expect(controller.set).toBe(set);
  expect(set(true)).toBe(true);
  expect(first.get().on).toBe(true);
  expect(Object.keys(controller)).toEqual(['isOn', 'set']);
  second.setOptions({ controller });
  release(first);
  expect(controller.isOn()).toBe(false);
  second.setOptions({});
  expect('isOn' in controller).toBe(false);
});

test('parts are told apart by their id or value', async () => {
  const lamp = define()({ id: 'tessel-1' });
  const numbered = lamp.part('bulb', { value: 3 });
  expect(lamp.part('bulb', { value: '3' })).toBe(numbered);
  expect(lamp.part('bulb', { value: 3, id: 'x' })).not.toBe(numbered);
  const rendered = lamp.part('bulb', {}, true);
  expect(lamp.part('bulb', { title: 'new' }, true)).toBe(rendered);
  expect(rendered.props).toEqual({});
  await Promise.resolve();
  expect(lamp.part('bulb', {}, true)).not.toBe(rendered);
});

test('the schema accepts `debug` everywhere', () => {
  expect(schemaOf(define())).toEqual({
    options: { debug: 'boolean', on: 'boolean', controller: 'value' },
    slots: { root: { value: 'key' }, bulb: {} },
  });
});

test('writes after binding run once, at the latest a microtask later', async () => {
  const write = vi.fn();
  afterBind(write);
  afterBind(write);
  afterBind(() => afterBind(write));
  runBindWrites();
  expect(write).toHaveBeenCalledTimes(2);
  await Promise.resolve();
  expect(write).toHaveBeenCalledTimes(2);
  afterBind(write);
  await Promise.resolve();
  expect(write).toHaveBeenCalledTimes(3);
});
