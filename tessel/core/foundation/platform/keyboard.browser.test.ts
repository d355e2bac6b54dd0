import { afterEach, expect, test, vi } from 'vitest';
import { measureViewportEarly, trackKeyboard } from './keyboard';

const viewport = window.visualViewport!;
const stops: (() => void)[] = [];

afterEach(() => {
  for (const stop of stops.splice(0)) stop();
  vi.restoreAllMocks();
});

/** No keyboard opens here, so the viewport says what it would with one. */
function resize(size: { height?: number; scale?: number; offsetTop?: number }) {
  for (const [name, value] of Object.entries(size)) {
    vi.spyOn(viewport, name as 'height', 'get').mockReturnValue(value);
  }
  viewport.dispatchEvent(new Event('resize'));
}

function track(onChange?: Parameters<typeof trackKeyboard>[1]) {
  const el = document.createElement('div');
  const stop = trackKeyboard(el, onChange);
  stops.push(stop);
  return { el, stop, inset: () => el.style.getPropertyValue('--keyboard-inset') };
}

test('an element knows how much of the page the keyboard covers', () => {
  const heard: string[] = [];
  const { el, inset, stop } = track({
    before: () => heard.push(`before ${inset()}`),
    after: () => heard.push(`after ${inset()}`),
  });
  expect(inset()).toBe('0px');
  expect(el.hasAttribute('data-keyboard')).toBe(false);
  expect(heard).toEqual([]);

  resize({ height: innerHeight - 300.4 });
  expect(inset()).toBe('300px');
  expect(el.style.getPropertyValue('--visual-viewport-height')).toBe(`${innerHeight - 300}px`);
  expect(el.hasAttribute('data-keyboard')).toBe(true);
  expect(heard).toEqual(['before 0px', 'after 300px']);

  resize({ height: innerHeight - 320.4, offsetTop: 20 });
  expect(heard).toHaveLength(2);
  resize({ scale: 1.005 });
  expect(inset()).toBe('300px');
  resize({ scale: 1.5 });
  expect(inset()).toBe('0px');
  stop();
  expect(el.getAttributeNames().filter((name) => name !== 'style')).toEqual([]);
  expect(el.style).toHaveLength(0);
});

test('trackers share the listeners of their viewport', () => {
  const add = vi.spyOn(viewport, 'addEventListener');
  const remove = vi.spyOn(viewport, 'removeEventListener');
  const [first, second] = [track(), track()];
  expect(add).toHaveBeenCalledTimes(2);
  first.stop();
  first.stop();
  expect(remove).not.toHaveBeenCalled();
  resize({ height: innerHeight - 100 });
  expect(second.inset()).toBe('100px');
  second.stop();
  expect(remove).toHaveBeenCalledTimes(2);
});

test('an early measurement counts for one task, if it showed the whole page', async () => {
  measureViewportEarly(window);
  resize({ height: innerHeight - 100 });
  expect(track().inset()).toBe('0px');
  await new Promise((resolve) => setTimeout(resolve));
  expect(track().inset()).toBe('100px');
  measureViewportEarly(window);
  resize({ height: innerHeight - 200 });
  expect(track().inset()).toBe('200px');
});
