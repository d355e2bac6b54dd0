import { expect, test, vi } from 'vitest';
import { registerAppChannels } from '@/main/app/app-channels';
import { registerReportCaptureChannels } from '@/main/overlay/report-capture-channels';
import { testChannels } from '../../../tests/support/channel-tester';

const pages = testChannels();
const { handle, receive } = pages;
const opened: string[] = [];
registerAppChannels(pages, {
  version: '1.2.3',
  webAppOrigin: 'https://web.test',
  openAddress: async (address) => void opened.push(address),
});
const capture = {
  arm: vi.fn(() => 'armed' as const),
  disarm: vi.fn(),
  complete: vi.fn(() => true),
};
let signedIn = true;
registerReportCaptureChannels(pages, capture, () => signedIn);
handle('addon:install', () => 'installed' as never);
handle('guide:pending', () => ({ kind: 'daevanion', region: 'global', code: 'x' }) as never);
handle('aion2:collector-status', () => 'ready' as never);
handle('aion2:pvp', () => 'pvp' as never);

test.each([
  ['a stranger', { window: 'stranger' }, 'app:open-discord', 'Discord opens only from Vantor.'],
  [
    'a frame inside an allowed page',
    { window: 'main', embedded: true },
    'app:open-discord',
    'Discord opens only from Vantor.',
  ],
  [
    'a page that left the app',
    { window: 'main', address: 'https://elsewhere.test/index.html' },
    'app:open-discord',
    'Discord opens only from Vantor.',
  ],
  [
    'the overlay',
    'toolbar',
    'addon:install',
    'Addon access is only available in the main app window.',
  ],
  [
    'a frame inside the main page',
    { window: 'main', embedded: true },
    'addon:install',
    'Addon access is only available in the app.',
  ],
  [
    'the overlay',
    'meter',
    'aion2:collector-status',
    'Collector status is only available in Vantor.',
  ],
  [
    'another widget',
    'farming',
    'aion2:pvp',
    'PvP sessions belong to the meter and its session dialog.',
  ],
] as const)('%s is refused on %3$s', async (_who, sender, channel, sentence) => {
  await expect(pages.request(sender, channel)).rejects.toThrow(sentence);
});

test('a quiet channel tells others nothing, an open one answers everybody', async () => {
  expect(await pages.request({ window: 'stranger' }, 'guide:pending')).toBeNull();
  expect(await pages.request('meter', 'guide:pending')).toMatchObject({ kind: 'daevanion' });
  expect(await pages.request({ window: 'stranger' }, 'app:get-version')).toBe('1.2.3');
});

test.each([
  ['app:open-link', ['toString'], 'Unknown link'],
  ['app:open-link', [''], 'Unknown link'],
  ['app:open-link', [7], 'Unknown link'],
  ['app:open-link', ['privacy'], 'http://localhost:4180/privacy'],
  ['app:open-guild-application', ['a'.repeat(7)], 'Unknown guild'],
  ['app:open-guild-application', ['a'.repeat(65)], 'Unknown guild'],
  ['app:open-guild-application', ['../../admin'], 'Unknown guild'],
  ['app:open-guild-application', ['guild_01'], 'https://web.test/g/guild_01/apply'],
  ['app:open-characters', [], 'https://web.test/characters'],
] as const)('%s %j: %s', async (channel, args, result) => {
  opened.length = 0;
  const failure = await pages.request('main', channel, ...args).catch((error) => error.message);
  expect(failure ?? opened[0]).toBe(result);
});

test('unusable arguments get the neutral answer of a channel that has one', async () => {
  expect(await pages.request('main', 'rob-run:capture-outcome', '1', 'ready')).toBe(false);
  expect(await pages.request('main', 'rob-run:capture-outcome', 1, 'done')).toBe(false);
  expect(capture.complete).not.toHaveBeenCalled();
  expect(await pages.request('main', 'rob-run:capture-outcome', 1, 'ready')).toBe(true);
});

test('the capture is armed only for a signed-in account', async () => {
  const arm = (armed: unknown) => pages.request('main', 'rob-run:capture-armed', armed);
  expect(await arm(true)).toEqual({ state: 'armed' });
  expect(await arm('true')).toEqual({ state: 'signed_out' });
  signedIn = false;
  expect(await arm(true)).toEqual({ state: 'signed_out' });
  expect(capture.arm).toHaveBeenCalledTimes(1);
  expect(capture.disarm).toHaveBeenCalledTimes(2);
});

test('one-way messages are rebuilt, or dropped', () => {
  const took = vi.fn();
  receive('overlay:tools-text-scale', (_event, scale) => took(scale));
  receive('overlay:panel-open', (_event, open) => took(open));
  pages.send('meter', 'overlay:tools-text-scale', 1);
  pages.send('tools', 'overlay:tools-text-scale', '1');
  pages.send({ window: 'toolbar', embedded: true }, 'overlay:panel-open', true);
  expect(took).not.toHaveBeenCalled();
  pages.send('tools', 'overlay:tools-text-scale', 1.5);
  pages.send('toolbar', 'overlay:panel-open', 'yes');
  expect(took.mock.calls).toEqual([[1.5], [false]]);
});
