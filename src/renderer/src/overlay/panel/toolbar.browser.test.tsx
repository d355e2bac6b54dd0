import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { meterHudStatus } from '@/shared/fights/meter-hud-status';
import { recordStatuses } from '../../../../../tests/support/live-meter';
import { createMouse, middleOf } from '../../../../../tests/support/mouse';
import { openOverlayBridge, SHOWN_STATUS } from '../../../../../tests/support/overlay-bridge';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import '../overlay.css';
import { closePanel, finishPanelClose, followOverlayStatus } from '../../hud/overlay-state';
import { followPointerPresence } from '../../hud/pointer-signals';
import { setToolbarHidden } from '../../hud/use-toolbar-hidden';
import { ToolbarWidget } from './toolbar-widget';

const { bridge, push } = openOverlayBridge();
const mouse = createMouse();
let stops: (() => void)[] = [];

const lastRect = () => vi.mocked(bridge.placeWidget).mock.lastCall?.[0].rect;
const button = (name: string | RegExp, exact = false) => page.getByRole('button', { name, exact });

const atRest = () => Promise.all(document.getAnimations().map(({ finished }) => finished));

beforeEach(async () => {
  await page.viewport(900, 600);
  await mouse.moveTo({ x: 890, y: 590 });
  localStorage.clear();
  vi.mocked(bridge.getAion2Meter).mockReturnValue(new Promise(() => {}));
  stops = [followOverlayStatus(), followPointerPresence()];
  push('onStatus', SHOWN_STATUS);
  push('onViewport', { x: 0, y: 0, width: 900, height: 600 });
});

afterEach(async () => {
  await mouse.release();
  closePanel();
  finishPanelClose();
  setToolbarHidden(false);
  for (const stop of stops) stop();
  vi.clearAllMocks();
});

function renderToolbar(meterDock: 'floating' | 'docked' = 'floating') {
  const { around } = openPageBackend();
  return render(around(<ToolbarWidget connectedUserId="mira" meterDock={meterDock} />));
}

test('unfolds the panel at what was pressed, and closes it again', async () => {
  await renderToolbar();
  await vi.waitFor(() => expect(lastRect()).toMatchObject({ y: 0 }));
  const bar = lastRect()!.height;
  await button(/^Activities/)
    .first()
    .click();
  expect(bridge.setPanelOpen).toHaveBeenLastCalledWith(true);
  await expect.element(page.getByText('Abyssal Forge: Ludra').first()).toBeVisible();
  await vi.waitFor(() => expect(lastRect()?.height).toBeGreaterThan(bar + 400));
  await atRest();
  // Nothing moves under a pointer that comes from the game.
  const { x, width } = lastRect()!;
  expect(Math.abs(x + width / 2 - 450)).toBeLessThan(25);
  await mouse.moveTo({ x: 890, y: 590 });
  await atRest();
  expect(lastRect()).toMatchObject({ x, width });

  await button(/^Notifications/).click();
  await expect.element(page.getByRole('heading', { name: 'Notifications' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect
    .element(page.getByRole('heading', { name: 'Notifications' }))
    .not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await vi.waitFor(() => expect(bridge.setPanelOpen).toHaveBeenLastCalledWith(false));
  expect(document.activeElement).toBe(document.body);
});

test('a panel that is wider than the buttons stays in the middle', async () => {
  push('onStatus', { ...SHOWN_STATUS, runningGame: null, runningGameId: null });
  await renderToolbar();
  await button('Expand').click();
  await vi.waitFor(() => expect(lastRect()?.height).toBeGreaterThan(400));
  await vi.waitFor(atRest);
  await button('Tools').click();
  await vi.waitFor(() => expect(lastRect()?.height).toBeLessThan(200));
  const { x, width } = lastRect()!;
  expect(x + width / 2).toBe(450);
});

test('on a low display the panel is lower, not cut off', async () => {
  push('onViewport', { x: 0, y: 0, width: 900, height: 300 });
  await renderToolbar();
  await button(/^Activities/)
    .first()
    .click();
  await expect.element(page.getByText('Abyssal Forge: Ludra').first()).toBeVisible();
  const screen = document.querySelector('[data-overlay-screen]')!;
  await vi.waitFor(() => expect(screen.getBoundingClientRect().bottom).toBeLessThanOrEqual(300));
  expect(screen.scrollHeight).toBeGreaterThan(screen.clientHeight);
});

test('folds behind its logo, by which it is dragged too', async () => {
  await renderToolbar();
  await mouse.moveTo(middleOf(button('Collapse toolbar').element()));
  await mouse.press();
  await mouse.moveBy({ x: 5, y: 40 });
  await mouse.moveBy({ y: 10 });
  expect(lastRect()).toMatchObject({ y: 50 });
  // A real window moves along, so that the pointer is over the logo again when it lets go.
  await mouse.moveBy({ x: -5, y: -50 });
  await mouse.release();
  await expect.element(button('Collapse toolbar')).toBeVisible();
  await button('Collapse toolbar').click();
  await vi.waitFor(() => expect(lastRect()?.width).toBeLessThan(40));
  expect(
    button(/^Activities/)
      .element()
      .closest('[inert]'),
  ).not.toBeNull();
  await button('Expand toolbar').click();
  await vi.waitFor(() => expect(lastRect()?.width).toBeGreaterThan(200));
});

test('at the display’s lower edge the system shows its tips, as they have no room', async () => {
  localStorage.setItem('bv-overlay:toolbar-position', '{"x":0,"y":590}');
  await renderToolbar();
  await expect.element(button('Expand')).toHaveAttribute('title', 'Expand · Ctrl + Shift + G');
  // A desktop that gives applications no keys.
  push('onStatus', { ...SHOWN_STATUS, panelToggleCommand: 'brevane --toggle-overlay' });
  await expect.element(button('Expand')).toHaveAttribute('title', 'Expand');
  await button('Expand').click();
  await expect.element(button('Collapse', true)).not.toHaveAttribute('title');
});

test('hides on a second press, once it has said how it comes back', async () => {
  await renderToolbar();
  await mouse.moveTo(middleOf(button('Collapse toolbar').element()));
  const hide = button('Hide toolbar');
  await hide.click();
  await expect.element(hide).toHaveTextContent('Hide · Ctrl + Shift + G brings it back');
  await hide.click();
  await vi.waitFor(() => expect(lastRect()).toBeNull());
});

/** Another window has changed it. */
function store(key: string, value: string) {
  localStorage.setItem(key, value);
  window.dispatchEvent(new StorageEvent('storage', { key }));
}

test('hidden from the settings, it takes along a docked meter that has gone by itself', async () => {
  const [fight] = recordStatuses({ from: 60_000, until: 60_001 }) as [MeterStatus];
  const over: MeterStatus = {
    ...fight,
    party: { ...fight.party!, state: 'finalized', reason: 'combat-ended' },
    encounter: { ...fight.encounter!, state: 'finalized', reason: 'combat-ended' },
  };
  store('bv-overlay:damage-meter-preferences', '{"autoHideSeconds":5}');
  localStorage.setItem('bv-overlay:damage-meter-combat-ended', `${Date.now() - 6000}`);
  await renderToolbar('docked');
  push('onAion2Meter', meterHudStatus(over));
  await expect.element(button('Hide meter')).toBeVisible();
  store('bv-overlay:toolbar-hidden', 'true');
  push('onAion2Meter', meterHudStatus({ ...over, enabled: false }));
  await vi.waitFor(() => expect(lastRect()).toBeNull());
  expect(bridge.showAion2Meter).not.toHaveBeenCalled();
});

test('a docked meter is sized at the edge that is pulled', async () => {
  const [fight] = recordStatuses({ from: 60_000, until: 60_001 }) as [MeterStatus];
  store('bv-overlay:damage-meter-appearance', '{"width":440}');
  await renderToolbar('docked');
  push('onAion2Meter', meterHudStatus(fight));
  const handle = page.getByRole('separator', { name: 'Resize meter width' });
  await expect.element(handle).toBeVisible();
  await vi.waitFor(() => expect(lastRect()!.width).toBeGreaterThanOrEqual(440));
  const { x } = lastRect()!;
  (handle.element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowRight>2/}');
  await vi.waitFor(() => expect(lastRect()!.width).toBeGreaterThanOrEqual(480));
  expect(lastRect()).toMatchObject({ x });
});

test('shows nothing while the overlay is off', async () => {
  const settings = { ...SHOWN_STATUS.settings, mode: 'off' as const };
  push('onStatus', { ...SHOWN_STATUS, settings });
  const { container } = await renderToolbar();
  expect(container.querySelector('section')).toBeNull();
  expect(lastRect()).toBeFalsy();
});
