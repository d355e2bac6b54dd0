/*
 * Exercises in a real browser the helpers that tie components to native form fields: watching a
 * value, mirroring state into a hidden input, and following fieldsets, submission and validation
 * focus. Tests put markup in the body with `show` and look elements up with the function it
 * returns. Much of what they check happens later than the call that causes it, so they wait for a
 * microtask or, through `task`, for a timer. Bindings that outlive a test body are put in `stops`
 * and released afterwards.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  bindHiddenInput,
  bindValueInput,
  claimInvalidFocus,
  dispatchChange,
  invalidFocusClaimed,
  labelsOf,
  submitImplicitly,
  takeTypedText,
  watchFieldsets,
} from './form';
import { type ValueElement, type ValueSource, watchValue, writeValue } from './value';

const stops: (() => void)[] = [];

afterEach(() => {
  // `splice(0)` empties the list as it hands it over, so no binding is released again after the
  // next test. Releasing comes before the elements are removed.
  for (const stop of stops.splice(0)) stop();
  document.body.replaceChildren();
});

function show(html: string) {
  document.body.innerHTML = html;
  return <El extends Element = HTMLInputElement>(selector: string) =>
    document.querySelector<El>(selector)!;
}

/**
 * A timer runs after pending microtasks, so mutation observers have reported by the time this
 * resolves.
 */
const task = () => new Promise((resolve) => setTimeout(resolve));

test.each([
  ['<input id="it" value="a">', 'b'],
  ['<textarea id="it">a</textarea>', 'b'],
  ['<select id="it"><option>a</option><option>b</option></select>', 'b'],
])('every change of %s is heard, with its cause', async (control, value) => {
  const find = show(`<form>${control}</form>`);
  const [el, form] = [find<ValueElement>('#it'), find<HTMLFormElement>('form')];
  const heard: ValueSource[] = [];
  const unwatch = watchValue(el, (source) => heard.push(source));
  // Returns what was heard so far and clears it, so each expectation covers only the latest step.
  const heardNow = () => heard.splice(0);

  el.value = value;
  expect(el.value).toBe(value);
  expect(heardNow()).toEqual(['write']);
  // A plain `writeValue` is the component's own write and stays silent, unlike the assignment
  // above; `asUser` makes it count as input.
  writeValue(el, value);
  expect(heardNow()).toEqual([]);
  writeValue(el, 'a', { asUser: true });
  expect(heardNow()).toEqual(['input']);
  if (el.localName === 'select') await userEvent.selectOptions(el, 'b');
  else await userEvent.type(el, 'x');
  // A set, because typing or choosing may be reported more than once; only the cause matters.
  expect(new Set(heardNow())).toEqual(new Set(['input']));

  form.reset();
  // The reset event fires before the browser restores the fields, so a report at this point would
  // be too early.
  expect(heard).toEqual([]);
  await task();
  expect(heardNow()).toEqual(['reset']);
  // A cancelled reset leaves the fields as they are, so nothing may be reported.
  form.addEventListener('reset', (event) => event.preventDefault());
  form.reset();
  await task();
  expect(heard).toEqual([]);

  unwatch();
  // Natively `value` lives on the prototype, so an own property here would be a leftover of the
  // watch.
  expect(Object.hasOwn(el, 'value')).toBe(false);
  el.value = value;
  expect(heard).toEqual([]);
});

test('accessors of others survive the watching', () => {
  const find = show('<input id="a"><input id="b">');
  const wrap = (el: HTMLInputElement, log: string[]) => {
    // An own accessor found on the element is wrapped, otherwise the prototype's. This imitates
    // other code that patches `value` and passes calls on.
    const inner = Object.getOwnPropertyDescriptor(el, 'value');
    const native = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value');
    Object.defineProperty(el, 'value', {
      configurable: true,
      get: () => (inner ?? native)?.get?.call(el),
      set: (value) => {
        log.push(value);
        (inner ?? native)?.set?.call(el, value);
      },
    });
  };

  const [beneath, before] = [find('#a'), [] as string[]];
  wrap(beneath, before);
  const unwatch = watchValue(beneath, () => {});
  beneath.value = '1';
  unwatch();
  beneath.value = '2';
  // "1" went through the watch to the wrapper beneath it, and "2" shows that releasing put the
  // wrapper back.
  expect(before).toEqual(['1', '2']);

  const [above, after] = [find('#b'), [] as string[]];
  const heard: ValueSource[] = [];
  watchValue(above, () => {})();
  const release = watchValue(above, () => {});
  // The wrapper captures the watch's accessor as its `inner`, so writes still pass through that
  // accessor after the release and must reach the field.
  wrap(above, after);
  release();
  above.value = '3';
  stops.push(watchValue(above, (source) => heard.push(source)));
  above.value = '4';
  expect(after).toEqual(['3', '4']);
  // "3" was written before this watch began, so one report is expected, not two.
  expect(heard).toEqual(['write']);
});

/**
 * A minimal component for the hidden checkbox: it holds the state, tells its listeners of changes,
 * and lets the binding read, flip or reset it through callbacks.
 */
function toggle(input: HTMLInputElement, control: HTMLElement) {
  let checked = false;
  const listeners = new Set<() => void>();
  const set = (next: boolean) => {
    checked = next;
    for (const listener of listeners) listener();
  };
  const disabled = vi.fn();
  const stop = bindHiddenInput(input, {
    checked: () => checked,
    subscribe: (listener) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    focus: () => control.focus(),
    control: () => control,
    activate: () => set(!checked),
    reset: () => set(false),
    disabled,
  });
  // A test may also call `stop` itself, so it has to bear a second call during cleanup.
  stops.push(stop);
  return { set, stop, disabled, checked: () => checked };
}

test('a label of the hidden checkbox presses and names the visible control', async () => {
  const find = show(`<form><label id="named" for="box">Sound</label><label>On
    <input type="checkbox" id="box" tabindex="-1"></label>
    <span id="control" role="checkbox" tabindex="0">x</span></form>`);
  const [input, control] = [find('#box'), find<HTMLElement>('#control')];
  const { checked, set } = toggle(input, control);
  await task();
  const [first, second] = labelsOf(input);
  expect(first!.id).toBe('named');
  // The second label has no id of its own and must be given one, as `aria-labelledby` can only
  // refer to ids.
  expect(second!.id).toMatch(/^tessel-label-\d+$/);
  expect(control).toHaveAttribute('aria-labelledby', `named ${second!.id}`);

  await userEvent.click(find('#named'));
  // Polled, since the input may follow the component's state with a delay.
  await expect.poll(() => input.checked).toBe(true);
  expect([checked(), document.activeElement]).toEqual([true, control]);
  await userEvent.click(find('#named'));
  await expect.poll(() => input.checked).toBe(false);
  expect(checked()).toBe(false);

  set(true);
  find<HTMLFormElement>('form').reset();
  await task();
  expect([checked(), input.checked]).toEqual([false, false]);

  first!.remove();
  // Putting the input in place of its second label leaves it without any label.
  second!.replaceWith(input);
  // The control has focus from the clicks, and focusing it again would fire no event. With no wait
  // before the check, the focus itself must bring the name up to date.
  control.blur();
  control.focus();
  expect(control).not.toHaveAttribute('aria-labelledby');
});

test('a name that an author gave stays, and a released binding names nothing', async () => {
  const find = show(`<label for="a">A</label><input type="checkbox" id="a">
    <span id="own" aria-labelledby="mine">x</span><label for="b">B</label>
    <input type="checkbox" id="b"><span id="late">x</span>`);
  toggle(find('#a'), find('#own'));
  // Stopped before any later task can run, so naming that is still pending must not happen.
  toggle(find('#b'), find('#late')).stop();
  await task();
  expect(find('#own')).toHaveAttribute('aria-labelledby', 'mine');
  expect(find('#late')).not.toHaveAttribute('aria-labelledby');
});

test('what the browser fills in reaches the component', async () => {
  const find = show('<input id="hidden"><input id="other">');
  let value = 'a';
  const autofill = vi.fn((text: string) => {
    value = text === 'ab' ? 'AB' : value;
  });
  const options = {
    focus: () => {},
    reset: () => {},
    disabled: () => {},
    // The binding never hears of a change, so the final "AB" proves that it reads `value` again
    // after the autofill.
    subscribe: () => () => {},
  };
  stops.push(bindValueInput(find('#hidden'), { ...options, value: () => value, autofill }));
  expect(find('#hidden').value).toBe('a');
  // A script's write with a synthetic event is not the browser filling in a field, and must not
  // reach `autofill`.
  find('#hidden').value = 'script';
  find('#hidden').dispatchEvent(new Event('change'));
  expect(autofill).not.toHaveBeenCalled();
  writeValue(find('#hidden'), 'a');
  await userEvent.type(find('#hidden'), 'b');
  // Leaving the field makes the browser fire the change event for the typed text.
  await userEvent.click(find('#other'));
  expect(autofill).toHaveBeenCalledExactlyOnceWith('ab');
  expect(find('#hidden').value).toBe('AB');
});

test('a disabled fieldset disables what it holds, but not its legend', async () => {
  const find = show(`<fieldset id="outer"><legend><input id="legend"></legend><legend>
    <input id="second"></legend><div><fieldset><input id="deep"></fieldset></div></fieldset>`);
  const heard: string[] = [];
  for (const id of ['legend', 'second', 'deep']) {
    stops.push(watchFieldsets(find(`#${id}`), (disabled) => heard.push(`${id} ${disabled}`)));
  }
  const loose = document.createElement('input');
  stops.push(watchFieldsets(loose, (disabled) => heard.push(`loose ${disabled}`)));
  // A watch reports the current state at once, but `loose`, which is in no document yet, reports
  // nothing.
  expect(heard.splice(0)).toEqual(['legend false', 'second false', 'deep false']);
  find<HTMLFieldSetElement>('#outer').disabled = true;
  find('#outer').append(loose);
  await task();
  // Sorted because the order among watches doesn't matter. `legend` is missing: the first legend
  // stays enabled, while the second one gets no such exemption.
  expect(heard.splice(0).sort()).toEqual(['deep true', 'loose true', 'second true']);
  document.body.append(find('#deep'));
  await task();
  expect(heard).toEqual(['deep false']);
});

// Without a submit button, a second text-like field blocks the submission, but a checkbox doesn't.
// A disabled submit button blocks it too, also when its fieldset is what disables it, while a
// button of type "button" doesn't count. The empty required field fails validation, so no submit
// event fires.
test.each([
  ['<input>', 1],
  ['<input><input type="checkbox">', 1],
  ['<input><input type="email">', 0],
  ['<input><input><button>Send</button>', 1],
  ['<input><button disabled>Send</button>', 0],
  ['<input><fieldset disabled><button>Send</button></fieldset>', 0],
  ['<input><button type="button">More</button>', 1],
  ['<input required>', 0],
])('Enter in a form with %s submits it %i times', (content, times) => {
  const form = show(`<form>${content}</form>`)<HTMLFormElement>('form');
  // Cancelling keeps the browser from leaving the test page.
  const submitted = vi.fn((event: Event) => event.preventDefault());
  form.addEventListener('submit', submitted);
  submitImplicitly(form);
  submitImplicitly(null);
  expect(submitted).toHaveBeenCalledTimes(times);
});

test('of several invalid controls one takes focus for each submission', async () => {
  const find = show('<form><input id="a"><input id="b"></form>');
  const form = find<HTMLFormElement>('form');
  claimInvalidFocus(find('#a'), form);
  claimInvalidFocus(find('#b'), form);
  expect(document.activeElement).toBe(find('#a'));
  expect(invalidFocusClaimed(find('#b'), form)).toBe(true);
  // Without the form there is no claim to find, although the input sits in that form.
  expect(invalidFocusClaimed(find('#b'))).toBe(false);
  // The claim lasts for the current run only, so after a task the next submission can focus
  // another control.
  await task();
  claimInvalidFocus(find('#b'), form);
  expect(document.activeElement).toBe(find('#b'));
});

test('form code hears of a change after it, unless the element is gone', async () => {
  const find = show('<form><input></form>');
  const heard: string[] = [];
  for (const type of ['input', 'change']) {
    // Listening on the form requires the events to bubble.
    find('form').addEventListener(type, () => heard.push(type));
  }
  dispatchChange(find('input'));
  expect(heard).toEqual([]);
  await Promise.resolve();
  expect(heard.splice(0)).toEqual(['input', 'change']);
  dispatchChange(find('input'), ['change']);
  dispatchChange(null);
  await Promise.resolve();
  expect(heard.splice(0)).toEqual(['change']);
  dispatchChange(find('input'));
  // Removed before the microtask runs, so the queued events must be dropped.
  find('input').remove();
  await Promise.resolve();
  expect(heard).toEqual([]);
});

test('text typed before the binding is taken in', () => {
  const input = show('<input value="shown">')('input');
  const take = vi.fn();
  // The value still equals the one in the markup, so nothing counts as typed.
  takeTypedText(input, () => [], take);
  input.value = 'label';
  // The text now differs from the markup but is one the component knows, so it isn't taken either.
  // With an empty list, the same text is.
  takeTypedText(input, () => ['label'], take);
  expect(take).not.toHaveBeenCalled();
  takeTypedText(input, () => [], take);
  expect(take).toHaveBeenCalledOnce();
});
