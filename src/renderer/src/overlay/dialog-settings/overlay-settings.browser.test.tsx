import type { ReactNode } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../overlay.css';
import type { OverlayBridge } from '@/bridge/api';
import type { OverlayStatus } from '@/shared/overlay/overlay';
import { openOverlayBridge, SHOWN_STATUS } from '../../../../../tests/support/overlay-bridge';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import { FollowOverlayStatus } from '../../hud/window-listeners';
import { TooltipProvider } from '../../ui/flat/tooltip';
import { AppearanceSettings } from './appearance-settings';
import { FarmingSettings } from './farming-settings';
import { MeterSettings } from './meter-settings';
import { CardBackgroundRows } from './percent-rows';
import { OverlayShortcutSettings } from './shortcut-settings';
import { TimerSettings } from './timer-settings';
import { ToolbarSettings } from './toolbar-settings';

const RESOURCES = { odyle: { base: 5, charged: 0 }, shugoKeys: null, readAt: 1 };

const KEYS = {
  meter: 'bv-overlay:damage-meter-preferences',
  meterLook: 'bv-overlay:damage-meter-appearance',
  toolbarLook: 'bv-overlay:toolbar-appearance',
  farming: 'bv-overlay:farming-preferences',
  look: 'bv-overlay:accessibility',
  alerts: 'bv-overlay:timer-alerts',
  hidden: 'bv-overlay:toolbar-hidden',
};

/** Another window has changed it. */
function store(key: keyof typeof KEYS, value: object | null) {
  if (value) localStorage.setItem(KEYS[key], JSON.stringify(value));
  else localStorage.removeItem(KEYS[key]);
  window.dispatchEvent(new StorageEvent('storage', { key: KEYS[key] }));
}

const stored = (key: keyof typeof KEYS) => JSON.parse(localStorage.getItem(KEYS[key]) ?? 'null');

beforeEach(async () => {
  await page.viewport(800, 900);
  for (const key of Object.keys(KEYS)) store(key as keyof typeof KEYS, null);
});

async function show(children: ReactNode, answers: Partial<OverlayBridge> = {}) {
  const opened = openOverlayBridge({
    getAion2Meter: vi.fn(async () => ({ resources: RESOURCES }) as never),
    ...answers,
  });
  await render(
    openPageBackend().around(
      <TooltipProvider>
        <FollowOverlayStatus />
        <div data-overlay-dense="">{children}</div>
      </TooltipProvider>,
    ),
  );
  return {
    ...opened,
    change: (change: Partial<OverlayStatus>) =>
      opened.push('onStatus', { ...SHOWN_STATUS, ...change }),
  };
}

const pill = (rail: string, name: string) =>
  page.getByRole('group', { name: rail, exact: true }).getByRole('button', { name, exact: true });
const button = (name: string) => page.getByRole('button', { name, exact: true });
const slider = (name: string) => page.getByRole('slider', { name, exact: true });
const toggle = (name: string) => page.getByRole('switch', { name, exact: true });

async function press(target: ReturnType<typeof slider>, keys: string) {
  (target.element() as HTMLElement).focus();
  await userEvent.keyboard(keys);
}

test('a meter that hides waits anew, one that changes its manner goes on waiting', async () => {
  await show(<MeterSettings dockable />);
  const options = page.getByRole('group', { name: 'After combat options' });
  await expect.element(pill('After combat', 'Stay')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(options).not.toBeInTheDocument();

  await pill('After combat', 'Hide').click();
  expect(stored('meter')).toMatchObject({ afterCombat: 'hide', autoHideSeconds: 10 });
  await pill('Wait', '30 s').click();
  await expect.element(toggle('Show on hover')).toBeVisible();
  await pill('After combat', 'Fade').click();
  expect(stored('meter')).toMatchObject({ afterCombat: 'fade', autoHideSeconds: 30 });
  await expect.element(slider('Faded to')).toHaveValue('25');
  await expect.element(toggle('Show on hover')).not.toBeInTheDocument();
  await pill('After combat', 'Stay').click();
  await pill('After combat', 'Hide').click();
  expect(stored('meter')).toMatchObject({ autoHideSeconds: 10 });
});

test('a docked meter leaves its background to the toolbar, also when it is reset', async () => {
  store('meterLook', { width: 400, opacity: 80, barOpacity: 50 });
  store('meter', { barColor: 'accent', focusMode: true });
  await show(<MeterSettings dockable />);
  await expect.element(page.getByText(/^Updated \d/)).toBeVisible();
  await expect.element(slider('Meter background opacity')).toHaveValue('80');
  await pill('Placement', 'Docked').click();
  await expect.element(slider('Meter background opacity')).not.toBeInTheDocument();
  await expect.element(toggle('Lock position')).not.toBeInTheDocument();
  await button('Reset bars and window').click();
  expect(stored('meterLook')).toMatchObject({ width: 320, opacity: 80, barOpacity: 70 });
  expect(stored('meter')).toMatchObject({ barColor: 'class', focusMode: true });

  // The meter's own window puts it back.
  store('toolbarLook', { meterDock: 'floating' });
  await button('Reset bars and window').click();
  expect(stored('meterLook')).toMatchObject({ opacity: 35, titleOpacity: null });
});

test('practice fights can only be chosen where not every fight is saved', async () => {
  const saved = {
    onChange: vi.fn(),
    saveTrainingDummyFights: false,
    onSaveTrainingDummyFightsChange: vi.fn(),
  };
  await show(<MeterSettings dockable={false} savedFights={{ ...saved, value: 'all' }} />);
  await expect.element(page.getByRole('group', { name: 'Placement' })).not.toBeInTheDocument();
  await expect.element(toggle('Save training dummy fights')).toBeChecked();
  await expect.element(toggle('Save training dummy fights')).toBeDisabled();
  await pill('Save fights', 'Bosses only').click();
  expect(saved.onChange).toHaveBeenCalledExactlyOnceWith('bosses');
  await expect.element(toggle('Publish boss fights')).toBeVisible();
});

test('the title bar follows the background until it is moved', async () => {
  const onChange = vi.fn();
  const rows = (titleOpacity: number | null) => (
    <CardBackgroundRows
      surface="Card"
      appearance={{ opacity: 35, titleOpacity }}
      onChange={onChange}
    />
  );
  const { rerender } = await render(rows(null));
  const title = slider('Card title bar opacity');
  await expect.element(title).toHaveValue('35');
  await expect.element(title).toHaveAccessibleDescription('Follows Background until you move it.');
  await press(title, '{ArrowRight}');
  expect(onChange).toHaveBeenLastCalledWith({ titleOpacity: 40 });
  await rerender(rows(35));
  await button('Follow Background again').click();
  expect(onChange).toHaveBeenLastCalledWith({ titleOpacity: null });
  await expect.element(title).toHaveFocus();
});

test('windows change their size when the slider is let go, the toolbar at once', async () => {
  await show(<AppearanceSettings />);
  await expect.element(button('Reset sizes')).toBeDisabled();
  await press(slider('Window size'), '{ArrowRight>3}');
  await expect.element(slider('Window size')).toHaveValue('115');
  expect(stored('look')).toBeNull();
  await userEvent.keyboard('{/ArrowRight}');
  expect(stored('look').sizes).toMatchObject({ windows: 115, toolbar: 100 });
  await press(slider('Toolbar size'), '{ArrowRight>}');
  expect(stored('look').sizes).toMatchObject({ windows: 115, toolbar: 105 });
  await userEvent.keyboard('{/ArrowRight}');

  store('toolbarLook', { meterDock: 'docked' });
  await expect.element(slider('Damage meter size')).toBeDisabled();
  await expect
    .element(slider('Damage meter size'))
    .toHaveAttribute('aria-valuetext', '100 percent, saved value');
  await button('Adjust Toolbar size').click();
  await expect.element(slider('Toolbar size')).toHaveFocus();
  await button('Reset sizes').click();
  expect(stored('look').sizes).toMatchObject({ windows: 100, toolbar: 100 });
  await button('Rose').click();
  expect(stored('look').accent).toBe('rose');
});

test('a toolbar takes the meter that hangs on it along', async () => {
  const hideAion2Meter = vi.fn().mockRejectedValue(new Error('signed out'));
  const addon = { id: 'wow-forever', title: 'WoW Forever' };
  const { bridge, change } = await show(<ToolbarSettings addon={addon} />, { hideAion2Meter });
  const shown = toggle('Show toolbar');
  await expect.element(shown).toHaveAccessibleDescription(/or Ctrl \+ Shift \+ G brings it back/);
  change({ hotkeyAvailable: false });
  await expect.element(shown).toHaveAccessibleDescription(/This switch brings it back/);
  await shown.click();
  expect(hideAion2Meter).not.toHaveBeenCalled();
  await shown.click();
  store('toolbarLook', { meterDock: 'docked', opacity: 60 });
  await shown.click();
  expect(hideAion2Meter).toHaveBeenCalledOnce();
  expect(stored('hidden')).toBe(true);

  await button('Reset toolbar appearance').click();
  expect(stored('toolbarLook')).toMatchObject({ meterDock: 'docked', opacity: 35 });
  await button('Open addon settings in the app').click();
  expect(bridge.openInApp).toHaveBeenCalledExactlyOnceWith({ kind: 'addons' });
});

test('farming leads to the key that opens it', async () => {
  const onNavigate = vi.fn();
  store('farming', { afterLoot: 'fade' });
  const { change } = await show(<FarmingSettings onNavigate={onNavigate} />);
  await expect.element(pill('After loot', 'Stay')).toHaveAttribute('aria-pressed', 'true');
  await pill('After loot', 'Fade').click();
  expect(stored('farming')).toMatchObject({ afterLoot: 'fade', autoHideSeconds: 10 });
  await button('Shortcuts').click();
  expect(onNavigate).toHaveBeenCalledExactlyOnceWith({ tab: 'settings', category: 'shortcuts' });
  // A desktop that gives applications no keys.
  change({ petHuntingHotkeyAvailable: null });
  await expect.element(button('Shortcuts')).not.toBeInTheDocument();
});

test('a key is recorded, and its line says what became of it', async () => {
  const { bridge, change } = await show(<OverlayShortcutSettings panel />);
  await expect.element(page.getByText('Ctrl + Shift + G')).toBeVisible();
  await button('Reset Total hotkey: not set. Click to change.').click();
  await userEvent.keyboard('{Control>}{Shift>}r{/Shift}{/Control}');
  expect(bridge.updateSettings).toHaveBeenCalledExactlyOnceWith({
    meterResetHotkey: 'Control+Shift+R',
  });

  const { settings } = SHOWN_STATUS;
  change({
    settings: { ...settings, meterHotkey: settings.hotkey, meterResetHotkey: 'Control+Shift+R' },
    meterHotkeyAvailable: false,
    meterResetHotkeyAvailable: false,
  });
  await expect
    .element(page.getByRole('status').first())
    .toHaveTextContent('Not registered: it is the same key as the panel.');
  await expect.element(page.getByText('Key unavailable. Pick another.')).toBeVisible();
  change({ settings: { ...settings, petHuntingHotkey: settings.appHotkey } });
  await expect.element(page.getByText('This key no longer shows or hides Brevane.')).toBeVisible();
  change({ settings: { ...settings, damageMeter: false } });
  await expect.element(page.getByText('Off while damage tracking is off.')).toBeVisible();

  change({ hotkeyAvailable: false, panelToggleCommand: 'brevane --toggle-overlay' });
  await expect.element(page.getByText(/to run: brevane --toggle-overlay$/)).toBeVisible();
  change({ meterHotkeyAvailable: null, petHuntingHotkeyAvailable: null });
  await expect.element(page.getByText('Show or hide the damage meter')).not.toBeInTheDocument();
  await expect.element(page.getByText('Open Farming on Pets')).not.toBeInTheDocument();
});

test('timer alerts: shared, of one boss, and snoozed', async () => {
  const observation = {
    identity: { name: 'Mira', serverId: 1301, classId: null },
    source: 'entry',
    playSessionId: 'one',
    observedAt: 1,
  };
  await show(<TimerSettings />, { characterObservation: vi.fn(async () => observation as never) });
  await page.getByRole('combobox', { name: 'Timer region' }).selectOptions('Korea');
  await expect.element(toggle('Argo, the Spirit King')).not.toBeInTheDocument();
  await page.getByRole('combobox', { name: 'Timer region' }).selectOptions('Europe');
  await expect.element(toggle('Argo, the Spirit King')).toBeChecked();

  await pill('Alert lead times', '1 min').click();
  await pill('Timer alert sound', 'Off').click();
  await expect.element(button('Preview sound')).toBeDisabled();
  expect(stored('alerts')).toMatchObject({ leadMinutes: [1, 10], sound: 'off' });

  await button('3h').click();
  await expect.element(page.getByText(/^Snoozed until \d/)).toBeVisible();
  await button('Resume alerts').click();
  await expect.element(button('3h')).toBeVisible();

  const boss = 'Eternal Gartua · Lv 51';
  await expect.element(page.getByRole('region', { name: 'Field bosses on Siel' })).toBeVisible();
  await toggle(boss).click();
  const settings = page.getByText('Shared settings · Alerts off').first();
  await settings.click();
  await pill(`${boss} sound`, 'Bell').click();
  await expect.element(page.getByText('Individual settings · Alerts off')).toBeVisible();
  expect(stored('alerts').fieldBossOverrides).toEqual({
    2101074: { atStart: false, leadMinutes: [1, 10], sound: 'bell' },
  });
  await button('Use shared settings').click();
  expect(stored('alerts').fieldBossOverrides).toEqual({});
});
