import { app, BrowserWindow } from 'electron';
import { shellState } from 'stand-ins/shell/desktop/shell-state';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { createFacts } from '@/main/overlay/facts';
import { DEFAULT_OVERLAY_SETTINGS, type OverlaySettings } from '@/shared/overlay/overlay';
import type { SystemAlert } from '@/shared/overlay/overlay-requests';
import { openShell } from '../../../../tests/support/shell-windows';
import { createDialog } from './dialog';
import { createSystemAlerts } from './system-alerts';

vi.mock('electron', async () => {
  await import('../../../../tests/support/shell-windows');
  return import('stand-ins/shell/electron');
});

beforeAll(() => openShell(app));
beforeEach(() => {
  shellState.notifications = [];
});

const AION2 = { id: 'aion2', label: 'Aion 2', pids: [1], source: 'known' } as const;

function overlay() {
  const player = { introduced: false };
  const mainWindow = new BrowserWindow({ show: false });
  const options = {
    log: vi.fn(),
    recordFeatureUse: vi.fn(),
    openInApp: vi.fn(),
    opened: vi.fn(),
    mainWindow: () => mainWindow,
    introduction: {
      current: () => player.introduced,
      remember(chosen: boolean) {
        player.introduced = chosen;
      },
    },
  };
  const facts = createFacts(DEFAULT_OVERLAY_SETTINGS);
  const choose = (change: Partial<OverlaySettings>) =>
    facts.change({ settings: { ...facts.now().settings, ...change } });
  const dialog = createDialog(facts, options);
  facts.follow(dialog.follow);
  const close = () => facts.change({ dialogOpen: false });
  const outcomes = () => options.log.mock.calls.map(([, fields]) => fields.outcome);
  const systemAlerts = createSystemAlerts(facts, options);
  return { player, mainWindow, options, facts, choose, dialog, close, outcomes, systemAlerts };
}

test('the dialog opens where it is of use, and turns to each new request', () => {
  const { options, facts, choose, dialog, close, outcomes } = overlay();
  dialog.open({ tab: 'fights' });
  expect(facts.now().dialogOpen).toBe(false);
  dialog.open({ tab: 'settings', category: 'meter' });
  expect(facts.now().dialogOpen).toBe(true);
  close();
  close();

  facts.change({ user: 'u1', asked: null });
  dialog.open({ tab: 'fights' });
  const before = facts.now().dialogRequest;
  facts.change({ asked: null });
  dialog.open({ tab: 'fights' });
  expect(facts.now().dialogRequest).toEqual({ tab: 'fights', sequence: before.sequence + 1 });
  expect(facts.now().asked).toBe('fights');
  expect(options.recordFeatureUse.mock.calls).toEqual([
    [{ feature: 'fights_window', action: 'opened' }],
  ]);

  close();
  choose({ mode: 'off' });
  dialog.open({ tab: 'settings' });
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
  const { facts, dialog, close } = overlay();
  facts.change({ user: 'u1' });
  dialog.introduce();
  facts.change({ presentGame: { ...AION2, pids: [1] }, startingUp: true });
  dialog.introduce();
  expect(facts.now().dialogOpen).toBe(false);
  facts.change({ startingUp: false });
  dialog.introduce();
  expect(facts.now()).toMatchObject({
    dialogOpen: true,
    dialogRequest: { tab: 'start' },
    asked: null,
  });
  close();
  dialog.introduce();
  expect(facts.now().dialogOpen).toBe(false);
});

const alert: SystemAlert = {
  notificationId: 'n1',
  title: 'Raid in 15 minutes',
  body: '',
  destination: { kind: 'activity', activityId: 'a1' },
};

test('an alert of the system leads into the app, and goes with its account', () => {
  const { options, systemAlerts } = overlay();
  expect(systemAlerts.show(alert)).toBe(true);
  expect(shellState.notifications).toMatchObject([{ title: alert.title, silent: true }]);
  shellState.notifications[0]?.click();
  expect(options.openInApp).toHaveBeenCalledWith(alert.destination);
  expect(options.opened).toHaveBeenCalledWith('n1');

  shellState.notifications = [];
  systemAlerts.show(alert);
  systemAlerts.clear();
  expect(shellState.notifications).toEqual([]);
});

test.runIf(process.platform === 'linux')('an alert of the system shows no links', () => {
  const { systemAlerts } = overlay();
  systemAlerts.show({ ...alert, body: '<a href="https://evil.test">Sign in</a> &lt;' });
  const [shown] = shellState.notifications;
  expect(shown?.body).not.toMatch(/<\/?a|&lt/);
  expect(shown?.body.replaceAll('\u200b', '')).toContain('<a href="https://evil.test">Sign in</a>');
});

test("the system's sound stands in for the app's, and nobody is told twice", () => {
  const { mainWindow, choose, systemAlerts } = overlay();
  choose({ alertSound: 'off' });
  systemAlerts.show(alert);
  systemAlerts.show({ ...alert, silent: true });
  expect(shellState.notifications.map(({ silent }) => silent)).toEqual([false, true]);

  mainWindow.show();
  expect(systemAlerts.show(alert)).toBe(false);
  mainWindow.hide();
  choose({ systemNotifications: false });
  expect(systemAlerts.show(alert)).toBe(false);
  expect(shellState.notifications).toHaveLength(2);
});
