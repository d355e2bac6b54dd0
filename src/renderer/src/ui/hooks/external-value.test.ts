import { expect, test, vi } from 'vitest';
import { externalValue } from './external-value';

test('only another value is a change', () => {
  const record = { level: 1 };
  const holder = externalValue<unknown>(record);
  const listener = vi.fn();
  holder.subscribe(listener);
  const unsubscribe = holder.subscribe(listener);
  const values = [record, { level: 1 }, Number.NaN, Number.NaN, 0, -0];
  for (const value of values) holder.set(value);
  expect(listener).toHaveBeenCalledTimes(4);
  expect(holder.current()).toBe(-0);

  unsubscribe();
  holder.set('unheard');
  expect(listener).toHaveBeenCalledTimes(4);
  expect(holder.current()).toBe('unheard');

  holder.subscribe(listener);
  unsubscribe();
  holder.set('heard');
  expect(listener).toHaveBeenCalledTimes(5);
});

test('listeners may come, go and change the value while they are told', () => {
  const holder = externalValue(0);
  const heard: string[] = [];
  const hear = (name: string) => () => heard.push(`${name}${holder.current()}`);
  holder.subscribe(() => {
    hear('a')();
    if (holder.current() === 1) {
      leave();
      holder.subscribe(hear('c'));
      holder.set(2);
    }
  });
  const leave = holder.subscribe(hear('b'));
  holder.set(1);
  expect(heard).toEqual(['a1', 'a2', 'c2', 'c2']);
});
