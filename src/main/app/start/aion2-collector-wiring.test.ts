import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { appState } from '@/main/app/app-state';
import { startCollectorProcess } from '@/main/capture/aion2-collector-process';
import { Aion2CombatHistory } from '@/main/fights/history/aion2-combat-history';
import { installEncounterControls } from '@/main/fights/meter/aion2-meter-controls';
import { shutDown, stayOpen } from '@/main/system/shutdown';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { buildChanged } from '../../../../scripts/build.mjs';
import type { Play } from '../../../../stand-ins/collector/play';
import { testAccount } from '../../../../tests/support/account';
import { testChannels } from '../../../../tests/support/channel-tester';
import { createCollector, finishFights } from './aion2-collector-wiring';

vi.mock('electron', () => ({ utilityProcess: {}, app: {} }));

const SOCKETS = {
  gamePids: [process.pid],
  tcpFlows: [
    { localAddress: '10.0.0.2', localPort: 50_000, remoteAddress: '203.0.113.9', remotePort: 443 },
  ],
  udpPorts: [],
};
const COLLECTOR = join(import.meta.dirname, '../../../../out/collector/aion2-collector-boot.js');
const LONG: Partial<Play> = { fights: ['boss'], pauseMs: 0, durationMs: 600_000 };

let directory: string;
let stop: () => Promise<void>;

/** The meter as the app sets it up, over a real collector and a real history. */
function startMeter(play: Partial<Play>) {
  vi.stubEnv('BV_COLLECTOR_PLAY', JSON.stringify(play));
  const channels = testChannels();
  appState.mainWindow = channels.mainWindow;
  const history = new Aion2CombatHistory({ directory, appVersion: '1.0.0', userId: 'mira' });
  const log = vi.fn();
  const published: MeterStatus[] = [];
  let told = () => {};

  const collector = createCollector({
    directory,
    history: () => history,
    startProcess: () => startCollectorProcess(COLLECTOR),
    log,
    logEncounter: () => {},
    logParty: () => {},
    meter: () => controls,
    tellWidgets: () => {},
    forgetFieldBossMap: () => {},
    characterSeen: () => {},
  });
  const controls = installEncounterControls(channels, {
    sessionUser: () => 'mira',
    meterEnabled: () => true,
    keepLastFight: () => false,
    meterSkipsFight: () => false,
    collector: () => collector,
    hudHidden: { current: () => false, remember: () => {} },
    overlayAllowed: () => false,
    showOverlay: () => {},
    npcapRunning: async () => true,
    captureBlocked: async () => null,
    readyCollector: collector.ready,
    sockets: async () => SOCKETS,
    processRunning: () => true,
    log,
    publish(status) {
      published.push(status);
      told();
    },
  });
  finishFights(collector, testAccount());
  stop = async () => {
    controls.dispose();
    collector.stop();
    await history.flush();
  };
  const until = (happened: (status: MeterStatus) => boolean) =>
    new Promise<void>((resolve) => {
      told = () => happened(published.at(-1)!) && resolve();
    });
  return { collector, controls, history, log, pushed: channels.pushed, until };
}

const isFighting = ({ encounter, party }: MeterStatus) =>
  encounter?.state === 'active' && party?.state === 'active' && party.damage > 0;

beforeAll(() => buildChanged(['collector']));
beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'collector-'));
  vi.spyOn(console, 'info').mockReturnValue();
});
afterEach(async () => {
  await stop();
  rmSync(directory, { recursive: true });
  vi.useRealTimers();
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

test.each<[string, Partial<Play>, string]>([
  ['stops', {}, 'stopped'],
  ['hangs', { trouble: 'ignore-stop' }, 'process-exit'],
])('saves the fight under way before the app quits, if its capture %s', async (_, trouble, how) => {
  const { collector, controls, history, pushed, until } = startMeter({ ...LONG, ...trouble });
  const noted = vi.spyOn(history, 'checkpointParty');
  void controls.check();
  await until(isFighting);
  expect(noted).toHaveBeenCalled();
  expect(appState.characterObservation).toMatchObject({
    identity: { name: 'Miravel' },
    source: 'entry',
  });
  expect(pushed.map(({ channel }) => channel)).toContain('aion2:collector-status');

  await shutDown({ final: true });
  await history.flush();
  stayOpen();

  const fights = await new Aion2CombatHistory({
    directory,
    appVersion: '1.0.0',
    userId: 'mira',
  }).combats();
  expect(fights.map(({ scope, snapshot }) => [scope, snapshot.reason]).sort()).toEqual([
    ['own', how],
    ['party', how],
  ]);
  expect(JSON.parse(readFileSync(join(directory, 'aion2-identity.json'), 'utf8'))).toEqual({
    name: 'Miravel',
    serverId: 1301,
    classId: 'gladiator',
  });
  collector.stop();
  expect(appState.characterObservation).toBeNull();
  await stop();
  // The game says who plays only when somebody enters the world.
  expect(startMeter(LONG).collector.knownIdentity()).toMatchObject({ name: 'Miravel' });
});

test('starts a collector that keeps crashing again, each time after a longer wait', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'performance'] });
  const { collector, log, until } = startMeter({ ...LONG, trouble: 'crash', troubleAfterMs: 0 });
  const crashed = () =>
    until(({ encounter }) => encounter?.reason === 'process-exit' && !collector.encounterActive());
  /** Lets a check that began go on until it waits for time to pass. */
  const settle = async () => {
    do await new Promise(setImmediate);
    while (collector.status().phase === 'starting');
    await new Promise(setImmediate);
  };
  const waits: number[] = [];
  for (let crash = 0; crash < 4; crash++) {
    const next = crashed();
    let seconds = 0;
    for (; !collector.encounterActive() && seconds < 60; seconds++) {
      vi.advanceTimersByTime(1000);
      await settle();
    }
    waits.push(seconds);
    await next;
  }
  expect(waits).toEqual([1, 3, 5, 9]);
  const restarts = log.mock.calls.filter(([event]) => event === 'capture-restart-decision');
  expect(restarts).toHaveLength(3);
});
