import { expect, test } from 'vitest';
import { firstTabbable } from './popup-host';

test.each([
  ['<p>text</p><a>no link</a>', undefined],
  ['<button disabled></button><input type="hidden"><button id="x"></button>', 'x'],
  ['<button tabindex="-1"></button><div tabindex="0" id="x"></div>', 'x'],
  ['<p contenteditable="false"></p><p contenteditable="true" id="x"></p><a href="/"></a>', 'x'],
])('the first tabbable element of %s', (html, id) => {
  const root = document.createElement('div');
  root.innerHTML = html;
  expect(firstTabbable(root)?.id).toBe(id);
  expect(firstTabbable(undefined)).toBeUndefined();
});
