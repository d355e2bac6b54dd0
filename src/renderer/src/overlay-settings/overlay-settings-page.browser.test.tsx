import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import { UNSUPPORTED_METER_SETUP } from '@/shared/capture/meter-setup';
import { EMPTY_METER_STATUS } from '@/shared/fights/aion2-meter-status';
import {
  DEFAULT_OVERLAY_SETTINGS,
  gameFeatures,
  type OverlaySettings,
  type OverlayStatus,
} from '@/shared/overlay/overlay';
import { setToolbarHidden } from '../hud/use-toolbar-hidden';
import { BvDamageMeterAccess } from './damage-meter-access';
import { OverlaySettingsPage } from './overlay-settings-page';
import { overlaySummary } from './overlay-summary';

const playAlertSound = vi.hoisted(() => vi.fn());
vi.mock('../ui/alert-sound', () => ({ playAlertSound }));

const PLAIN = {
  alertsArranging: false,
  appHotkeyAvailable: true,
  farmingHotkeyAvailable: null,
  hotkeyAvailable: true,
  meterHotkeyAvailable: true,
  meterResetHotkeyAvailable: null,
  panelToggleCommand: null,
  petHuntingHotkeyAvailable: true,
  runningGame: null,
  visible: false,
  settings: DEFAULT_OVERLAY_SETTINGS,
} as Partial<OverlayStatus> as OverlayStatus;

let status = PLAIN;
let push = (_status: OverlayStatus) => {};

const bridge = {
  platform: 'win32',
  getVersion: async () => '1.0.0',
  getMeterSetup: async () => UNSUPPORTED_METER_SETUP,
  onMeterSetup: () => () => {},
  getNpcapInstall: async () => ({ phase: 'idle' }),
  onNpcapInstall: () => () => {},
  getOverlayStatus: vi.fn(async () => status),
  onOverlayStatus(listener: typeof push) {
    push = listener;
    return () => {};
  },
  updateOverlaySettings: vi.fn(async (_change: Partial<OverlaySettings>) => status),
  arrangeOverlayAlerts: vi.fn(),
  runningApps: vi.fn(),
  getAion2Meter: async () => EMPTY_METER_STATUS,
  onAion2Meter: () => () => {},
};

window.bvVantor = bridge as unknown as VantorBridge;

const changes = () => bridge.updateOverlaySettings.mock.calls.map(([change]) => change);

beforeEach(() => {
  vi.clearAllMocks();
  bridge.platform = 'win32';
  status = PLAIN;
});

async function show(settings: Partial<OverlaySettings> = {}, game: string | null = null) {
  status = { ...PLAIN, settings: { ...DEFAULT_OVERLAY_SETTINGS, ...settings } };
  // The page has asked only once, in its first test.
  push(status);
  const view = await render(
    <QueryClientProvider client={new QueryClient()}>
      <OverlaySettingsPage features={gameFeatures(game)} includeDamageHud={false} />
    </QueryClientProvider>,
  );
  await expect.element(page.getByRole('heading', { name: 'When it shows' })).toBeVisible();
  return view;
}

test('two changes in a row send only what each of them changed', async () => {
  await show();
  await page.getByRole('radio', { name: 'Always' }).click();
  await page.getByRole('switch', { name: 'Desktop notifications' }).click();
  await page.getByRole('radio', { name: 'Top left' }).click();
  expect(changes()).toEqual([
    { mode: 'always' },
    { systemNotifications: false },
    { alertPosition: 'top-left', alertOffset: null },
  ]);
  // Only the main process changes what is shown.
  await expect.element(page.getByRole('radio', { name: 'In game' })).toBeChecked();
  push({ ...PLAIN, settings: { ...DEFAULT_OVERLAY_SETTINGS, mode: 'always' } });
  await expect.element(page.getByRole('radio', { name: 'Always' })).toBeChecked();
});

test('nothing is said to show over a game while nobody is signed in', () => {
  const playing = { ...PLAIN, runningGame: 'Aion 2' };
  expect(overlaySummary(playing)).toMatchObject({ title: 'On', active: true });
  expect(overlaySummary(playing, false)).toMatchObject({ active: false });
});

test('who always wants the overlay reads where it shows', () => {
  const settings = { ...DEFAULT_OVERLAY_SETTINGS, mode: 'always' as const };
  const detail = (status: Partial<OverlayStatus>) =>
    overlaySummary({ ...PLAIN, settings, ...status }).detail;
  expect(detail({})).toBe('Over any app');
  // It makes room for other programs then.
  expect(detail({ runningGame: 'Aion 2' })).toBe('Over Aion 2');
  const everywhere = { ...settings, onlyAboveGame: false };
  expect(detail({ runningGame: 'Aion 2', settings: everywhere })).toBe('Over any app');
  bridge.platform = 'linux';
  expect(detail({ runningGame: 'Aion 2' })).toBe('Over any app');
});

test('a volume is sent and heard once the slider is let go', async () => {
  await show();
  const slider = page.getByRole('slider', { name: 'Alert volume' });
  (slider.element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowRight>}');
  await expect.element(page.getByText('65%')).toBeVisible();
  expect(changes()).toEqual([]);
  await userEvent.keyboard('{/ArrowRight}');
  expect(changes()).toEqual([{ alertVolume: 65 }]);
  expect(playAlertSound.mock.calls).toEqual([['chime', 65]]);
  await expect.element(page.getByText('60%')).toBeVisible();

  // Moved there and back, it goes on following the settings.
  await userEvent.keyboard('{ArrowRight>}{ArrowLeft}{/ArrowRight}');
  push({ ...PLAIN, settings: { ...DEFAULT_OVERLAY_SETTINGS, alertVolume: 40 } });
  await expect.element(page.getByText('40%')).toBeVisible();
  expect(changes()).toHaveLength(1);
});

test('a chosen sound is played at once, and silence has no volume', async () => {
  await show();
  const sound = page.getByRole('combobox', { name: 'Alert sound' });
  await sound.selectOptions('Bell');
  expect(changes()).toEqual([{ alertSound: 'bell' }]);
  expect(playAlertSound.mock.calls).toEqual([['bell', 60]]);
  push({ ...PLAIN, settings: { ...DEFAULT_OVERLAY_SETTINGS, alertSound: 'off' } });
  await expect.element(page.getByRole('slider')).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: 'Play alert sound' })).toBeDisabled();
});

test('a game is added from what runs', async () => {
  bridge.runningApps.mockResolvedValueOnce([
    { processName: 'MOON.exe', label: 'Moon', likelyGame: true },
    { processName: 'Star.exe', label: 'Starfall', likelyGame: true },
    { processName: 'editor', label: 'Editor', likelyGame: false },
  ]);
  const moon = { processName: 'moon.exe', label: 'Moon' };
  await show({ games: [moon] });
  await page.getByRole('button', { name: 'Add a game' }).click();
  const search = page.getByRole('textbox', { name: 'Find your game' });
  await expect.element(search).toHaveFocus();
  await expect.element(page.getByRole('button', { name: /Editor/ })).toBeVisible();
  expect(page.getByRole('button', { name: /MOON/ }).elements()).toEqual([]);
  await search.fill(' STAR ');
  await expect.element(page.getByRole('button', { name: /Editor/ })).not.toBeInTheDocument();
  await page.getByRole('button', { name: /Starfall/ }).click();
  expect(changes()).toEqual([{ games: [moon, { processName: 'Star.exe', label: 'Starfall' }] }]);
  await expect.element(search).not.toBeInTheDocument();

  bridge.runningApps.mockRejectedValueOnce(new Error('no process list'));
  await page.getByRole('button', { name: 'Add a game' }).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent("Couldn't list running apps.");
  await userEvent.keyboard('{Escape}');
  await page.getByRole('button', { name: 'Remove Moon' }).click();
  expect(changes().at(-1)).toEqual({ games: [] });
});

test.each([
  ['win32', null, ['AION 2 damage HUD', 'AION 2 Farming'], false],
  ['win32', 'aion2', ['AION 2 damage HUD', 'AION 2 Farming'], true],
  ['darwin', 'aion2', ['AION 2 damage HUD'], false],
])('on %s, for %s: %j is shown: %s', async (platform, game, headings, shown) => {
  bridge.platform = platform;
  await show({}, game);
  for (const name of headings) {
    expect(page.getByRole('heading', { name }).elements()).toHaveLength(shown ? 1 : 0);
  }
  const background = page.getByRole('switch', { name: 'Keep running in the background' });
  expect(background.elements()).toHaveLength(platform === 'win32' ? 1 : 0);
});

test.each([
  [{ damageMeter: false }, 'Turn on damage tracking above.', 1],
  // The fights' row says so, too.
  [{ mode: 'off' }, 'Turn the overlay on to open it', 2],
] as const)('with %j, the HUD tells why it is off', async (settings, reason, rows) => {
  status = { ...PLAIN, settings: { ...DEFAULT_OVERLAY_SETTINGS, ...settings } };
  push(status);
  await render(<BvDamageMeterAccess version="1.0.0" />);
  await expect.poll(() => page.getByText(reason).elements()).toHaveLength(rows);
});

test('a hidden toolbar can be brought back', async () => {
  setToolbarHidden(true);
  await show();
  await expect.element(page.getByText(/^Hidden with its X\. Ctrl \+ Shift \+ G/)).toBeVisible();
  const toolbar = page.getByRole('switch', { name: 'Show toolbar' });
  await toolbar.click();
  await expect.element(toolbar).not.toBeInTheDocument();
  expect(localStorage.getItem('bv-overlay:toolbar-hidden')).toBe(null);
});
