import { EventEmitter } from 'node:events';
import { beforeEach, expect, test, vi } from 'vitest';
import { REQUESTS, SENDS } from '@/shared/channels';

const { ipc, messages } = vi.hoisted(() => ({
  ipc: {} as Record<string, unknown>,
  messages: [] as unknown[][],
}));

vi.mock('electron', () => ({ ipcRenderer: ipc, contextBridge: { exposeInMainWorld() {} } }));

const pushes = new EventEmitter();
let answer: unknown;
Object.assign(ipc, {
  invoke: async (...message: unknown[]) => {
    messages.push(message);
    if (answer instanceof Error) throw answer;
    return answer;
  },
  send: (...message: unknown[]) => void messages.push(message),
  on: (channel: string, listener: () => void) => pushes.on(channel, listener),
  off: (channel: string, listener: () => void) => pushes.off(channel, listener),
});

const { bvVantor } = await import('./main-window');
const { bvOverlay } = await import('./overlay');

beforeEach(() => {
  messages.length = 0;
  pushes.removeAllListeners();
  answer = undefined;
});

test('the bridges reach every channel of the table, each one that its window may use', () => {
  answer = { status: 'signed-in' };
  const table = { ...REQUESTS, ...SENDS };
  const reached = new Set<string>();
  for (const [window, bridge] of [
    ['main', bvVantor],
    ['overlay', bvOverlay],
  ] as const) {
    for (const member of Object.values(bridge)) {
      if (typeof member !== 'function') continue;
      messages.length = 0;
      (member as (...args: unknown[]) => unknown)([], []);
      for (const [channel] of messages as [keyof typeof table][]) {
        reached.add(channel);
        const { windows } = table[channel].from;
        const open = !windows || windows.some((name) => (name === 'main') === (window === 'main'));
        expect(open, `${channel} from the ${window} bridge`).toBe(true);
      }
    }
  }
  const answersToPushes = ['vantor:destination-delivered', 'session-performance:sample'];
  expect([...reached, ...answersToPushes].sort()).toEqual(Object.keys(table).sort());
});

test('signing in gives the session, or fails with a text for the user', async () => {
  const session = { signedIn: true, userId: 'u1' };
  answer = { status: 'signed-in', session };
  await expect(bvVantor.signIn()).resolves.toEqual(session);
  answer = { status: 'failed', reason: 'timed-out' };
  await expect(bvVantor.signIn()).rejects.toThrow('Sign-in timed out. Try Discord again.');
});

test('a request fails with the main process’s own words', async () => {
  answer = new Error("Error invoking remote method 'app:version': Error: Not now.");
  await expect(bvVantor.getVersion()).rejects.toThrow(/^Not now\.$/);
});

test('a destination is acknowledged only after the page took it', () => {
  const stop = bvVantor.onOpenDestination(() => {
    throw new Error('not ready');
  });
  expect(() => pushes.emit('vantor:open-destination', {}, { kind: 'account' })).toThrow();
  expect(messages).toEqual([]);
  stop();

  const listener = vi.fn();
  bvVantor.onOpenDestination(listener);
  pushes.emit('vantor:open-destination', {}, { kind: 'account' });
  expect(listener).toHaveBeenCalledExactlyOnceWith({ kind: 'account' });
  expect(messages).toEqual([['vantor:destination-delivered']]);
});

test('each subscription ends by itself', () => {
  const [first, second] = [vi.fn(), vi.fn()];
  const stop = bvOverlay.onStatus(first);
  bvOverlay.onStatus(second);
  stop();
  stop();
  pushes.emit('overlay:status', {}, 'status');
  expect(first).not.toHaveBeenCalled();
  expect(second).toHaveBeenCalledExactlyOnceWith('status');
});

test('members that shape their arguments', async () => {
  bvVantor.arrangeOverlayAlerts('true' as never);
  bvVantor.sampleAion2Traffic();
  bvOverlay.setTimerWindows(new Set(['buffs']));
  bvOverlay.dragWindow('meter', null);
  answer = new Error('no tool');
  bvOverlay.showTools('/map');
  bvOverlay.showTools('/map', { x: 0, y: 0, width: 1, height: 1 });
  expect(messages).toEqual([
    ['overlay:alerts-arrange', false],
    ['aion2:traffic-sample', false, false],
    ['overlay:timer-windows', ['buffs']],
    ['overlay:widget-drag', { widget: 'meter', grab: null }],
    ['overlay:tools-open', '/map'],
    ['overlay:tools-show', '/map', { x: 0, y: 0, width: 1, height: 1 }],
  ]);
});
