import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { OverlayViewport } from '@/shared/overlay/overlay';
import { createMouse, middleOf } from '../../../../tests/support/mouse';
import { openOverlayBridge } from '../../../../tests/support/overlay-bridge';
import { storedPosition } from './hud-geometry';
import { followOverlayStatus } from './overlay-state';
import { useHudPlacement } from './use-hud-placement';
import { useHudWidthResize } from './use-hud-resize';

const { bridge, push } = openOverlayBridge();
const placeWidget = vi.mocked(bridge.placeWidget);
const mouse = createMouse();
const position = storedPosition('test:position');

const lastRect = () => placeWidget.mock.lastCall?.[0].rect;
const moveScreenTo = (viewport: Partial<OverlayViewport>) =>
  push('onViewport', { x: 0, y: 0, width: 1920, height: 1080, ...viewport });

interface HudProps {
  visible?: boolean;
  height?: number;
  positionLocked?: boolean;
  onTap?: () => void;
  onDragEnd?: () => void;
}

function Hud({ visible = true, height = 100, positionLocked, onTap, onDragEnd }: HudProps) {
  const { ref, dragHandlers, nudge } = useHudPlacement({
    widget: 'meter',
    position,
    visible,
    positionLocked,
    onDragEnd,
    defaultPoint: (display, size) => ({ x: display.width - size.width, y: 40 }),
  });
  return (
    <div ref={ref} style={{ width: 300, height }}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a test's handle */}
      <header
        {...dragHandlers}
        style={{ display: 'flex', height: 30 }}
        onKeyDown={({ key, shiftKey }) => nudge(key, shiftKey)}
      >
        <span>Title</span>
        <button type="button">Plain</button>
        <button type="button" data-drag-tap="" onClick={onTap}>
          Tap
        </button>
      </header>
    </div>
  );
}

let stop = () => {};

beforeEach(async () => {
  // Small enough not to be scaled down: then the screen's pixels are the page's.
  await page.viewport(800, 600);
  localStorage.clear();
  stop = followOverlayStatus();
  moveScreenTo({});
});

afterEach(async () => {
  await mouse.release();
  stop();
  vi.clearAllMocks();
});

async function grab(name: string) {
  await mouse.moveTo(middleOf(page.getByText(name).element()));
  await mouse.press();
}

test('a window is put on a display, stays there, and goes with its view', async () => {
  position.save({ x: 1900, y: -50 }, { width: 0, height: 0 });
  const view = await render(<Hud />);
  expect(placeWidget.mock.calls).toEqual([
    [{ widget: 'meter', rect: { x: 1620, y: 0, width: 300, height: 100 }, meterDocked: false }],
  ]);
  // Only the player moves it for good.
  expect(position.saved({ width: 0, height: 0 })).toEqual({ x: 1900, y: -50 });
  moveScreenTo({ width: 1280, height: 720 });
  expect(lastRect()).toMatchObject({ x: 980, y: 0 });
  await view.rerender(<Hud visible={false} />);
  expect(lastRect()).toBeNull();
  await view.rerender(<Hud />);
  expect(lastRect()).toMatchObject({ x: 980 });
  await view.unmount();
  expect(lastRect()).toBeNull();
});

test('the pointer drags it by what isn’t a control, also to another display', async () => {
  const onDragEnd = vi.fn();
  moveScreenTo({
    displays: [
      { x: 0, y: 0, width: 1920, height: 1080 },
      { x: 1920, y: 0, width: 1280, height: 720 },
    ],
  });
  await render(<Hud onDragEnd={onDragEnd} />);
  await grab('Plain');
  await mouse.moveBy({ x: -50 });
  await mouse.release();
  expect(lastRect()).toMatchObject({ x: 1620, y: 40 });

  await grab('Title');
  await mouse.moveBy({ x: 100, y: 20 });
  expect(lastRect()).toMatchObject({ x: 1620, y: 60 });
  await mouse.moveBy({ x: 100 });
  expect(lastRect()).toMatchObject({ x: 1920, y: 60 });
  expect(onDragEnd).not.toHaveBeenCalled();
  await mouse.release();
  expect(onDragEnd).toHaveBeenCalledOnce();
  await mouse.moveBy({ x: -300 });
  expect(lastRect()).toMatchObject({ x: 1920, y: 60 });
  expect(position.saved({ width: 0, height: 0 })).toEqual({ x: 1920, y: 60 });
});

test('what grows at the edge to another display stays on its own', async () => {
  moveScreenTo({
    displays: [
      { x: 0, y: 0, width: 1920, height: 1080 },
      { x: 0, y: 1080, width: 1280, height: 720 },
    ],
  });
  position.save({ x: 500, y: 980 }, { width: 1920, height: 1080 });
  const view = await render(<Hud />);
  expect(lastRect()).toMatchObject({ y: 980 });
  await view.rerender(<Hud height={300} />);
  await vi.waitFor(() => expect(lastRect()).toMatchObject({ y: 780, height: 300 }));
});

test('a button that can be dragged is pressed until it has moved', async () => {
  const onTap = vi.fn();
  await render(<Hud onTap={onTap} />);
  await grab('Tap');
  await mouse.moveBy({ x: -2 });
  await mouse.release();
  expect(onTap).toHaveBeenCalledOnce();
  expect(lastRect()).toMatchObject({ x: 1620 });

  await grab('Tap');
  await mouse.moveBy({ x: -2 });
  await mouse.moveBy({ x: -8 });
  await mouse.moveBy({ x: -5 });
  expect(lastRect()).toMatchObject({ x: 1605 });
});

test.each([
  ['the window loses the focus', () => window.dispatchEvent(new Event('blur'))],
  ['the window is shown anew', () => push('onShown')],
  ['the main process resets the input', () => push('onInputReset')],
])('a drag ends when %s', async (_reason, lose) => {
  await render(<Hud />);
  await grab('Title');
  await mouse.moveBy({ x: -20 });
  lose();
  await mouse.moveBy({ x: -20 });
  expect(lastRect()).toMatchObject({ x: 1600 });
  expect(bridge.capturePointer).toHaveBeenLastCalledWith(false);
});

test('arrow keys move it unless it is locked', async () => {
  const view = await render(<Hud />);
  page.getByRole('button', { name: 'Plain' }).element().focus();
  await userEvent.keyboard('{ArrowLeft}{Shift>}{ArrowDown}{/Shift}');
  expect(lastRect()).toMatchObject({ x: 1610, y: 80 });
  await view.rerender(<Hud positionLocked />);
  await userEvent.keyboard('{ArrowLeft}');
  await grab('Title');
  await mouse.moveBy({ x: -20 });
  expect(lastRect()).toMatchObject({ x: 1610, y: 80 });
});

const resize = vi.fn();

function Handle({ width }: { width: number }) {
  const handlers = useHudWidthResize({ width, min: 260, max: 480, step: 20, scale: 2, resize });
  return (
    <button type="button" {...handlers}>
      Width
    </button>
  );
}

test('a window makes room for a tooltip beyond its edge, on any display', async () => {
  moveScreenTo({
    displays: [
      { x: 0, y: 0, width: 1920, height: 1080 },
      { x: 1920, y: 0, width: 1280, height: 720 },
    ],
  });
  position.save({ x: 1920, y: 40 }, { width: 1920, height: 1080 });
  await render(<Hud />);
  const tip = document.createElement('p');
  Object.assign(tip, { popover: 'manual', textContent: 'Tip' });
  Object.assign(tip.style, { inset: '104px auto auto 290px', margin: '0', height: '20px' });
  document.body.append(tip);
  tip.showPopover();
  await vi.waitFor(() => expect(lastRect()?.height).toBeGreaterThan(120));
  expect(lastRect()).toMatchObject({ x: 1920, y: 40 });
  expect(lastRect()?.width).toBeGreaterThan(300);
  const fits = () => expect(lastRect()).toMatchObject({ width: 300, height: 100 });
  tip.hidePopover();
  await vi.waitFor(fits);
  tip.showPopover();
  await vi.waitFor(() => expect(lastRect()?.height).toBeGreaterThan(120));
  tip.remove();
  await vi.waitFor(fits);

  // Nothing of it could be seen above the window, but below there is room for all of it.
  tip.style.inset = '-40px auto auto 0';
  document.body.append(tip);
  tip.showPopover();
  await vi.waitFor(() => expect(lastRect()?.height).toBeGreaterThan(120));
  expect(lastRect()).toMatchObject({ x: 1920, y: 40 });
  tip.remove();
});

test('what a window shows is at its top again once a tooltip finds room below', async () => {
  position.save({ x: 0, y: 940 }, { width: 1920, height: 1080 });
  await render(<Hud />);
  const resize = () => page.viewport(lastRect()!.width, lastRect()!.height);
  const hud = document.querySelector('header')!.parentElement!;
  const tip = document.createElement('p');
  Object.assign(tip, { popover: 'manual', textContent: 'Tip' });
  Object.assign(tip.style, { inset: '-210px auto auto 0', margin: '0', height: '200px' });
  document.body.append(tip);
  tip.showPopover();
  await vi.waitFor(() => expect(lastRect()?.y).toBeLessThan(940));
  expect(hud.style.inset).toBe('auto auto 0px 0px');
  await resize();

  Object.assign(tip.style, { inset: '104px auto auto 0', height: '10px' });
  await vi.waitFor(() => expect(lastRect()?.y).toBe(940));
  expect(lastRect()?.height).toBeGreaterThan(100);
  await resize();
  await vi.waitFor(() => expect(hud.style.inset).toBe(''));
  tip.remove();
});

test('at the lower edge, a small tooltip after a tall one lets the window rest', async () => {
  position.save({ x: 0, y: 980 }, { width: 1920, height: 1080 });
  await render(<Hud />);
  const hud = document.querySelector('header')!.parentElement!;
  hud.style.position = 'fixed';
  const tip = document.createElement('p');
  Object.assign(tip, { popover: 'manual', textContent: 'Tip' });
  Object.assign(tip.style, { inset: '-210px auto auto 0', margin: '0', height: '200px' });
  document.body.append(tip);
  tip.showPopover();
  await vi.waitFor(() => expect(lastRect()?.y).toBeLessThan(980));
  await page.viewport(300, lastRect()!.height);

  const follow = () => {
    tip.style.top = `${hud.getBoundingClientRect().top + 20}px`;
  };
  follow();
  tip.style.height = '20px';
  await vi.waitFor(() => expect(lastRect()).toMatchObject({ y: 980, height: 100 }));
  placeWidget.mockClear();
  // Tooltips come after what they belong to with the next frame.
  window.addEventListener('resize', () => requestAnimationFrame(follow), { once: true });
  await page.viewport(300, 100);
  await vi.waitFor(() => expect(hud.style.inset).toBe(''));
  expect(placeWidget).not.toHaveBeenCalled();
  tip.remove();
});

test('a handle sizes within its bounds, by what is drawn larger', async () => {
  const view = await render(<Handle width={300} />);
  await grab('Width');
  await mouse.moveBy({ x: 30 });
  await mouse.moveBy({ x: -130 });
  expect(resize.mock.calls).toEqual([[315], [260]]);
  await view.rerender(<Handle width={260} />);
  await mouse.moveBy({ x: -10 });
  expect(resize).toHaveBeenCalledTimes(2);
  await mouse.release();
  await mouse.moveBy({ x: 100 });
  page.getByText('Width').element().focus();
  await userEvent.keyboard('{ArrowRight}{ArrowUp}');
  expect(resize.mock.calls.slice(2)).toEqual([[280]]);
});
