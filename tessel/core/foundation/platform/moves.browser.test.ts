/*
 * Checks in a real page what wakes a positioning, how shadow roots are found and watched, and how
 * anchors get and lose their names. The watchers keep their listeners in state shared by the
 * module, so a test leaves its stop functions in a list that is emptied after it. Observers report
 * late, so a change is made first, then a frame passes, and only then are the calls counted.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { nameAnchor, unnameAnchor } from './anchoring';
import { shadowRootsAround, watchMoves, watchShadowRoots } from './moves';

const stops: (() => void)[] = [];

afterEach(() => {
  // Taking the stops out of the list keeps them from running again after the next test.
  for (const stop of stops.splice(0)) stop();
  document.body.replaceChildren();
});

function add(html: string, parent: Element | ShadowRoot = document.body) {
  const holder = document.createElement('div');
  holder.innerHTML = html;
  return parent.appendChild(holder.firstElementChild as HTMLElement);
}

/** What observers report arrives within a frame. */
const settle = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

async function watching(popup: HTMLElement) {
  const wake = vi.fn();
  // No glance is given, so changes of the document call wake as well.
  stops.push(watchMoves(wake, popup));
  await settle();
  // A ResizeObserver reports once when it starts to observe; that call must not count for the
  // first change.
  wake.mockClear();
  return async (change: () => void) => {
    change();
    await settle();
    const woken = wake.mock.calls.length > 0;
    wake.mockClear();
    return woken;
  };
}

test('what happens outside a popup wakes it, what happens inside does not', async () => {
  const list = add('<div style="height:50px; overflow:auto"><p style="height:900px"></p></div>');
  const popup = add('<div style="height:50px; overflow:auto"><p style="height:900px"></p></div>');
  const wakes = await watching(popup);
  expect(await wakes(() => list.scrollTo(0, 10))).toBe(true);
  expect(await wakes(() => popup.scrollTo(0, 10))).toBe(false);
  expect(await wakes(() => list.append('text'))).toBe(true);
  expect(await wakes(() => popup.append('text'))).toBe(false);
  // A node contains itself, so the popup's own attributes count as inside.
  expect(await wakes(() => popup.setAttribute('data-side', 'top'))).toBe(false);
  expect(await wakes(() => list.setAttribute('aria-activedescendant', 'a'))).toBe(false);
  expect(await wakes(() => list.setAttribute('class', 'wide'))).toBe(true);
  expect(await wakes(() => window.dispatchEvent(new Event('resize')))).toBe(true);
  // The style change itself is ignored as inside; it is the new size, seen by the ResizeObserver,
  // that wakes.
  expect(await wakes(() => popup.style.setProperty('height', '70px'))).toBe(true);
});

test('changes of the document take no more than a glance', async () => {
  const [wake, glance] = [vi.fn(), vi.fn()];
  stops.push(watchMoves(wake, null, glance));
  document.body.append('text');
  await settle();
  expect(glance).toHaveBeenCalledOnce();
  expect(wake).not.toHaveBeenCalled();
  window.dispatchEvent(new Event('resize'));
  // Event listeners run during dispatch, so there is no need to settle here.
  expect(wake).toHaveBeenCalledOnce();
});

test('a shadow root is watched until its last watcher leaves', async () => {
  const root = add('<div></div>').attachShadow({ mode: 'open' });
  const inside = add('<div><slot></slot></div>', root);
  // As a child of the host it is shown through the slot, and that slot leads to the root.
  const slotted = add('<i></i>', root.host);
  expect(shadowRootsAround(slotted)).toEqual([root]);
  expect(shadowRootsAround(inside.firstElementChild!)).toEqual([root]);

  const wakes = await watching(add('<div></div>'));
  const change = () => inside.toggleAttribute('data-moved');
  expect(await wakes(change)).toBe(false);
  const [first, second] = [watchShadowRoots([root]), watchShadowRoots([root])];
  first();
  // A repeated stop must not count: it would take the count from 1 to 0 and end the watch that the
  // second still needs.
  first();
  expect(await wakes(change)).toBe(true);
  second();
  expect(await wakes(change)).toBe(false);
});

test('an anchor keeps the name that styles give it', () => {
  const plain = add('<button>Open</button>');
  const name = nameAnchor(plain);
  expect(name).toMatch(/^--ui-anchor-\d+$/);
  unnameAnchor(plain);
  expect(plain.hasAttribute('style')).toBe(false);
  expect(nameAnchor(plain)).toBe(name);

  add('<style>.named { anchor-name: --menu }</style>');
  const styled = add('<button class="named">Open</button>');
  const other = nameAnchor(styled);
  // The prefix has 12 characters, so the slice leaves the number. It grows by one only, although
  // the plain button was named twice.
  expect(Number(other.slice(12))).toBe(Number(name.slice(12)) + 1);
  // Naming it again must not list the name twice.
  nameAnchor(styled);
  expect(styled.style.getPropertyValue('anchor-name')).toBe(`--menu, ${other}`);
  unnameAnchor(styled);
  expect(styled.style.getPropertyValue('anchor-name')).toBe('--menu');
});
