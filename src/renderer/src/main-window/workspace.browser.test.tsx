import { accounts } from 'stand-ins/backend/world/accounts';
import { activities } from 'stand-ins/backend/world/activities';
import { isWindowHandle } from 'stand-ins/shell/browser/window-handle';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import type { UpdateState } from '@/shared/app-update';
import { MINUTE_MS } from '@/shared/clock';
import type { AccountSession } from '@/shared/sign-in';
import { openPageBackend } from '../../../../tests/support/page-backend';
import '../ui/ui.css';
import type { Destination } from '@/shared/app-destination';

/** The page listens for as long as it lives. */
let tellUpdate = (_state: UpdateState) => {};

const bridge = {
  platform: 'win32',
  recordScreen: vi.fn(),
  recordFeatureUse: vi.fn(),
  showFights: vi.fn(),
  onOpenDestination: vi.fn((_open: (destination: Destination) => void) => stopDestinations),
  takePendingDestination: vi.fn(async (): Promise<Destination | null> => null),
  pendingGuide: vi.fn(async (): Promise<object | null> => null),
  onAppUpdateState(listener: (state: UpdateState) => void) {
    tellUpdate = listener;
  },
};
const stopDestinations = vi.fn();

/** Whatever a screen asks besides is never answered. */
window.bvVantor = new Proxy(bridge, {
  get: (own, name: string) =>
    own[name as keyof typeof own] ??
    (name.startsWith('on') ? () => () => {} : () => new Promise(() => {})),
}) as unknown as VantorBridge;

const { PlayerWorkspace } = await import('./player-workspace');
const { DIALOGS, PLACE_ACTIONS, SCREENS } = await import('./screens');

beforeEach(async () => {
  vi.clearAllMocks();
  await page.viewport(1280, 800);
});

async function show(userId = 'mira', followedCharacterId?: string, held?: string) {
  const backend = openPageBackend(userId);
  const release = held ? backend.hold(held) : () => {};
  if (followedCharacterId) backend.table(accounts).update(userId, { followedCharacterId });
  const auth: AccountSession = {
    signedIn: true,
    userId,
    displayName: userId,
    email: null,
    imageUrl: null,
    admin: false,
  };
  const view = await render(
    backend.around(<PlayerWorkspace auth={auth} version="1.2.3" onSignedOut={() => {}} />),
  );
  return { backend, view, release };
}

const rail = page.getByRole('navigation', { name: 'Brevane' });
const place = (name: string | RegExp) => rail.getByRole('button', { name });
const heading = (name: string) =>
  page.getByRole('navigation', { name: 'Breadcrumb' }).getByRole('heading', { name });
const selectedTab = (name: string) => page.getByRole('tab', { name, selected: true });

function pressMouse(button: number) {
  document.body.dispatchEvent(new MouseEvent('mouseup', { button, bubbles: true }));
}

test('keys and mouse buttons go back and forward through places, sections and pages', async () => {
  await show();
  await place(/^Activities/).click();
  await page.getByRole('tab', { name: 'Time off' }).click();
  await page.getByRole('button', { name: 'Add time off' }).click();
  await expect.element(heading('Add time off')).toBeVisible();

  await userEvent.keyboard('{Alt>}{ArrowLeft}{/Alt}');
  await expect.element(selectedTab('Time off')).toBeVisible();
  pressMouse(3);
  await expect.element(selectedTab('Upcoming')).toBeVisible();
  pressMouse(3);
  await expect.element(heading('Home')).toBeVisible();
  pressMouse(4);
  await userEvent.keyboard('{Alt>}{ArrowRight}{/Alt}');
  await expect.element(selectedTab('Time off')).toBeVisible();

  await place('Notifications, 5 waiting').click();
  await place(/^Activities/).click();
  await expect.element(selectedTab('Time off')).toBeVisible();
  expect(bridge.recordScreen.mock.calls.flat()).toEqual([
    'home',
    'activities',
    'leave-of-absence',
    'leave-request',
    'leave-of-absence',
    'activities',
    'home',
    'activities',
    'leave-of-absence',
    'notifications',
    'leave-of-absence',
  ]);
});

test('the main process leads to a destination, at once or when the workspace opens', async () => {
  bridge.takePendingDestination.mockResolvedValueOnce({ kind: 'overlay-settings' });
  const { view } = await show();
  await expect.element(heading('In-game overlay')).toBeVisible();

  const [open] = bridge.onOpenDestination.mock.lastCall!;
  open({ kind: 'activity', activityId: 'long gone' });
  await expect.element(selectedTab('Upcoming')).toBeVisible();
  const gone = page.getByText(/^This activity is over/);
  await expect.element(gone).toBeVisible();
  open({ kind: 'crafting-requests', guildId: 'of others' });
  await expect.element(heading('Notifications')).toBeVisible();
  await place(/^Activities/).click();
  await expect.element(page.getByRole('article')).toBeVisible();
  await expect.element(gone).not.toBeInTheDocument();

  await view.unmount();
  expect(stopDestinations).toHaveBeenCalledOnce();
});

test('a notification opens its activity, also one that the lists of the next ones lack', async () => {
  await show();
  await place(/^Activities/).click();
  const siege = page.getByRole('article', { name: 'Artifact siege' });
  await expect.element(page.getByRole('article')).toBeVisible();
  // Exactly so: the game's own "Artifact Siege" may be among the next timers.
  await expect.element(page.getByText('Artifact siege', { exact: true })).not.toBeInTheDocument();
  await place(/^Notifications/).click();
  await page
    .getByRole('button', { name: /Artifact siege/ })
    .first()
    .click();
  await expect.element(siege.getByRole('group', { name: /^Respond to/ })).toBeVisible();

  await place(/^Notifications/).click();
  await page
    .getByRole('button', { name: /Levelling company.*Mirawen/ })
    .first()
    .click();
  await expect.element(page.getByText(/or belongs to another character/)).toBeVisible();

  // Loot of another character's guild leaves the list of the followed one's.
  await place(/^Notifications/).click();
  await page
    .getByRole('button', { name: /A loot roll is open.*Mirawen/ })
    .first()
    .click();
  const ownLoot = page.getByRole('button', { name: /Ring of Borrowed Hours/ });
  const details = page.getByRole('region', { name: 'Details' });
  await expect.element(ownLoot).toBeVisible();
  await expect.element(details).not.toBeInTheDocument();

  // So does what the system told of while that one was followed.
  await place(/^Notifications/).click();
  const [lead] = bridge.onOpenDestination.mock.lastCall!;
  lead({ kind: 'loot', lootKind: 'roll', id: 'of others', guildId: 'longway' });
  await expect.element(ownLoot).toBeVisible();
  await expect.element(details).not.toBeInTheDocument();
});

test('all activities means all, whichever were last looked for', async () => {
  await show();
  await place(/^Activities/).click();
  await page.getByRole('radio', { name: 'Attending' }).click();
  const waiting = page.getByRole('main').getByRole('button', { name: 'Abyssal Forge: Ludra' });
  await expect.element(waiting).not.toBeInTheDocument();
  await place('Home').click();
  await page
    .getByRole('region', { name: 'Up next' })
    .getByRole('button', { name: 'See all' })
    .click();
  await expect.element(waiting.first()).toBeVisible();
});

test('a request for crafts that waited for the workspace opens before its guild is known', async () => {
  const guildId = 'longway';
  bridge.takePendingDestination.mockResolvedValueOnce({ kind: 'crafting-requests', guildId });
  await show('mira', 'wow0');
  await expect.element(selectedTab('Crafting')).toBeVisible();
});

test('a guide that waits opens over the game', async () => {
  bridge.pendingGuide.mockResolvedValueOnce({ kind: 'daevanion' });
  await show();
  await vi.waitFor(() => expect(bridge.showFights).toHaveBeenCalledWith({ tab: 'guides' }));
});

test('a screen that fails leaves the rest working, and can be tried again', async () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  const overlay = SCREENS.overlay;
  let broken = true;
  SCREENS.overlay = () => {
    if (broken) throw new Error('broken');
    return <p>Mended</p>;
  };
  await show();
  await place(/^In-game overlay/).click();
  const failure = page.getByRole('alert').getByText("This screen couldn't load");
  await expect.element(failure).toBeVisible();

  await place(/^Notifications/).click();
  await expect.element(page.getByText('5 unread')).toBeVisible();
  await place(/^In-game overlay/).click();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(failure).toBeVisible();
  broken = false;
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(page.getByText('Mended')).toBeVisible();

  SCREENS.overlay = overlay;
  report.mockRestore();
});

test('the keys that go back take nobody away from a letter', async () => {
  await show();
  await place('Guild').click();
  await page.getByRole('tab', { name: 'Applications' }).click();
  const letter = page.getByRole('textbox', { name: 'Internal note' });
  await userEvent.fill(letter, 'A good healer');
  await userEvent.keyboard('{Alt>}{ArrowLeft}{/Alt}');
  await expect.element(letter).toHaveValue('A good healer');
  await userEvent.clear(letter);
  await userEvent.keyboard('{Alt>}{ArrowLeft}{/Alt}');
  await expect.element(selectedTab('Roster')).toBeVisible();
});

test('what fails beside a screen leaves no gap, and a dialog says so', async () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  const actions = PLACE_ACTIONS.guild;
  const notes = DIALOGS['release-notes'];
  const fail = () => {
    throw new Error('broken');
  };
  PLACE_ACTIONS.guild = fail;
  DIALOGS['release-notes'] = fail;
  await show();
  await place('Guild').click();
  await expect.element(selectedTab('Roster')).toBeVisible();

  await place('Settings').click();
  await page.getByRole('button', { name: /release notes$/ }).click();
  const dialog = page.getByRole('dialog', { name: 'Something went wrong' });
  await expect.element(dialog).toBeVisible();
  // What a dialog is about stays below it.
  pressMouse(3);
  await userEvent.keyboard('{Alt>}{ArrowLeft}{/Alt}');
  await expect.element(heading('Settings')).toBeInTheDocument();
  await dialog.getByRole('button', { name: 'Close' }).click();
  await expect.element(dialog).not.toBeInTheDocument();

  PLACE_ACTIONS.guild = actions;
  DIALOGS['release-notes'] = notes;
  report.mockRestore();
});

test.each([
  ['aion0', 'Character'],
  // Nothing there is about the character in the game.
  ['wow0', 'Home'],
])('while %s is followed, the offer to link a character leads to %s', async (followed, shown) => {
  // As soon as the workspace opens, when nobody can tell yet who is followed.
  bridge.takePendingDestination.mockResolvedValueOnce({ kind: 'character' });
  await show('mira', followed);
  await expect.element(place(/^Switch character. Current character: Mira/)).toBeVisible();
  await expect.element(heading(shown)).toBeVisible();
  await place(/^Notifications/).click();
  bridge.onOpenDestination.mock.lastCall![0]({ kind: 'character' });
  await expect.element(heading(shown)).toBeVisible();
});

test('a page that ends its work late leaves the user alone', async () => {
  const request = SCREENS['leave-request'];
  let finish = () => {};
  SCREENS['leave-request'] = ({ closePage }) => {
    finish = closePage;
    return <p>Sending</p>;
  };
  await show();
  await place(/^Activities/).click();
  await page.getByRole('tab', { name: 'Time off' }).click();
  await page.getByRole('button', { name: 'Add time off' }).click();
  await expect.element(page.getByText('Sending')).toBeVisible();
  await place(/^Notifications/).click();
  await expect.element(heading('Notifications')).toBeVisible();
  finish();
  await userEvent.keyboard('{Alt>}{ArrowLeft}{/Alt}');
  await expect.element(page.getByText('Sending')).toBeVisible();
  finish();
  await expect.element(selectedTab('Time off')).toBeVisible();
  SCREENS['leave-request'] = request;
});

test('a raid report opens only while the addon is in step with a character', async () => {
  const overlay = SCREENS.overlay;
  SCREENS.overlay = ({ openPage }) => (
    <button type="button" onClick={() => openPage({ kind: 'raid-report', reportId: 'r1' })}>
      Review
    </button>
  );
  await show();
  await place(/^In-game overlay/).click();
  await page.getByRole('button', { name: 'Review' }).click();
  await expect.element(heading('Settings')).toBeVisible();
  SCREENS.overlay = overlay;
});

test('following another character turns the whole workspace to it', async () => {
  const { backend } = await show();
  await expect.element(place('Today')).toBeVisible();
  const switcher = place('Switch character. Current character: Miravel');
  await switcher.click();
  const characters = page.getByRole('radiogroup', { name: 'Characters' });
  await expect.element(characters.getByRole('radio', { name: /Miravel/ })).toBeChecked();

  const mend = backend.fail('characters/following:follow');
  await characters.getByRole('radio', { name: /Mirawen/ }).click();
  await expect
    .element(characters.getByRole('alert'))
    .toHaveTextContent("Couldn't switch character. Try again.");
  mend();
  await characters.getByRole('radio', { name: /Mirawen/ }).click();
  await expect.element(characters).not.toBeInTheDocument();
  await expect.element(place('Switch character. Current character: Mirawen')).toBeVisible();
  await expect.element(place('Today')).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: /^Mirawen/ })).toBeVisible();
});

test('a switch that ends late leaves the switcher that was opened since', async () => {
  const { backend } = await show();
  const release = backend.hold('characters/following:follow');
  await place(/^Switch character/).click();
  await page.getByRole('radio', { name: /Mirawen/ }).click();
  await place(/^Switch character/).click({ force: true });
  const characters = page.getByRole('radiogroup', { name: 'Characters' });
  await expect.element(characters).not.toBeInTheDocument();
  await place(/^Switch character/).click();
  release();
  await expect.element(characters.getByRole('radio', { name: /Mirawen/ })).toBeChecked();
  await expect.element(characters).toBeVisible();
});

test('a dashboard that fails for a while leaves the guild and the rail as they are', async () => {
  const { backend } = await show();
  await place('Guild').click();
  const search = page.getByRole('searchbox', { name: 'Search members' });
  await search.fill('mir');
  const places = rail.getByRole('button').all().length;

  const recover = backend.fail('playerDashboard:guildActivitiesAt');
  await expect.element(place(/Miravel$/)).toBeVisible();
  await expect.element(search).toHaveValue('mir');
  expect(rail.getByRole('button').all()).toHaveLength(places);
  recover();
  await expect.element(place(/Miravel$/)).toBeVisible();
  await expect.element(search).toHaveValue('mir');
});

test('nobody is told of a missing guild before it is known who is followed', async () => {
  const { release } = await show('mira', 'aion0', 'playerDashboard:dashboardShell');
  await place(/^Activities/).click();
  await page.getByRole('tab', { name: 'Time off' }).click();
  await expect.element(page.getByRole('status', { name: 'Opening' })).toBeVisible();
  release();
  await expect.element(page.getByRole('button', { name: 'Add time off' })).toBeVisible();
});

test('beside the screens, nobody is told of a missing guild while its activities load', async () => {
  const { backend, release } = await show('mira', 'wow0', 'playerDashboard:guildActivitiesAt');
  await expect.element(place(/Mirawen$/)).toBeVisible();
  const next = page.getByRole('complementary', { name: "What's next" });
  await expect.element(next).toHaveTextContent(/^$/);
  release();
  await expect.element(next).toHaveTextContent(/join your party/);

  // A guild that calls off its next activities may still have later ones.
  const table = backend.table(activities);
  const ahead = table.where(({ guildId, scheduledAt, durationMinutes }) => {
    return guildId === 'longway' && scheduledAt + durationMinutes * MINUTE_MS > Date.now();
  });
  ahead.sort((one, other) => one.scheduledAt - other.scheduledAt);
  for (const { id } of ahead.slice(0, 5)) table.update(id, { status: 'cancelled' });
  await expect.element(next).toHaveTextContent(/Next activity/);
});

test('a page comes back as far down as it was left, and ends above the offer of an update', async () => {
  await page.viewport(1024, 700);
  await show();
  const main = page.getByRole('main');
  const scrolled = () => Math.round(main.element().scrollTop);
  await place(/^Activities/).click();
  const row = main.getByRole('button', { name: 'Abyssal Forge: Ludra' });
  await expect.element(row).toBeVisible();
  main.element().scrollBy(0, 9999);
  await vi.waitFor(() => expect(scrolled()).toBeGreaterThan(100));
  const left = scrolled();
  await place('Loot').click();
  await expect.element(heading('Loot')).toBeVisible();
  await place(/^Activities/).click();
  await vi.waitFor(() => expect(scrolled()).toBe(left));

  tellUpdate({ status: 'ready', version: '9.9.9' });
  const offer = page.getByText('Update 9.9.9 is ready');
  await expect.element(offer).toBeVisible();
  main.element().scrollBy(0, 9999);
  const last = main.getByRole('button').last().element().getBoundingClientRect();
  expect(last.bottom).toBeLessThan(offer.element().getBoundingClientRect().top);
});

async function follow(name: RegExp) {
  await place(/^Switch character/).click();
  await page.getByRole('radio', { name }).click();
}

test('chosen loot is left behind with its guild, and found again there', async () => {
  await show();
  await place('Loot').click();
  await page.getByRole('button', { name: /Ashen Veil Hood/ }).click();
  const detail = page.getByRole('heading', { name: 'Ashen Veil Hood' });
  await expect.element(detail).toBeVisible();

  await follow(/Mirawen/);
  await expect.element(page.getByRole('button', { name: /Lanternkeeper Blade/ })).toBeVisible();
  await expect.element(page.getByRole('region', { name: 'Details' })).not.toBeInTheDocument();
  await follow(/Miravel/);
  await expect.element(detail).toBeVisible();
});

test('an open record of a character says so when the next one has no guild', async () => {
  await show();
  await place(/^Character/).click();
  await page.getByRole('button', { name: /^Your wishlist/ }).click();
  await expect.element(heading('Wishlist')).toBeVisible();
  await follow(/Mirabelle/);
  await expect.element(page.getByText('No character to show')).toBeVisible();
  await follow(/Mirawen/);
  await expect.element(page.getByText('Awaiting approval')).toBeVisible();
});

test('a press beside the open character switcher only closes it', async () => {
  await show();
  await place(/^Switch character/).click();
  const switcher = page.getByRole('dialog', { name: 'Switch character' });
  await expect.element(switcher).toBeVisible();
  await place('Loot').click({ force: true });
  await expect.element(switcher).not.toBeInTheDocument();
  await expect.element(heading('Home')).toBeVisible();
});

test('nothing moves the window while something lies over the title bar', async () => {
  await show();
  await expect.element(heading('Home')).toBeVisible();
  const isTitleBarHandle = () => isWindowHandle(innerWidth / 2, 8);
  expect(isTitleBarHandle()).toBe(true);
  await place(/^Switch character/).click();
  expect(isTitleBarHandle()).toBe(false);
});

test('window buttons on the left cover nothing', async () => {
  await show();
  document.documentElement.style.setProperty('--buttons-left', '138px');
  onTestFinished(() => document.documentElement.removeAttribute('style'));
  const covered = [...document.querySelectorAll('button, h1')].filter((element) => {
    const { left, top, width } = element.getBoundingClientRect();
    return width > 0 && left < 138 && top < 44;
  });
  expect(covered).toEqual([]);
});

test('the side column shows only where there is room for it', async () => {
  await show();
  const column = page.getByRole('complementary', { name: "What's next" });
  await expect.element(column).toBeVisible();
  await page.viewport(1179, 800);
  await expect.element(column).not.toBeInTheDocument();
  await page.viewport(1180, 800);
  await expect.element(column).toBeVisible();
  await place('Combat').click();
  await expect.element(column).not.toBeInTheDocument();
});

test('an account without a character is asked for one', async () => {
  await show('newcomer');
  await expect.element(page.getByRole('heading', { name: 'Add your character' })).toBeVisible();
  await expect.element(place(/No character yet$/)).toBeVisible();
  await expect.element(place(/^Activities/)).not.toBeInTheDocument();
});
