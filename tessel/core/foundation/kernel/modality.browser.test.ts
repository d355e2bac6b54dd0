/*
 * Checks in a real browser how input is told apart, by sending mouse, key and touch input through
 * the test driver and mixing in events made by script. Button listeners log each event with the
 * source it resolves to at that moment, and tests empty the log between steps.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { isFocusFromKeyboard, moveFocus, sourceOf, trackModality } from './modality';

let button: HTMLButtonElement;
const sources: string[] = [];

beforeEach(() => {
  sourceOf();
  button = document.createElement('button');
  button.textContent = 'Press';
  for (const type of ['click', 'pointerup', 'pointerenter']) {
    button.addEventListener(type, (event) => sources.push(`${type} ${sourceOf(event)}`));
  }
  document.body.append(button);
});

afterEach(() => {
  button.remove();
  sources.length = 0;
});

test('a press tells what made it', async () => {
  await userEvent.click(button);
  expect(sources.splice(0)).toEqual(['pointerenter mouse', 'pointerup mouse', 'click mouse']);
  await userEvent.keyboard('{Enter}');
  await userEvent.keyboard(' ');
  expect(sources.splice(0)).toEqual(['click keyboard', 'click keyboard']);
  // A click by script brings no pointer events, so the log gets a single entry.
  button.click();
  expect(sources).toEqual(['click programmatic']);
});

test('a touch is told apart from the mouse', async () => {
  const frame = window.frameElement?.getBoundingClientRect();
  const { x, y } = button.getBoundingClientRect();
  // The button's position is relative to the test's frame, while the touch is sent in coordinates
  // of the outer page, so the frame's offset is added. The extra 5 pixels land inside the button.
  const point = { x: x + (frame?.x ?? 0) + 5, y: y + (frame?.y ?? 0) + 5 };
  const session = cdp() as unknown as { send(method: string, params: object): Promise<void> };
  await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [point] });
  await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await expect.poll(() => sources).toContain('click touch');
  expect(sourceOf()).toBe('touch');
});

test('keys make the modality, shortcuts and lone modifiers do not', async () => {
  await userEvent.click(button);
  await userEvent.keyboard('{Shift}{Control>}c{/Control}');
  expect(sourceOf()).toBe('mouse');
  await userEvent.keyboard('{Shift>}a{/Shift}');
  expect(sourceOf()).toBe('keyboard');
});

test("the kit's own focus moves are no keyboard focus", async () => {
  await userEvent.keyboard('{Tab}');
  const heard: boolean[] = [];
  button.addEventListener('focus', () => heard.push(isFocusFromKeyboard()));
  // An element that has focus already fires no focus event, so it is blurred before each move.
  button.blur();
  moveFocus(button);
  button.blur();
  button.focus();
  expect(heard).toEqual([false, true]);
  window.dispatchEvent(new Event('blur'));
  expect(isFocusFromKeyboard()).toBe(false);
});

test('an element shows its modality', async () => {
  const stop = trackModality(button, 'keyboard');
  const move = (clientX: number) =>
    button.dispatchEvent(new PointerEvent('pointermove', { clientX }));
  move(50);
  // A move of 2 pixels is too small to count; going on to 55 switches to `pointer`.
  move(52);
  expect(button.dataset.modality).toBe('keyboard');
  move(55);
  expect(button.dataset.modality).toBe('pointer');
  button.focus();
  await userEvent.keyboard('{Alt>}x{/Alt}');
  expect(button.dataset.modality).toBe('keyboard');
  stop();
  expect(button.hasAttribute('data-modality')).toBe(false);
});
