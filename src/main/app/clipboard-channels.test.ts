import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { sessionOf, testAccount } from '../../../tests/support/account';
import { testChannels } from '../../../tests/support/channel-tester';
import { registerClipboardChannels } from './clipboard-channels';
import { watchTradeCodes } from './trade-code-watcher';

const shell = vi.hoisted(() => ({ clipboard: '', reads: 0, held: Promise.resolve() }));
vi.mock('electron', () => ({
  clipboard: {
    async readText() {
      shell.reads += 1;
      await shell.held;
      return shell.clipboard;
    },
    writeText: async (text: string) => {
      shell.clipboard = text;
    },
  },
}));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a code that the player copies in the game is delivered once a minute', async () => {
  let active = false;
  const onCode = vi.fn();
  const watcher = watchTradeCodes({ active: () => active, onCode });
  const copied = async (text: string, after = 1000) => {
    shell.clipboard = text;
    onCode.mockClear();
    await vi.advanceTimersByTimeAsync(after);
    return onCode.mock.calls.flat();
  };

  await copied('BVM1:old');
  active = true;
  expect(await copied('BVM1:old')).toEqual([]);
  expect(await copied(' BVM1:new\n')).toEqual(['BVM1:new']);
  expect(await copied('BVM1:new')).toEqual([]);
  await copied('something else');
  expect(await copied('BVM1:new')).toEqual([]);
  vi.setSystemTime(Date.now() - 3_600_000);
  await copied('something else', 60_000);
  expect(await copied('BVM1:new')).toEqual(['BVM1:new']);
  expect(await copied(`BVM1:${'x'.repeat(8188)}`)).toEqual([]);

  vi.spyOn(console, 'warn').mockImplementation(() => {});
  onCode.mockImplementationOnce(() => {
    throw new Error('no window');
  });
  await copied('BVM1:first');
  expect(await copied('BVM1:second')).toEqual(['BVM1:second']);
  watcher.dispose();
  expect(await copied('BVM1:third')).toEqual([]);
});

test('a clipboard that another program holds is asked once, and again when it answers', async () => {
  let letGo = () => {};
  shell.held = new Promise((resolve) => {
    letGo = resolve;
  });
  const watcher = watchTradeCodes({ active: () => true, onCode() {} });
  shell.reads = 0;
  await vi.advanceTimersByTimeAsync(5000);
  expect(shell.reads).toBe(1);
  letGo();
  await vi.advanceTimersByTimeAsync(1000);
  expect(shell.reads).toBe(2);
  watcher.dispose();
});

test('pages read and write nothing but what the addon understands', async () => {
  const channels = testChannels();
  const account = testAccount();
  registerClipboardChannels(channels, account);
  const ask = (channel: 'market:read-clipboard' | 'loot:read-clipboard', text: string) => {
    shell.clipboard = text;
    return channels.request('main', channel);
  };
  await expect(ask('market:read-clipboard', 'BVM1:a')).rejects.toThrow(
    'Sign in before importing an item.',
  );
  account.updateSession(sessionOf('mira'));
  expect(await ask('market:read-clipboard', ' BVM1:a ')).toBe(' BVM1:a ');
  expect(await ask('market:read-clipboard', `BVM1:a${' '.repeat(8192)}`)).toBe('');
  expect(await ask('market:read-clipboard', 'a password')).toBe('');
  expect(await ask('loot:read-clipboard', ' BVLP1;a ')).toBe('BVLP1;a');
  expect(await ask('loot:read-clipboard', 'a password')).toBe('');
  expect(await ask('loot:read-clipboard', `BVLP1;${'a'.repeat(507)}`)).toBe('');

  await channels.request('main', 'market:copy-whisper', '/w Mira Still for sale?');
  expect(shell.clipboard).toBe('/w Mira Still for sale?');
  for (const line of ['/w Mira hi\n', '/who', `/w ${'a'.repeat(398)}`])
    await expect(channels.request('main', 'market:copy-whisper', line)).rejects.toThrow(
      'Only a whisper line can be copied.',
    );
});
