import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { OVERLAY_APPEARANCE_KEY } from '@/shared/overlay/overlay-appearance';
import { createMouse, middleOf } from '../../../../tests/support/mouse';
import { openOverlayBridge } from '../../../../tests/support/overlay-bridge';
import '../overlay/overlay.css';
import { OverlayErrorBoundary, RECOVER_MS } from '../overlay/overlay-error-boundary';
import { followOverlayStatus } from './overlay-state';
import { OverlayWindow } from './overlay-window';
import { followPointerPresence } from './pointer-signals';
import { HoverChrome, SHOWN_ON_HOVER } from './widget-options';
import { windowPlacement } from './window-placement';

const { bridge, push } = openOverlayBridge();
const placeWidget = vi.mocked(bridge.placeWidget);
const mouse = createMouse();
let stops: (() => void)[] = [];
let windows = 0;

const lastRect = () => placeWidget.mock.lastCall?.[0].rect;
const storageKey = () => `test:window-${windows}`;
const newMemory = () => {
  windows += 1;
  return windowPlacement(storageKey(), { width: 400, height: 300 }, { width: 320, height: 200 });
};

beforeEach(async () => {
  await page.viewport(800, 600);
  await mouse.moveTo({ x: 790, y: 590 });
  stops = [followOverlayStatus(), followPointerPresence()];
  push('onViewport', { x: 0, y: 0, width: 800, height: 600 });
});

afterEach(async () => {
  await mouse.release();
  for (const stop of stops) stop();
  vi.clearAllMocks();
});

test('opens in the middle, and keeps its corner when it is sized', async () => {
  const memory = newMemory();
  await render(
    <OverlayWindow
      widget="farming"
      label="Farming"
      title="Farming"
      placementMemory={memory}
      onClose={() => {}}
    >
      Body
    </OverlayWindow>,
  );
  expect(lastRect()).toEqual({ x: 200, y: 150, width: 400, height: 300 });
  const corner = page.getByRole('separator', { name: 'Resize window', exact: true }).element();
  await mouse.moveTo(middleOf(corner));
  await mouse.press();
  await mouse.moveBy({ x: 50, y: -30 });
  await vi.waitFor(() => expect(lastRect()).toEqual({ x: 200, y: 150, width: 450, height: 270 }));
  // Up to the display's edge, and no further.
  await mouse.moveBy({ x: 300 });
  await vi.waitFor(() => expect(lastRect()).toMatchObject({ x: 200, width: 600 }));
  await mouse.release();

  const stored = () => JSON.parse(localStorage.getItem(storageKey())!)['800x600'];
  corner.focus();
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{ArrowUp}{ArrowUp}{ArrowUp}');
  expect(stored()).toEqual({ point: { x: 200, y: 150 }, size: { width: 600, height: 200 } });
  page.getByRole('separator', { name: 'Resize window width' }).element().focus();
  await userEvent.keyboard('{ArrowDown}{ArrowLeft}');
  expect(stored().size).toEqual({ width: 580, height: 200 });
});

test('fits the display that it is dropped on', async () => {
  const displays = [
    { x: 0, y: 0, width: 800, height: 600 },
    { x: 800, y: 100, width: 300, height: 250 },
  ];
  push('onViewport', { x: 0, y: 0, width: 800, height: 600, displays });
  await render(
    <OverlayWindow
      widget="farming"
      label="Farming"
      title={<span className="select-none">Farming</span>}
      placementMemory={newMemory()}
      onClose={() => {}}
    >
      Body
    </OverlayWindow>,
  );
  const drag = async (x: number) => {
    await mouse.moveTo({ x: 150, y: 20 });
    await mouse.press();
    await mouse.moveBy({ x });
  };
  await drag(450);
  // Sized on the way, it would jump between the displays.
  await vi.waitFor(() => expect(lastRect()).toEqual({ x: 800, y: 100, width: 400, height: 300 }));
  await mouse.release();
  await vi.waitFor(() => expect(lastRect()).toEqual({ x: 800, y: 100, width: 300, height: 250 }));
  await drag(-160);
  await mouse.release();
  await vi.waitFor(() => expect(lastRect()).toEqual({ x: 400, y: 100, width: 400, height: 300 }));
});

test('is measured as large as it is drawn', async () => {
  const choose = (sizes: object) => {
    localStorage.setItem(OVERLAY_APPEARANCE_KEY, JSON.stringify({ sizes }));
    window.dispatchEvent(new StorageEvent('storage', { key: OVERLAY_APPEARANCE_KEY }));
  };
  choose({ windows: 150 });
  await render(
    <OverlayWindow
      widget="farming"
      label="Farming"
      title="Farming"
      placementMemory={newMemory()}
      onClose={() => {}}
    >
      Body
    </OverlayWindow>,
  );
  expect(lastRect()).toEqual({ x: 100, y: 75, width: 600, height: 450 });
  const { width, height } = page.getByRole('region').element().getBoundingClientRect();
  expect([width, height]).toEqual([600, 450]);
  // Its tooltips and menus are drawn elsewhere in the page.
  const popupScale = () => document.documentElement.style.getPropertyValue('--bv-popup-scale');
  expect(popupScale()).toBe('1.5');
  choose({});
  await vi.waitFor(() => expect(lastRect()).toMatchObject({ width: 400, height: 300 }));
  expect(popupScale()).toBe('1');
});

test('Escape closes it, unless something in it takes the key', async () => {
  const onClose = vi.fn();
  await render(
    <OverlayWindow
      widget="fights"
      label="Fights"
      title="Fights"
      placementMemory={newMemory()}
      onClose={onClose}
    >
      <input onKeyDown={(event) => event.preventDefault()} />
      <input type="search" />
    </OverlayWindow>,
  );
  await userEvent.click(page.getByRole('textbox'));
  await userEvent.keyboard('{Escape}');
  await userEvent.type(page.getByRole('searchbox'), 'Ludra{Escape}');
  await expect.element(page.getByRole('searchbox')).toHaveValue('');
  expect(onClose).not.toHaveBeenCalled();
  page.getByRole('textbox').element().blur();
  // Its own tooltip promises that the key closes the window.
  await mouse.moveTo(middleOf(page.getByRole('button', { name: 'Close' }).element()));
  await expect.element(page.getByRole('tooltip')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
});

test('a pointer that leaves without a word takes its tooltip with it', async () => {
  await render(
    <OverlayWindow
      widget="farming"
      label="Farming"
      title="Farming"
      placementMemory={newMemory()}
      onClose={() => {}}
    >
      Body
    </OverlayWindow>,
  );
  const button = middleOf(page.getByRole('button', { name: 'Close' }).element());
  const tooltip = page.getByRole('tooltip');
  const wait = () => new Promise((resolve) => setTimeout(resolve, 700));
  // Right after another one it would open at once.
  await wait();
  await mouse.moveTo(button);
  push('onInputReset');
  await wait();
  expect(tooltip.query()).toBeNull();

  await mouse.moveTo({ x: 790, y: 590 });
  await mouse.moveTo(button);
  await expect.element(tooltip).toBeVisible();
  vi.mocked(bridge.pointerInside).mockResolvedValueOnce(false);
  await expect.element(tooltip).not.toBeInTheDocument();
});

async function openTool() {
  const onClose = vi.fn();
  await render(
    <OverlayWindow
      widget="tools"
      hud
      label="Tool"
      title="Map"
      placementMemory={newMemory()}
      onClose={onClose}
    >
      {null}
    </OverlayWindow>,
  );
  return onClose;
}

test('where the desktop places all windows, no keys are said to move a tool', async () => {
  Object.assign(bridge, { compositorPlacement: 'region' });
  stops.push(() => Object.assign(bridge, { compositorPlacement: null }));
  await openTool();
  await expect.element(page.getByRole('toolbar')).toHaveAccessibleName('Move tool');
  await page.getByRole('toolbar').hover();
  await expect.element(page.getByText('Drag to move', { exact: true })).toBeVisible();
});

test('arrow keys move a tool only while its bar has the focus', async () => {
  const onClose = await openTool();
  const bar = page.getByRole('toolbar');
  bar.element().focus();
  await userEvent.keyboard('{ArrowRight}{Shift>}{ArrowUp}{/Shift}');
  expect(lastRect()).toMatchObject({ x: 210, y: 110 });
  await userEvent.tab();
  await expect.element(page.getByRole('button', { name: 'Hide tool' })).toHaveFocus();
  await userEvent.keyboard('{ArrowRight}');
  expect(lastRect()).toMatchObject({ x: 210 });
  await userEvent.keyboard('{Enter}');
  expect(onClose).toHaveBeenCalledOnce();
});

test('chrome takes no room until its group is hovered or has the focus', async () => {
  await render(
    <div data-hover-group="">
      <span>Name</span>
      <div className={SHOWN_ON_HOVER}>Header</div>
      <HoverChrome reveal="widget" data-testid="chrome">
        <button type="button" style={{ width: 40 }}>
          Hide
        </button>
      </HoverChrome>
      <div data-hover-group="meter">
        Rows
        <HoverChrome reveal="meter" data-testid="meter-chrome">
          <button type="button" style={{ width: 40 }}>
            Reset
          </button>
        </HoverChrome>
      </div>
    </div>,
  );
  const width = (id: string) => page.getByTestId(id).element().getBoundingClientRect().width;
  const header = page.getByText('Header');
  expect([width('chrome'), width('meter-chrome')]).toEqual([0, 0]);
  await expect.element(header).not.toBeVisible();

  await mouse.moveTo(middleOf(page.getByText('Name').element()));
  await vi.waitFor(() => expect([width('chrome'), width('meter-chrome')]).toEqual([40, 0]));
  await expect.element(header).toBeVisible();
  await mouse.moveTo({ x: 790, y: 590 });
  await vi.waitFor(() => expect(width('chrome')).toBe(0));

  // Without a word from a pointer that has left, what is under its last place changes with the chrome.
  await mouse.moveTo(middleOf(page.getByText('Name').element()));
  await vi.waitFor(() => expect(width('chrome')).toBe(40));
  await mouse.moveTo(middleOf(page.getByRole('button', { name: 'Hide' }).element()));
  vi.mocked(bridge.pointerInside).mockResolvedValueOnce(false);
  await vi.waitFor(() => expect(width('chrome')).toBe(0));
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(width('chrome')).toBe(0);

  await userEvent.tab();
  await userEvent.tab();
  await vi.waitFor(() => expect([width('chrome'), width('meter-chrome')]).toEqual([40, 40]));
});

function MaybeBroken({ broken }: { broken: boolean }) {
  if (broken) throw new Error('broken');
  return (
    <OverlayWindow
      widget="fights"
      label="Fights"
      title="Fights"
      placementMemory={brokenMemory}
      onClose={() => {}}
    >
      Body
    </OverlayWindow>
  );
}

const brokenMemory = newMemory();

test('a page that can’t draw leaves nothing on screen, frees the mouse and starts again', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const later = vi.spyOn(window, 'setTimeout');
  const page = (broken: boolean) => (
    <OverlayErrorBoundary>
      <MaybeBroken broken={broken} />
    </OverlayErrorBoundary>
  );
  const { container, rerender } = await render(page(false));
  expect(lastRect()).not.toBeNull();
  await rerender(page(true));
  expect(lastRect()).toBeNull();
  const reload = later.mock.calls.findIndex(([, ms]) => ms === RECOVER_MS);
  expect(reload).not.toBe(-1);
  clearTimeout(later.mock.results[reload]?.value);
  expect(container.innerHTML).toBe('');
  expect(bridge.setPanelOpen).toHaveBeenCalledWith(false);
  expect(bridge.capturePointer).toHaveBeenCalledWith(false);
  expect(log).toHaveBeenCalledWith(
    '[overlay] Unhandled UI error',
    expect.objectContaining({ message: 'broken' }),
    expect.stringContaining('MaybeBroken'),
  );
  vi.restoreAllMocks();
});
