/*
 * Checks in a real browser which elements count as Tab stops and in what order, because layout,
 * visibility and shadow roots decide the answer. A test writes its markup through `page`, and
 * lists of stops are compared as space-separated ids, so one string states both membership and
 * order. The last two tests cover helpers that act on the page: one keeps a container's `tabindex`
 * in step with its content, the other decides whether a press may move focus.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { holdFocus } from './hold-focus';
import {
  bindTabStop,
  composedTabbables,
  isTabbable,
  nextTabbable,
  positiveTabStops,
  tabbables,
} from './tabbable';

afterEach(() => {
  document.body.replaceChildren();
});

function page(html: string) {
  // Unlike `innerHTML`, this turns a `template` with `shadowrootmode` into a real shadow root,
  // which the shadow root test needs.
  document.body.setHTMLUnsafe(html);
  return document.body;
}

const ids = (elements: readonly Element[]) => elements.map(({ id }) => id).join(' ');

test('what Tab reaches', () => {
  page(`
    <a id="plain">x</a> <a id="link" href="#">x</a> <button id="off" disabled>x</button>
    <div id="minus" tabindex="-1"><button id="child">x</button></div>
    <fieldset disabled><input id="fieldset"></fieldset> <div inert><input id="inert"></div>
    <input id="hidden" type="hidden"> <input id="invisible" style="visibility: hidden">
    <details><summary id="summary">x</summary><input id="closed"></details>
    <p id="editable" contenteditable>x</p>`);
  expect(ids(tabbables(document.body))).toBe('link child summary editable');
});

test('Tab stops at what scrolls, unless there is a stop inside', async () => {
  page(`<style>div { height: 20px; width: 50px; overflow: auto } p { height: 90px }</style>
    <div id="text"><p>x</p></div> <div id="fits">x</div>
    <div id="clips" style="overflow: hidden"><p>x</p></div>
    <div id="outer"><p>x</p><div id="inner" style="height: 10px"><p>x</p></div></div>
    <div id="holds"><p><button id="held">x</button></p></div>
    <div id="lost"><p tabindex="-1">x</p></div> <div id="minus" tabindex="-1"><p>x</p></div>`);
  const stops = ids(tabbables(document.body));
  // `outer` yields to `inner`, and `holds` to its button, but the paragraph in `lost` has a
  // negative index and is no stop, so `lost` itself remains one.
  expect(stops).toBe('text inner held lost');
  const seen = [];
  // Real key presses confirm that the browser agrees with the computed list of four.
  while (seen.length < 4) {
    await userEvent.tab();
    seen.push(document.activeElement!.id);
  }
  expect(seen.join(' ')).toBe(stops);
});

test('a radio group has one stop once a radio is checked and reachable', () => {
  page(`
    <form><input type="radio" name="a" id="a1"><input type="radio" name="a" id="a2" checked></form>
    <input type="radio" name="a" id="b1"><input type="radio" name="a" id="b2">`);
  // `b1` and `b2` share the name "a" but have no form, so they are a separate group with nothing
  // checked.
  expect(ids(tabbables(document.body))).toBe('a2 b1 b2');
  document.getElementById('a2')!.hidden = true;
  expect(isTabbable(document.getElementById('a1')!)).toBe(true);
});

test('stops inside shadow roots and slots come in the order of Tab', () => {
  page(`
    <i id="one" tabindex="2">x</i><i id="two" tabindex="1">x</i>
    <div><template shadowrootmode="open">
      <i id="late" tabindex="2">x</i><i id="early" tabindex="1">x</i><i id="last" tabindex="0">x</i>
      <slot></slot></template><button id="slotted">x</button></div>
    <div tabindex="-1"><template shadowrootmode="open"><button id="out">x</button></template></div>
    <button id="end">x</button>`);
  const stops = composedTabbables(document.body);
  expect(ids(stops)).toBe('one two early late last slotted end');
  // Equal indexes keep the order of `stops`: two and early have 1, one and late have 2.
  expect(ids(positiveTabStops(stops, document.body))).toBe('two early one late');
});

test('the next stop lies behind a node and outside of what is skipped', () => {
  page(`<button id="a">x</button><div id="skip"><button id="b">x</button></div>
    <div id="around" tabindex="0"><p id="from">x</p></div><button id="c">x</button>`);
  const at = (id: string) => document.getElementById(id)!;
  expect(nextTabbable(at('a'), at('skip'))?.id).toBe('around');
  // `around` contains the starting node, so it doesn't count as lying behind it.
  expect(nextTabbable(at('from'))?.id).toBe('c');
  expect(nextTabbable(at('c'))).toBeUndefined();
});

test('a container is a stop only while it holds none', async () => {
  const panel = page('<div id="panel"></div>').firstElementChild as HTMLElement;
  const { stop, check } = bindTabStop(panel, () => true);
  expect(panel.getAttribute('tabindex')).toBe('0');
  const button = document.createElement('button');
  panel.append(button);
  // Mutation observers report in a microtask queued by the append, ahead of the rest of this test.
  await Promise.resolve();
  expect(panel.hasAttribute('tabindex')).toBe(false);
  button.disabled = true;
  await Promise.resolve();
  expect(panel.getAttribute('tabindex')).toBe('0');
  stop();
  panel.removeAttribute('tabindex');
  const skipping = bindTabStop(panel, () => false, { skipWhenHolding: true });
  expect(panel.getAttribute('tabindex')).toBe('-1');
  skipping.stop();
  check();

  const own = document.createElement('div');
  own.tabIndex = 3;
  bindTabStop(own, () => true).stop();
  // The index was there before the binding, so neither binding nor stopping may touch it.
  expect(own.getAttribute('tabindex')).toBe('3');
});

test('a press moves focus only into a text field of the part', () => {
  page('<div id="part"><b></b><input></div>');
  const el = document.getElementById('part')!;
  const moves = (target: Element, part: Element) => {
    const press = new MouseEvent('mousedown', { bubbles: true, cancelable: true });
    // `once` matters because the input is pressed twice, with a different part each time.
    target.addEventListener('mousedown', (event) => holdFocus(event, { el: part }), { once: true });
    // False means that the press was cancelled, so the browser won't move focus.
    return target.dispatchEvent(press);
  };
  expect(moves(el.querySelector('b')!, el)).toBe(false);
  expect(moves(el.querySelector('input')!, el)).toBe(true);
  expect(moves(el.querySelector('input')!, el.querySelector('input')!)).toBe(false);
});
