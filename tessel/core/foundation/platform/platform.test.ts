/*
 * Checks shortcut text, key matching and button attributes, mostly as tables of inputs and
 * expected results. The shortcut tests use object literals as key events and pass the platform as
 * a boolean, so their results don't depend on the machine that runs them.
 */
import { expect, test } from 'vitest';
import { buttonElementAttrs } from './button';
import {
  ariaKeyshortcuts,
  formatShortcut,
  hasCommandModifier,
  matchesKey,
  matchesShortcut,
} from './platform';

/**
 * `more` is spread last and so overrides the idle values. The modifiers have to be real booleans,
 * as `matchesShortcut` compares them with `===` and undefined would not equal false.
 */
function key(name: string, more: Partial<KeyboardEvent> = {}) {
  const idle = { code: '', metaKey: false, ctrlKey: false, altKey: false, shiftKey: false };
  return { key: name, ...idle, ...more } as KeyboardEvent;
}

test.each([
  ['mod+k', 'Control+K', 'Ctrl+K', 'Meta+K', '\u2318K'],
  ['mod+shift+p', 'Control+Shift+P', 'Ctrl+Shift+P', 'Meta+Shift+P', '\u2318\u21e7P'],
  ['ctrl+enter', 'Control+Enter', 'Ctrl+Enter', 'Control+Enter', '\u2303\u21a9'],
  ['f2', 'F2', 'F2', 'F2', 'F2'],
  ['esc', 'Escape', 'Esc', 'Escape', '\u238b'],
])('%s', (shortcut, aria, shown, appleAria, appleShown) => {
  expect(ariaKeyshortcuts(shortcut, false)).toBe(aria);
  expect(ariaKeyshortcuts(shortcut, true)).toBe(appleAria);
  expect(formatShortcut(shortcut, false)).toBe(`\u2066${shown}\u2069`);
  expect(formatShortcut(shortcut, true)).toBe(`\u2066${appleShown}\u2069`);
});

// A typed Latin letter or digit decides by itself, so "j" on KeyK is not K. The Cyrillic letter
// and "!" are neither, so there the physical key decides.
test.each([
  ['k', 'KeyK', 'K', true],
  ['\u043b', 'KeyK', 'K', true],
  ['j', 'KeyK', 'K', false],
  ['!', 'Digit1', '1', true],
  ['enter', '', 'Enter', true],
  [' ', 'Space', 'Space', true],
  ['Space', '', 'Space', false],
])('typed %j on %s is %s: %s', (typed, code, canonical, matches) => {
  expect(matchesKey(key(typed, { code }), canonical)).toBe(matches);
});

test('a shortcut matches with exactly its modifiers', () => {
  const ctrl = { ctrlKey: true, code: 'KeyK' };
  expect(matchesShortcut(key('k', ctrl), 'mod+k', false)).toBe(true);
  // On Apple "mod" means Meta, which isn't held here.
  expect(matchesShortcut(key('k', ctrl), 'mod+k', true)).toBe(false);
  expect(matchesShortcut(key('K', { ...ctrl, shiftKey: true }), 'mod+k', false)).toBe(false);
  // An event without a `key` is turned down before its length would be read.
  expect(matchesShortcut({ ctrlKey: true } as KeyboardEvent, 'mod+k', false)).toBe(false);
  expect(['mod+k', 'alt+x', 'shift+x', 'f2'].map(hasCommandModifier)).toEqual([
    true,
    true,
    false,
    false,
  ]);
});

test.each([
  ['button', { disabled: true }, { disabled: '' }],
  ['button', { disabled: true, focusable: true }, { 'aria-disabled': 'true' }],
  ['unknown', { disabled: true }, { disabled: '', 'aria-disabled': 'true' }],
  ['link', { disabled: true }, { 'aria-disabled': 'true', tabindex: '-1' }],
  ['other', {}, { tabindex: '0' }],
  ['other', { disabled: true }, { 'aria-disabled': 'true', tabindex: '-1' }],
  ['other', { disabled: true, tabindex: '3' }, { 'aria-disabled': 'true', tabindex: '3' }],
] as const)('a %s with %j', (kind, options, attrs) => {
  expect(buttonElementAttrs(kind, options)).toEqual(attrs);
});
