import { expect, test } from 'vitest';
import {
  type AutoHideInput,
  type AutoHideState,
  autoHideHover,
  autoHideReveal,
  autoHideView,
  initialAutoHide,
  nextAutoHide,
  partyRoster,
  showsHoverChoice,
} from './auto-hide';

const SHOWN: AutoHideInput = {
  hosted: true,
  active: true,
  enabled: true,
  shown: true,
  delaySeconds: 10,
  fadedOpacity: null,
  hoverToShow: false,
  roster: 'Mira',
};
const PEACE = { ...SHOWN, active: false };
const END = 1_000_000;

/** A meter whose fight ended at `END`. */
function afterFight(input = PEACE): AutoHideState {
  return nextAutoHide(initialAutoHide({ ...input, active: true }, null, 0), input, END);
}

const at = (seconds: number) => END + seconds * 1000;
const look = (state: AutoHideState, input: AutoHideInput, seconds: number) => {
  const { fading, hidden } = autoHideView(state, input, at(seconds));
  return hidden ? 'hidden' : fading ? 'fading' : 'shown';
};

test('a meter leaves after the fight, as the player wants it', () => {
  const state = afterFight();
  expect([9.9, 10, 10.2].map((seconds) => look(state, PEACE, seconds))).toEqual([
    'shown',
    'fading',
    'hidden',
  ]);
  expect(look(state, { ...PEACE, fadedOpacity: 25 }, 99)).toBe('fading');
  expect(look(state, { ...PEACE, delaySeconds: 0 }, 99)).toBe('shown');
  expect(look(state, { ...PEACE, hosted: false }, 99)).toBe('shown');
  expect(look(nextAutoHide(state, SHOWN, at(60)), SHOWN, 60)).toBe('shown');
});

test('pointing at the place of a hidden meter shows it', () => {
  const input = { ...PEACE, hoverToShow: true };
  const hidden = afterFight(input);
  expect(look(hidden, input, 60)).toBe('fading');
  expect(autoHideView(hidden, input, at(60)).fadedOpacity).toBe(0);
  const pointed = autoHideHover(hidden, true, at(60));
  expect(look(pointed, input, 90)).toBe('shown');
  const left = autoHideHover(pointed, false, at(90));
  expect([99, 100].map((seconds) => look(left, input, seconds))).toEqual(['shown', 'fading']);
});

test.each([
  ['another party', { roster: 'Mira\nThorn' }, 'shown'],
  ['another delay', { delaySeconds: 30 }, 'shown'],
  ['no party any more', { roster: null }, 'hidden'],
])('%s while it is hidden', (_, change, shown) => {
  const input = { ...PEACE, ...change };
  expect(look(nextAutoHide(afterFight(), input, at(60)), input, 60.5)).toBe(shown);
});

test('switching off a hidden meter asks for it; a revealed one goes', () => {
  const off = { ...PEACE, enabled: false, shown: false };
  const hidden = afterFight();
  const asked = nextAutoHide(hidden, off, at(60));
  expect(asked.restores).toBe(1);
  expect(look(nextAutoHide(asked, PEACE, at(61)), PEACE, 300)).toBe('shown');
  expect(nextAutoHide(hidden, off, at(5)).restores).toBe(0);
  expect(nextAutoHide(autoHideReveal(hidden), off, at(60)).restores).toBe(0);
  const faded = { ...off, fadedOpacity: 25 };
  expect(nextAutoHide(hidden, faded, at(60)).restores).toBe(0);
});

test('a window that is opened again goes on where the former one was', () => {
  const opened = (seconds: number) => initialAutoHide(PEACE, END, at(seconds));
  expect(look(opened(5), PEACE, 5)).toBe('shown');
  expect(look(opened(5), PEACE, 11)).toBe('hidden');
  expect(look(opened(30), PEACE, 30)).toBe('hidden');
  expect(look(opened(41), PEACE, 300)).toBe('shown');
  const elsewhere = { ...PEACE, hosted: false };
  expect(initialAutoHide(elsewhere, END, at(5)).since).toBeNull();
});

test.each([
  ['docked during the fight', [{ ...PEACE, hosted: false }]],
  ['docked just after it', [PEACE, { ...PEACE, hosted: false }]],
])('%s, a meter shows when it is taken out again', (_, inputs) => {
  let state = initialAutoHide(SHOWN, null, 0);
  for (const input of inputs) state = nextAutoHide(state, input, at(0));
  expect(look(nextAutoHide(state, PEACE, at(60)), PEACE, 99)).toBe('shown');
});

test('nothing new leaves the state as it is', () => {
  const state = afterFight();
  expect(nextAutoHide(state, { ...PEACE, hoverToShow: true }, at(60))).toBe(state);
});

test('parties and choices', () => {
  const members = [
    { name: 'b', key: '1' },
    { name: null, key: 'a' },
  ] as never;
  expect(partyRoster({ source: 'capture', members })).toBe('a\nb');
  expect(partyRoster({ source: 'capture', members: [] })).toBeNull();
  expect(partyRoster(null)).toBeNull();
  expect(showsHoverChoice({ afterCombat: 'hide', autoHideSeconds: 5 })).toBe(true);
  expect(showsHoverChoice({ afterCombat: 'hide', autoHideSeconds: 0 })).toBe(false);
  expect(showsHoverChoice({ afterCombat: 'fade', autoHideSeconds: 5 })).toBe(false);
});
