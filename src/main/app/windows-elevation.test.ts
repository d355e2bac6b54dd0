import { beforeEach, expect, type Mock, test, vi } from 'vitest';
import type { Powershell } from '@/main/system/powershell';
import { testChannels } from '../../../tests/support/channel-tester';
import {
  administratorRestartOutcome,
  elevatedArguments,
  quotedArgument,
  registerRestartChannel,
  relaunchAsAdministrator,
  restartingInstance,
  runningAsAdministrator,
} from './windows-elevation';

vi.mock('electron', () => ({ app: {} }));

test.each([
  ['', '""'],
  ['plain', 'plain'],
  [String.raw`C:\apps\x`, String.raw`C:\apps\x`],
  ['C:\\my apps\\', String.raw`"C:\my apps\\"`],
  [String.raw`a\\"b`, String.raw`"a\\\\\"b"`],
  [String.raw`a \ b`, String.raw`"a \ b"`],
])('%s is quoted as %s', (argument, quoted) => {
  expect(quotedArgument(argument)).toBe(quoted);
});

test('the elevated copy knows the one process it follows', () => {
  const once = elevatedArguments(['--flag', 'two words'], 41);
  expect(once).toBe('--flag "two words" --bv-restarted-from=41');
  expect(elevatedArguments(once.split(' ').slice(3), 42)).toBe('--bv-restarted-from=42');
  expect(restartingInstance(['app', '--bv-restarted-from=42'])).toBe(42);
  for (const id of ['+4', '4.5', '0', '', '9007199254740993'])
    expect(restartingInstance([`--bv-restarted-from=${id}`])).toBeNull();
});

test('what the script prints decides, and nothing else', () => {
  expect(administratorRestartOutcome('{"outcome":"declined"}\r\n')).toBe('declined');
  for (const output of ['', 'null', '{"outcome":"ok"}'])
    expect(administratorRestartOutcome(output)).toBe('failed');
});

let powershell: Mock<Powershell>;
beforeEach(() => {
  powershell = vi.fn<Powershell>(async () => '{"outcome":"started"}');
});

test('two requests share one restart', async () => {
  const channels = testChannels();
  const quitForSuccessor = vi.fn();
  const log = vi.fn();
  registerRestartChannel(channels, { log, quitForSuccessor }, { platform: 'win32', powershell });
  const ask = () => channels.request('main', 'app:restart-as-administrator');
  expect(await Promise.all([ask(), ask()])).toEqual(['started', 'started']);
  expect(powershell).toHaveBeenCalledTimes(1);
  await vi.waitFor(() => expect(quitForSuccessor).toHaveBeenCalledTimes(1));
  powershell.mockRejectedValue(new Error('no powershell'));
  expect(await ask()).toBe('failed');
  expect(quitForSuccessor).toHaveBeenCalledTimes(1);
});

test('what brought the app up is not repeated by its elevated copy', async () => {
  const { argv } = process;
  const link = 'brevane-desktop://follow?kind=daevanion&region=kr&code=x';
  process.argv = ['app.exe', '--bv-start-in-tray', '--lang=ko', link];
  await relaunchAsAdministrator({ platform: 'win32', powershell });
  process.argv = argv;
  expect(powershell.mock.lastCall?.[1].env?.BV_RESTART_ARGUMENTS).toBe(
    `--lang=ko --bv-restarted-from=${process.pid}`,
  );
});

test('only a clear yes means administrator', async () => {
  const asked = (output: string, platform: NodeJS.Platform = 'win32') =>
    runningAsAdministrator({ platform, powershell: async () => output });
  expect(await asked('True\r\n')).toBe(true);
  expect(await asked('False\r\n')).toBe(false);
  expect(await asked('True', 'linux')).toBe(false);
});
