import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import {
  createFinger,
  nextFrame,
  onScreen,
  type Point,
  preferReducedMotion,
  sendInput,
  standStill,
} from '../../../../../tests/support/touch';
import type { PopupBinding, PopupLayer } from '../popup-layer';
import { attachSheet, type SheetOptions, type SheetRecord } from './sheet-attachment';
import { forwardScroll, resolveSide, scrollForward, translateValue } from './sheet-axis';
import { drillIn } from './sheet-drill-in';

const finger = createFinger();

const container = () => window.innerHeight;

let opened: SheetRecord | undefined;

function makeSheet(given: Partial<SheetOptions> = {}, style = 'height: 600px') {
  const host = document.createElement('div');
  const sheet = document.createElement('div');
  sheet.style.cssText = `${style}; background: white; flex: none`;
  sheet.innerHTML =
    '<p>handle</p><div class="content" style="overflow-y: auto; height: 400px">' +
    '<div style="height: 1200px">content</div></div><input aria-label="name">';
  host.append(sheet);
  document.body.append(host);
  const heard = {
    onSnap: vi.fn(),
    onRest: vi.fn(),
    onDismiss: vi.fn(),
    onDismissAttempt: vi.fn(),
    onDragChange: vi.fn(),
  };
  const record = attachSheet(sheet, {
    host,
    snapPoints: () => ['300px', 'content'],
    driver: () => 'pointer',
    ...heard,
    ...given,
  });
  opened = record;
  const shown = () => Math.round(container() - sheet.getBoundingClientRect().top);
  return { host, sheet, record, shown, content: sheet.querySelector('.content')!, ...heard };
}

beforeEach(async () => {
  if (window.innerHeight !== 800) await page.viewport(500, 800);
  document.body.replaceChildren();
});

afterEach(async () => {
  await finger.lift();
  opened?.destroy();
  opened = undefined;
});

const handle = () => ({ x: 250, y: container() - 290 });

describe('a sheet that follows the finger', () => {
  test('opens, is pulled from point to point and swiped away', async () => {
    const { record, shown, ...heard } = makeSheet();
    record.open(true);
    expect(shown()).toBeLessThanOrEqual(0);
    await expect.poll(shown).toBe(300);
    await expect.poll(() => heard.onRest.mock.calls).toEqual([['300px']]);

    await finger.press(handle());
    await finger.drag({ y: -120 });
    // The first px decide what the gesture is.
    await expect.poll(shown).toBe(412);
    expect(heard.onDragChange).toHaveBeenLastCalledWith(true);
    await finger.drag({ y: -80 });
    await standStill();
    await finger.lift();
    await expect.poll(shown).toBe(600);
    expect(heard.onDragChange).toHaveBeenLastCalledWith(false);
    expect(heard.onSnap).toHaveBeenLastCalledWith('content', 'swipe', expect.any(TouchEvent));
    await expect.poll(() => record.target()).toBe('content');
    await expect.poll(() => heard.onRest.mock.lastCall).toEqual(['content']);

    await finger.swipe({ x: 250, y: container() - 590 }, { y: 560 });
    await expect.poll(() => heard.onDismiss.mock.calls.length).toBe(1);
    await expect.poll(() => heard.onRest.mock.lastCall).toEqual([null]);
    expect(shown()).toBeLessThanOrEqual(0);
  });

  test('leaves swipes across, text fields and second fingers alone', async () => {
    const { record, shown, sheet, onDragChange } = makeSheet();
    record.open(false);
    await finger.swipe(handle(), { x: 100, y: -20 });
    record.snapTo('content', 'imperative');
    await expect.poll(shown).toBe(600);
    await expect.poll(() => sheet.getAnimations().length).toBe(0);
    const { x, y } = sheet.querySelector('input')!.getBoundingClientRect();
    await finger.swipe({ x: x + 5, y: y + 5 }, { y: 200 });
    expect(onDragChange).not.toHaveBeenCalled();
    expect(shown()).toBe(600);
  });

  test('shares one gesture with its content', async () => {
    const { record, shown, content, sheet } = makeSheet();
    record.open(false);
    const from = { x: 250, y: container() - 200 };
    await finger.press(from);
    await finger.drag({ y: -500 }, 10);
    await expect.poll(shown).toBe(600);
    await expect.poll(() => content.scrollTop).toBeCloseTo(192, -1);
    await finger.drag({ y: 100 });
    await expect.poll(() => content.scrollTop).toBeCloseTo(92, -1);
    expect(shown()).toBe(600);
    await standStill();
    await finger.lift();
    expect(record.target()).toBe('content');
    expect(sheet.style.overscrollBehavior).toBe('contain');
  });

  test('can be caught while it moves', async () => {
    const physics = () => ({ response: 1 });
    const { record, shown, onRest, onDragChange } = makeSheet({ physics });
    record.open(true);
    await expect.poll(shown).toBeGreaterThan(50);
    await finger.press({ x: 250, y: container() - 20 });
    await expect.poll(() => onDragChange.mock.calls.length).toBe(1);
    const caught = shown();
    expect(caught).toBeLessThan(290);
    await new Promise((resolve) => setTimeout(resolve, 100));
    expect(shown()).toBe(caught);
    expect(onRest).not.toHaveBeenCalled();
    await finger.lift();
    await expect.poll(() => onRest.mock.calls.length, { timeout: 4000 }).toBe(1);
  });

  test('stays when it must not be dismissed', async () => {
    const { record, shown, onDismiss, onDismissAttempt } = makeSheet({ dismissible: () => false });
    record.open(false);
    await finger.swipe(handle(), { y: 250 });
    await expect.poll(() => onDismissAttempt.mock.calls.length).toBe(1);
    await expect.poll(shown).toBe(300);
    expect(onDismiss).not.toHaveBeenCalled();
  });

  test('follows a mouse, but not from a control, nor one whose release was lost', async () => {
    const { record, shown, sheet } = makeSheet();
    const button = document.createElement('button');
    button.textContent = 'press';
    sheet.prepend(button);
    const onClick = vi.fn();
    sheet.addEventListener('click', onClick);
    record.open(false);
    const mouse = (type: string, at: Point, buttons = 1) =>
      sendInput('dispatchMouseEvent', {
        type,
        ...onScreen(at),
        button: type === 'mouseMoved' ? 'none' : 'left',
        buttons,
        clickCount: 1,
      });
    const { left, top } = sheet.querySelector('p')!.getBoundingClientRect();
    const from = { x: left + 200, y: top + 5 };

    await mouse('mousePressed', from);
    await mouse('mouseMoved', { ...from, y: from.y - 54 });
    await expect.poll(shown).toBe(350);
    expect(sheet.style.userSelect).toBe('none');
    await standStill();
    await mouse('mouseReleased', { ...from, y: from.y - 54 }, 0);
    await expect.poll(shown).toBe(300);
    expect(onClick).not.toHaveBeenCalled();
    expect(sheet.style.userSelect).toBe('');

    const at = button.getBoundingClientRect();
    const onButton = { x: at.x + 5, y: at.y + 5 };
    await mouse('mousePressed', onButton);
    await mouse('mouseMoved', { ...onButton, y: onButton.y - 50 });
    await mouse('mouseReleased', { ...onButton, y: onButton.y - 50 }, 0);
    expect(shown()).toBe(300);

    const down = { clientX: from.x, clientY: from.y, pointerId: 1, pointerType: 'mouse' };
    const text = sheet.querySelector('p')!;
    text.dispatchEvent(new PointerEvent('pointerdown', { ...down, buttons: 1, bubbles: true }));
    await mouse('mouseMoved', { ...from, y: from.y - 100 }, 0);
    await nextFrame();
    expect(shown()).toBe(300);
  });

  test('keeps its place at a point when sizes change', async () => {
    const { record, shown, sheet, onSnap } = makeSheet({ snapPoints: () => [0.25, 0.5] });
    record.open(false);
    record.snapTo(0.5, 'imperative');
    await expect.poll(() => sheet.getAnimations().length).toBe(0);
    expect(shown()).toBe(400);
    await page.viewport(500, 700);
    await expect.poll(shown).toBe(350);
    sheet.style.height = '200px';
    await expect.poll(shown).toBe(200);
    expect(onSnap.mock.calls.map(([point]) => point)).toEqual([0.5]);
  });

  test.each([
    ['top', { x: 250, y: 180 }, { y: -150 }],
    ['right', { x: 320, y: 400 }, { x: 160 }],
    ['left', { x: 180, y: 400 }, { x: -160 }],
  ] as const)('slides in from the %s', async (side, from, by) => {
    const style = side === 'top' ? 'height: 200px' : 'width: 200px';
    const given = { side: () => side, snapPoints: () => ['content'] };
    const { record, sheet, content, onDismiss } = makeSheet(given, style);
    content.remove();
    record.open(false);
    const { left, right, top } = sheet.getBoundingClientRect();
    expect({ top: [0, 500, 0], right: [300, 500, 0], left: [0, 200, 0] }[side]).toEqual([
      left,
      right,
      top,
    ]);
    await finger.swipe(from, by);
    await expect.poll(() => onDismiss.mock.calls.length).toBe(1);
  });
});

describe.each(['pointer', 'scroll-snap'] as const)('moved by %s, a sheet', (driver) => {
  const given = { driver: () => driver };

  test('keeps its extent when only its size changes', async () => {
    const { record, shown, sheet } = makeSheet({ ...given, snapPoints: () => ['300px'] });
    record.open(false);
    sheet.style.height = '700px';
    await nextFrame();
    await nextFrame();
    expect(shown()).toBe(300);
  });

  test('shows all of the content that grew under a finger', async () => {
    const settings = { ...given, snapPoints: () => ['content'] as const };
    const { record, shown, sheet } = makeSheet(settings, 'height: 420px');
    record.open(false);
    await finger.press({ x: 250, y: container() - 10 });
    sheet.style.height = '600px';
    await standStill();
    await finger.lift();
    await expect.poll(shown).toBe(600);
  });

  test('lets go when what the finger touched has left the page', async () => {
    const { record, shown, sheet, onSnap, onDismiss } = makeSheet(given);
    record.open(false);
    const touched = sheet.querySelector('p')!;
    await finger.press({ x: 250, y: touched.getBoundingClientRect().top + 5 });
    await finger.drag({ y: -230 });
    touched.remove();
    await finger.drag({ y: -50 });
    await finger.lift();
    await expect.poll(() => onSnap.mock.lastCall?.[0]).toBe('content');
    await expect.poll(shown).toBe(600);
    await finger.press({ x: 400, y: container() - 60 });
    await finger.drag({ y: 20 }, 4);
    await standStill();
    await finger.lift();
    await expect.poll(shown).toBe(600);
    expect(onDismiss).not.toHaveBeenCalled();
  });
});

test.each(['pointer', 'scroll-snap'] as const)(
  'less motion: a sheet moved by %s fades in and out where it is',
  async (driver) => {
    await preferReducedMotion(true);
    try {
      const { record, sheet, shown, onRest } = makeSheet({ driver: () => driver });
      record.open(true);
      expect(shown()).toBe(300);
      expect(getComputedStyle(sheet).opacity).toBe('0');
      await expect.poll(() => onRest.mock.lastCall).toEqual(['300px']);
      expect(getComputedStyle(sheet).opacity).toBe('1');
      // What goes with the scrolling runs always.
      const running = () =>
        sheet.getAnimations().filter(({ timeline }) => timeline === document.timeline);
      record.nudge();
      expect(running()).toEqual([]);
      record.close();
      const fade = running()[0]!;
      fade.pause();
      fade.currentTime = 75;
      expect([shown(), getComputedStyle(sheet).opacity]).toEqual([300, '0.5']);
      fade.play();
      await expect.poll(() => onRest.mock.lastCall).toEqual([null]);
      expect(shown()).toBeLessThanOrEqual(0);
    } finally {
      await preferReducedMotion(false);
    }
  },
);

test('a sheet moves up with the on-screen keyboard', async () => {
  const { host, record, shown } = makeSheet();
  record.open(false);
  const viewport = window.visualViewport!;
  const height = vi.spyOn(viewport, 'height', 'get').mockReturnValue(window.innerHeight - 250);
  viewport.dispatchEvent(new Event('resize'));
  const slide = host.getAnimations()[0]!;
  expect(slide.effect!.getTiming().duration).toBe(250);
  expect(shown()).toBe(300);
  slide.finish();
  expect(shown()).toBe(550);
  height.mockRestore();
  viewport.dispatchEvent(new Event('resize'));
  host.getAnimations()[0]!.finish();
  expect(shown()).toBe(300);
});

test('content that opens in place hides all but itself and its trigger', () => {
  const menu = document.body.appendChild(document.createElement('div'));
  menu.innerHTML =
    '<h2>Menu</h2><div><button>More</button><i>beside</i></div><section>deep</section><p>end</p>';
  const [trigger, content] = ['button', 'section'].map(
    (tag) => menu.querySelector<HTMLElement>(tag)!,
  );
  const visible = () =>
    [...menu.querySelectorAll(':not(div)')]
      .filter((el) => el.checkVisibility())
      .map((el) => el.textContent);
  let binding: PopupBinding = {};
  const popup = {
    bind(_el: HTMLElement, given: PopupBinding) {
      binding = given;
      return () => {};
    },
  } as PopupLayer;
  const unbind = drillIn(content!, popup, { drillIn: () => ({ container: menu, trigger }) });
  expect(binding.inline).toBe(true);
  binding.onShow?.({} as Parameters<NonNullable<PopupBinding['onShow']>>[0]);
  expect(visible()).toEqual(['More', 'deep']);
  binding.onClose?.();
  expect(visible()).toEqual(['Menu', 'More', 'beside', 'end']);
  unbind();
  expect(menu.querySelectorAll('[style*=none]')).toHaveLength(0);
});

describe('what goes along with a sheet', () => {
  test('follows how far it is open, and is gone afterwards', async () => {
    const meta = Object.assign(document.createElement('meta'), {
      name: 'theme-color',
      content: 'white',
    });
    const broken = Object.assign(document.createElement('meta'), {
      name: 'theme-color',
      content: 'no colour',
    });
    document.head.append(meta, broken);
    const backdrop = document.body.appendChild(document.createElement('div'));
    const outlet = document.body.appendChild(document.createElement('div'));
    const { host, sheet, record, shown } = makeSheet({
      backdrop: () => backdrop,
      outlets: () => [{ element: outlet, keyframes: { scale: [1, 0.9] } }],
      themeColor: () => true,
    });
    const amounts = (el: Element) =>
      ['progress', 'dim', 'expand'].map((name) =>
        Number(getComputedStyle(el).getPropertyValue(`--drawer-${name}`)),
      );
    record.open(false);
    expect(amounts(sheet)).toEqual([0.5, 1, 0]);
    expect(amounts(outlet)).toEqual([0.5, 1, 0]);
    expect(meta.content).toBe('rgb(204 204 204)');
    expect(broken.content).toBe('no colour');
    expect(getComputedStyle(outlet).scale).toBe('1');

    record.snapTo('content', 'imperative');
    await expect.poll(() => Number(getComputedStyle(outlet).scale)).toBeLessThan(0.99);
    await expect.poll(shown).toBe(600);
    await expect.poll(() => amounts(outlet)).toEqual([1, 1, 1]);
    await expect.poll(() => getComputedStyle(outlet).scale).toBe('0.9');

    record.close();
    await expect.poll(() => getComputedStyle(backdrop).opacity).toBe('0');
    await expect.poll(() => meta.content).toBe('white');
    record.destroy();
    expect(host.getAttribute('style')).toBe('');
    expect(sheet.getAttribute('style')).not.toMatch(/drawer|translate|will-change/);
    expect(outlet.getAttribute('style')).toBe('');
    expect(backdrop.getAttribute('style')).toBe('');
    expect(document.getAnimations()).toEqual([]);
    meta.remove();
    broken.remove();
  });
});

describe('a sheet that the page scrolls', () => {
  const scrolled = { driver: () => 'scroll-snap' as const };

  test('opens, scrolls from point to point and is swiped away', async () => {
    const { host, sheet, record, shown, content, ...heard } = makeSheet(scrolled);
    record.open(true);
    expect(shown()).toBeLessThanOrEqual(0);
    await expect.poll(() => heard.onRest.mock.lastCall).toEqual(['300px']);
    expect(shown()).toBe(300);
    expect(getComputedStyle(content).overflowY).toBe('hidden');

    await finger.swipe(handle(), { y: -200 });
    await expect.poll(() => heard.onRest.mock.lastCall).toEqual(['content']);
    expect(shown()).toBe(600);
    expect(heard.onSnap).toHaveBeenLastCalledWith('content', 'swipe', undefined);
    expect(getComputedStyle(content).overflowY).toBe('auto');
    const progress = () => Number(getComputedStyle(sheet).getPropertyValue('--drawer-progress'));
    await expect.poll(progress).toBeCloseTo(1, 2);

    await finger.swipe({ x: 250, y: container() - 590 }, { y: 580 });
    await expect.poll(() => heard.onDismiss.mock.calls.length).toBe(1);
    record.destroy();
    expect(host.getAttribute('style')).toBe('');
    expect(host.children).toHaveLength(1);
  });

  test('closes without coming back, also when it cannot be swiped away', async () => {
    const { record, shown, onRest } = makeSheet({ ...scrolled, dismissible: () => false });
    record.open(false);
    expect(shown()).toBe(300);
    record.close();
    await expect.poll(() => onRest.mock.lastCall).toEqual([null]);
    await nextFrame();
    expect(shown()).toBeLessThanOrEqual(0);
  });
});

test('sides and scrolling mean the same whichever way the text runs', () => {
  const el = document.body.appendChild(document.createElement('div'));
  el.style.cssText = 'width: 100px; height: 100px; overflow: auto';
  el.innerHTML = '<div style="width: 400px; height: 400px"></div>';
  expect(resolveSide('start', el)).toBe('left');
  for (const dir of ['ltr', 'rtl']) {
    el.dir = dir;
    for (const side of ['top', 'bottom', 'left', 'right'] as const) {
      el.scrollTop = 150;
      el.scrollLeft = dir === 'rtl' ? -150 : 150;
      const before = forwardScroll(el, side).position;
      scrollForward(el, side, 20);
      expect([dir, side, forwardScroll(el, side).position - before]).toEqual([dir, side, 20]);
    }
  }
  expect(resolveSide('start', el)).toBe('right');
  expect(translateValue('top', 200)).toBe('0 -200px');
  expect(translateValue('right', 12.346)).toBe('12.35px 0');
});

test('a text field below the edge of its area is scrolled into view', async () => {
  const { record, content } = makeSheet();
  content.insertAdjacentHTML('beforeend', '<input aria-label="far">');
  record.open(false);
  record.snapTo('content', 'imperative');
  const far = content.querySelector('input')!;
  far.focus({ preventScroll: true });
  const gap = () => content.getBoundingClientRect().bottom - far.getBoundingClientRect().bottom;
  await expect.poll(gap).toBeGreaterThanOrEqual(0);

  const { scrollTop } = content;
  (content as HTMLElement).tabIndex = 0;
  (content as HTMLElement).focus({ preventScroll: true });
  await nextFrame();
  await nextFrame();
  expect(content.scrollTop).toBe(scrollTop);
});
