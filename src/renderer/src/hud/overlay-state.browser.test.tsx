import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createMouse, middleOf } from '../../../../tests/support/mouse';
import { openOverlayBridge, SHOWN_STATUS } from '../../../../tests/support/overlay-bridge';
import {
  closePanel,
  currentViewport,
  finishPanelClose,
  finishPanelOpen,
  followOverlayStatus,
  hideWidget,
  OverlayPresence,
  openPanel,
  overlayStatus,
  panelPhase,
  placeWidget,
  togglePanel,
} from './overlay-state';
import { closeParty, usePartyClosed } from './party-choices';
import { followPointer, holdPointer } from './pointer-capture';
import {
  followPointerPresence,
  reportMissingPresses,
  reportPointerEvents,
} from './pointer-signals';
import { setToolbarHidden, useToolbarHidden } from './use-toolbar-hidden';

const { bridge, push } = openOverlayBridge();
const mouse = createMouse();
let stops: (() => void)[] = [];

const panelMessages = () => vi.mocked(bridge.setPanelOpen).mock.calls.flat();
const captures = () => vi.mocked(bridge.capturePointer).mock.calls.flat();

beforeEach(async () => {
  await page.viewport(800, 600);
  await mouse.moveTo({ x: 700, y: 500 });
  stops = [];
  vi.clearAllMocks();
});

afterEach(async () => {
  vi.useRealTimers();
  await mouse.release();
  for (const stop of stops) stop();
  closePanel();
  finishPanelClose();
  setToolbarHidden(false);
});

test('what was pushed wins over a late answer', async () => {
  const viewport = { x: 0, y: 0, width: 1280, height: 720 };
  stops.push(followOverlayStatus());
  push('onStatus', { ...SHOWN_STATUS, farmingOpen: true });
  push('onViewport', viewport);
  await vi.mocked(bridge.getStatus).mock.results[0]?.value;
  await vi.mocked(bridge.getViewport).mock.results[0]?.value;
  expect(overlayStatus.current().farmingOpen).toBe(true);
  expect(currentViewport()).toEqual(viewport);
});

test('the panel settles by itself, and is told open and closed once each', () => {
  vi.useFakeTimers();
  togglePanel();
  expect(panelPhase.current()).toBe('opening');
  vi.advanceTimersByTime(400);
  expect(panelPhase.current()).toBe('open');
  togglePanel();
  expect(panelMessages()).toEqual([true]);
  vi.advanceTimersByTime(299);
  expect(panelPhase.current()).toBe('closing');
  vi.advanceTimersByTime(1);
  expect(panelPhase.current()).toBe('closed');
  expect(panelMessages()).toEqual([true, false]);

  openPanel();
  finishPanelOpen();
  closePanel();
  openPanel();
  vi.advanceTimersByTime(1000);
  expect(panelPhase.current()).toBe('open');
  expect(panelMessages()).toEqual([true, false, true, true]);
});

test('a hidden overlay and a hidden toolbar have no panel', () => {
  stops.push(followOverlayStatus());
  openPanel();
  push('onStatus', { ...SHOWN_STATUS, visible: false });
  expect(panelPhase.current()).toBe('closed');
  openPanel();
  hideWidget();
  expect(panelPhase.current()).toBe('closing');
  expect(localStorage.getItem('bv-overlay:toolbar-hidden')).toBe('true');
  openPanel();
  expect(localStorage.getItem('bv-overlay:toolbar-hidden')).toBeNull();
});

test('a rectangle is told when it or the docked meter changes', () => {
  const rect = { x: 1, y: 2, width: 3, height: 4 };
  placeWidget('toolbar', rect);
  placeWidget('toolbar', { ...rect });
  placeWidget('toolbar', rect, true);
  placeWidget('toolbar', null, true);
  placeWidget('toolbar', null);
  expect(vi.mocked(bridge.placeWidget).mock.calls.flat()).toEqual([
    { widget: 'toolbar', rect, meterDocked: false },
    { widget: 'toolbar', rect, meterDocked: true },
    { widget: 'toolbar', rect: null, meterDocked: false },
  ]);
});

function Choices() {
  return (
    <output>
      {String(usePartyClosed('raid'))} {String(useToolbarHidden())}
    </output>
  );
}

test('another window’s choices reach this one', async () => {
  await render(<Choices />);
  const shown = page.getByRole('status');
  const other = document.createElement('iframe');
  other.srcdoc = '';
  document.body.append(other);
  const stored = other.contentWindow!.localStorage;
  stored.setItem('bv-overlay:closed-parties', '["raid"]');
  stored.setItem('bv-overlay:toolbar-hidden', 'true');
  await expect.element(shown).toHaveTextContent('true true');
  for (let party = 0; party < 20; party++) closeParty(`party-${party}`);
  await expect.element(shown).toHaveTextContent('false true');
  stored.clear();
  await expect.element(shown).toHaveTextContent('false false');
  other.remove();
});

test('the stage takes the mouse only over what can be used', async () => {
  stops.push(followOverlayStatus(), followPointer());
  await render(
    <>
      <OverlayPresence />
      <div data-overlay-hit="" style={{ width: 100, height: 100 }}>
        Alert
      </div>
    </>,
  );
  expect(bridge.setPresence).toHaveBeenLastCalledWith({ content: true });
  const alert = page.getByText('Alert').element().getBoundingClientRect();
  await mouse.moveTo({ x: alert.right + 5, y: alert.top + 50 });
  expect(captures()).toEqual([]);
  push('onCursor', { x: alert.x + 50, y: alert.y + 50 });
  await vi.waitFor(() => expect(captures()).toEqual([true]));
  holdPointer(true);
  await mouse.moveTo({ x: 500, y: 500 });
  expect(captures()).toEqual([true]);
  holdPointer(false);
  await vi.waitFor(() => expect(captures()).toEqual([true, false]));
  push('onInputReset');
  expect(captures()).toEqual([true, false, false]);
});

test('hover groups follow the pointer, and let go when it has left for the game', async () => {
  vi.mocked(bridge.pointerInside).mockResolvedValue(true);
  stops.push(followPointerPresence());
  await render(
    <div data-hover-group="" data-testid="outer" style={{ padding: 20 }}>
      <div data-hover-group="meter" data-testid="inner">
        Rows
      </div>
    </div>,
  );
  const hovered = () =>
    ['outer', 'inner'].filter(
      (id) => page.getByTestId(id).element().getAttribute('data-hovered') === 'true',
    );
  await mouse.moveTo(middleOf(page.getByText('Rows').element()));
  expect(hovered()).toEqual(['outer', 'inner']);
  vi.mocked(bridge.pointerInside).mockResolvedValue(false);
  await vi.waitFor(() => expect(hovered()).toEqual([]));
});

test('two presses that were never heard are reported, and what happened is written down', async () => {
  stops.push(reportMissingPresses(), reportPointerEvents());
  await render(
    <button type="button" aria-label="Close">
      x
    </button>,
  );
  const button = page.getByRole('button').element();
  const release = () =>
    button.dispatchEvent(
      new PointerEvent('pointerup', { bubbles: true, pointerType: 'mouse', button: 0 }),
    );
  await mouse.moveTo(middleOf(button));
  release();
  expect(bridge.reportInputLoss).not.toHaveBeenCalled();
  await mouse.press();
  await mouse.release();
  release();
  expect(bridge.reportInputLoss).toHaveBeenCalledOnce();
  expect(vi.mocked(bridge.reportPointer).mock.calls.flat()).toContainEqual({
    kind: 'click',
    target: 'button',
    control: 'Close',
    button: 0,
    captured: false,
  });
});
