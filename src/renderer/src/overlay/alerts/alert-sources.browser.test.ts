import { createElement } from 'react';
import { notifications } from 'stand-ins/backend/world/notifications';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { aion2EventWindows } from '@/shared/aion2-schedules/schedule';
import type { CharacterObservation } from '@/shared/channels/account';
import type { OverlaySettings, OverlayStatus } from '@/shared/overlay/overlay';
import { systemAlert } from '@/shared/overlay/overlay-requests';
import type { HiddenCubeSighting } from '@/shared/readings/hidden-cubes';
import { openOverlayBridge, SHOWN_STATUS } from '../../../../../tests/support/overlay-bridge';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import { backendClient } from '../../backend/page-clients';
import { overlayStatus, PublishFollowedCharacter } from '../../hud/overlay-state';
import { chooseTimerRegion } from '../../timers/event-timer-choices';
import {
  resumeTimerAlerts,
  snoozeTimerAlerts,
  updateTimerAlertPreferences,
} from '../../timers/timer-alert-preferences';
import { clearAll, currentAlertFeed, dismiss, release } from './alert-feed';
import { followHiddenCubes } from './hidden-cube-alerts';
import { followInbox } from './inbox-alerts';
import { fieldBossAlertBody, followEventTimers, timerAlertBody } from './timer-alerts';

const played = vi.hoisted(() => vi.fn());
vi.mock('../../ui/alert-sound', () => ({ playAlertSound: played }));

const showSystemAlert = vi.fn(async () => true);
const { push } = openOverlayBridge({ showSystemAlert });
const stops: (() => void)[] = [];

function status(fields: Partial<OverlayStatus>, settings: Partial<OverlaySettings> = {}) {
  overlayStatus.set({
    ...SHOWN_STATUS,
    ...fields,
    settings: { ...SHOWN_STATUS.settings, ...settings },
  });
}

beforeEach(() => {
  status({});
  vi.clearAllMocks();
});
afterEach(() => {
  for (const stop of stops.splice(0)) stop();
  for (const { id } of currentAlertFeed().shown) release(id);
});

const titles = () =>
  currentAlertFeed()
    .shown.filter(({ leaving }) => !leaving)
    .map(({ title }) => title);

async function openInbox() {
  const backend = openPageBackend();
  const table = backend.table(notifications);
  stops.push(followInbox());
  await expect.poll(() => currentAlertFeed().seeded).toBe(true);
  return {
    table,
    add(title: string, minutesAgo = 0) {
      table.insert({
        id: title,
        accountId: 'mira',
        category: 'activities',
        kind: 'activity_created',
        title,
        body: 'Come along.',
        createdAt: Date.now() - minutesAgo * 60_000,
        readAt: null,
        destination: { kind: 'activity', activityId: 'a1' },
        scope: { characterId: 'aion0', characterName: 'Miravel', guildName: 'Ashen Lanterns' },
      });
    },
  };
}

test('only what comes in from now on is shown, at most three at once', async () => {
  const { add, table } = await openInbox();
  expect(titles()).toEqual([]);
  add('Old', 16);
  for (const title of ['A', 'B', 'C', 'D']) add(title);
  expect(titles()).toEqual(['C', 'B', 'A']);
  expect(played).toHaveBeenCalledWith('chime', 60);

  // Read in another place.
  table.update('A', { readAt: 1 });
  expect(titles()).toEqual(['C', 'B']);
  release('A');
  expect(titles()).toEqual(['C', 'B', 'D']);
  clearAll();
  expect(titles()).toEqual([]);
  await expect.poll(() => table.get('D')?.readAt).toEqual(expect.any(Number));
});

test('while the overlay is hidden, the system tells of them', async () => {
  const { add, table } = await openInbox();
  status({ visible: false });
  showSystemAlert.mockResolvedValueOnce(false);
  await render(createElement(PublishFollowedCharacter, { characterId: 'wow0' }));
  add('Refused');
  add('Shown');
  await expect.poll(() => played).toHaveBeenCalledOnce();
  expect(showSystemAlert).toHaveBeenLastCalledWith({
    notificationId: 'Shown',
    title: 'Shown',
    body: 'Come along.\nMiravel · Ashen Lanterns',
    destination: { kind: 'notifications' },
  });
  push('onAlertOpened', 'Shown');
  await expect.poll(() => table.get('Shown')?.readAt).toEqual(expect.any(Number));

  status({ visible: false }, { systemNotifications: false });
  add('Lost');
  status({});
  expect(showSystemAlert).toHaveBeenCalledTimes(2);
  expect(titles()).toEqual([]);
});

const nearby = {
  kind: 'nearby',
  cubeKey: 'c1',
  seenAt: 600_000,
  createdAt: null,
  fresh: false,
} as const;

test.each<[HiddenCubeSighting, string, string]>([
  [{ ...nearby, fresh: true }, 'Hidden Cube nearby', 'Just appeared · within about 100 m'],
  [{ ...nearby, createdAt: 400_000 }, 'Hidden Cube nearby', 'Up for 3 min · within about 100 m'],
  [
    { ...nearby, createdAt: 700_000 },
    'Hidden Cube nearby',
    'Up under a minute · within about 100 m',
  ],
  [nearby, 'Hidden Cube nearby', 'Somewhere within about 100 m'],
  [
    { kind: 'opened', cubeKey: 'c1', seenAt: 1, opener: 'other' },
    'Hidden Cube taken',
    'Another player opened it',
  ],
  [
    { kind: 'opened', cubeKey: 'c1', seenAt: 1, opener: null },
    'Hidden Cube gone',
    'Someone may have opened it',
  ],
])('%j is told as %s', (sighting, title, body) => {
  stops.push(followHiddenCubes());
  push('onHiddenCube', sighting);
  expect(currentAlertFeed().shown).toMatchObject([{ title, body }]);
});

test('an opened cube takes the place of the one nearby', () => {
  stops.push(followHiddenCubes());
  push('onHiddenCube', nearby);
  push('onHiddenCube', nearby);
  expect(played).toHaveBeenCalledTimes(2);
  push('onHiddenCube', { kind: 'opened', cubeKey: 'c1', seenAt: 1, opener: 'self' });
  expect(titles()).toEqual(['Hidden Cube opened']);
  dismiss('hidden-cube:c1:opened');
  status({ runningGameId: 'wow' });
  push('onHiddenCube', { ...nearby, cubeKey: 'c2' });
  status({}, { mode: 'off' });
  push('onHiddenCube', { ...nearby, cubeKey: 'c2' });
  expect(titles()).toEqual([]);
});

test('the system is told of cubes whatever the game calls them', async () => {
  stops.push(followHiddenCubes());
  status({ visible: false });
  push('onHiddenCube', { ...nearby, cubeKey: 'c'.repeat(64) });
  await expect.poll(() => showSystemAlert).toHaveBeenCalledOnce();
  const [sent] = showSystemAlert.mock.lastCall as unknown[];
  expect(systemAlert(sent)).toMatchObject({ title: 'Hidden Cube nearby', silent: true });
});

test('events and respawns are announced while Aion 2 runs', () => {
  openPageBackend();
  Object.assign(backendClient, {
    connectionState: () => ({ isWebSocketConnected: false, connectionCount: 0 }),
    subscribeToConnectionState: () => () => {},
  });
  const minute = 60_000;
  const [kernon, neikel, kutar] = [2_100_050, 2_100_003, 2_100_040];
  const fieldBosses = [kernon, neikel, kutar];
  chooseTimerRegion('eu');
  updateTimerAlertPreferences({ events: ['watcher-kaira'], fieldBosses });
  const [{ start }] = aion2EventWindows('eu', 'watcher-kaira', Date.now() + 30 * minute, 1) as [
    { start: number },
  ];
  vi.useFakeTimers({ now: start - 10 * minute - 1500 });
  stops.push(() => vi.useRealTimers(), followEventTimers());
  const playSessionId = 'p1';
  push('onCharacterObservation', {
    playSessionId,
    identity: { serverId: 1001 },
  } as CharacterObservation);
  const bosses = fieldBosses.map((bossCode) => ({
    bossCode,
    up: false,
    respawnAt: start + 100,
    seenAt: Date.now(),
  }));
  push('onFieldBossMap', { serverId: 1001, playSessionId, bosses });

  status({ runningGameId: 'wow' });
  vi.advanceTimersByTime(1000);
  status({});
  vi.advanceTimersByTime(1000);
  expect(titles()).toEqual(['Neikel of the East', 'Kernon of the West', 'Watcher Kaira']);
  expect(currentAlertFeed().shown[2]?.context).toBe('AION 2 · Europe');
  vi.advanceTimersByTime(5000);
  expect(played).toHaveBeenCalledOnce();

  // Who wants to hear no more isn't told of what only waits for a place.
  expect(currentAlertFeed().waiting).toMatchObject([{ title: 'Rotten Kutar' }]);
  snoozeTimerAlerts();
  stops.push(resumeTimerAlerts);
  vi.advanceTimersByTime(1000);
  expect(currentAlertFeed().waiting).toEqual([]);
});

const start = new Date(2026, 8, 1, 19).getTime();
const time = (minutes: number) =>
  new Intl.DateTimeFormat('en-US', { hour: '2-digit', minute: '2-digit' }).format(
    start + minutes * 60_000,
  );

test('alerts say when, and how sure that is', () => {
  const event = { id: '', title: '', start, timing: 'Opens in 10 min' };
  const rift = { ...event, event: 'spacetime-rift', end: start + 3_600_000 } as const;
  expect(timerAlertBody({ ...rift, leadMinutes: 10 })).toBe(`Opens in 10 min · at ${time(0)}`);
  expect(timerAlertBody({ ...rift, leadMinutes: 0 })).toMatch(`entry closes at ${time(10)}`);
  expect(timerAlertBody({ ...rift, event: 'artifact-siege', leadMinutes: 0 })).toMatch(
    `until ${time(60)}`,
  );

  const boss = { id: '', title: '', start, bossCode: 1, sound: 'default', killedAt: null } as const;
  const killedAt = start - 1_800_000;
  expect(fieldBossAlertBody({ ...boss, leadMinutes: 5 })).toBe(`Back in 5 min · at ${time(0)}`);
  expect(fieldBossAlertBody({ ...boss, leadMinutes: 5, killedAt })).toMatch(`around ${time(0)}`);
  expect(fieldBossAlertBody({ ...boss, leadMinutes: 0 })).toBe('Up now');
  expect(fieldBossAlertBody({ ...boss, leadMinutes: 0, killedAt })).toBe(
    `Should be up · killed at ${time(-30)}`,
  );
});
