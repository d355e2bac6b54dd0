/*
 * Presses real keys in a browser page and counts which shortcut handlers run. Most tests register
 * through `heard` in a registry of their own and open popups as layers, so a handler's rank comes
 * from the layer that it is tied to. The last test goes through `bindPartShortcut`, which uses the
 * page-wide registry instead. What a test opens is undone after it, since layers and popup
 * elements outlive the registry.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { pushLayer } from '../platform/layers';
import { registerPopupElement } from '../popups/popup-elements';
import { bindPartShortcut, createShortcuts, type ShortcutOptions } from './registry';

const shortcuts = createShortcuts();
const stops: (() => void)[] = [];

// `splice(0)` empties the list as it hands it over, so no cleanup runs again after a later test.
// `destroy` also takes the key listener off the document; the next `register` puts it back.
afterEach(() => {
  for (const stop of stops.splice(0)) stop();
  shortcuts.destroy();
  document.body.replaceChildren();
});

function heard(keys: string, options?: ShortcutOptions) {
  const handler = vi.fn();
  shortcuts.register(keys, handler, options);
  return handler;
}

function add<Name extends keyof HTMLElementTagNameMap>(
  name: Name,
  parent: Element = document.body,
) {
  const el = document.createElement(name);
  parent.append(el);
  return el;
}

/** An open popup with one element inside. */
function openLayer({
  blocking = false,
  onEscape,
}: {
  blocking?: boolean;
  onEscape?: () => void;
} = {}) {
  const el = add('div');
  const inside = add('p', el);
  let open = true;
  const pop = pushLayer({
    active: () => open,
    blocking,
    el,
    contains: (node) => el.contains(node),
    onEscape,
  });
  stops.push(registerPopupElement(el), pop);
  return {
    inside,
    // Takes the layer away but leaves the element connected and registered as a popup's, as with a
    // closed popup that stays in the page. The cleanup after the test calls `pop` a second time.
    close() {
      open = false;
      pop();
    },
  };
}

// Both entries rank 0, and the registry lets an equal rank replace the best so far, so the later
// one wins.
test('the last registered shortcut runs, and the one before it when that has gone', async () => {
  const first = heard('mod+k');
  const second = vi.fn();
  const unregister = shortcuts.register('mod+k', second);
  await userEvent.keyboard('{Control>}k{/Control}');
  // An extra Shift makes it another combination, so the count of `second` stays at 1.
  await userEvent.keyboard('{Control>}{Shift>}k{/Shift}{/Control}');
  expect([first.mock.calls.length, second.mock.calls.length]).toEqual([0, 1]);
  expect(second.mock.calls[0]?.[0].defaultPrevented).toBe(true);
  unregister();
  await userEvent.keyboard('{Control>}k{/Control}');
  expect([first.mock.calls.length, second.mock.calls.length]).toEqual([1, 1]);
});

test('a popup comes before the page while it is open', async () => {
  const layer = openLayer();
  // Registered before the page's shortcut on purpose: with equal ranks the later one would win, so
  // a call here proves that the layer's rank decides.
  const inPopup = heard('x', { layer: layer.inside });
  const onPage = heard('x');
  await userEvent.keyboard('x');
  expect([inPopup.mock.calls.length, onPage.mock.calls.length]).toEqual([1, 0]);
  layer.close();
  await userEvent.keyboard('x');
  expect([inPopup.mock.calls.length, onPage.mock.calls.length]).toEqual([1, 1]);
});

// The blocking layer's order is the bar: the page's rank 0 falls below it, the layer's own
// shortcut meets it, and the later layer's exceeds it. `list` applies the same bar, so it leaves
// out `p`.
test('a modal popup silences the page, but not itself or what is above it', async () => {
  const layer = openLayer({ blocking: true });
  const above = openLayer();
  const page = heard('p');
  const inside = heard('i', { layer: layer.inside });
  // A function as layer is resolved anew at each key press and each listing.
  const later = heard('l', { layer: () => above.inside, description: 'Later' });
  await userEvent.keyboard('pil');
  expect([page, inside, later].map((each) => each.mock.calls.length)).toEqual([0, 1, 1]);
  expect(shortcuts.list()).toMatchObject([{ keys: 'i' }, { keys: 'l', description: 'Later' }]);
  layer.close();
  await userEvent.keyboard('p');
  expect(page).toHaveBeenCalledOnce();
});

test('typing runs no shortcuts but those with a command key', async () => {
  const [plain, command, allowed] = [
    heard('a'),
    heard('mod+b'),
    heard('c', { allowInInput: true }),
  ];
  const count = () => [plain, command, allowed].map((each) => each.mock.calls.length);
  const host = add('div');
  const field = document.createElement('input');
  // Outside a shadow root the event's target is the host, a plain `div`. Only the first entry of
  // the composed path shows that an input has the focus.
  host.attachShadow({ mode: 'open' }).append(field);
  field.focus();
  await userEvent.keyboard('a{Control>}b{/Control}c');
  expect(count()).toEqual([0, 1, 1]);
  // The `a` was left to the field because its shortcut was skipped; the `c` ran one, whose
  // `preventDefault` kept the letter out.
  expect(field.value).toBe('a');
  const box = add('input');
  // A checkbox takes no text, so the plain `a` runs here and its count goes from 0 to 1.
  box.type = 'checkbox';
  box.focus();
  await userEvent.keyboard('a');
  expect(count()).toEqual([1, 1, 1]);
});

// The page's shortcut ranks 0, below the layer that handles Escape, so the first press is left to
// the layer. `onEscape` doesn't close it here; after `close` the second press reaches the page.
test('Escape is left to an open popup above', async () => {
  const onEscape = vi.fn();
  const onPage = heard('esc');
  const layer = openLayer({ onEscape });
  await userEvent.keyboard('{Escape}');
  layer.close();
  await userEvent.keyboard('{Escape}');
  expect([onEscape.mock.calls.length, onPage.mock.calls.length]).toEqual([1, 1]);
});

test('scopes and conditions hold a shortcut back, and a held key runs it once', async () => {
  let ready = false;
  const scoped = heard('s', { scope: 'map' });
  const conditional = heard('w', { when: () => ready });
  await userEvent.keyboard('sw');
  shortcuts.setScope('map', true);
  ready = true;
  // Holding sends three keydowns for `s` and two for `w`; those after the first are marked as
  // repeats and skipped, which leaves one call each.
  await userEvent.keyboard('{s>3/}{w>2/}');
  expect([scoped.mock.calls.length, conditional.mock.calls.length]).toEqual([1, 1]);
});

test("a part's shortcut follows its props", async () => {
  const handler = vi.fn();
  let keys: string | undefined = 'q';
  let changed = () => {};
  const layer = add('button');
  // `unbind` has to remove this entry, as the `destroy` after each test clears only the registry
  // made above.
  const unbind = bindPartShortcut(
    () => keys,
    handler,
    { layer },
    (listener) => {
      changed = listener;
      return () => {};
    },
  );
  await userEvent.keyboard('q');
  keys = 'r';
  changed();
  // `q` is no longer registered and `r` is, so these two presses add one call to the first.
  await userEvent.keyboard('qr');
  expect(handler).toHaveBeenCalledTimes(2);
  unbind();
  await userEvent.keyboard('r');
  expect(handler).toHaveBeenCalledTimes(2);
});
