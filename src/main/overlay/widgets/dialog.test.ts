import { app, BrowserWindow } from 'electron';
import { shellState } from 'stand-ins/shell/electron';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import {
  type OverlayOperations,
  type OverlayOptions,
  overlayState,
} from '@/main/overlay/overlay-state';
import type { WidgetWindow } from '@/main/overlay/windows/widget-window';
import { DEFAULT_OVERLAY_SETTINGS } from '@/shared/overlay/overlay';
import type { SystemAlert } from '@/shared/overlay/overlay-requests';
import { openShell } from '../../../../tests/support/shell-windows';
import { createDialog } from './dialog';

vi.mock('electron', async () => {
  await import('../../../../tests/support/shell-windows');
  return import('stand-ins/shell/electron');
});

beforeAll(() => openShell(app));
beforeEach(() => {
  shellState.notifications = [];
});

function overlay() {
  const player = { user: 'u1' as string | null, startingUp: false, introduced: false };
  const mainWindow = new BrowserWindow({ show: false });
  const options = {
    log: vi.fn(),
    recordFeatureUse: vi.fn(),
    openInApp: vi.fn(),
    sessionUser: () => player.user,
    mainWindow: () => mainWindow,
    introduction: {
      current: () => player.introduced,
      remember(chosen: boolean) {
        player.introduced = chosen;
      },
    },
  };
  const state = overlayState(options as unknown as OverlayOptions, { ...DEFAULT_OVERLAY_SETTINGS });
  state.started = true;
  const widget = { holdKeyboard: vi.fn(), takeFocus: vi.fn(), visible: () => state.fightsOpen };
  state.widgets.set('fights', widget as unknown as WidgetWindow);
  const operations = {
    apply: vi.fn(),
    publishStatus: vi.fn(),
    startingUp: () => player.startingUp,
  };
  const dialog = createDialog(state, operations as unknown as OverlayOperations);
  const outcomes = () => options.log.mock.calls.map(([, fields]) => fields.outcome);
  return { player, mainWindow, options, state, widget, operations, dialog, outcomes };
}

test('the dialog opens where it is of use, and turns to each new request', () => {
  const { player, options, state, widget, operations, dialog, outcomes } = overlay();
  player.user = null;
  dialog.openDialog({ tab: 'fights' });
  expect(state.fightsOpen).toBe(false);
  dialog.openDialog({ tab: 'settings', category: 'meter' });
  expect(state.fightsOpen).toBe(true);
  dialog.closeDialog();
  dialog.closeDialog();

  player.user = 'u1';
  dialog.openDialog({ tab: 'fights' });
  const before = state.dialogRequest;
  dialog.openDialog({ tab: 'fights' });
  expect(state.dialogRequest).toEqual({ tab: 'fights', sequence: before.sequence + 1 });
  expect(operations.publishStatus).toHaveBeenCalledTimes(1);
  expect(widget.takeFocus).toHaveBeenCalledTimes(1);
  expect(options.recordFeatureUse.mock.calls).toEqual([
    [{ feature: 'fights_window', action: 'opened' }],
  ]);

  dialog.closeDialog();
  expect(widget.holdKeyboard).toHaveBeenLastCalledWith(false);
  state.settings = { ...state.settings, mode: 'off' };
  dialog.openDialog({ tab: 'settings' });
  expect(outcomes()).toEqual([
    'refused-signed-out',
    'requested',
    'closed',
    'requested',
    'retargeted',
    'closed',
    'refused-overlay-off',
  ]);
});

test('the introduction comes once, and leaves the game the keyboard', () => {
  const { player, state, widget, dialog } = overlay();
  dialog.introduceOverlay();
  state.game = { id: 'aion2', label: 'Aion 2', pids: [1], source: 'known' };
  player.startingUp = true;
  dialog.introduceOverlay();
  expect(state.fightsOpen).toBe(false);
  player.startingUp = false;
  dialog.introduceOverlay();
  expect(state).toMatchObject({ fightsOpen: true, dialogRequest: { tab: 'start' } });
  expect(widget.holdKeyboard).not.toHaveBeenCalled();
  dialog.closeDialog();
  dialog.introduceOverlay();
  expect(state.fightsOpen).toBe(false);
});

const alert: SystemAlert = {
  notificationId: 'n1',
  title: 'Raid in 15 minutes',
  body: '',
  destination: { kind: 'activity', activityId: 'a1' },
};

test('an alert of the system leads into the app', () => {
  const { options, state, dialog } = overlay();
  state.stage = new BrowserWindow({ show: false });
  const send = vi.spyOn(state.stage.webContents, 'send').mockImplementation(() => {});
  expect(dialog.showSystemAlert(alert)).toBe(true);
  expect(shellState.notifications).toMatchObject([{ title: alert.title, silent: true }]);
  shellState.notifications[0]?.click();
  expect(options.openInApp).toHaveBeenCalledWith(alert.destination);
  expect(send).toHaveBeenCalledWith('overlay:alert-opened', 'n1');
});

test("the system's sound stands in for the app's, and nobody is told twice", () => {
  const { mainWindow, state, dialog } = overlay();
  state.settings = { ...state.settings, alertSound: 'off' };
  dialog.showSystemAlert(alert);
  dialog.showSystemAlert({ ...alert, silent: true });
  expect(shellState.notifications.map(({ silent }) => silent)).toEqual([false, true]);

  mainWindow.show();
  expect(dialog.showSystemAlert(alert)).toBe(false);
  mainWindow.hide();
  state.settings = { ...state.settings, systemNotifications: false };
  expect(dialog.showSystemAlert(alert)).toBe(false);
  expect(shellState.notifications).toHaveLength(2);
});
