import { serialize } from 'node:v8';
import { expect, test, vi } from 'vitest';
import { installEncounterControls } from '@/main/fights/aion2-meter-controls';
import { testChannels } from '@/main/system/channel-tester';
import { sampleFight } from '../../../stand-ins/collector/sample-fight';
import { openCollector } from './aion2-collector';

vi.mock('electron', () => ({ app: {} }));

const MAIN_THREAD_MS = 2;
const SOCKETS = {
  gamePids: [7],
  tcpFlows: [{ localAddress: '10.0.0.2', localPort: 1, remoteAddress: '10.0.0.3', remotePort: 2 }],
  udpPorts: [],
};

test('a reading late in a long party fight is at the page before anyone notices', async () => {
  testChannels();
  let hear: (message: unknown) => void = () => {};
  const collector = openCollector({
    startProcess: () => ({
      kill: () => true,
      postMessage: () => {},
      on(event: string, listener: (value: never) => void) {
        if (event === 'message') hear = listener as (message: unknown) => void;
      },
    }),
    onStatus: () => {},
  });
  let pushedBytes = 0;
  const controls = installEncounterControls({
    sessionUser: () => 'mira',
    meterEnabled: () => true,
    keepLastFight: () => false,
    meterSkipsFight: () => false,
    collector: () => collector,
    hudHidden: { current: () => true, remember: () => {} },
    overlayAllowed: () => false,
    showOverlay: () => {},
    npcapRunning: async () => true,
    captureBlocked: async () => null,
    readyCollector: async () => true,
    sockets: async () => SOCKETS,
    processRunning: () => true,
    log: () => {},
    publish(status) {
      // What the shell does with a message to a page.
      pushedBytes = serialize(status).length;
    },
  });
  void collector.ready();
  const { platform, arch } = process;
  const boot = { kind: 'status', phase: 'ready', capture: 'not-started', platform, arch };
  hear({ protocol: 1, ...boot });
  collector.startAutomaticEncounter(SOCKETS);

  const fight = sampleFight({ durationMs: 600_000 });
  const spans: number[] = [];
  for (let atMs = 560_000; atMs < 590_000; atMs += 200) {
    const messages = [
      JSON.stringify({ protocol: 1, kind: 'encounter', snapshot: fight.own(atMs) }),
      JSON.stringify({ protocol: 1, kind: 'party', snapshot: fight.party(atMs) }),
    ];
    const startedAt = performance.now();
    for (const message of messages) hear(JSON.parse(message));
    controls.publish();
    spans.push(performance.now() - startedAt);
  }
  controls.dispose();
  collector.stop();

  expect(pushedBytes).toBeGreaterThan(10_000);
  const median = spans.toSorted((a, b) => a - b)[spans.length >> 1];
  expect(median).toBeLessThan(MAIN_THREAD_MS);
});
