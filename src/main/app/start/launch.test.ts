import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const shell = vi.hoisted(() => ({
  ready: () => {},
  locked: true,
  showMainWindow: vi.fn(),
  startApp: vi.fn(),
  launchGuideArguments: vi.fn(),
  relaunchAsAdministrator: vi.fn(),
  choice: { current: () => true, remember: vi.fn() },
}));
const app = await vi.hoisted(async () => {
  const { EventEmitter } = await import('node:events');
  return Object.assign(new EventEmitter(), { quit: vi.fn() });
});

vi.mock('electron', () => ({ app }));
vi.mock('./start-app', () => ({ startApp: shell.startApp }));
vi.mock('@/main/app/window/main-window', () => ({ showMainWindow: shell.showMainWindow }));
vi.mock('@/main/app/windows-startup', () => ({
  isTrayLoginLaunch: (argv: string[]) => argv.includes('--bv-start-in-tray'),
}));
vi.mock('@/main/app/windows-elevation', () => ({
  restartingInstance: () => null,
  runningAsAdministrator: async () => false,
  relaunchAsAdministrator: shell.relaunchAsAdministrator,
}));
vi.mock('@/main/account/guide-links', () => ({
  launchGuideArguments: shell.launchGuideArguments,
  receiveGuide: vi.fn(),
}));
vi.mock('@/main/system/saved-choice', () => ({ savedChoice: () => shell.choice }));

const { enterApp } = await import('./launch');
const { argv, platform } = process;

beforeEach(() => {
  vi.clearAllMocks();
  shell.locked = true;
  const ready = new Promise<void>((resolve) => {
    shell.ready = resolve;
  });
  app.removeAllListeners();
  Object.assign(app, {
    setAppUserModelId: vi.fn(),
    requestSingleInstanceLock: () => shell.locked,
    whenReady: () => ready,
  });
});
afterEach(() => {
  process.argv = argv;
  Object.defineProperty(process, 'platform', { value: platform });
});

const settled = () => new Promise((resolve) => setImmediate(resolve));

test('a second process hands over to the running one', async () => {
  shell.locked = false;
  enterApp();
  shell.ready();
  await settled();
  expect(app.quit).toHaveBeenCalledOnce();
  expect(shell.startApp).not.toHaveBeenCalled();
});

test('opening the app by hand while it starts into the tray shows it', async () => {
  process.argv = [...argv, '--bv-start-in-tray'];
  enterApp();
  app.emit('second-instance', {}, ['brevane', '--bv-start-in-tray']);
  app.emit('second-instance', {}, ['brevane', 'brevane-desktop://follow']);
  expect(shell.launchGuideArguments).toHaveBeenLastCalledWith([
    'brevane',
    'brevane-desktop://follow',
  ]);
  expect(shell.startApp).not.toHaveBeenCalled();
  shell.ready();
  await settled();
  expect(shell.startApp).toHaveBeenCalledExactlyOnceWith(false, shell.choice);
  expect(shell.showMainWindow).toHaveBeenCalledOnce();
});

test.each([
  ['started', false],
  ['declined', true],
])('after an update, an elevated copy that was %s', async (outcome, launches) => {
  Object.defineProperty(process, 'platform', { value: 'win32' });
  process.argv = [...argv, '--updated'];
  shell.relaunchAsAdministrator.mockResolvedValue(outcome);
  enterApp();
  shell.ready();
  await settled();
  expect(shell.choice.remember).toHaveBeenCalledExactlyOnceWith(false);
  expect(app.quit).toHaveBeenCalledTimes(launches ? 0 : 1);
  expect(shell.startApp).toHaveBeenCalledTimes(launches ? 1 : 0);
});
