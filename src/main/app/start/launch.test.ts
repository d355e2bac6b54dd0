import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const shell = vi.hoisted(() => ({
  ready: () => {},
  locked: true,
  showMainWindow: vi.fn(),
  keepDownload: vi.fn(),
  startApp: vi.fn(),
  launchGuideArguments: vi.fn(),
  relaunchAsAdministrator: vi.fn(),
  choice: { current: () => true, remember: vi.fn() },
}));
const app = await vi.hoisted(async () => {
  const { EventEmitter } = await import('node:events');
  return Object.assign(new EventEmitter(), { quit: vi.fn(), exit: vi.fn(), relaunch: vi.fn() });
});

vi.mock('electron', () => ({ app }));
vi.mock('./start-app', () => ({ startApp: shell.startApp }));
vi.mock('@/main/app/window/main-window', () => ({}));
vi.mock('@/main/app/windows-startup', () => ({
  isTrayLoginLaunch: (argv: string[]) => argv.includes('--bv-start-in-tray'),
}));
vi.mock('@/main/app/windows-elevation', () => ({
  restartingInstance: () => null,
  runningAsAdministrator: async () => false,
  relaunchAsAdministrator: shell.relaunchAsAdministrator,
}));
vi.mock('@/main/app/guide-links', () => ({
  launchGuideArguments: shell.launchGuideArguments,
  receiveGuide: vi.fn(),
}));
vi.mock('@/main/system/saved-choice', () => ({ savedChoice: () => shell.choice }));

const { enterApp } = await import('./launch');
const { appState } = await import('@/main/app/app-state');
const { onShutdown, stayOpen } = await import('@/main/system/shutdown');
const { argv, platform } = process;

beforeEach(() => {
  vi.clearAllMocks();
  shell.locked = true;
  const { showMainWindow, keepDownload } = shell;
  shell.startApp.mockReturnValue({ showMainWindow, keepDownload });
  stayOpen();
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
  expect(shell.startApp).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ startInTray: false }),
  );
  expect(shell.showMainWindow).toHaveBeenCalledOnce();
});

test('a click in the Dock of macOS brings back a window that is only hidden', async () => {
  enterApp();
  shell.ready();
  await settled();
  app.emit('activate', {}, false);
  await settled();
  expect(shell.showMainWindow).toHaveBeenCalledOnce();
});

test('an app that was started while an update failed to install stays closed when it is quit', async () => {
  enterApp();
  shell.ready();
  await settled();
  const stay = await shell.startApp.mock.lastCall?.[0].prepareInstall();
  app.emit('second-instance', {}, ['brevane']);
  await settled();
  stay();
  app.emit('will-quit');
  expect(app.relaunch).not.toHaveBeenCalled();
});

test('an app that is started while it still saves comes back when it has ended', async () => {
  let save = () => {};
  const saved = new Promise<void>((resolve) => {
    save = resolve;
  });
  onShutdown(({ join }) => join('a save', saved));
  enterApp();
  shell.ready();
  await settled();
  app.emit('before-quit', { preventDefault() {} });
  app.emit('second-instance', {}, ['brevane', 'brevane-desktop://follow']);
  save();
  await settled();
  expect(app.quit).toHaveBeenCalledOnce();
  expect(shell.showMainWindow).not.toHaveBeenCalled();
  app.emit('will-quit');
  expect(app.relaunch).toHaveBeenCalledExactlyOnceWith({ args: ['brevane-desktop://follow'] });
  // The installer of a waiting update would end it again.
  expect(shell.keepDownload).toHaveBeenCalledOnce();

  appState.runsAsAdministrator = true;
  app.emit('second-instance', {}, ['brevane', '--inspect=9229', 'brevane-desktop://follow']);
  await settled();
  app.emit('will-quit');
  expect(app.relaunch).toHaveBeenLastCalledWith({ args: ['brevane-desktop://follow'] });
  appState.runsAsAdministrator = false;
});

test('an app that can not start ends, so that the next start has its turn', async () => {
  const told = vi.spyOn(console, 'error').mockReturnValue();
  shell.startApp.mockImplementation(() => {
    throw new Error('no folder');
  });
  enterApp();
  shell.ready();
  await settled();
  expect(app.exit).toHaveBeenCalledExactlyOnceWith(1);
  expect(told.mock.lastCall).toMatchObject(['[start] failed', { message: 'no folder' }]);
  told.mockRestore();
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
