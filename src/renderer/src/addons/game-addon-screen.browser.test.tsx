/*
 * Renders the addon screen in a browser against a fake desktop bridge and a page backend, and
 * checks what a player can read and press. Each test sets the saved snapshot through a mock before
 * it renders. The live session is pushed by hand through the listener that the rendered code
 * registers, which a module-wide object holds between the two. Sync values come from the workspace
 * hook unless a test passes its own.
 */
import type { ComponentProps } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import type { WowForeverSession } from '@/shared/addon/wow-forever-session';
import { openPageBackend } from '../../../../tests/support/page-backend';
import { quietAddonSync } from '../../../../tests/support/quiet-addon-sync';
import '../ui/ui.css';
import { wowForeverAddon } from '../player/addon/game-addons';
import { GameAddonScreen } from './game-addon-screen';
import { useWorkspaceAddon } from './use-workspace-addon';

/**
 * Does nothing until the bridge is subscribed to, so a session pushed before a render is lost.
 */
const game: { push: (session: WowForeverSession | null) => void } = { push() {} };

/**
 * The spread comes first, so the members below win over the quiet defaults.
 */
const bridge = {
  ...quietAddonSync,
  // These two answers describe an installed addon. Without that health the screen shows the
  // install panel alone, and the rows under test would be missing.
  detectAddonInstall: async () => ({ found: true, path: '/game', addonsPath: '/game/AddOns' }),
  getInstalledStatus: async () => ({ installed: true, version: '1', path: '', updatedFrom: null }),
  getSavedSnapshot: vi.fn<() => Promise<AddonSavedSnapshot>>(),
  wowForeverSession: async () => null,
  onWowForeverSession(listener: typeof game.push) {
    game.push = listener;
  },
  // Never settles, so no late overlay status can change the screen during a test.
  getOverlayStatus: () => new Promise(() => {}),
  onOverlayStatus() {},
};
// The cast through unknown turns off the check against the full bridge type. A bridge member that
// the screen comes to use has to be added to the fake by hand.
window.bvVantor = bridge as unknown as VantorBridge;

type Syncs = Partial<ComponentProps<typeof GameAddonScreen>>;

/**
 * The hook is given nobody to follow in any test; the followed id reaches the screen alone. Passed
 * syncs are spread last, so they replace those of the hook.
 */
function Screen({ followed, ...syncs }: Syncs & { followed: string }) {
  const addon = useWorkspaceAddon({ accountId: 'mira', followed: null, noCharacter: false });
  return (
    <GameAddonScreen
      game={wowForeverAddon}
      install={addon.install}
      admission={addon.admission}
      accountImageUrl={null}
      followedCharacterId={followed}
      guildId="longway"
      onOpenHome={() => {}}
      onOpenRaidReport={() => {}}
      {...addon.sync}
      {...syncs}
    />
  );
}

/**
 * A null db stands for a computer without a save. The mock keeps its answer for later calls, so
 * this has to run before show.
 */
function save(db: AddonSavedSnapshot['db'], updatedAt: number | null = 0) {
  const found = db !== null;
  bridge.getSavedSnapshot.mockResolvedValue({
    found,
    account: null,
    filePath: null,
    updatedAt,
    db,
  });
}

const show = (syncs: Syncs = {}, followed = 'wow0') =>
  render(openPageBackend().around(<Screen followed={followed} {...syncs} />));
const text = (value: string | RegExp) => page.getByText(value, { exact: true });
const playing = (characterName: string | null) =>
  game.push(characterName === null ? null : { characterName, level: 60 });

beforeEach(() => {
  // Keeps what one test stored from reaching the next.
  localStorage.clear();
});

test('tells whether the save is of the character being played', async () => {
  save(null, null);
  await show();
  await expect.element(text('Log in to WoW, then /reload.')).toBeVisible();
  playing('Mirawen');
  await expect.element(text('Playing Mirawen · /reload to save')).toBeVisible();
  expect(text('Log in to WoW, then /reload.').query()).toBeNull();
  playing(null);
});

test('a member needs no admission, another character of the account can be followed', async () => {
  const db = {
    character: { name: 'mirawen', classFile: 'MAGE' },
    guild: { name: 'The Long Way Home' },
  };
  // Date.UTC counts months from 0, so the 4 means May.
  save(db, Date.UTC(2026, 4, 5));
  const view = await show();
  // Capitals here against lower case in the save: the two names must still count as one character.
  playing('MIRAWEN');
  await expect.element(text('In game')).toBeVisible();
  await expect.element(text(/^Saved /)).toBeVisible();
  // Two screens on the page at once would make the text queries ambiguous.
  await view.unmount();

  // Following a character of another game makes the same save worth acting on, so the button takes
  // the place of the save time.
  await show({}, 'aion0');
  await expect.element(page.getByRole('button', { name: 'Open on Home' })).toBeVisible();
});

test('shows what waits, what was refused and what the officer can do', async () => {
  save(null, null);
  const setAutoPublish = vi.fn();
  // With 2 uploads pending and 1 payment held, the tax row says that it is sending and tells of
  // the held payment on a line below. The refusal gets a line of its own.
  await show({
    roster: {
      guildId: 'longway',
      canPublish: true,
      battleNetLinked: false,
      rosterSize: 42,
      savedAt: null,
      savedBy: null,
      savedGuildName: null,
      publishedAt: null,
      publishing: false,
      outcome: { tone: 'destructive', message: 'Not published. Try later.' },
      autoPublish: true,
      setAutoPublish,
      async publish() {},
    },
    guildTaxUploads: { pendingCount: 2, rejected: ['Wrong guild.'], held: 1 },
    reservations: {
      status: 'staged',
      raids: [{ raidId: 'a', title: 'The Sunken Court', revision: 3 }],
    },
  });
  await expect.element(text('42 members saved')).toBeVisible();
  await page.getByRole('switch', { name: 'Auto-publish roster' }).click();
  // The switch starts on, so a click asks for false. The mock changes nothing, and only the
  // argument is checked.
  expect(setAutoPublish.mock.lastCall?.[0]).toBe(false);
  await expect.element(text('Sending guild tax to Brevane…')).toBeVisible();
  await expect.element(text('Not accepted: Wrong guild.')).toBeVisible();
  // One held payment takes the singular wording; the pattern checks just how it begins.
  await expect.element(text(/^1 payment couldn't be matched/)).toBeVisible();
  await expect.element(text('Revision 3')).toBeVisible();
  await page.getByRole('button', { name: 'Load soft reserves' }).click();
  await expect.element(text(/^Match the raid and revision/)).toBeVisible();
});
