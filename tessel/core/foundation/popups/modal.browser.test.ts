import { afterEach, expect, test, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { guardFrames } from './frame-guards';
import { applyInert, guardTouch, inertOutside, lockScroll } from './modal';

const stops: (() => void)[] = [];

afterEach(() => {
  for (const stop of stops.splice(0)) stop();
  document.body.replaceChildren();
  document.documentElement.removeAttribute('style');
  vi.restoreAllMocks();
  window.scrollTo(0, 0);
});

function show(html: string) {
  document.body.innerHTML = html;
  return (id: string) => document.getElementById(id) as HTMLElement;
}

const inertIds = () => [...document.querySelectorAll('[inert]')].map((el) => el.id);

test('a page scrolls again when its last lock is undone, with its own styles', async () => {
  const find = show('<div id="tall" style="height:3000px"></div>');
  const root = document.documentElement;
  root.style.cssText = 'overflow-y: scroll !important; scroll-behavior: smooth';
  const before = root.getAttribute('style');
  const [first, second] = [lockScroll(), lockScroll(document)];
  expect(root.style.overflow).toBe('hidden');
  expect(root.style.scrollbarGutter).toBe('');
  expect(root.style.getPropertyValue('--scrollbar-width')).toBe('');
  await userEvent.wheel(find('tall'), { delta: { y: 100 } });
  first();
  first();
  expect(root.style.overflow).toBe('hidden');
  expect(window.scrollY).toBe(0);
  second();
  expect(root.getAttribute('style')).toBe(before);
  await userEvent.wheel(find('tall'), { delta: { y: 100 } });
  await expect.poll(() => window.scrollY).toBe(100);
});

test.each([
  [true, { scrollbarGutter: 'stable', paddingRight: '3px' }],
  [false, { scrollbarGutter: '', paddingRight: '18px' }],
])('the room of a scrollbar is kept (gutters supported: %s)', (supported, styles) => {
  const root = document.documentElement;
  root.style.paddingRight = '3px';
  // The tested browser draws no scrollbars.
  vi.spyOn(root, 'clientWidth', 'get').mockReturnValue(innerWidth - 15);
  vi.spyOn(CSS, 'supports').mockReturnValue(supported);
  const unlock = lockScroll();
  expect(root.style).toMatchObject(styles);
  expect(root.style.getPropertyValue('--scrollbar-width')).toBe('15px');
  unlock();
  expect(root.getAttribute('style')).toBe('padding-right: 3px;');
});

test('what the page changed during a lock stays', () => {
  const unlock = lockScroll();
  document.documentElement.style.overflow = 'clip';
  unlock();
  expect(document.documentElement.style.overflow).toBe('clip');
});

const PAGE = `
  <header id="header"><b id="inner">x</b></header>
  <main id="main">
    <p id="text">x</p><div id="holder"><div id="popup"><i id="content"></i></div><p id="near"></p></div>
  </main>
  <footer id="footer" inert></footer>
  <div id="news"><p id="old">x</p><p id="live" aria-live="polite"></p></div>
  <div id="slides" aria-live="polite" data-slot="carousel-content"></div>
  <div id="quiet" aria-live="off"></div>`;

test('everything outside becomes inert, but what holds the popup or tells news', () => {
  const find = show(PAGE);
  const release = applyInert([find('popup')]);
  expect(inertIds()).toEqual(['header', 'text', 'near', 'footer', 'old', 'slides', 'quiet']);
  release();
  release();
  expect(inertIds()).toEqual(['footer']);
});

test('isolations add up and may end in any order', () => {
  const find = show(PAGE);
  const first = applyInert([find('popup')]);
  const second = applyInert([find('header')]);
  expect(inertIds()).toContain('header');
  first();
  expect(inertIds()).toEqual(['main', 'footer', 'old', 'slides', 'quiet']);
  second();
  expect(inertIds()).toEqual(['footer']);
});

test('kept elements come and go without a gap', async () => {
  const find = show(PAGE);
  const isolation = inertOutside([find('popup')]);
  const changes: string[] = [];
  const observer = new MutationObserver((records) => {
    changes.push(...records.map((record) => (record.target as Element).id));
  });
  observer.observe(document.body, { attributeFilter: ['inert'], subtree: true });
  const [drop, dropOther] = [isolation.keep(find('header')), isolation.keep(find('header'))];
  isolation.keep(find('popup'))();
  drop();
  drop();
  expect(find('header').inert).toBe(false);
  dropOther();
  expect(find('header').inert).toBe(true);
  expect(find('popup').closest('[inert]')).toBeNull();
  await Promise.resolve();
  observer.disconnect();
  expect(new Set(changes)).toEqual(new Set(['header']));

  const late = isolation.keep(find('header'));
  isolation();
  isolation();
  late();
  isolation.keep(find('header'));
  expect(inertIds()).toEqual(['footer']);
});

test('a popup in a shadow tree keeps its host', () => {
  const find = show('<div id="host"></div><div id="beside"></div>');
  const root = find('host').attachShadow({ mode: 'open' });
  root.innerHTML = '<p></p><section></section>';
  const [paragraph, section] = root.children as unknown as HTMLElement[];
  stops.push(applyInert([section!]));
  expect(inertIds()).toEqual(['beside']);
  expect([paragraph!.inert, section!.inert]).toEqual([true, false]);
});

test('a finger scrolls lists behind the guard, but not the page', async () => {
  const find = show(`<div style="height:3000px"><div id="modal"></div>
    <div id="list" style="height:200px; overflow:auto"><p style="height:900px"></p></div>
    <div id="page" style="height:300px"></div></div>`);
  const prevented: boolean[] = [];
  const hear = (event: TouchEvent) => prevented.push(event.defaultPrevented);
  window.addEventListener('touchmove', hear);
  const stop = guardTouch(find('modal'));
  expect(find('modal')).toHaveAttribute('data-scroll-guard', '');

  const frame = window.frameElement?.getBoundingClientRect();
  const scale = frame ? frame.width / innerWidth : 1;
  const send = (type: string, ...points: number[]) =>
    (cdp() as unknown as { send(method: string, event: object): Promise<void> }).send(
      'Input.dispatchTouchEvent',
      {
        type,
        touchPoints: points.map((y) => ({
          x: (frame?.x ?? 0) + 100 * scale,
          y: (frame?.y ?? 0) + y * scale,
        })),
      },
    );
  async function drag(from: number) {
    prevented.length = 0;
    await send('touchStart', from);
    await send('touchMove', from - 60);
    await send('touchEnd');
    await expect.poll(() => prevented.length).toBeGreaterThan(0);
    return prevented[0];
  }
  expect(await drag(100)).toBe(false);
  expect(await drag(350)).toBe(true);
  expect(window.scrollY).toBe(0);
  stop();
  window.removeEventListener('touchmove', hear);
  expect(find('modal')).not.toHaveAttribute('data-scroll-guard');
});

const frameHtml = '<iframe id="frame" srcdoc="<button>Inside</button>"></iframe>';

test.each([
  ['{Tab}', `<button id="first">1</button>${frameHtml}`, 'first'],
  ['{Shift>}{Tab}{/Shift}', `${frameHtml}<button id="last">2</button>`, 'last'],
  ['{Tab}', `<button id="first">1</button>${frameHtml}<button id="last">2</button>`, 'last'],
])('%s out of a frame stays in the popup', async (keys, content, expected) => {
  const find = show(
    `<button>Before</button><div id="popup" tabindex="-1">${content}</div><button>After</button>`,
  );
  const frame = find('frame') as HTMLIFrameElement;
  await new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
  const stop = guardFrames(find('popup'), () => true);
  stops.push(stop);
  find('popup').querySelector('button')?.focus();
  frame.contentDocument?.querySelector('button')?.focus();
  await expect.poll(() => find('popup').querySelectorAll('span').length).toBe(2);
  await userEvent.keyboard(keys);
  await expect.poll(() => document.activeElement?.id).toBe(expected);
  expect(find('popup').querySelectorAll('span')).toHaveLength(0);
});

test('a popup that lets focus go gets no guards', async () => {
  const find = show(`<div id="popup"><button id="first">1</button>${frameHtml}</div>`);
  const frame = find('frame') as HTMLIFrameElement;
  await new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
  let traps = false;
  const stop = guardFrames(find('popup'), () => traps);
  find('first').focus();
  frame.focus();
  await new Promise((resolve) => setTimeout(resolve));
  expect(find('popup').querySelectorAll('span')).toHaveLength(0);
  traps = true;
  window.dispatchEvent(new Event('blur'));
  expect(find('popup').querySelectorAll('span')).toHaveLength(2);
  stop();
  expect(find('popup').querySelectorAll('span')).toHaveLength(0);
});
