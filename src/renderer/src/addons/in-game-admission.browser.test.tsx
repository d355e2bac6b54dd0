import { characters } from 'stand-ins/backend/world/characters';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import type { OverlayStatus } from '@/shared/overlay/overlay';
import { openPageBackend } from '../../../../tests/support/page-backend';
import { quietAddonSync } from '../../../../tests/support/quiet-addon-sync';
import { AddonPrompt } from './addon-prompt';
import { useWorkspaceAddon } from './use-workspace-addon';

const overlay: { push: (status: OverlayStatus) => void } = { push() {} };

const bridge = {
  ...quietAddonSync,
  writeAddonGuildData: vi.fn(quietAddonSync.writeAddonGuildData),
  detectAddonInstall: async () => ({ found: true, path: '/game', addonsPath: '/game/AddOns' }),
  getInstalledStatus: async () => ({ installed: true, version: '1', path: '', updatedFrom: null }),
  getSavedSnapshot: vi.fn<() => Promise<AddonSavedSnapshot>>(),
  openGuildApplication: vi.fn(async (_guildId: string) => {}),
  getOverlayStatus: () => new Promise(() => {}),
  onOverlayStatus(listener: typeof overlay.push) {
    overlay.push = listener;
  },
};
window.bvVantor = bridge as unknown as VantorBridge;

function play(warcraftForever: 'running' | 'closed') {
  const gamePresence = { available: true, runningGameId: null, warcraftForever };
  overlay.push({ gamePresence } as OverlayStatus);
}

interface Save {
  name: string;
  guild?: string;
  classFile?: string;
  age?: number;
}

function save({ name, guild = 'The Long Way Home', classFile = 'MAGE', age = 0 }: Save) {
  bridge.getSavedSnapshot.mockResolvedValue({
    found: true,
    account: 'ACCOUNT#1',
    filePath: '/game/Brevane.lua',
    updatedAt: Date.now() - age,
    db: { character: { name, classFile, level: 60 }, guild: { name: guild } },
  });
}

function Home() {
  const addon = useWorkspaceAddon({ accountId: 'me', followed: null, noCharacter: true });
  return (
    <>
      <AddonPrompt
        game={addon.game!}
        install={addon.install}
        admission={addon.admission}
        followedCharacterId={null}
        accountId={addon.accountId}
      />
      <output data-testid="addon">
        {addon.character?.characterName ?? addon.admission.connection.kind}
      </output>
    </>
  );
}

async function show(accountId: string) {
  const backend = openPageBackend(accountId);
  const view = await render(backend.around(<Home />));
  const joins = () => backend.sent.filter(({ path }) => path.endsWith(':joinInGameGuild'));
  return { backend, view, joins };
}

const button = (name: string) => page.getByRole('button', { name, exact: true });
const addonCharacter = page.getByTestId('addon');

beforeEach(() => {
  vi.clearAllMocks();
  localStorage.clear();
});

test('joins by itself while the game runs and the save is fresh, once for each save', async () => {
  save({ name: 'Anselm' });
  const { joins, backend } = await show('newcomer');
  await expect.element(button('Join guild')).toBeEnabled();
  expect(joins()).toHaveLength(0);

  const failing = backend.fail('guildRoster/admission:joinInGameGuild');
  play('running');
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent("Couldn't link automatically. Join here instead.");
  play('closed');
  play('running');
  failing();
  await button('Join guild').click();
  await expect.element(addonCharacter).toHaveTextContent('Anselm');
  expect(joins().map(({ args }) => 'automatic' in args)).toEqual([true, false]);
});

test('an old save joins only when asked to', async () => {
  save({ name: 'Anselm', age: 600_001 });
  const { joins } = await show('newcomer');
  play('running');
  await expect.element(button('Join guild')).toBeEnabled();
  await expect.element(page.getByText('New character')).toBeVisible();
  expect(joins()).toHaveLength(0);
});

test('"Not now" holds for every later save of this character and guild', async () => {
  play('closed');
  save({ name: 'Anselm' });
  const { view } = await show('newcomer');
  await button('Not now').click();
  await expect.element(button('Join guild')).not.toBeInTheDocument();
  await view.unmount();

  save({ name: ' ANSELM', guild: 'the long  way home', age: 5 });
  const { joins } = await show('newcomer');
  play('running');
  await expect.element(addonCharacter).toHaveTextContent('unlinked');
  expect(button('Join guild').query()).toBeNull();
  expect(joins()).toEqual([]);
});

test('the game keeps the guild while a character without one is played', async () => {
  save({ name: 'Mirawen' });
  await show('mira');
  await vi.waitFor(() => expect(bridge.writeAddonGuildData).toHaveBeenCalled());
  save({ name: 'Satchel', guild: '' });
  window.dispatchEvent(new Event('visibilitychange'));
  await expect.element(addonCharacter).toHaveTextContent('unlinked');
  expect(bridge.writeAddonGuildData).not.toHaveBeenCalledWith(null, 'me');
});

test('the keyboard chooses between characters of one name', async () => {
  save({ name: 'Mirawen' });
  const { backend } = await show('mira');
  const twin = backend.table(characters).get('wow0')!;
  await expect.element(addonCharacter).toHaveTextContent('Mirawen');
  backend.table(characters).insert({ ...twin, id: 'twin', classId: 'druid', level: 12 });

  const choices = page.getByRole('radiogroup', { name: 'Which Mirawen are you playing?' });
  await expect.element(choices.getByRole('radio').first()).toHaveTextContent('Matches your save');
  await userEvent.keyboard('{Tab}{Tab}{ArrowUp}');
  const chosen = choices.getByRole('radio', { checked: true });
  await expect.element(chosen).toHaveTextContent('Level 12 Druid');
  await expect.element(chosen).toHaveFocus();
  await expect.element(button('Join guild')).toBeEnabled();
});

test('a member that was renamed in the game takes its new name', async () => {
  save({ name: 'Mirabel' });
  const { backend } = await show('mira');
  await button('Rename to Mirabel').click();
  await expect.element(addonCharacter).toHaveTextContent('Mirabel');
  expect(backend.table(characters).get('wow0')).toMatchObject({ name: 'Mirabel', level: 60 });
});

test('an application that could not be opened can be opened again', async () => {
  save({ name: 'Robinetta', guild: 'Copper Kettle Society' });
  await show('newcomer');
  bridge.openGuildApplication.mockRejectedValueOnce(new Error('No browser'));
  await button('Apply').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent("Couldn't open the application. Try again.");
  await button('Apply').click();
  await expect.element(page.getByText('Opened in your browser')).toBeVisible();
  expect(bridge.openGuildApplication).toHaveBeenLastCalledWith('copperkettle');
});

test('a guild that the service does not know can be set up', async () => {
  save({ name: 'Robinetta', guild: 'Nobody Knows Us' });
  await show('newcomer');
  await expect.element(page.getByText('Set up Nobody Knows Us on Brevane')).toBeVisible();
  await button('Not now').click();
  await expect.element(button('Set up guild')).not.toBeInTheDocument();
});
