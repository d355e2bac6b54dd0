import { beforeEach, expect, test, vi } from 'vitest';
import type { WidgetWindow } from '@/main/overlay/windows/widget-window';
import { OVERLAY_WINDOWS, type OverlayWindow } from '@/shared/channels/channel';
import { DEFAULT_OVERLAY_SETTINGS, OVERLAY_WIDGETS } from '@/shared/overlay/overlay';
import { testChannels } from '../../../tests/support/channel-tester';
import { type OverlayOperations, type OverlayOptions, overlayState } from './overlay-state';
import { registerIpc } from './request-channels';

vi.mock('electron', () => ({ app: { isPackaged: false } }));

const channels = testChannels();
const options = { channels, recordFeatureUse: vi.fn(), openInApp: vi.fn() };
const state = overlayState(options as unknown as OverlayOptions, { ...DEFAULT_OVERLAY_SETTINGS });
const pageId = (name: OverlayWindow) => OVERLAY_WINDOWS.indexOf(name) + 1;

function fakeWidget(id: OverlayWindow) {
  const widget = { report: vi.fn(), drag: vi.fn(), senderId: () => pageId(id) };
  return widget as typeof widget & WidgetWindow;
}
const widgets = { meter: fakeWidget('meter'), toolbar: fakeWidget('toolbar') };

const calls = vi.fn();
/** Notes every operation that a message leads to. */
const operations = new Proxy({} as OverlayOperations, {
  get:
    (_target, name) =>
    (...args: unknown[]) =>
      calls(name, ...args),
});

registerIpc(state, operations);

beforeEach(() => {
  vi.clearAllMocks();
  state.settings = { ...DEFAULT_OVERLAY_SETTINGS };
  state.widgets.clear();
  for (const id of OVERLAY_WIDGETS)
    if (id === 'meter' || id === 'toolbar') state.widgets.set(id, widgets[id]);
});

test('a page places and drags its own window only', () => {
  const rect = { x: 1, y: 2, width: 3, height: 4 };
  channels.send('toolbar', 'overlay:widget-rect', { widget: 'meter', rect });
  channels.send('toolbar', 'overlay:widget-drag', { widget: 'meter', grab: null });
  channels.send('farming', 'overlay:widget-rect', { widget: 'farming', rect });
  expect(widgets.meter.report).not.toHaveBeenCalled();
  expect(widgets.meter.drag).not.toHaveBeenCalled();

  channels.send('meter', 'overlay:widget-rect', { widget: 'meter', rect });
  expect(widgets.meter.report).toHaveBeenCalledWith(rect);
  expect(calls).not.toHaveBeenCalled();
  channels.send('toolbar', 'overlay:widget-rect', { widget: 'toolbar', rect, meterDocked: true });
  channels.send('toolbar', 'overlay:widget-rect', { widget: 'toolbar', rect, meterDocked: true });
  expect(state.meterDocked).toBe(true);
  expect(calls.mock.calls).toEqual([['apply']]);
});

test('the dialog opens on the fights unless the page names a place', () => {
  channels.send('main', 'overlay:fights-show');
  channels.send('main', 'overlay:fights-show', null);
  channels.send('meter', 'overlay:fights-show', { tab: 'settings', category: 'nonsense' });
  channels.send('meter', 'overlay:fights-show', { tab: 'guides', category: 'nonsense' });
  expect(calls.mock.calls).toEqual([
    ['openDialog', { tab: 'fights' }],
    ['openDialog', { tab: 'guides' }],
  ]);
});

test('only what an alert offers counts as a use of alerts', () => {
  channels.send('stage', 'overlay:open-in-app', { kind: 'loot', lootKind: 'gift', id: 'l1' });
  channels.send('toolbar', 'overlay:open-in-app', { kind: 'addons' });
  expect(options.recordFeatureUse).not.toHaveBeenCalled();
  channels.send('stage', 'overlay:open-in-app', { kind: 'activity', activityId: 'a1' });
  expect(options.recordFeatureUse).toHaveBeenCalledTimes(1);
  expect(options.openInApp.mock.calls).toEqual([
    [{ kind: 'addons' }],
    [{ kind: 'activity', activityId: 'a1' }],
  ]);
});

test('alerts are arranged on an overlay that is on, and put back on any', () => {
  state.settings = { ...state.settings, mode: 'off' };
  channels.send('main', 'overlay:alerts-arrange', true);
  expect(state.alertsArranging).toBe(false);
  state.alertsArranging = true;
  channels.send('main', 'overlay:alerts-arrange', false);
  expect(state.alertsArranging).toBe(false);
});

test('tools answer their own pages, and the toolbar with its panel open', async () => {
  expect(await channels.request('toolbar', 'overlay:tools-open', '/tools/map')).toBe(false);
  expect(await channels.request('meter', 'overlay:tools-open', '/tools/map')).toBe(false);
  expect(await channels.request('tools', 'overlay:tools-open', 5)).toBe(false);
  expect(calls).not.toHaveBeenCalled();
  state.panelOpen = true;
  await channels.request('toolbar', 'overlay:tools-open', '/tools/map');
  state.panelOpen = false;
  await channels.request('tools', 'overlay:tools-open', '/tools/map');
  expect(calls.mock.calls).toEqual([
    ['openTool', '/tools/map'],
    ['openTool', '/tools/map'],
  ]);

  expect(await channels.request('meter', 'overlay:tools-status')).toBeNull();
  await expect(channels.request('tools', 'overlay:tools-opacity', 'half')).rejects.toThrow(
    'Unexpected tools opacity',
  );
  calls.mockClear();
  for (const scale of [0.79, 0.8, 2, 2.01, null])
    channels.send('tools', 'overlay:tools-text-scale', scale);
  expect(calls.mock.calls).toEqual([
    ['setToolsTextScale', 0.8],
    ['setToolsTextScale', 2],
  ]);
});

test('strangers learn nothing', async () => {
  await expect(channels.request({ window: 'stranger' }, 'overlay:get-status')).rejects.toThrow(
    'Unexpected sender',
  );
  expect(await channels.request('main', 'guide:preview-get')).toBeNull();
  expect(await channels.request('toolbar', 'overlay:system-alert', {})).toBe(false);
  expect(calls).not.toHaveBeenCalled();
});
