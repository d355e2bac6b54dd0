/*
 * Runs the platform helpers for styles, deferred work, button keys, links, shadow trees and
 * announcements against a real browser page. The tests share one document and the state that the
 * imported modules keep, so elements and fake timers are cleared after each of them. Where timing
 * matters, a test either polls until the browser has caught up or moves a fake clock by hand.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { announcePending } from '../kernel/actions';
import { install } from '../kernel/modality';
import { createStore } from '../kernel/store';
import { announce } from './announce';
import { buttonKeydown, buttonKeyup, opensElsewhere } from './button';
import { activeElement, composedClosest, composedContains } from './platform';
import { adoptStyle, ahead, setStyle, writeStyle } from './style';

afterEach(() => {
  document.body.replaceChildren();
  vi.useRealTimers();
});

test('a style is put back unless someone changed it since', () => {
  const { body } = document;
  body.style.setProperty('overflow', 'scroll', 'important');
  const restore = setStyle(body, 'overflow', 'hidden');
  restore();
  expect(body.style.cssText).toBe('overflow: scroll !important;');
  const late = setStyle(body, 'overflow', 'hidden');
  body.style.overflow = 'clip';
  late();
  expect(body.style.overflow).toBe('clip');
  // The shared cleanup empties the body but leaves its attributes, so the inline style has to go
  // here.
  body.removeAttribute('style');
});

test('styles stand once, in order, before those of the page', () => {
  // A document made this way has no window, so `writeStyle` takes the path that appends style
  // elements.
  const doc = document.implementation.createHTMLDocument();
  doc.head.innerHTML = '<style>p { color: red }</style>';
  writeStyle(doc, 'tessel-a', 'a {}');
  writeStyle(doc, 'tessel-b', 'b {}');
  writeStyle(doc, 'tessel-a', 'a {}');
  // New CSS for a known id replaces the text in place, which is why `a` still stands before `b`
  // below.
  writeStyle(doc, 'tessel-a', 'a { top: 0 }');
  expect([...doc.head.children].map((style) => style.textContent)).toEqual([
    'a { top: 0 }',
    'b {}',
    'p { color: red }',
  ]);
});

test('a page that forbids style elements gets one adopted sheet for each id', () => {
  const frame = document.createElement('iframe');
  // The meta declares a nonce without giving a value. `pageNonce` then returns an empty string,
  // which sends `writeStyle` to adopted sheets.
  frame.srcdoc = '<meta property="csp-nonce"><p>x</p>';
  document.body.append(frame);
  return new Promise<void>((resolve) => {
    frame.onload = () => {
      const doc = frame.contentDocument!;
      const view = frame.contentWindow as Window & typeof globalThis;
      writeStyle(doc, 'tessel-a', 'p { color: red }');
      writeStyle(doc, 'tessel-a', 'p { color: lime }');
      // Repeats the last write by the direct route: the entry for the id is found again, so the
      // count below stays at one sheet.
      adoptStyle(doc, view, 'tessel-a', 'p { color: lime }');
      expect(doc.querySelector('style')).toBeNull();
      expect(doc.adoptedStyleSheets).toHaveLength(1);
      expect(view.getComputedStyle(doc.querySelector('p')!).color).toBe('rgb(0, 255, 0)');
      resolve();
    };
  });
});

test('work that can wait runs together once the page is idle', async () => {
  document.body.append('Something to paint');
  // Until a paint is recorded, `ahead` runs its work at once, and the check for an empty list
  // would fail.
  await expect.poll(() => performance.getEntriesByType('paint').length).toBeGreaterThan(0);
  const heard: number[] = [];
  ahead(() => heard.push(1));
  ahead(() => heard.push(2));
  expect(heard).toEqual([]);
  await expect.poll(() => heard).toEqual([1, 2]);
});

test('any element can act as a button', async () => {
  install();
  const el = document.createElement('span');
  el.tabIndex = 0;
  const click = vi.fn();
  el.addEventListener('keydown', (event) => buttonKeydown(event, el));
  el.addEventListener('keyup', (event) => buttonKeyup(event, el));
  el.addEventListener('click', click);
  document.body.append(el);
  el.focus();
  // Holds Enter for three keydowns and then releases it. A span has no key behaviour of its own,
  // so the single click comes from the handlers, and the repeats add none.
  await userEvent.keyboard('{Enter>3/}');
  expect(click).toHaveBeenCalledTimes(1);
  await userEvent.keyboard(' ');
  expect(click).toHaveBeenCalledTimes(2);
});

test.each([
  ['<a href="#">', {}, false],
  ['<a href="#">', { ctrlKey: true }, true],
  ['<a href="#">', { button: 1 }, true],
  ['<a href="#" download>', {}, true],
  ['<a href="#" target="other">', {}, true],
  ['<a href="#" target="_self">', {}, false],
  ['<a>', { ctrlKey: true }, false],
])('%s clicked with %j opens elsewhere: %s', (html, init, elsewhere) => {
  document.body.innerHTML = html;
  const event = new MouseEvent('click', init);
  expect(opensElsewhere(event, document.body.firstElementChild)).toBe(elsewhere);
});

test("shadow roots and slots don't hide what contains what", () => {
  // Unlike `innerHTML`, this call turns the template into a real shadow root. The paragraph stays
  // a child of the host and is shown through the slot inside `inner`.
  document.body.setHTMLUnsafe(`<section><div id="host"><template shadowrootmode="open">
    <div id="inner"><button></button><slot></slot></div></template><p></p></div></section>`);
  const host = document.getElementById('host')!;
  const inner = host.shadowRoot!.getElementById('inner')!;
  const button = inner.querySelector('button')!;
  button.focus();
  expect(activeElement()).toBe(button);
  expect(composedContains(host, button)).toBe(true);
  // In the plain tree the paragraph isn't a descendant of `inner`; only the way through its slot
  // makes it one.
  expect(composedContains(inner, host.querySelector('p'))).toBe(true);
  expect(composedContains(button, host)).toBe(false);
  expect(composedClosest(button, 'section')?.localName).toBe('section');
});

test('of several announcements the last is spoken, also when it repeats', () => {
  vi.useFakeTimers();
  announce('');
  expect(document.querySelector('[role=status]')).toBeNull();
  announce('One');
  announce('Two');
  const region = document.querySelector('[role=status]')!;
  vi.advanceTimersByTime(100);
  expect(region.textContent).toBe('Two');
  announce('Two');
  // The region is emptied at once and filled again after the delay, so the same text still makes a
  // change in the page.
  expect(region.textContent).toBe('');
  vi.advanceTimersByTime(100);
  expect(region.textContent).toBe('Two');
  region.remove();
  announce('Now', { priority: 'assertive' });
  announce('Three');
  vi.advanceTimersByTime(100);
  // Both texts arrive, so a later message without a priority doesn't replace a waiting assertive
  // one.
  expect(document.body.textContent).toBe('NowThree');
});

test('an action that takes long is announced, one that is done by then is not', async () => {
  // Only timeouts are faked, so the timer counts below speak of them alone.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const store = createStore({ pending: false });
  const cleanups: (() => void)[] = [];
  const context = {
    store,
    options: () => ({ pendingAnnouncement: 'Saving' }),
    onDestroy: (cleanup: () => void) => cleanups.push(cleanup),
  };
  announcePending(context, () => store.get().pending);
  const spoken = () => document.querySelector('[role=status]')?.textContent;
  store.set({ pending: true });
  vi.advanceTimersByTime(900);
  store.set({ pending: false });
  // This brings the clock to 1800 ms after the start, past the 1000 ms that suffice further down,
  // so a timer that outlived the action would have fired.
  vi.advanceTimersByTime(900);
  expect(vi.getTimerCount()).toBe(0);
  store.set({ pending: true });
  vi.advanceTimersByTime(1000);
  // The announcement's own timer shows up only some time after the clock has moved, so its count
  // is polled before the last 100 ms are played.
  await expect.poll(() => vi.getTimerCount()).toBe(1);
  vi.advanceTimersByTime(100);
  expect(spoken()).toBe('Saving');
  for (const cleanup of cleanups) cleanup();
  // The state is still pending here, so it has to drop first for the next line to be a fresh start
  // that a leftover subscription would notice.
  store.set({ pending: false });
  store.set({ pending: true });
  expect(vi.getTimerCount()).toBe(0);
});
