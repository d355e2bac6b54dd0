import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../overlay/overlay.css';
import type { FarmingTab } from '@/shared/overlay/overlay';
import {
  endedFarmingSession,
  type FarmedItem,
  type FarmingCommand,
  type FarmingSession,
  KINA_ITEM_ID,
  pausedFarmingSession,
  resumedFarmingSession,
  startedFarmingSession,
} from '@/shared/readings/farming';
import { openOverlayBridge, SHOWN_STATUS } from '../../../../../tests/support/overlay-bridge';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import { FollowOverlayStatus } from '../../hud/window-listeners';
import { windowPlacement } from '../../hud/window-placement';
import { guardDoubleClicks } from '../../ui/double-clicks';
import { TooltipProvider } from '../../ui/flat/tooltip';
import { PINS_KEY } from './farming-pins';
import { Farming } from './farming-window';

const ORE = 610620013;
const LOG = 610650012;
const PREFERENCES_KEY = 'bv-overlay:farming-preferences';

const looted = (itemId: number, amount: number, lastAt = Date.now()): FarmedItem => ({
  itemId,
  amount,
  pickups: 1,
  lastAt,
});

function prefer(preferences: object) {
  localStorage.setItem(PREFERENCES_KEY, JSON.stringify(preferences));
  window.dispatchEvent(new StorageEvent('storage', { key: PREFERENCES_KEY }));
}

beforeEach(async () => {
  await page.viewport(800, 700);
  localStorage.clear();
  prefer({});
});

afterEach(() => void vi.useRealTimers());

/** Only the clock stands still, but for a little with every look that `expect.element` takes. */
function stopTime() {
  vi.useFakeTimers({ toFake: ['Date'] });
  return Date.now();
}

/** The session is read once a second. */
const LATER = { timeout: 3000 };
const away = () =>
  userEvent.hover(document.documentElement, { position: { x: 790, y: 690 }, force: true });

let windows = 0;

interface Opened {
  session?: FarmingSession | null;
  history?: FarmingSession[];
  tab?: FarmingTab;
}

async function open({ session = null, history = [], tab = 'session' }: Opened = {}) {
  const held = { session, history };
  const bridge = {
    farmingSession: vi.fn(async () => held.session),
    farmingHistory: vi.fn(async () => held.history),
    async forgetFarmingSession(startedAt: number) {
      held.history = held.history.filter((past) => past.startedAt !== startedAt);
      return held.history;
    },
    commandFarming: vi.fn(async (command: FarmingCommand) => {
      const now = Date.now();
      if (command === 'start') held.session = startedFarmingSession(null, now);
      else if (!held.session) return null;
      else if (command === 'pause') held.session = pausedFarmingSession(held.session, now);
      else if (command === 'resume') held.session = resumedFarmingSession(held.session, now);
      else {
        held.history = [endedFarmingSession(held.session, now), ...held.history];
        held.session = null;
      }
      return held.session;
    }),
  };
  const { push } = openOverlayBridge(bridge);
  const backend = openPageBackend();
  const memory = windowPlacement(
    `test:farming-${++windows}`,
    { width: 380, height: 520 },
    { width: 320, height: 300 },
  );
  const onClose = vi.fn();
  const onTab = vi.fn((next: FarmingTab) => void view.rerender(shown(next)));
  const shown = (shownTab: FarmingTab) =>
    backend.around(
      <TooltipProvider>
        <FollowOverlayStatus />
        <Farming tab={shownTab} onTab={onTab} placementMemory={memory} onClose={onClose} />
      </TooltipProvider>,
    );
  const view = await render(shown(tab));
  return { ...bridge, held, push, backend, onTab, onClose };
}

const button = (name: string | RegExp) => page.getByRole('button', { name });
const loot = page.getByRole('list', { name: 'Loot' });
const farming = page.getByRole('region', { name: 'Farming window' });
const kina = button(/^Kina/);

test('a session is started, paused and ended', async () => {
  const stopGuarding = guardDoubleClicks();
  const { held, commandFarming, push } = await open();
  await expect.element(page.getByText('Press Start, then farm.')).toBeVisible();
  const { settings } = SHOWN_STATUS;
  push('onStatus', { ...SHOWN_STATUS, settings: { ...settings, damageMeter: false } });
  await expect.element(page.getByText('Damage tracking is off.')).toBeVisible();
  push('onStatus', SHOWN_STATUS);
  expect(kina.element().textContent).toBe('KKina0Per hour—');

  // What a double click's second press would hit has taken the place of the button by then.
  await button('Start').dblClick({ delay: 100 });
  const timer = page.getByRole('timer', { name: 'Farming time' });
  await expect.element(timer).toHaveTextContent(/^0:00:0\d$/);
  expect(commandFarming.mock.calls).toEqual([['start']]);

  held.session = { ...held.session!, items: [looted(ORE, 1234), looted(KINA_ITEM_ID, 12_400)] };
  await expect.element(loot).toHaveTextContent(/Orichalcum Ore1.2kin 0:\d\d/);
  await expect.element(kina).toHaveTextContent(/12.4kPer hourin 0:\d\d/);
  await button(/^Pause/).dblClick({ delay: 100 });
  await expect.element(page.getByRole('timer', { name: 'Paused' })).toBeVisible();
  expect(commandFarming).toHaveBeenCalledTimes(2);
  await button('Resume').click();
  await expect.element(timer).toBeVisible();
  await button(/^End and save/).click();
  await expect.element(button('Start')).toBeVisible();

  await button('Past sessions').click();
  const past = page.getByRole('list', { name: 'Past sessions' }).getByRole('button');
  await expect.element(past).toHaveTextContent(/0:00:\d\d · 2 items12.4k kina—\/h/);
  await past.click();
  await expect.element(loot).toHaveTextContent(/Orichalcum Ore1.2k—/);
  await button('Delete session').click();
  await expect.element(page.getByText('Ended sessions with loot show here.')).toBeVisible();
  stopGuarding();
});

test('a past session shows one tip at a time, and is deleted without leaving another page', async () => {
  const session = { ...startedFarmingSession(null, 0), items: [looted(ORE, 5)] };
  const { held } = await open({ history: [endedFarmingSession(session, 90_000)] });
  let answer = () => {};
  window.bvOverlay.forgetFarmingSession = () =>
    new Promise((resolve) => {
      answer = () => resolve([]);
    });
  await button('Past sessions').click();
  await page.getByRole('list', { name: 'Past sessions' }).getByRole('button').click();
  await loot.getByRole('button', { name: /^Orichalcum/ }).hover();
  await expect.element(page.getByText('5 from 1 pickup')).toBeVisible();

  await button('Delete session').click();
  await button('Back').click();
  held.history = [];
  answer();
  await expect.element(page.getByText('Ended sessions with loot show here.')).toBeVisible();
  await expect.element(page.getByRole('heading', { name: 'Past sessions' })).toBeVisible();
});

test('a rate begins after a minute, and goes on by itself', async () => {
  const now = stopTime();
  const session = startedFarmingSession(null, now - 57_500);
  await open({ session: { ...session, items: [looted(ORE, 100, 0)] } });
  const row = loot.getByRole('button', { name: /^Orichalcum/ });
  await expect.element(row).toHaveTextContent(/in 0:03$/);
  expect(row.element().ariaDescription).toMatch(/^100 from 1 pickup\. Per hour shows after 1:00/);
  vi.setSystemTime(now + 2500);
  await expect.element(row).toHaveTextContent(/\dk$/);
  expect(row.element().ariaDescription).toBe('100 from 1 pickup');
  vi.setSystemTime(now + 62_500);
  await expect.element(row).toHaveTextContent(/3k$/);
});

test('what has just been picked up stands out', async () => {
  const now = stopTime();
  await open({ session: { ...startedFarmingSession(null, now - 9000), items: [looted(ORE, 1)] } });
  const row = loot.getByRole('listitem');
  await expect.element(row).toHaveAttribute('data-fresh');
  vi.setSystemTime(now + 8000);
  await expect.element(row).not.toHaveAttribute('data-fresh');
});

test('pinned items come first, also before they drop', async () => {
  await open({ session: { ...startedFarmingSession(null, 0), items: [looted(ORE, 5)] } });
  const rows = () =>
    loot
      .getByRole('listitem')
      .elements()
      .map((row) => row.textContent);
  await button('Pin an item').click();
  await expect.element(page.getByText(/^Pinned items stay on top/)).toBeVisible();
  await userEvent.keyboard('asvata');
  const found = page.getByRole('list', { name: 'Items' }).getByRole('button');
  await found.click();
  await expect.element(found).toHaveAttribute('aria-pressed', 'true');
  expect(JSON.parse(localStorage.getItem(PINS_KEY)!)).toEqual([LOG]);

  await button('Back').click();
  await expect.poll(rows).toEqual(['Asvata Log——', expect.stringMatching(/^Orichalcum Ore5/)]);
  await loot.getByRole('button', { name: 'Unpin Asvata Log' }).click();
  await expect.poll(() => rows().length).toBe(1);
});

test('an item tells where it comes from', async () => {
  const { backend } = await open({ tab: 'pets' });
  // The titles' buttons lead to the session, whatever was open there.
  await button('Past sessions').click();
  await button('Back').click();
  await expect.element(button('Back')).not.toBeInTheDocument();

  const restore = backend.fail('itemDatabase/catalog:sources');
  await kina.click();
  await expect.element(page.getByRole('heading', { name: 'Kinah' })).toBeVisible();
  const drops = page.getByRole('list', { name: 'Where it drops' });
  const alert = drops.getByRole('alert');
  await expect.element(alert, { timeout: 4000 }).toHaveTextContent('Drops unavailable.');
  restore();
  await drops.getByRole('button', { name: 'Retry' }).click();
  await expect.element(drops.getByRole('button', { name: 'More drops' })).toBeVisible();
  const count = () => drops.getByRole('listitem').elements().length;
  expect(count()).toBe(21);
  await drops.getByRole('button', { name: 'More drops' }).click();
  await expect.poll(count).toBe(41);
  await drops.getByRole('button').first().click();
  await expect.element(page.getByRole('status')).toHaveTextContent('Loading map…');
});

test('a session that can’t be read says so, and stays', async () => {
  const { farmingSession } = await open({ session: startedFarmingSession(null, Date.now()) });
  const alert = page.getByRole('alert');
  await expect.element(page.getByText('Loot you pick up shows here.')).toBeVisible();
  farmingSession.mockRejectedValue(new Error('refused'));
  await expect.element(alert, LATER).toHaveTextContent(/Reopen Farming/);
  await expect.element(page.getByRole('timer')).toBeVisible();
  farmingSession.mockResolvedValue(null);
  await expect.element(alert, LATER).not.toBeInTheDocument();
});

test('while it runs, a compact window only shows its loot until it is hovered', async () => {
  prefer({ compact: true });
  const { held } = await open({
    session: { ...startedFarmingSession(null, Date.now()), items: [looted(ORE, 5)] },
  });
  const title = page.getByRole('heading', { name: 'Farming' });
  await expect.element(loot).toBeVisible();
  await away();
  await expect.element(title).not.toBeInTheDocument();
  await kina.hover();
  await expect.element(title).toBeVisible();
  await away();
  held.session = pausedFarmingSession(held.session!, Date.now());
  await expect.element(title, LATER).toBeVisible();
});

test('without loot it leaves the screen, and comes back with the next', async () => {
  prefer({ autoHideSeconds: 5, afterLoot: 'hide' });
  await away();
  const now = stopTime();
  const session = startedFarmingSession(null, now);
  const { held, push, farmingSession } = await open({ session });
  await button('Pin an item').click();
  await userEvent.keyboard('lo');
  await away();
  await expect.element(farming).not.toHaveAttribute('data-hovered', 'true');
  vi.setSystemTime(now + 4000);
  await userEvent.keyboard('g');

  // The window looks at the time when something happens, and otherwise after the wait.
  vi.setSystemTime(now + 6000);
  held.session = { ...session, character: { name: 'Mira', serverId: 1 } };
  const reads = farmingSession.mock.calls.length;
  await expect.poll(() => farmingSession.mock.calls.length, LATER).toBeGreaterThan(reads + 1);
  await expect.element(farming).toBeVisible();
  vi.setSystemTime(now + 10_000);
  held.session = session;
  await expect.element(farming, LATER).not.toBeInTheDocument();
  push('onFarmingReveal');
  await expect.element(farming).toBeVisible();
  await expect.element(page.getByRole('searchbox')).toHaveValue('log');
});

test('the keyboard closes it', async () => {
  const { onClose } = await open();
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
});
