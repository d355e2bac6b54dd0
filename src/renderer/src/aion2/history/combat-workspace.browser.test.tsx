import { Activity } from 'react';
import { FIGHT_SCENES } from 'stand-ins/collector/fight-scenes';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../ui/ui.css';
import type { StoredCombat } from '@/shared/fights/aion2-combat-summary';
import type { FightFocus } from '@/shared/fights/aion2-fight-entries';
import { DEFAULT_OVERLAY_SETTINGS, type OverlaySettings } from '@/shared/overlay/overlay';
import { openCombatBridge, savedCombat } from '../../../../../tests/support/combat-bridge';
import { recordStatuses } from '../../../../../tests/support/live-meter';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import { guardDoubleClicks } from '../../ui/double-clicks';
import { keepFocus } from '../../ui/keep-focus';
import { compactMeterNumber } from '../meter/meter-numbers';
import { CombatWorkspace } from './combat-workspace';

const THREE = () => [savedCombat(1), savedCombat(2), savedCombat(3)];

const pane = () => page.getByRole('region', { name: 'Fight', exact: true });
const button = (name: string | RegExp) => pane().getByRole('button', { name, exact: true });
const list = (name = 'Fights on this PC') => page.getByRole('list', { name, exact: true });
const rows = (name?: string) => list(name).getByRole('listitem').elements().length;

/** The place of the open fight in its list, from 0. */
function openedRow() {
  const items = [...list().element().children];
  return items.findIndex((item) => item.querySelector('[aria-current]'));
}

interface ShownWorkspace {
  settings?: OverlaySettings;
  source?: 'local' | 'account';
  focus?: FightFocus;
  sequence?: number;
}

async function show(combats: StoredCombat[] = THREE(), first: ShownWorkspace = {}) {
  const backend = openPageBackend();
  const combat = openCombatBridge(backend, combats);
  const view = (props: ShownWorkspace) =>
    backend.around(
      <div style={{ width: 1200, height: 760, display: 'flex' }}>
        <CombatWorkspace bridge={combat.bridge} canBackUp {...props} />
      </div>,
    );
  const { rerender } = await render(view(first));
  return { backend, ...combat, show: (props: ShownWorkspace) => rerender(view(props)) };
}

/** Lets the time come at which the history is read again. */
function holdPolling() {
  vi.useFakeTimers({ toFake: ['setInterval'] });
  onTestFinished(() => {
    // Figures come with a clock that all views share. It stops once nothing comes any more.
    vi.advanceTimersByTime(1000);
    vi.useRealTimers();
  });
  return () => void vi.advanceTimersByTime(5000);
}

/** The own reading of a party's fight, which the history saves beside it. */
function ownReading(number: number, { snapshot }: StoredCombat): StoredCombat {
  const own = savedCombat(number, { scope: 'own' });
  return { ...own, snapshot: { ...own.snapshot, firstHitAt: snapshot.firstHitAt } } as StoredCombat;
}

beforeEach(() => page.viewport(1280, 800));

test('a backed-up fight is in the account, and can be backed up anew once it is removed there', async () => {
  const { show: open } = await show();
  await button('Back up').click();
  await expect.element(pane().getByText('Backed up privately to your account.')).toBeVisible();
  await expect.element(button('Backed up')).toBeDisabled();
  await button('Publish').click();
  await expect.element(button('Unpublish')).toBeVisible();

  await open({ source: 'account' });
  await expect.poll(() => rows('Fights in your account')).toBe(30);
  await expect.element(page.getByText('30 loaded matches · 39/100 backups')).toBeVisible();
  await expect.element(pane().getByRole('heading')).toHaveTextContent('Kernon of the West');
  await button('Remove backup').click();
  await expect.element(page.getByText('38/100 backups', { exact: false })).toBeVisible();

  await open({ source: 'local' });
  await expect.element(button('Unpublish')).not.toBeInTheDocument();
  await button('Back up').click();
  await expect.element(pane().getByText('Backed up privately to your account.')).toBeVisible();
  expect(button('Unpublish').query()).toBeNull();
});

test('a backed-up fight is published and taken back', async () => {
  const { bridge } = await show([savedCombat(1), savedCombat(2, { adapterVersion: '0.16.9' })]);
  await button('Back up').click();
  await button('Publish').click();
  await expect.element(pane().getByText('Published to the Armory leaderboard.')).toBeVisible();
  await button('Unpublish').click();
  await expect
    .element(pane().getByText('Taken off the leaderboard.', { exact: false }))
    .toBeVisible();
  await expect.element(button('Publish')).toBeEnabled();
  // Another window may do the same, which shows when the history is read again.
  await bridge.publishAion2Combat!(savedCombat(1).sourceKey);
  await button('Favorite').click();
  await expect.element(button('Unpublish')).toBeVisible();

  await list().getByRole('button').nth(1).click();
  await button('Back up').click();
  await expect.element(button('Publish')).toBeDisabled();
  await expect.element(pane().getByText('Only fights from 0.17.0 or later')).toBeVisible();
});

test.each([
  ['Favorite', 'favoriteAion2Combat', 'Too many favorites.'],
  ['Back up', 'backUpAion2Combat', 'All account backup slots are protected favorites.'],
  ['Delete', 'deleteAion2Combat', 'Could not delete this fight. Try again.'],
  ['Copy support report', 'aion2SupportReport', 'This fight is no longer on this PC.'],
] as const)('a failed "%s" says so and changes nothing', async (name, member, sentence) => {
  const { fail } = await show();
  const mend = fail(member, sentence);
  await button(name).click();
  await expect
    .element(pane().getByRole('status').getByText(sentence, { exact: true }))
    .toBeVisible();
  await expect.element(button(name)).toBeEnabled();
  expect(rows()).toBe(3);

  mend();
  await button(name).click();
  await expect.element(pane().getByText(sentence)).not.toBeInTheDocument();
});

test('after a deletion its neighbour is open, and in the end there is nothing left', async () => {
  // As every window does.
  onTestFinished(guardDoubleClicks());
  onTestFinished(keepFocus());
  const { calls, show: open } = await show();
  await list().getByRole('button').nth(1).click();
  await userEvent.tab();
  // A key that is held goes on pressing, also when the next fight is there.
  (button('Delete').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter>20/}');
  await expect.poll(rows).toBe(2);
  expect(openedRow()).toBe(1);
  await expect.element(pane().getByRole('region', { name: 'About the fight' })).toHaveFocus();
  await button('Delete').dblClick();
  await expect.poll(rows).toBe(1);
  expect(openedRow()).toBe(0);
  expect(calls.filter(({ name }) => name === 'deleteAion2Combat')).toHaveLength(2);
  await button('Delete').click();
  await expect
    .element(page.getByText('No fights yet. They appear here as you play.'))
    .toBeVisible();
  await open({ settings: { ...DEFAULT_OVERLAY_SETTINGS, damageMeter: false } });
  await expect.element(page.getByText("Capture is off, so fights aren't measured.")).toBeVisible();
});

test('clearing keeps favorites, and is not shown as done when it failed', async () => {
  const { fail } = await show();
  await list().getByRole('button').nth(2).click();
  await button('Favorite').click();
  await expect.element(button('Favorited')).toBeVisible();

  const clear = page.getByRole('button', { name: /Clear history|Click again/ });
  const mend = fail('clearAion2Combats', 'The disk is full.');
  await clear.click();
  await clear.click();
  await expect.element(page.getByText('Could not clear your fights. Try again.')).toBeVisible();
  expect(rows()).toBe(3);

  mend();
  await clear.click();
  await clear.click();
  await expect.element(page.getByText('1/100 local fights', { exact: false })).toBeVisible();
  await expect.element(button('Favorited')).toBeVisible();
});

test('a running fight comes first, leaves the open one alone and turns into its saved copy', async () => {
  holdPolling();
  const { push, save } = await show();
  await expect.poll(rows).toBe(3);
  const startedAt = Date.now() - 40_000;
  const [status] = recordStatuses({ fight: 'field-boss', from: 20_000, until: 20_100, startedAt });
  const ended = savedCombat(4);
  push({ ...status!, party: { ...status!.party!, detail: ended.snapshot.detail } });
  await expect.poll(rows).toBe(4);
  expect(openedRow()).toBe(1);
  await expect.element(page.getByText('3/100 local fights', { exact: false })).toBeVisible();

  await list().getByRole('button').first().click();
  await expect.element(pane().getByText('Still fighting.', { exact: false })).toBeVisible();
  await expect.element(button('Export fight')).toBeDisabled();
  const deaths = pane().getByRole('tab', { name: 'Deaths' });
  await deaths.click();

  save({ ...ended, snapshot: { ...ended.snapshot, firstHitAt: startedAt } } as StoredCombat);
  push({ ...status!, party: null, encounter: null });
  await expect.element(button('Delete')).toBeVisible();
  await expect.element(deaths).toHaveAttribute('aria-selected', 'true');
  await button('Delete').click();
  await expect.poll(rows).toBe(3);
  expect(openedRow()).toBe(0);
});

test('a watched fight that is never saved keeps its last figures on screen', async () => {
  const passTime = holdPolling();
  const { push, save } = await show(THREE(), {
    settings: { ...DEFAULT_OVERLAY_SETTINGS, savedFights: 'bosses' },
  });
  const [status, next] = [20_000, 21_000].map((from) => {
    const [one] = recordStatuses({ fight: 'dummy', from, until: from + 100 });
    return { ...one!, party: null };
  });
  const fight = sampleFight({ scene: FIGHT_SCENES.dummy, durationMs: 45_000 });
  push({ ...status!, encounter: fight.own(20_000, { whole: true }) });
  await expect.poll(rows).toBe(4);
  await list().getByRole('button').first().click();
  await expect.element(pane().getByText('In progress', { exact: true })).toBeVisible();
  expect(pane().getByText('It is saved here', { exact: false }).query()).toBeNull();
  // The whole detail comes a moment after the end.
  const { detail, ...end } = fight.own();
  push({ ...status!, encounter: end });
  await expect.element(pane().getByText("This fight wasn't saved.")).toBeVisible();
  push({ ...status!, encounter: { ...end, detail } });
  passTime();
  await expect.element(pane().getByRole('heading')).toHaveTextContent('Training Scarecrow');
  await expect
    .element(pane().getByText(compactMeterNumber(end.damage), { exact: true }))
    .toBeVisible();
  expect(pane().getByText('No fights match these filters.').query()).toBeNull();

  push(next!);
  await expect.poll(rows).toBe(4);
  save(savedCombat(4));
  push({ ...next!, party: null, encounter: null });
  await expect.element(page.getByText('4/100 local fights', { exact: false })).toBeVisible();
  await expect.element(pane().getByText("This fight wasn't saved.")).toBeVisible();
  await list().getByRole('button').nth(1).click();
  await expect.element(pane().getByRole('heading')).toHaveTextContent('Kernon of the West');
});

test('a first fight turns into its saved copy, whatever the filters and its first reading', async () => {
  holdPolling();
  const startedAt = Date.now() - 40_000;
  const [status] = recordStatuses({ fight: 'field-boss', from: 20_000, until: 20_100, startedAt });
  const focus = { scope: 'own', sourceKey: 'live', startedAt } as const;
  const { push, save } = await show([], { focus, sequence: 1 });
  push({ ...status!, party: null });
  await expect.element(pane().getByText('Live', { exact: true })).toBeVisible();
  const ended = savedCombat(4);
  push({ ...status!, party: { ...status!.party!, detail: ended.snapshot.detail } });
  await expect.element(pane().getByRole('list', { name: 'Party ranking' })).toBeVisible();
  const deaths = pane().getByRole('tab', { name: 'Deaths' });
  await deaths.click();
  await page.getByRole('checkbox', { name: 'Favorites only' }).click();

  save({ ...ended, snapshot: { ...ended.snapshot, firstHitAt: startedAt } } as StoredCombat);
  push({ ...status!, party: null, encounter: null });
  await expect.element(button('Delete')).toBeVisible();
  await expect.element(pane().getByText('Party', { exact: true })).toBeVisible();
  await expect.element(deaths).toHaveAttribute('aria-selected', 'true');
});

test('what a filter has opened stays open when a fight begins', async () => {
  const { push } = await show([savedCombat(1), savedCombat(2, { scope: 'own' })]);
  const own = pane().getByText('Own', { exact: true });
  await page.getByLabelText('Combat scope').selectOptions('Own damage');
  await expect.element(own).toBeVisible();
  push(recordStatuses({ fight: 'field-boss', from: 20_000, until: 20_100 })[0]!);
  await expect.poll(rows).toBe(2);
  await expect.element(own).toBeVisible();
  expect(openedRow()).toBe(1);

  await page.getByRole('button', { name: 'Reset' }).click();
  await expect.element(own).not.toBeInTheDocument();
  expect(openedRow()).toBe(1);
});

test('opened in the middle of a fight, the list opens that fight, however often', async () => {
  const backend = openPageBackend();
  const [status] = recordStatuses({ fight: 'field-boss', from: 20_000, until: 20_100 });
  const { bridge } = openCombatBridge(backend, THREE(), status);
  const view = (source: 'local' | 'account') =>
    backend.around(<CombatWorkspace bridge={bridge} canBackUp source={source} />);
  const { rerender } = await render(view('local'));
  const running = page.getByText('Still fighting.', { exact: false });
  await expect.element(running).toBeVisible();
  await rerender(view('account'));
  await expect.element(running).not.toBeInTheDocument();
  await rerender(view('local'));
  await expect.element(running).toBeVisible();
});

test('a fight that ran on behind another screen is not called lost when it ends', async () => {
  const backend = openPageBackend();
  const [status] = recordStatuses({ fight: 'field-boss', from: 20_000, until: 20_100 });
  const { bridge, hold, push } = openCombatBridge(backend, THREE(), status);
  const view = (mode: 'visible' | 'hidden') =>
    backend.around(
      <Activity mode={mode}>
        <CombatWorkspace bridge={bridge} canBackUp />
      </Activity>,
    );
  const { rerender } = await render(view('visible'));
  const running = page.getByText('Still fighting.', { exact: false });
  await expect.element(running).toBeVisible();
  await rerender(view('hidden'));
  await expect.element(running).not.toBeVisible();
  await rerender(view('visible'));
  await expect.element(running).toBeVisible();

  hold('getAion2CombatHistory');
  push({ ...status!, party: null, encounter: null });
  await expect.element(running).not.toBeInTheDocument();
  expect(page.getByText("This fight wasn't saved.").query()).toBeNull();
});

test('the picker has each fight once, also those that the list hides', async () => {
  await page.viewport(700, 800);
  const backend = openPageBackend();
  const first = savedCombat(1);
  const { bridge } = openCombatBridge(backend, [first, ownReading(2, first), savedCombat(3)]);
  await render(backend.around(<CombatWorkspace bridge={bridge} canBackUp />));
  const picker = button(/^Kernon of the West/);
  const options = page.getByRole('option');
  await picker.click();
  await expect.poll(() => options.elements()).toHaveLength(2);

  // The next press must not land on what clears the history.
  await page.getByRole('button', { name: 'All fights and filters' }).click();
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();
  await expect.element(list().getByRole('button').first()).toHaveFocus();
  await page.getByLabelText('Combat scope').selectOptions('Own damage');
  await list().getByRole('button').click();
  await expect.element(pane().getByText('Own', { exact: true })).toBeVisible();
  await picker.click();
  await options.last().click();
  await expect.element(pane().getByText('Party', { exact: true })).toBeVisible();
});

test('an opened fight is read whole, and what was on screen stays until then', async () => {
  const { fail, hold } = await show([savedCombat(1), savedCombat(2, { fight: 'pvp' })]);
  const heading = pane().getByRole('heading');
  const skills = pane().getByRole('table', { name: 'Player skills' });
  await expect.element(skills).toBeVisible();
  const release = hold('getAion2Combat');
  await list().getByRole('button').nth(1).click();
  await expect.poll(openedRow).toBe(1);
  await expect.element(heading).toHaveTextContent('Kernon of the West');
  await expect.element(skills).toBeVisible();

  const mend = fail('getAion2Combat', 'The disk is gone.');
  release();
  await expect.element(pane().getByText('Could not load saved fight detail.')).toBeVisible();
  await expect.element(heading).not.toHaveTextContent('Kernon of the West');
  await expect.element(button('Export fight')).toBeDisabled();
  mend();
  await button('Retry').click();
  await expect.element(skills).toBeVisible();
});

test('a fight is compared with another one from this PC second by second', async () => {
  const { fail } = await show();
  await expect.element(pane().getByRole('table', { name: 'Player skills' })).toBeVisible();
  const mend = fail('getAion2Combat', 'The disk is gone.');
  await pane().getByRole('tab', { name: 'Compare' }).click();
  await expect.element(pane().getByText('Baseline detail could not be read.')).toBeVisible();
  mend();
  await button('Retry').click();
  await expect
    .element(pane().getByRole('application', { name: /aligned to their first hits/ }))
    .toBeVisible();
  await expect.element(pane().getByRole('region', { name: 'Actor comparison' })).toBeVisible();
});

test('a party’s fight is deleted together with the own reading of it', async () => {
  const first = savedCombat(1);
  await show([first, ownReading(2, first), savedCombat(3)]);
  await expect.poll(rows).toBe(2);
  await button('Delete').click();
  await expect.poll(rows).toBe(1);
  await expect.element(page.getByText('1/100 local fights', { exact: false })).toBeVisible();
});

test('a list that begins with a dungeon run opens it; one that ends later opens nothing', async () => {
  const poll = holdPolling();
  const { save, show: open } = await show();
  await expect.element(pane().getByRole('heading')).toHaveTextContent('Kernon of the West');
  save(savedCombat(0, { fight: 'boss' }));
  poll();
  await expect.poll(rows).toBe(4);
  await expect.element(pane().getByRole('heading')).toHaveTextContent('Kernon of the West');

  await open({ sequence: 1 });
  await expect.element(pane().getByRole('region', { name: 'Run timeline' })).toBeVisible();
});

test('each request to open the fights starts from the fight that it names', async () => {
  const combats = THREE();
  const [, second, third] = combats;
  const focusOn = ({ scope, sourceKey, snapshot }: StoredCombat): FightFocus => ({
    scope,
    sourceKey,
    startedAt: snapshot.firstHitAt!,
  });
  const poll = holdPolling();
  const { show: open, save } = await show(combats, { focus: focusOn(second!), sequence: 1 });
  await expect.poll(openedRow).toBe(1);
  await page.getByRole('searchbox').fill('nobody');
  await expect.element(pane().getByText('No fights match these filters.')).toBeVisible();

  await open({ focus: focusOn(third!), sequence: 2 });
  await expect.poll(openedRow).toBe(2);
  await expect.element(page.getByRole('searchbox')).toHaveValue('');

  // Asked for from the meter, just before it is saved.
  const late = savedCombat(4);
  await open({ focus: { ...focusOn(late), sourceKey: 'live', tab: 'targets' }, sequence: 3 });
  await expect.element(pane()).toHaveTextContent("This fight isn't in your history yet.");
  save(late);
  poll();
  const targets = pane().getByRole('tab', { name: 'Targets' });
  await expect.element(targets).toHaveAttribute('aria-selected', 'true');
});

test('a history that can’t be read is told, and comes back by itself, whatever the clock', async () => {
  const backend = openPageBackend();
  const { bridge, fail } = openCombatBridge(backend, THREE());
  const mend = fail('getAion2CombatHistory', 'No.');
  const poll = holdPolling();
  await render(backend.around(<CombatWorkspace bridge={bridge} canBackUp />));
  const failure = page.getByText('Your fights could not be read. The saved file is kept.');
  await expect.element(failure).toBeVisible();
  mend();
  const now = vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 3_600_000);
  onTestFinished(() => now.mockRestore());
  poll();
  await expect.poll(rows).toBe(3);
});

test('account backups that are still on their way are not said to match no filter', async () => {
  const { backend, show: open } = await show();
  const release = backend.hold('combat/fights:ownFightHistory');
  await open({ source: 'account' });
  await expect.element(pane().getByText('Loading backups…')).toBeVisible();
  await expect.element(page.getByText('No fights match these filters.')).not.toBeVisible();
  release();
  await expect.poll(() => rows('Fights in your account')).toBe(30);
});

test('account backups that can’t be read are not said to match no filter', async () => {
  const { backend, show: open } = await show();
  backend.fail('combat/fights:ownFightHistory');
  await open({ source: 'account' });
  await expect.element(pane().getByText('Your backups could not be read.')).toBeVisible();
  await expect.element(page.getByText('No fights match these filters.')).not.toBeVisible();
});

test('account backups load page by page; what fails there is told under its fight', async () => {
  const { backend } = await show([], { source: 'account' });
  await page.getByRole('button', { name: 'Load more' }).click();
  await expect.element(page.getByText('38 loaded matches', { exact: false })).toBeVisible();
  await expect.element(page.getByText('All matching backups scanned.')).toBeVisible();

  const mend = backend.fail('combat/uploads:updateFightFavorite');
  await button('Favorite').click();
  await expect
    .element(pane().getByText('Could not update this favorite. Try again.'))
    .toBeVisible();
  mend();
  await button('Favorite').click();
  await expect.element(button('Favorited')).toBeVisible();
  await expect
    .element(pane().getByText('Could not update', { exact: false }))
    .not.toBeInTheDocument();

  backend.fail('combat/uploads:deleteUpload');
  await button('Remove backup').click();
  await expect.element(pane().getByText('Could not remove this backup. Try again.')).toBeVisible();
  await expect.element(page.getByText('38 loaded matches', { exact: false })).toBeVisible();

  await page.getByRole('checkbox', { name: 'Favorites only' }).click();
  await expect.poll(() => rows('Fights in your account')).toBe(2);
});

test('account backups stay on screen without a connection, and follow the filters afterwards', async () => {
  const { backend } = await show([], { source: 'account' });
  await expect.poll(() => rows('Fights in your account')).toBe(30);
  const reconnect = backend.disconnect();
  await button('Favorite').click();
  await expect.element(pane().getByText('You were offline', { exact: false })).toBeVisible();
  await page.getByRole('checkbox', { name: 'Favorites only' }).click();
  await expect.element(page.getByText('Backups could not refresh.')).toBeVisible();
  expect(rows('Fights in your account')).toBe(30);
  reconnect();
  await expect.poll(() => rows('Fights in your account')).toBe(1);
  await expect.element(page.getByText('All matching backups scanned.')).toBeVisible();
});

test('the detail of a backup is downloaded, and asked for again after a failure', async () => {
  const { backend } = await show([], { source: 'account' });
  await expect.element(button('Export fight')).toBeEnabled();
  const mend = backend.fail('combat/fights:ownFightDetail');
  await list('Fights in your account').getByRole('button').nth(1).click();
  await expect.element(pane().getByText('Could not load saved fight detail.')).toBeVisible();
  await expect.element(button('Export fight')).toBeDisabled();
  const asked = vi.spyOn(backend.client, 'query');
  await button('Retry').click();
  expect(asked).toHaveBeenCalledOnce();
  await expect.element(pane().getByText('Could not load saved fight detail.')).toBeVisible();
  mend();
  await expect.element(pane().getByRole('table', { name: 'Player skills' })).toBeVisible();
  await expect.element(button('Export fight')).toBeEnabled();
});

test('an image shows the whole fight with its open tab, and nothing to press', async () => {
  await page.viewport(1000, 640);
  const { calls, fail, hold } = await show();
  const saved = () => calls.filter(({ name }) => name === 'saveAion2FightImage');
  const ranking = pane().getByRole('list', { name: 'Party ranking' });
  // Once read, it opens at once.
  const [first, other] = list().getByRole('button').all();
  await other!.click();
  await expect.element(pane().getByRole('table', { name: 'Player skills' })).toBeVisible();
  await first!.click();
  await pane().getByRole('tab', { name: 'Targets' }).click();
  await expect.element(ranking).not.toBeInTheDocument();

  const finish = hold('saveAion2FightImage');
  await button('Save image').click();
  await expect.poll(saved).toHaveLength(1);
  const picture = document.querySelector<HTMLElement>('[data-fight-image]')!;
  await expect.element(picture).toHaveTextContent(/^Kernon of the West.*Brevane.*Main target/);
  await expect.element(ranking).toBeVisible();
  const shown = [...picture.querySelectorAll(':not([aria-hidden])')].filter((part) =>
    part.checkVisibility(),
  );
  expect(shown.filter((part) => part.matches('[role=tab], input, select, summary'))).toEqual([]);
  const [area] = saved()[0]!.args as [{ x: number; y: number; width: number; height: number }];
  const cutOff = shown.filter((part) => {
    const { left, top, right, bottom } = part.getBoundingClientRect();
    const beside = left < area.x || right > area.x + area.width;
    return beside || top < area.y || bottom > area.y + area.height;
  });
  expect(cutOff).toEqual([]);
  finish();
  await expect
    .element(pane().getByText(/^Saved aion2-Kernon of the West-.*\.png in/))
    .toBeVisible();

  fail('saveAion2FightImage', 'Too many images of this fight. Move some first.');
  await button('Save image').click();
  const failure = pane().getByText('Too many images of this fight. Move some first.');
  await expect.element(failure).toBeVisible();

  button('Save image')
    .element()
    .dispatchEvent(new MouseEvent('click', { bubbles: true }));
  other!.element().dispatchEvent(new MouseEvent('click', { bubbles: true }));
  await expect.poll(openedRow).toBe(1);
  await expect.element(button('Save image')).toBeEnabled();
  expect(saved()).toHaveLength(2);
  await expect.element(failure).not.toBeInTheDocument();
});
