import { app, BrowserWindow } from 'electron';
import { shellState } from 'stand-ins/shell/electron';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import {
  type OverlayOperations,
  type OverlayOptions,
  overlayState,
} from '@/main/overlay/overlay-state';
import { createFarmingWindow } from '@/main/overlay/widgets/farming-window';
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

afterEach(() => {
  for (const window of BrowserWindow.getAllWindows()) window.destroy();
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

const held = () => [...shellState.shortcuts.keys()].sort();
const press = (key: string) => shellState.shortcuts.get(key)?.();

/** An overlay in Aion 2 with a signed-in player. */
function overlay(settings: Partial<OverlaySettings> = {}) {
  const options = {
    toggleMeter: vi.fn(),
    toggleApp: vi.fn(),
    resetMeterTotal: vi.fn(),
    meterHotkeyAnywhere: false,
    sessionUser: () => 'u1',
  };
  const state = overlayState(options as unknown as OverlayOptions, {
    ...DEFAULT_OVERLAY_SETTINGS,
    ...settings,
  });
  state.game = { id: 'aion2', label: 'Aion 2', pids: [1], source: 'known' };
  state.started = true;
  const keyboard = { game: true };
  const operations = {
    apply: vi.fn(),
    publishStatus: vi.fn(),
    readForeground: vi.fn(),
    gameHasKeyboard: () => keyboard.game,
    togglePanel: vi.fn(),
  } as unknown as OverlayOperations;
  Object.assign(operations, createFarmingWindow(state, operations));
  const hotkeys = createHotkeys(state, operations);
  hotkeys.registerHotkey();
  hotkeys.registerAppHotkey();
  return { state, options, operations, hotkeys, keyboard };
}

test('each key does its own work', () => {
  const { state, options, operations, hotkeys } = overlay({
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
  expect(operations.togglePanel).toHaveBeenCalled();
  press('Control+Shift+H');
  expect(options.toggleApp).toHaveBeenCalled();
  press('Control+D');
  expect(options.toggleMeter).toHaveBeenCalled();
  press('F9');
  expect(options.resetMeterTotal).toHaveBeenCalled();
  press('Alt+Super+F');
  expect(state).toMatchObject({ farmingOpen: true, farmingTab: 'session' });
  press('Control+Shift+P');
  expect(state).toMatchObject({ farmingOpen: true, farmingTab: 'pets' });
  press('Control+Shift+P');
  expect(state).toMatchObject({ farmingOpen: false, farmingTab: 'pets' });

  hotkeys.unregisterHotkey();
  hotkeys.disposeAppHotkey();
  expect(held()).toEqual([]);
});

test('the game keys belong to whatever has the keyboard', () => {
  const { hotkeys, keyboard } = overlay();
  keyboard.game = false;
  hotkeys.followKeyboard();
  expect(held()).toEqual(['Control+Shift+G', 'Control+Shift+H']);
  // Asked for anew out there, they are only tried.
  hotkeys.unregisterHotkey();
  hotkeys.registerHotkey();
  expect(held()).toEqual(['Control+Shift+G', 'Control+Shift+H']);
  expect(hotkeys.hotkeyStatus().meterHotkeyAvailable).toBe(true);
  keyboard.game = true;
  hotkeys.followKeyboard();
  expect(held()).toContain('Control+D');
});

test('a key that somebody else has is told, and so is one with two uses', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  shellState.takenShortcuts.add('Control+Shift+G');
  const { state, hotkeys } = overlay({
    meterHotkey: 'F5',
    petHuntingHotkey: 'F5',
    appHotkey: 'Control+Shift+G',
  });
  expect(held()).toEqual([]);
  expect(hotkeys.hotkeyStatus()).toEqual({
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
  state.settings = { ...state.settings, mode: 'off' };
  hotkeys.unregisterHotkey();
  hotkeys.registerAppHotkey();
  expect(held()).toEqual(['Control+Shift+G']);
  expect(hotkeys.workingAppHotkey()).toBe('Control+Shift+G');
});

test('recording a key frees all of them, until it ends or its page does', async () => {
  const { hotkeys } = overlay();
  const all = held();
  const open = async () => {
    const window = new BrowserWindow({ show: false });
    await window.loadFile(testPages.rendererFile);
    return window;
  };
  const settings = await open();
  const dialog = await open();

  hotkeys.setHotkeyRecording(true, settings.webContents);
  expect(held()).toEqual([]);
  hotkeys.registerHotkey();
  hotkeys.setHotkeyRecording(false, dialog.webContents);
  expect(held()).toEqual([]);
  hotkeys.setHotkeyRecording(false, settings.webContents);
  expect(held()).toEqual(all);

  for (const leave of [() => settings.reload(), () => settings.destroy()]) {
    hotkeys.setHotkeyRecording(true, settings.webContents);
    expect(held()).toEqual([]);
    leave();
    await vi.waitFor(() => expect(held()).toEqual(all));
  }
});

test('an overlay that ends during a recording leaves no key behind', async () => {
  const { state, hotkeys } = overlay();
  const page = new BrowserWindow({ show: false });
  hotkeys.setHotkeyRecording(true, page.webContents);
  const ended = new Promise<void>((resolve) => page.webContents.once('destroyed', () => resolve()));
  page.destroy();
  state.started = false;
  await ended;
  await Promise.resolve();
  expect(held()).toEqual([]);
});

test('a desktop that keeps the keys gets a command for the panel', () => {
  session.wayland = true;
  vi.stubEnv('APPIMAGE', "/home/mira/My games/it's.AppImage");
  const { hotkeys } = overlay();
  expect(held()).not.toContain('Control+Shift+H');
  expect(hotkeys.hotkeyStatus()).toMatchObject({
    appHotkeyAvailable: null,
    panelToggleCommand: "'/home/mira/My games/it'\\''s.AppImage' --toggle-overlay",
  });
  vi.stubEnv('APPIMAGE', '/opt/brevane');
  expect(panelToggleCommand()).toBe('/opt/brevane --toggle-overlay');
});
