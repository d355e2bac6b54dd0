import { characters } from 'stand-ins/backend/world/characters';
import { metricChanges, wishes } from 'stand-ins/backend/world/loot';
import { sheetRecords } from 'stand-ins/backend/world/wow-sheets';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import { MIRAVEL, MIRAWEN } from '../../../../tests/support/guild-page';
import { pressUnanswered } from '../../../../tests/support/late-answers';
import { openPageBackend } from '../../../../tests/support/page-backend';
import { createFinger } from '../../../../tests/support/touch';
import { FollowedCharacterProvider } from '../player/followed-character';
import '../ui/ui.css';
import { CharacterOverview } from './character-overview';
import { AddCharacterDialog, NewCharacterDialog } from './new-character-dialog';
import { AttendancePage, HistoryPage, RewardsPage, WishlistPage } from './record-pages';
import { WowCharacterSheetPage } from './wow-character-sheet-page';

const getSavedSnapshot = vi.fn();
window.bvVantor = { getSavedSnapshot } as unknown as VantorBridge;

beforeEach(async () => {
  vi.clearAllMocks();
  getSavedSnapshot.mockResolvedValue({ db: null });
  await page.viewport(1280, 800);
});

async function show(screen: React.ReactNode, followed: typeof MIRAVEL | null = MIRAVEL) {
  const backend = openPageBackend();
  const page = <FollowedCharacterProvider value={followed}>{screen}</FollowedCharacterProvider>;
  return { backend, view: await render(backend.around(page)) };
}

const region = (name: string) => page.getByRole('region', { name });
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

test('the overview sums up the records, live, and leads to them', async () => {
  const onOpenPage = vi.fn();
  const { backend } = await show(
    <CharacterOverview onOpenPage={onOpenPage} onOpenLoot={vi.fn()} />,
  );
  await expect.element(region('Wishlist')).toHaveTextContent('2 items · 1 pending');
  await page.getByRole('button', { name: /^DKP/ }).click();
  await button('See all').click();
  await page.getByRole('button', { name: /^Miravel/ }).click();
  expect(onOpenPage.mock.calls.flat()).toEqual(['rewards', 'history', 'details']);

  const changes = backend.table(metricChanges);
  for (const { id } of changes.where({ characterId: 'aion0' })) changes.remove(id);
  await expect
    .element(page.getByRole('button', { name: /^DKP/ }))
    .toHaveTextContent('DKP0No recent');
});

test('the overview stays on screen while it is asked about a new hour', async () => {
  const backend = openPageBackend();
  const overview = () =>
    backend.around(
      <FollowedCharacterProvider value={MIRAVEL}>
        <CharacterOverview onOpenPage={vi.fn()} onOpenLoot={vi.fn()} />
      </FollowedCharacterProvider>,
    );
  const view = await render(overview());
  await expect.element(region('Your progress')).toBeVisible();
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 3_600_000);
  onTestFinished(() => clock.mockRestore());
  backend.hold('characters/progress:getOverview');
  await view.rerender(overview());
  expect(region('Your progress').elements()).toHaveLength(1);
});

test('a wishlist that fails to load is not called empty', async () => {
  const backend = openPageBackend();
  backend.fail('wishlists:getMyWishlist');
  await render(
    backend.around(
      <FollowedCharacterProvider value={MIRAVEL}>
        <CharacterOverview onOpenPage={vi.fn()} onOpenLoot={vi.fn()} />
      </FollowedCharacterProvider>,
    ),
  );
  await expect
    .element(region('Wishlist'))
    .toHaveTextContent("Your wishlistCouldn't load your wishlist");
});

test('nothing is asked for without a character', async () => {
  await show(<CharacterOverview onOpenPage={vi.fn()} onOpenLoot={vi.fn()} />, null);
  await expect.element(page.getByText('No character to show')).toBeVisible();
});

test('a record is read page by page, and its loot can be opened', async () => {
  const onOpenLoot = vi.fn();
  const { backend } = await show(<HistoryPage onOpenLoot={onOpenLoot} />);
  const rows = () => region('Timeline').element().querySelectorAll('img, .lucide').length;
  await expect.element(region('Timeline')).toBeVisible();
  const first = rows();
  const mend = backend.fail('characters/progress:getHistory');
  await button('Show more').click();
  await expect.element(page.getByText("Couldn't load history")).toBeVisible();
  expect(rows()).toBe(first);
  // What was read before is no older.
  expect(region('Timeline').element().parentElement).not.toHaveClass('opacity-60');
  mend();
  await button('Show more').click();
  await vi.waitFor(() => expect(rows()).toBeGreaterThan(first));
  await expect.element(page.getByText("Couldn't load history")).not.toBeInTheDocument();
  const reconnect = backend.disconnect();
  await button('Show more').click();
  await expect.element(page.getByText("Couldn't load history")).toBeVisible();
  await page.getByRole('radio', { name: 'Loot' }).click();
  // The whole history must not pass for the loot.
  await expect.element(region('Timeline')).not.toBeInTheDocument();
  await expect.element(page.getByText("Couldn't load history")).toBeVisible();
  reconnect();
  await page.getByRole('button', { name: /Orichalcum Ore/ }).click();
  expect(onOpenLoot).toHaveBeenCalledWith('roll', 'lanterns-loot8');
});

test('attendance keeps its ranges when a list fails, and comes back by itself', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const { backend } = await show(<AttendancePage />);
  await expect.element(region('Summary')).toHaveTextContent(/Attended\d+ of \d+/);
  const mend = backend.fail('characters/progress:getAttendance');
  backend.cache.setDefaultOptions({ queries: { retry: false } });
  await page.getByRole('radio', { name: '90 days' }).click();
  await expect.element(page.getByText("Couldn't load attendance")).toBeVisible();
  mend();
  vi.runOnlyPendingTimers();
  await expect.element(region('Activity outcomes')).toBeVisible();
});

test('balances, their changes and wishes are listed', async () => {
  const { backend } = await show(
    <>
      <RewardsPage />
      <WishlistPage />
    </>,
  );
  await expect.element(region('Balances')).toHaveTextContent(/^BalancesDKP\d+$/);
  await expect.element(region('Ledger')).toHaveTextContent(/DKP\+\d+Attendance/);
  await expect.element(region('2 items')).toHaveTextContent(/#5Dawnbreaker.*#4Ring of/);
  backend.table(wishes).update('aion0-wish2', { approved: true });
  await expect.element(region('3 items')).toBeVisible();
  await expect.element(region('Awaiting approval')).not.toBeInTheDocument();
});

test('the ledger shows one kind of points at a time when asked to', async () => {
  await show(<RewardsPage />, MIRAWEN);
  await expect.element(region('Ledger')).toHaveTextContent(/Merit.*Raid tokens|Raid tokens.*Merit/);
  await page.getByRole('radio', { name: 'Tokens' }).click();
  await expect.element(region('Ledger')).not.toHaveTextContent('Merit');
  await expect.element(region('Ledger')).toHaveTextContent('Raid tokens+1');
});

const SAVED = {
  name: 'Wrenna',
  faction: 'Alliance',
  raceFile: 'Dwarf',
  classFile: 'PRIEST',
  level: 41,
};

test('the character that the game saw last is added and followed, and never made twice', async () => {
  getSavedSnapshot.mockResolvedValue({ db: { character: SAVED } });
  const backend = openPageBackend();
  const onClose = vi.fn();
  await render(backend.around(<AddCharacterDialog game={null} onClose={onClose} />));
  await page.getByRole('button', { name: /World of Warcraft/ }).click();
  await expect.element(page.getByLabelText('Name')).toHaveValue('Wrenna');
  await expect.element(page.getByLabelText('Name')).toHaveFocus();
  await expect.element(page.getByRole('radio', { name: 'Priest' })).toBeChecked();

  const mend = backend.fail('characters/following:follow');
  await button('Add character').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent("Couldn't add this character. Try again.");
  mend();
  await button('Add character').click();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  const made = backend.table(characters).where({ name: 'Wrenna' });
  expect(made).toMatchObject([{ accountId: 'mira', classId: 'priest', level: 41 }]);
});

test('a character whose dialog was closed on the way is made once', async () => {
  getSavedSnapshot.mockResolvedValue({ db: { character: SAVED } });
  const backend = openPageBackend();
  const dialog = (opening: number) =>
    backend.around(
      <NewCharacterDialog
        key={opening}
        game="wow-forever"
        ownedNames={new Set()}
        onClose={vi.fn()}
      />,
    );
  const view = await render(dialog(1));
  const answer = backend.hold('characters:create');
  await button('Add character').click();
  await view.rerender(dialog(2));
  await expect.element(button('Adding…')).toBeDisabled();
  answer();
  await expect.element(button('Add character')).toBeVisible();
  expect(backend.table(characters).where({ name: 'Wrenna' })).toHaveLength(1);
});

test('a character that is known late to be made leaves the next one in the form', async () => {
  getSavedSnapshot.mockResolvedValue({ db: { character: SAVED } });
  const backend = openPageBackend();
  const onClose = vi.fn();
  await render(backend.around(<AddCharacterDialog game="wow-forever" onClose={onClose} />));
  await expect.element(page.getByLabelText('Name')).toHaveValue('Wrenna');
  const answer = backend.hold('characters:create');
  pressUnanswered(button('Add character'));
  await expect.element(page.getByRole('alert')).toHaveTextContent('It may have worked');
  await page.getByLabelText('Name').fill('Wrenlow');
  answer();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await button('Add character').click();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  const names = backend
    .table(characters)
    .where({ accountId: 'mira' })
    .map(({ name }) => name);
  expect(names).toEqual(expect.arrayContaining(['Wrenna', 'Wrenlow']));
});

test('a name that the account has already fills in nothing', async () => {
  getSavedSnapshot.mockResolvedValue({ db: { character: SAVED } });
  const backend = openPageBackend();
  const onClose = vi.fn();
  await render(
    backend.around(
      <NewCharacterDialog game="wow-forever" ownedNames={new Set(['wrenna'])} onClose={onClose} />,
    ),
  );
  await expect.element(page.getByLabelText('Name')).toHaveValue('');
  await expect.element(page.getByRole('combobox', { name: 'Race' })).toBeDisabled();
  await page.getByRole('combobox', { name: 'Faction' }).selectOptions('Horde');
  await page.getByRole('combobox', { name: 'Race' }).selectOptions('Troll');
  await expect.element(button('Add character')).toBeDisabled();
  await page.getByLabelText('Name').fill('Zulmar');
  await page.getByRole('radio', { name: 'Mage' }).click();
  await expect.element(button('Add character')).toBeEnabled();
  await page.getByRole('combobox', { name: 'Faction' }).selectOptions('Alliance');
  await expect.element(page.getByRole('combobox', { name: 'Race' })).toHaveValue('');
  await expect.element(button('Add character')).toBeDisabled();
  await button('Back').click();
  expect(onClose).toHaveBeenCalledOnce();
});

test('in a small window, the field that the keyboard is in lies above the footer', async () => {
  await page.viewport(667, 427);
  const backend = openPageBackend();
  await render(
    backend.around(
      <NewCharacterDialog game="wow-forever" ownedNames={new Set()} onClose={vi.fn()} />,
    ),
  );
  await expect.element(page.getByLabelText('Name')).toHaveFocus();
  await userEvent.keyboard('{Tab}{ArrowDown}{Tab}');
  const race = page.getByRole('combobox', { name: 'Race' });
  await expect.element(race).toHaveFocus();
  const { bottom } = race.element().getBoundingClientRect();
  expect(bottom).toBeLessThan(button('Back').element().getBoundingClientRect().top);
});

test('a worn item shows under the mouse, and opens from the keyboard or by a finger', async () => {
  await page.viewport(1024, 700);
  const { backend } = await show(<WowCharacterSheetPage followed={MIRAWEN} />, MIRAWEN);
  const blade = page.getByRole('button', { name: 'Main Hand: Lanternkeeper Blade' });
  const price = page.getByText('Sell Price:');
  // Long enough for no window to hold all of it.
  const items = Array.from({ length: 40 }, () => ({ name: 'Piece', equipped: true }));
  const { sheet } = backend.table(sheetRecords).get('wow0')!;
  const equipment = sheet!.equipment.map((item) => ({
    ...item,
    set: { name: 'Everything', items, effects: [] },
  }));
  backend.table(sheetRecords).update('wow0', { sheet: { ...sheet!, equipment } });
  await blade.hover();
  await expect.element(page.getByText('Item Level 59')).toBeInViewport();
  await expect.element(page.getByText('Speed 2.60')).toBeInTheDocument();
  await expect.element(price).not.toBeInViewport();
  await price.hover();
  await expect.element(price).toBeInViewport();
  await blade.click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await userEvent.unhover(blade);
  // The mouse may come to rest on another item. Only a weapon's card tells of its speed.
  await expect.element(page.getByText('Speed 2.60')).not.toBeInTheDocument();

  (blade.element() as HTMLElement).focus();
  for (const open of [
    () => userEvent.keyboard('{Enter}'),
    () => createFinger().tap(blade.element()),
  ]) {
    await open();
    await expect.element(page.getByRole('dialog', { name: 'Lanternkeeper Blade' })).toBeVisible();
    await userEvent.keyboard('{Escape}');
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
    await expect.element(blade).toHaveFocus();
  }
});

test('a sheet that was never fetched is fetched, and shows what Battle.net says', async () => {
  // What is said of the time is part of an English sentence, whatever the system speaks.
  vi.spyOn(navigator, 'language', 'get').mockReturnValue('de-DE');
  onTestFinished(() => void vi.restoreAllMocks());
  const backend = openPageBackend();
  backend.table(sheetRecords).remove('wow0');
  await render(backend.around(<WowCharacterSheetPage followed={MIRAWEN} />));
  await expect.element(page.getByText('Getting gear from Battle.net…')).toBeVisible();
  await expect.element(page.getByText(/Level 60 Night Elf Mage/)).toBeVisible();
  await expect.element(button('Refresh')).toBeDisabled();

  const at = Date.now() - 3_600_000;
  const lastFailure = { at, outcome: 'not_found' as const };
  backend.table(sheetRecords).update('wow0', { sheet: null, fetchedAt: Date.now(), lastFailure });
  await expect.element(page.getByText(/Battle\.net has no character named Mirawen/)).toBeVisible();
  await expect.element(page.getByText(/You can check again in \d+ minutes\./)).toBeVisible();
});

test('what became of a refresh is told with its own character, until a newer sheet is there', async () => {
  const backend = openPageBackend();
  backend.table(sheetRecords).update('wow0', { fetchedAt: Date.now() - 3_600_000 });
  const sheet = (characterId: string) =>
    backend.around(<WowCharacterSheetPage followed={{ ...MIRAWEN, characterId }} />);
  const view = await render(sheet('wow0'));
  const refresh = 'characters/battleNetSheet:refreshCharacterSheet';
  const answer = backend.hold(refresh);
  await button('Refresh').click();
  await view.rerender(sheet('wow1'));
  backend.fail(refresh, new Error('Battle.net is away.'));
  answer();
  await vi.waitFor(() => expect(backend.cache.isMutating()).toBe(0));
  await expect.element(page.getByText('Battle.net is away.')).not.toBeInTheDocument();
  await view.rerender(sheet('wow0'));
  await expect.element(page.getByText('Battle.net is away.')).toBeVisible();
  backend.table(sheetRecords).update('wow0', { fetchedAt: Date.now() });
  await expect.element(page.getByText('Battle.net is away.')).not.toBeInTheDocument();
});
