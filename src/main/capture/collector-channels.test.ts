import { beforeEach, expect, test, vi } from 'vitest';
import type { CaptureSockets } from '@/shared/capture/aion2-collector-protocol';
import { STOPPED_COLLECTOR } from '@/shared/capture/aion2-collector-status';
import { aion2TrafficFailure } from '@/shared/capture/aion2-traffic-sample';
import { SIGNED_OUT } from '@/shared/sign-in';
import { sessionOf, testAccount } from '../../../tests/support/account';
import { testChannels } from '../../../tests/support/channel-tester';
import { registerCollectorChannels } from './aion2-collector-channels';
import { registerTrafficChannel } from './aion2-traffic-channel';

vi.mock('electron', () => ({ app: {} }));

const SIGN_IN = 'Sign in to Brevane to use your damage HUD.';
const SOCKETS: CaptureSockets = { gamePids: [7], tcpFlows: [], udpPorts: [9] };

const account = testAccount();

function register() {
  const pages = testChannels();
  const world = { running: true, duringDiagnostics: () => {} };
  const sample = vi.fn(async () => aion2TrafficFailure('no-sockets'));
  const ready = vi.fn(async () => true);
  registerCollectorChannels(pages, {
    account,
    collector: { ready, status: () => STOPPED_COLLECTOR },
    detectGame: async () => {
      throw new Error('no game');
    },
  });
  registerTrafficChannel(pages, {
    account,
    collector: { sample },
    captureRunning: async () => world.running,
    sockets: async () => SOCKETS,
    async diagnostics(capture) {
      world.duringDiagnostics();
      return capture();
    },
  });
  return { ...pages, world, sample, ready };
}

beforeEach(() => {
  account.updateSession(sessionOf('mira'));
});

test.each([
  ['aion2:collector-status', 'Collector status is only available in Vantor.'],
  ['aion2:collector-start', 'Collector check is only available in the main window.'],
  ['aion2:game-detection', 'Game detection is only available in the main window.'],
  ['aion2:traffic-sample', 'Traffic sampling is only available in the main window.'],
] as const)('%s answers the main window of a signed-in user', async (channel, refusal) => {
  const { request } = register();
  await expect(request('meter', channel)).rejects.toThrow(refusal);
  account.updateSession(SIGNED_OUT);
  await expect(request('main', channel)).rejects.toThrow(SIGN_IN);
});

test('samples the traffic only while the capture works and the user stays', async () => {
  const { request, world, sample } = register();
  await request('main', 'aion2:traffic-sample', true, 'yes');
  expect(sample).toHaveBeenCalledExactlyOnceWith(SOCKETS, true, false);

  world.running = false;
  const refused = await request('main', 'aion2:traffic-sample');
  expect(refused).toMatchObject({ state: 'failed', reason: 'npcap-not-running' });

  world.running = true;
  world.duringDiagnostics = () => {
    account.updateSession(sessionOf('tamsin'));
  };
  const late = request('main', 'aion2:traffic-sample');
  await expect(late).rejects.toThrow('Your Brevane session changed.');
  expect(sample).toHaveBeenCalledOnce();
});
