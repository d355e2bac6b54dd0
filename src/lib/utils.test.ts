import { expect, test } from 'vitest';
import { cn } from './utils';

test.each([
  [['h-9 px-2', 'h-11'], 'px-2 h-11'],
  [['text-2xs text-muted', 'text-xs'], 'text-muted text-xs'],
  [['bg-primary bg-action shadow-action'], 'bg-primary bg-action shadow-action'],
  [['a', { b: true, c: false }, [null, 'd']], 'a b d'],
])('%j gives %j', (classes, text) => {
  expect(cn(...classes)).toBe(text);
});
