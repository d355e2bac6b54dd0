import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { guideArmoryRequest } from '@/main/account/armory-requests';
import { appState } from '@/main/app/app-state';
import { testAccount } from '../../../tests/support/account';
import { testChannels } from '../../../tests/support/channel-tester';
import { registerGuideChannels } from './guide-channels';
import { launchGuideArguments } from './guide-links';

const LINK = 'brevane-desktop://follow?kind=daevanion&region=kr&code=';
const shell = vi.hoisted(() => ({ packaged: true, notices: [] as string[] }));

vi.mock('electron', () => ({
  app: {
    get isPackaged() {
      return shell.packaged;
    },
  },
}));
vi.mock('@/main/system/notify', () => ({
  notify: (title: string) => void shell.notices.push(title),
}));

const publishGuidePreview = vi.fn();

function register() {
  const channels = testChannels();
  registerGuideChannels(channels, {
    account: testAccount({ token: async () => 'backend-token' }),
    showMainWindow: () => channels.mainWindow,
    tellWidgets() {},
    publishGuidePreview,
    detectGame: async () => ({ game: 'not-running' }),
  });
  return channels;
}

beforeEach(() => {
  appState.pendingGuide = null;
  shell.notices = [];
});
afterEach(() => void vi.unstubAllGlobals());

test('the newest link waits until a page has taken it', async () => {
  launchGuideArguments(['app', `${LINK}early`, 'brevane-desktop://cut']);
  const channels = register();
  expect(await channels.request('main', 'guide:pending')).toMatchObject({ code: 'early' });

  launchGuideArguments([`${LINK}one`, `${LINK}two`]);
  expect(channels.pushed.map(({ payload }) => payload)).toMatchObject([
    [{ code: 'one' }],
    [{ code: 'two' }],
  ]);
  await channels.request({ window: 'stranger' }, 'guide:clear-pending');
  expect(await channels.request({ window: 'stranger' }, 'guide:pending')).toBeNull();
  expect(await channels.request('toolbar', 'guide:pending')).toMatchObject({ code: 'two' });
  await channels.request('main', 'guide:clear-pending');
  expect(await channels.request('main', 'guide:pending')).toBeNull();
});

test('a link that was cut on its way is mentioned, and leaves the pending guide alone', async () => {
  register();
  launchGuideArguments([`${LINK}whole`]);
  launchGuideArguments(['BREVANE-DESKTOP://follow?kind=dae']);
  expect(shell.notices).toEqual(['Could not open that guide']);
  expect(appState.pendingGuide?.code).toBe('whole');
});

test.each([
  [{ action: 'refresh', sessionId: 's'.repeat(200) }, true],
  [{ action: 'refresh', sessionId: 's'.repeat(201) }, false],
  [{ action: 'refresh', sessionId: 'a\nb' }, false],
  [{ action: 'link', key: 'k' }, true],
  [{ action: 'search', region: 'eu', name: 'Mira' }, true],
  [{ action: 'search', region: 'eu', name: 'Mira', serverId: 3.5 }, false],
  [{ action: 'profile', region: 'eu', characterId: 'c' }, false],
  [{ action: 'profile', region: 'us', characterId: 'c', serverId: 1 }, false],
  [{ action: '../auth/sign-out' }, false],
  [null, false],
])('%j is an armory request: %s', (request, valid) => {
  expect(guideArmoryRequest(request)).toBe(valid);
});

test('the armory answers, or says why not', async () => {
  const channels = register();
  const fetched = vi.fn();
  vi.stubGlobal('fetch', fetched);
  const ask = () =>
    channels.request('main', 'guide:armory', { action: 'link', key: 'k', origin: 'page' });

  fetched.mockResolvedValueOnce(Response.json({ linked: true }));
  expect(await ask()).toEqual({ linked: true });
  const [address, { body, headers }] = fetched.mock.lastCall!;
  expect(address.pathname).toBe('/api/aion-guides/link');
  expect(JSON.parse(body)).toEqual({ key: 'k', origin: 'page' });
  expect(headers.Authorization).toBe('Bearer backend-token');

  fetched.mockResolvedValueOnce(Response.json({ error: 'No such guide.' }, { status: 500 }));
  await expect(ask()).rejects.toThrow('No such guide.');
  fetched.mockResolvedValueOnce(new Response('<html>', { status: 502 }));
  await expect(ask()).rejects.toThrow('Armory request failed. Try again later.');
});

test('a released build only clears the preview', async () => {
  const channels = register();
  await channels.request('meter', 'guide:preview', null);
  expect(publishGuidePreview).toHaveBeenCalledWith(null);
  await expect(channels.request('meter', 'guide:preview', {})).rejects.toThrow(
    'Guide preview belongs to the main window.',
  );
  await expect(channels.request('main', 'guide:preview', {})).rejects.toThrow(
    'Invalid guide preview.',
  );
});
