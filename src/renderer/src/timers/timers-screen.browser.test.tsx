import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../overlay/overlay.css';
import type { CharacterObservation } from '@/shared/channels/account';
import type { OwnFieldBossMap } from '@/shared/readings/aion2-field-boss-map';
import { openOverlayBridge } from '../../../../tests/support/overlay-bridge';
import { openPageBackend } from '../../../../tests/support/page-backend';
import { TooltipProvider } from '../ui/flat/tooltip';
import { chooseTimerRegion } from './event-timer-choices';
import { type RespawnStatus, respawnStatus } from './field-bosses/respawn-status';
import { occurrenceCountdown } from './occurrence-countdown';
import { timerAlertPreferences, updateTimerAlertPreferences } from './timer-alert-preferences';
import { alertTimingSummary, TimersScreen } from './timers-screen';

const MINUTE = 60_000;
const RESPAWNS = 'aion2FieldBosses/respawns:serverRespawns';
const { bridge, push } = openOverlayBridge();

beforeEach(() => {
  chooseTimerRegion('eu');
  updateTimerAlertPreferences(timerAlertPreferences(null));
  vi.clearAllMocks();
});

async function openScreen(category: string, signedIn = true) {
  const backend = openPageBackend();
  const onCategory = vi.fn();
  await render(
    backend.around(
      <TooltipProvider>
        <TimersScreen category={category} onCategory={onCategory} signedIn={signedIn} />
      </TooltipProvider>,
    ),
  );
  return { backend, onCategory };
}

const button = (name: string) => page.getByRole('button', { name, exact: true });

test('a category shows its events, their alerts and the way to another', async () => {
  const { onCategory } = await openScreen('unknown');
  await expect.element(button('Shugo')).toHaveAttribute('aria-pressed', 'true');
  await expect
    .poll(() => page.getByRole('region', { name: 'Shugo Festival' }).getByRole('listitem').all())
    .toHaveLength(5);
  const bell = button('Alerts for Shugo Festival');
  await bell.click();
  await expect.element(bell).toHaveAttribute('aria-pressed', 'true');
  await button('Field').click();
  expect(onCategory).toHaveBeenCalledWith('field-bosses');
  await button('Europe').click();
  expect(bridge.showFights).toHaveBeenCalledWith({ tab: 'settings', category: 'timers' });
});

test('the bar tells whether alerts come, and changes it', async () => {
  await openScreen('bosses');
  await expect.element(page.getByText('10 min before')).toBeVisible();
  await button('Snooze 1h').click();
  await expect.element(page.getByText(/^Snoozed until /)).toBeVisible();
  await button('Resume').click();
  updateTimerAlertPreferences({ enabled: false });
  await expect.element(page.getByText('Alerts are off')).toBeVisible();
  await button('Turn on').click();
  updateTimerAlertPreferences({ leadMinutes: [] });
  await expect.element(page.getByText('No alert time chosen')).toBeVisible();
  await expect.element(button('Snooze 1h')).not.toBeInTheDocument();
});

function seeCharacter(serverId: number | null) {
  const identity = { serverId };
  push('onCharacterObservation', { playSessionId: 'p1', identity } as CharacterObservation);
}

test('respawns need an account, a character and a Global server', async () => {
  seeCharacter(null);
  await openScreen('field-bosses', false);
  await expect.element(page.getByText('Sign in to see field boss respawns.')).toBeVisible();
  await openScreen('field-bosses');
  await expect.element(page.getByText(/^Field boss respawns appear once/)).toBeVisible();
  seeCharacter(9999);
  await expect.element(page.getByText(/cover Global servers only/)).toBeVisible();
});

test('what the own map has shown is there without the backend', async () => {
  seeCharacter(null);
  push('onFieldBossMap', null);
  const { backend } = await openScreen('field-bosses');
  const list = page.getByRole('list', { name: /^Field bosses on / });

  const recover = backend.fail(RESPAWNS);
  seeCharacter(1301);
  await expect.element(page.getByText(/could not load/)).toBeVisible();
  const now = Date.now();
  push('onFieldBossMap', {
    serverId: 1301,
    playSessionId: 'p1',
    bosses: [{ bossCode: 2_100_050, respawnAt: now + 20 * MINUTE, seenAt: now }],
  } as OwnFieldBossMap);
  await expect.element(list.getByRole('listitem').first()).toHaveTextContent(/Kernon.*back in/);
  await expect.element(page.getByText('Next respawn')).toBeVisible();
  recover();
  await expect.poll(() => list.getByRole('listitem').all().length).toBeGreaterThan(20);
});

const NOON = new Date(2026, 8, 1, 12).getTime();
const boss = { faction: 'elyos', name: 'K', level: 45, respawnMinutes: 30, worldMapId: 1 } as const;
const known = { boss, bossCode: 1, respawnAt: null, killedAt: null, seenAt: null };

test.each<[object, RespawnStatus['tone'], string, RegExp | undefined]>([
  [{}, 'unknown', 'not seen yet', undefined],
  [{ respawnAt: NOON + MINUTE }, 'coming', 'back in 1m 00s', /^Back at .*, by the in-game map\.$/],
  [{ respawnAt: NOON, seenAt: NOON }, 'up', 'up', /^Up since .*, by your in-game map at /],
  [
    { respawnAt: NOON + MINUTE, killedAt: NOON - MINUTE },
    'coming',
    'back in 1m 00s',
    /^Killed today at .*\. Back around .* your time\.$/,
  ],
  [
    { respawnAt: NOON, killedAt: NOON - MINUTE },
    'up',
    'should be up',
    /nobody has reported a kill/,
  ],
])('a boss with %j', (fields, tone, text, tip) => {
  const status = respawnStatus({ ...known, ...fields }, NOON);
  expect(status).toMatchObject({ tone, text });
  if (tip) expect(status.tip).toMatch(tip);
});

const window = { start: NOON, end: NOON + 60 * MINUTE };

test.each([
  [-5, 'upcoming', 'Next up', '5:00', 'in 5m 00s'],
  [4, 'live', 'Open now', '6:00', 'entry closes in 6m 00s'],
  [10, 'closed', 'Entry closed', '50:00', 'ends in 50m 00s'],
])('a rift %d minutes after its start', (minutes, tone, status, clock, label) => {
  expect(occurrenceCountdown('spacetime-rift', window, NOON + minutes * MINUTE)).toMatchObject({
    tone,
    status,
    clock,
    label,
  });
});

test.each([
  [[1, 5, 10], false, '1, 5 and 10 min before'],
  [[10], true, '10 min before and at the start'],
  [[], true, 'At the start'],
  [[], false, 'No alert time chosen'],
])('alerts at %j and at the start: %s', (leads, atStart, summary) => {
  expect(alertTimingSummary(leads, atStart)).toBe(summary);
});
