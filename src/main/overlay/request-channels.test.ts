import { beforeEach, expect, test, vi } from 'vitest';
import type { OverlayWindows } from '@/main/overlay/windows/overlay-windows';
import { OVERLAY_WINDOWS, type OverlayWindow } from '@/shared/channels/channel';
import { DEFAULT_OVERLAY_SETTINGS, type OverlayWidget } from '@/shared/overlay/overlay';
import { testChannels } from '../../../tests/support/channel-tester';
import { createFacts } from './facts';
import type { OverlayParts } from './overlay-parts';
import { registerIpc } from './request-channels';

vi.mock('electron', () => ({ app: { isPackaged: false } }));

const channels = testChannels();
const options = { channels, recordFeatureUse: vi.fn(), openInApp: vi.fn() };
const pageId = (name: OverlayWindow) => OVERLAY_WINDOWS.indexOf(name) + 1;

function fakeWidget(id: OverlayWindow) {
  return { report: vi.fn(), drag: vi.fn(), senderId: () => pageId(id) };
}
const widgets = { meter: fakeWidget('meter'), toolbar: fakeWidget('toolbar') };
const windows = {
  nameOf: (id: number) => OVERLAY_WINDOWS[id - 1] ?? null,
  widget: (id: OverlayWidget) => (widgets as Partial<Record<OverlayWidget, unknown>>)[id],
} as unknown as OverlayWindows;

const facts = createFacts(DEFAULT_OVERLAY_SETTINGS);
const dialog = { open: vi.fn() };
const tools = { open: vi.fn(() => true), setTextScale: vi.fn(), host: vi.fn(), status: vi.fn() };
const status = vi.fn();
const showSystemAlert = vi.fn();
const systemAlerts = { show: showSystemAlert };
const parts = { options, facts, windows, dialog, tools, status, systemAlerts };
registerIpc(parts as unknown as OverlayParts);

beforeEach(() => {
  vi.clearAllMocks();
  facts.change({ settings: DEFAULT_OVERLAY_SETTINGS, user: 'u1', panelOpen: false });
});

test('a page places and drags its own window only', () => {
  const rect = { x: 1, y: 2, width: 3, height: 4 };
  channels.send('toolbar', 'overlay:widget-rect', { widget: 'meter', rect });
  channels.send('toolbar', 'overlay:widget-drag', { widget: 'meter', grab: null });
  channels.send('farming', 'overlay:widget-rect', { widget: 'farming', rect });
  expect(widgets.meter.report).not.toHaveBeenCalled();
  expect(widgets.meter.drag).not.toHaveBeenCalled();

  channels.send('meter', 'overlay:widget-rect', { widget: 'meter', rect, meterDocked: true });
  expect(widgets.meter.report).toHaveBeenCalledWith(rect);
  expect(facts.now().meterDocked).toBe(false);
  channels.send('toolbar', 'overlay:widget-rect', { widget: 'toolbar', rect, meterDocked: true });
  channels.send('meter', 'overlay:widget-rect', { widget: 'meter', rect });
  expect(facts.now().meterDocked).toBe(true);
});

test('the dialog opens on the fights unless the page names a place', () => {
  channels.send('main', 'overlay:fights-show');
  channels.send('main', 'overlay:fights-show', null);
  channels.send('meter', 'overlay:fights-show', { tab: 'settings', category: 'nonsense' });
  channels.send('meter', 'overlay:fights-show', { tab: 'guides', category: 'nonsense' });
  expect(dialog.open.mock.calls).toEqual([[{ tab: 'fights' }], [{ tab: 'guides' }]]);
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

test('the main window tells of what the stage takes for old news', async () => {
  showSystemAlert.mockReturnValue(true);
  const told = (from: 'main' | 'stage', notificationId: string) =>
    channels.request(from, 'overlay:system-alert', {
      notificationId,
      title: 'New activity',
      destination: { kind: 'account' },
    });
  expect(await told('main', 'n1')).toBe(true);
  channels.send('stage', 'overlay:inbox-followed', ['n1', 'n2', 3]);
  expect(await told('main', 'n2')).toBe(true);
  expect(await told('main', 'n3')).toBe(false);
  expect(await told('stage', 'n3')).toBe(true);
});

test('things are arranged where they show, and put back anywhere', () => {
  const arranging = (channel: 'overlay:alerts-arrange' | 'overlay:timers-arrange', on: boolean) => {
    channels.send('fights', channel, on);
    const { alertsArranging, timersArranging } = facts.now();
    return channel === 'overlay:alerts-arrange' ? alertsArranging : timersArranging;
  };
  expect(arranging('overlay:alerts-arrange', true)).toBe(true);
  expect(arranging('overlay:alerts-arrange', false)).toBe(false);
  facts.change({ settings: { ...DEFAULT_OVERLAY_SETTINGS, mode: 'off' } });
  expect(arranging('overlay:alerts-arrange', true)).toBe(false);

  // Timers need a game with a damage meter.
  facts.change({ settings: DEFAULT_OVERLAY_SETTINGS });
  expect(arranging('overlay:timers-arrange', true)).toBe(false);
  const aion2 = { id: 'aion2', label: 'Aion 2', pids: [1], source: 'known' } as const;
  facts.change({ presentGame: { ...aion2, pids: [1] } });
  expect(arranging('overlay:timers-arrange', true)).toBe(true);
  channels.send('fights', 'overlay:timer-windows', []);
  expect(facts.now().timersArranging).toBe(false);
});

test('tools answer their own pages, and the toolbar with its panel open', async () => {
  expect(await channels.request('toolbar', 'overlay:tools-open', '/tools/map')).toBe(false);
  expect(await channels.request('meter', 'overlay:tools-open', '/tools/map')).toBe(false);
  expect(await channels.request('tools', 'overlay:tools-open', 5)).toBe(false);
  expect(tools.open).not.toHaveBeenCalled();
  facts.change({ panelOpen: true });
  await channels.request('toolbar', 'overlay:tools-open', '/tools/map');
  facts.change({ panelOpen: false });
  await channels.request('tools', 'overlay:tools-open', '/tools/map');
  expect(tools.open.mock.calls).toEqual([['/tools/map'], ['/tools/map']]);

  expect(await channels.request('meter', 'overlay:tools-status')).toBeNull();
  await expect(channels.request('tools', 'overlay:tools-opacity', 'half')).rejects.toThrow(
    'Unexpected tools opacity',
  );
  for (const scale of [0.79, 0.8, 2, 2.01, null])
    channels.send('tools', 'overlay:tools-text-scale', scale);
  expect(tools.setTextScale.mock.calls).toEqual([[0.8], [2]]);
});

test('strangers learn nothing', async () => {
  await expect(channels.request({ window: 'stranger' }, 'overlay:get-status')).rejects.toThrow(
    'Unexpected sender',
  );
  expect(await channels.request('main', 'guide:preview-get')).toBeNull();
  expect(await channels.request('toolbar', 'overlay:system-alert', {})).toBe(false);
  expect(status).not.toHaveBeenCalled();
  expect(showSystemAlert).not.toHaveBeenCalled();
});
