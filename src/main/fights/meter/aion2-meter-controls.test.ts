import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CaptureSockets } from '@/shared/capture/aion2-collector-protocol';
import { type EncounterSnapshot, unavailableEncounter } from '@/shared/fights/aion2-encounter';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import type { PartyEncounter } from '@/shared/fights/aion2-party-meter';
import { testChannels } from '../../../../tests/support/channel-tester';
import { installEncounterControls } from './aion2-meter-controls';

const preparing: EncounterSnapshot = {
  ...unavailableEncounter('busy'),
  state: 'preparing',
  reason: null,
  quality: 'pilot',
};
const waiting: EncounterSnapshot = { ...preparing, state: 'waiting', ownName: 'Miravel' };

function fight(firstHitAt: number, changes: Partial<EncounterSnapshot> = {}): EncounterSnapshot {
  const times = { firstHitAt, lastHitAt: firstHitAt + 1000, elapsedMs: 1000 };
  const figures = { damage: 500, events: 1, hits: 1, dps: 500 };
  return { ...waiting, state: 'active', ...figures, ...times, ...changes };
}

function party(reading: EncounterSnapshot, ...names: string[]): PartyEncounter {
  const { ownName, ...figures } = reading;
  const members = names.map((name, i) => ({
    key: `k${i}`,
    name,
    classId: null,
    damage: i === 0 ? reading.damage : 0,
    membership: 'party' as const,
  }));
  return { ...figures, source: 'capture', members };
}

const playing: CaptureSockets = {
  gamePids: [7],
  tcpFlows: [{ localAddress: '10.0.0.2', localPort: 1, remoteAddress: '10.0.0.3', remotePort: 2 }],
  udpPorts: [],
};
const disconnected = { ...playing, tcpFlows: [] };

/** Controls over a game, a collector and settings that the test changes as it goes. */
function install() {
  const world = {
    user: 'miravel' as string | null,
    on: true,
    keepLastFight: false,
    skipped: new Set<number>(),
    hidden: false,
    sockets: playing,
    live: false,
    own: null as EncounterSnapshot | null,
    party: null as PartyEncounter | null,
    ping: null as MeterStatus['ping'],
    overlay: [] as boolean[],
    log: [] as string[],
    published: [] as MeterStatus[],
  };
  const collector = {
    encounterActive: () => world.live,
    startAutomaticEncounter: vi.fn(() => {
      world.live = true;
      world.own = preparing;
    }),
    refreshEncounter: vi.fn(),
    stopEncounter: vi.fn(() => {
      world.live = false;
    }),
    waitForCaptureStop: async () => {},
    status: () => ({}),
    stop: vi.fn(),
    encounterSnapshot: () => world.own,
    partyEncounter: () => world.party,
    finishAutomaticEncounter: vi.fn(),
    knownIdentity: () => ({ name: 'Miravel', serverId: 1301, classId: null }),
    ownResources: () => null,
    ping: () => world.ping,
  };
  const controls = installEncounterControls(channels, {
    sessionUser: () => world.user,
    meterEnabled: () => world.on,
    keepLastFight: () => world.keepLastFight,
    meterSkipsFight: ({ firstHitAt }) => world.skipped.has(firstHitAt!),
    hudHidden: {
      current: () => world.hidden,
      remember: (hidden) => {
        world.hidden = hidden;
      },
    },
    collector: () => collector,
    overlayAllowed: () => true,
    showOverlay: (visible) => world.overlay.push(visible),
    publish: (status) => world.published.push(status),
    npcapRunning: async () => true,
    captureBlocked: async () => null,
    readyCollector: async () => true,
    sockets: async () => world.sockets,
    processRunning: () => true,
    log: (event) => world.log.push(event),
  });
  installed = controls;
  const shown = () => controls.status().encounter;
  const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000);
  return { world, collector, controls, shown, seconds };
}

let installed: ReturnType<typeof installEncounterControls>;
let channels: ReturnType<typeof testChannels>;

beforeEach(() => {
  vi.useFakeTimers();
  channels = testChannels();
});

afterEach(() => {
  installed.dispose();
  vi.useRealTimers();
});

test('the capture starts with the game and shows the HUD', async () => {
  const { world, collector, shown, seconds } = install();
  world.sockets = { gamePids: [], tcpFlows: [], udpPorts: [] };
  await seconds(1);
  expect(shown()).toMatchObject({ state: 'unavailable', reason: 'game-not-running' });
  expect(world.overlay).toEqual([true]);
  world.sockets = playing;
  await seconds(9);
  expect(collector.startAutomaticEncounter).not.toHaveBeenCalled();
  await seconds(1);
  expect(collector.startAutomaticEncounter).toHaveBeenCalledExactlyOnceWith(playing);
  world.own = waiting;
  await seconds(3);
  expect(collector.refreshEncounter).toHaveBeenCalled();
});

test('a capture that hangs while it prepares is replaced at the next tick', async () => {
  const { world, collector, shown, seconds } = install();
  await seconds(1);
  await seconds(8);
  expect(collector.stopEncounter).not.toHaveBeenCalled();
  await seconds(1);
  expect(collector.stopEncounter).toHaveBeenCalledOnce();
  expect(shown()).toMatchObject({ state: 'unavailable', reason: 'capture-timeout' });
  await seconds(1);
  expect(collector.startAutomaticEncounter).toHaveBeenCalledTimes(2);
  expect(world.log).toContain('capture-restart-decision');
});

test('a capture that keeps failing is retried ever more slowly until it stays healthy', async () => {
  const { world, collector, seconds } = install();
  const failAndWait = async () => {
    world.live = false;
    world.own = unavailableEncounter('capture-timeout');
    const starts = collector.startAutomaticEncounter.mock.calls.length;
    let waited = 0;
    while (collector.startAutomaticEncounter.mock.calls.length === starts) {
      await seconds(1);
      waited++;
    }
    return waited;
  };
  await seconds(1);
  const waits = [];
  for (let i = 0; i < 5; i++) waits.push(await failAndWait());
  const grows = [2, 4, 8, 15, 15];
  for (const [i, wait] of waits.entries()) {
    expect(wait).toBeGreaterThanOrEqual(grows[i]!);
    expect(wait).toBeLessThanOrEqual(grows[i]! + 2);
  }
  world.own = waiting;
  await seconds(10);
  expect(world.log).toContain('capture-recovered');
  expect(await failAndWait()).toBeLessThanOrEqual(4);
});

test('a live capture outlasts a minute without connections, but not another game', async () => {
  const { world, collector, shown, seconds } = install();
  await seconds(1);
  world.own = waiting;
  world.sockets = disconnected;
  await seconds(60);
  expect(world.live).toBe(true);
  await seconds(5);
  expect(world.live).toBe(false);
  expect(shown()?.reason).toBe('connection-unavailable');

  world.sockets = playing;
  await seconds(3);
  expect(collector.startAutomaticEncounter).toHaveBeenCalledTimes(2);
  world.own = waiting;
  world.sockets = { ...disconnected, gamePids: [8] };
  await seconds(4);
  expect(world.live).toBe(false);
});

test('signing out and the setting stop the capture and hide the HUD, which returns by itself', async () => {
  const { world, seconds } = install();
  await seconds(1);
  world.own = waiting;
  world.user = null;
  await seconds(1);
  expect([world.live, world.hidden, world.overlay]).toEqual([false, false, [true, false]]);
  world.user = 'miravel';
  await seconds(2);
  expect([world.live, world.overlay.at(-1)]).toEqual([true, true]);
  world.on = false;
  await seconds(1);
  expect([world.live, world.overlay.at(-1)]).toEqual([false, false]);
  world.on = true;
  await seconds(1);
  expect([world.live, world.overlay.at(-1)]).toEqual([true, true]);
});

test('a reset hides the running fight and its party, and the totals start from zero', async () => {
  const { world, collector, controls, seconds } = install();
  await seconds(1);
  world.own = fight(5000);
  world.party = party(fight(5000), 'Miravel', 'Oduya');
  expect(controls.status().totals.own?.damage).toBe(500);
  controls.reset();
  expect(collector.finishAutomaticEncounter).toHaveBeenCalledOnce();
  const after = controls.status();
  expect(after.encounter).toEqual({ ...waiting, ownServerId: 1301 });
  expect(after.party).toBeNull();
  expect(after.totals.own?.damage).toBe(0);

  world.party = party(waiting, 'Oduya', 'Miravel');
  expect(controls.status().party).toBeNull();
  world.party = party(waiting, 'Miravel', 'Tamsin');
  expect(controls.status().party).toBe(world.party);
  world.own = fight(9000);
  expect(controls.status()).toMatchObject({
    encounter: { firstHitAt: 9000 },
    totals: { own: { damage: 500 } },
  });
  world.own = waiting;
  world.party = party(fight(12_000), 'Oduya');
  controls.reset();
  expect(collector.finishAutomaticEncounter).toHaveBeenCalledTimes(2);
});

test('fights after a reset show and count although the clock was set back', async () => {
  const { world, controls, shown, seconds } = install();
  await seconds(1);
  const began = Date.now() - 1000;
  world.own = fight(began);
  world.party = party(fight(began), 'Miravel', 'Oduya');
  controls.reset();
  vi.setSystemTime(Date.now() - 600_000);
  expect(controls.status()).toMatchObject({ encounter: { state: 'waiting' }, party: null });
  for (const damage of [500, 1000]) {
    await seconds(60);
    world.own = fight(Date.now());
    world.party = party(world.own, 'Miravel', 'Oduya');
    expect(shown()).toMatchObject({ state: 'active', damage: 500 });
    expect(controls.status()).toMatchObject({
      party: { state: 'active' },
      totals: { own: { damage }, party: { members: [{ damage }, {}] } },
    });
    // The next one begins earlier by the clock than this one.
    vi.setSystemTime(Date.now() - 600_000);
  }
});

test('while a fight is passed over, the last one that counted stays', async () => {
  const { world, controls, shown, seconds } = install();
  await seconds(1);
  world.skipped.add(5000).add(9000);
  world.own = fight(5000);
  expect(shown()).toMatchObject({ state: 'waiting', damage: 0, ownName: 'Miravel' });
  world.own = fight(7000);
  expect(shown()?.state).toBe('active');
  world.party = party(fight(7000), 'Miravel', 'Oduya');
  controls.status();
  world.party = party(fight(9000), 'Miravel', 'Oduya');
  expect(controls.status().party).toMatchObject({ state: 'finalized', firstHitAt: 7000 });
  world.own = fight(9000);
  expect(shown()).toMatchObject({ state: 'finalized', reason: 'combat-ended', firstHitAt: 7000 });
});

test('a finished party fight can stay until the own next fight', async () => {
  const { world, controls, seconds } = install();
  await seconds(1);
  world.keepLastFight = true;
  const ended = party(
    fight(5000, { state: 'finalized', reason: 'inactivity' }),
    'Miravel',
    'Oduya',
  );
  world.party = ended;
  world.own = fight(5000);
  expect(controls.status().party).toBe(ended);
  world.party = party(waiting, 'Miravel', 'Oduya');
  expect(controls.status().party).toBe(ended);
  world.skipped.add(6001);
  world.own = fight(6001);
  expect(controls.status().party).toBe(ended);
  world.skipped.clear();
  expect(controls.status().party).toBe(world.party);
  world.party = ended;
  controls.status();
  world.own = null;
  world.user = null;
  controls.sessionChanged();
  world.user = 'somebody-else';
  world.party = null;
  expect(controls.status().party).toBeNull();
});

test('a kept party fight gives way to the next one although the clock was set back', async () => {
  const { world, controls, seconds } = install();
  await seconds(1);
  world.keepLastFight = true;
  world.own = fight(Date.now());
  const ended = party({ ...world.own, state: 'finalized' }, 'Miravel', 'Oduya');
  world.party = ended;
  controls.status();
  world.party = party(waiting, 'Miravel', 'Oduya');
  vi.setSystemTime(Date.now() - 600_000);
  expect(controls.status().party).toBe(ended);
  world.own = fight(Date.now());
  expect(controls.status().party).toBe(world.party);
});

test('readings within one frame are published once, and all of them count', async () => {
  const { world, controls, seconds } = install();
  await seconds(1);
  world.published = [];
  for (const start of [5000, 9000]) {
    world.own = fight(start);
    controls.publishSoon();
  }
  expect(world.published).toEqual([]);
  await vi.advanceTimersByTimeAsync(16);
  expect(world.published).toHaveLength(1);
  expect(world.published[0]?.totals.own?.damage).toBe(1000);
});

test('a ping shows for fifteen seconds', async () => {
  const { world, controls } = install();
  world.ping = { pingMs: 40, measuredAt: Date.now(), source: 'game' };
  vi.setSystemTime(Date.now() + 15_000);
  expect(controls.status().ping).toBe(world.ping);
  vi.setSystemTime(Date.now() + 1);
  expect(controls.status().ping).toBeNull();
});

test('a soft restart replaces the collector once, however often it is asked for', async () => {
  const { world, collector, controls, seconds } = install();
  await seconds(1);
  world.own = fight(5000);
  const both = Promise.all([
    channels.request('main', 'aion2:meter-restart'),
    channels.request('meter', 'aion2:meter-restart'),
  ]);
  expect(controls.status().totals.own?.damage ?? 0).toBe(0);
  const [first, second] = await both;
  expect(first).toBe(second);
  expect(collector.stop).toHaveBeenCalledOnce();
  expect(collector.startAutomaticEncounter).toHaveBeenCalledTimes(2);
});

test('a diagnostic capture has the traffic for itself', async () => {
  const { world, controls, seconds } = install();
  await seconds(1);
  world.own = waiting;
  let finish = (_sample: string) => {};
  const sampling = new Promise<string>((resolve) => {
    finish = resolve;
  });
  const result = controls.diagnostics(() => sampling);
  await seconds(20);
  expect(world.live).toBe(false);
  await expect(controls.softRestart()).rejects.toThrow('A diagnostic capture is running.');
  await expect(controls.diagnostics(async () => 1)).rejects.toThrow('already running');
  finish('sample');
  expect(await result).toBe('sample');
  await seconds(1);
  expect(world.live).toBe(true);
});

test('a window that asks in the middle of a fight is given its last full detail', async () => {
  const { world, controls, seconds } = install();
  await seconds(1);
  const seen = { inspection: {} } as Partial<EncounterSnapshot>;
  const detail = { actors: [] } as never;
  world.own = fight(Date.now(), { ...seen, detail });
  controls.publish();
  world.own = fight(Date.now(), { ...seen, damage: 900 });
  expect(await channels.request('main', 'aion2:meter-get')).toMatchObject({
    encounter: { damage: 900, detail },
  });
  expect(controls.status().encounter?.detail).toBeUndefined();
});

test('windows may read the meter at any time and steer it when signed in', async () => {
  const { world, seconds } = install();
  const ask = channels.request;
  await expect(ask({ window: 'stranger' }, 'aion2:meter-get')).rejects.toThrow(
    'Only local Vantor windows can access the meter.',
  );
  world.user = null;
  const nothing = { party: null, resources: null, ping: null, encounter: null };
  expect(await ask('main', 'aion2:meter-get')).toMatchObject({
    ...nothing,
    enabled: false,
    available: false,
    totals: { own: null, party: null },
  });
  await expect(ask('main', 'aion2:meter-reset')).rejects.toThrow('Sign in to Brevane');
  world.user = 'miravel';
  await expect(ask('meter', 'aion2:encounter-start')).rejects.toThrow('Enable the overlay');
  await expect(ask('main', 'aion2:meter-show', 'yes')).rejects.toThrow('must be a boolean');
  expect(await ask('main', 'aion2:meter-show', true)).toMatchObject({ enabled: true });
  expect(await ask('meter', 'aion2:meter-show', false)).toMatchObject({ enabled: false });
  await seconds(3);
  expect([world.hidden, world.overlay]).toEqual([true, [true, false]]);
  world.on = false;
  await expect(ask('main', 'aion2:encounter-start')).rejects.toThrow('Turn on Track AION 2');
});

test('once the app quits, no window can steer the meter any more', async () => {
  const { world, collector, controls, seconds } = install();
  await seconds(1);
  world.own = fight(5000);
  world.published = [];
  controls.publishSoon();
  controls.dispose();
  controls.dispose();
  await seconds(30);
  expect(world.published).toEqual([]);
  expect(collector.refreshEncounter).not.toHaveBeenCalled();
  for (const channel of ['aion2:meter-get', 'aion2:meter-restart'] as const) {
    await expect(channels.request('main', channel)).rejects.toThrow('has no handler');
  }
});
