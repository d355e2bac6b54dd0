import { app, BrowserWindow } from 'electron';
import { shellState } from 'stand-ins/shell/desktop/shell-state';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { createFacts, type Front } from '@/main/overlay/facts';
import { DEFAULT_OVERLAY_SETTINGS, type OverlaySettings } from '@/shared/overlay/overlay';
import { openShell, testPages } from '../../../../tests/support/shell-windows';
import { createHotkeys, panelToggleCommand } from './hotkeys';

vi.mock('electron', async () => {
  await import('../../../../tests/support/shell-windows');
  return import('stand-ins/shell/electron');
});

const session = vi.hoisted(() => ({ wayland: false }));
vi.mock('@/main/overlay/windows/compositor', () => ({
  compositorPlacesWindows: () => session.wayland,
}));

beforeAll(() => openShell(app));

beforeEach(() => {
  session.wayland = false;
  shellState.shortcuts.clear();
  shellState.takenShortcuts.clear();
});

let stop = () => {};

afterEach(() => {
  stop();
  for (const window of BrowserWindow.getAllWindows()) window.destroy();
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

const held = () => [...shellState.shortcuts.keys()].sort();
const press = (key: string) => shellState.shortcuts.get(key)?.();

/** An overlay in Aion 2 with a signed-in player. */
function overlay(settings: Partial<OverlaySettings> = {}) {
  const options = {
    togglePanel: vi.fn(),
    toggleFarming: vi.fn(),
    toggleMeter: vi.fn(),
    toggleApp: vi.fn(),
    resetMeterTotal: vi.fn(),
    meterHotkeyAnywhere: false,
  };
  const facts = createFacts({ ...DEFAULT_OVERLAY_SETTINGS, ...settings });
  const aion2 = { id: 'aion2', label: 'Aion 2', pids: [1], source: 'known' } as const;
  facts.change({ user: 'u1', presentGame: { ...aion2, pids: [1] } });
  const hotkeys = createHotkeys(facts, options);
  stop = hotkeys.start();
  const choose = (change: Partial<OverlaySettings>) =>
    facts.change({ settings: { ...facts.now().settings, ...change } });
  const turnTo = (kind: Front['kind']) => facts.change({ front: { kind, window: null } });
  return { facts, options, hotkeys, choose, turnTo };
}

test('each key does its own work', () => {
  const { options, choose } = overlay({
    meterResetHotkey: 'F9',
    farmingHotkey: 'Alt+Command+F',
  });
  expect(held()).toEqual([
    'Alt+Super+F',
    'Control+D',
    'Control+Shift+G',
    'Control+Shift+H',
    'Control+Shift+P',
    'F9',
  ]);
  press('Control+Shift+G');
  expect(options.togglePanel).toHaveBeenCalled();
  press('Control+Shift+H');
  expect(options.toggleApp).toHaveBeenCalled();
  press('Control+D');
  expect(options.toggleMeter).toHaveBeenCalled();
  press('F9');
  expect(options.resetMeterTotal).toHaveBeenCalled();
  press('Alt+Super+F');
  press('Control+Shift+P');
  expect(options.toggleFarming.mock.calls).toEqual([['session'], ['pets']]);

  choose({ mode: 'off' });
  expect(held()).toEqual(['Control+Shift+H']);
  choose({ mode: 'playing' });
  expect(held()).toHaveLength(6);
  stop();
  expect(held()).toEqual([]);
});

test('a key goes where it is wanted now', () => {
  const { facts, options, choose } = overlay();
  // The app gives up the key that the panel takes.
  choose({ hotkey: 'Control+Shift+H', appHotkey: 'F4' });
  press('Control+Shift+H');
  expect(options.togglePanel).toHaveBeenCalled();
  press('F4');
  expect(options.toggleApp).toHaveBeenCalled();
  facts.change({ user: null });
  expect(held()).toEqual(['Control+D', 'Control+Shift+H', 'F4']);
  facts.change({ presentGame: null });
  expect(held()).toEqual(['Control+Shift+H', 'F4']);
});

test('the game keys belong to whatever has the keyboard', () => {
  const { hotkeys, choose, turnTo } = overlay();
  turnTo('other');
  expect(held()).toEqual(['Control+Shift+G', 'Control+Shift+H']);
  // Asked for anew out there, they are only tried.
  choose({ mode: 'off' });
  choose({ mode: 'playing' });
  expect(held()).toEqual(['Control+Shift+G', 'Control+Shift+H']);
  expect(hotkeys.status().meterHotkeyAvailable).toBe(true);
  turnTo('game');
  expect(held()).toContain('Control+D');
});

test('a key that somebody else has is told, and so is one with two uses', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  shellState.takenShortcuts.add('Control+Shift+G');
  const { hotkeys, choose } = overlay({
    meterHotkey: 'F5',
    petHuntingHotkey: 'F5',
    appHotkey: 'Control+Shift+G',
  });
  expect(held()).toEqual([]);
  expect(hotkeys.status()).toEqual({
    hotkeyAvailable: false,
    meterHotkeyAvailable: false,
    petHuntingHotkeyAvailable: false,
    appHotkeyAvailable: false,
    meterResetHotkeyAvailable: null,
    farmingHotkeyAvailable: null,
    panelToggleCommand: null,
  });

  // With the overlay off, its keys are free for the app.
  shellState.takenShortcuts.clear();
  choose({ mode: 'off' });
  expect(held()).toEqual(['Control+Shift+G']);
  expect(hotkeys.workingAppKey()).toBe('Control+Shift+G');
});

test('recording a key frees all of them, until it ends or its page does', async () => {
  const { facts, hotkeys } = overlay();
  const all = held();
  const { game } = facts.now();
  const open = async () => {
    const window = new BrowserWindow({ show: false });
    await window.loadFile(testPages.rendererFile);
    return window;
  };
  const settings = await open();
  const dialog = await open();

  hotkeys.setRecording(true, settings.webContents);
  expect(held()).toEqual([]);
  facts.change({ presentGame: null });
  facts.change({ presentGame: game });
  hotkeys.setRecording(false, dialog.webContents);
  expect(held()).toEqual([]);
  hotkeys.setRecording(false, settings.webContents);
  expect(held()).toEqual(all);

  for (const leave of [() => settings.reload(), () => settings.destroy()]) {
    hotkeys.setRecording(true, settings.webContents);
    expect(held()).toEqual([]);
    leave();
    await vi.waitFor(() => expect(held()).toEqual(all));
  }
});

test('an overlay that ends during a recording leaves no key behind', async () => {
  const { hotkeys } = overlay();
  const page = new BrowserWindow({ show: false });
  hotkeys.setRecording(true, page.webContents);
  const ended = new Promise<void>((resolve) => page.webContents.once('destroyed', () => resolve()));
  page.destroy();
  stop();
  await ended;
  await Promise.resolve();
  expect(held()).toEqual([]);
});

test('a desktop that keeps the keys gets a command for the panel', () => {
  session.wayland = true;
  vi.stubEnv('APPIMAGE', "/home/mira/My games/it's.AppImage");
  const { hotkeys } = overlay();
  expect(held()).toEqual([]);
  expect(hotkeys.status()).toMatchObject({
    hotkeyAvailable: false,
    appHotkeyAvailable: null,
    meterHotkeyAvailable: null,
    petHuntingHotkeyAvailable: null,
    panelToggleCommand: "'/home/mira/My games/it'\\''s.AppImage' --toggle-overlay",
  });
  vi.stubEnv('APPIMAGE', '/opt/brevane');
  expect(panelToggleCommand()).toBe('/opt/brevane --toggle-overlay');
});
