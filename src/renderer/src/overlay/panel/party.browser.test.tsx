import { activities } from 'stand-ins/backend/world/activities';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../overlay.css';
import { OVERLAY_APPEARANCE_KEY } from '@/shared/overlay/overlay-appearance';
import { createMouse, middleOf } from '../../../../../tests/support/mouse';
import { openOverlayBridge, SHOWN_STATUS } from '../../../../../tests/support/overlay-bridge';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import { partyActivity } from '../../activities/party-activity';
import { backendClient } from '../../backend/page-clients';
import { useOverlayClock } from '../../hud/overlay-clock';
import { overlayStatus } from '../../hud/overlay-state';
import { reopenParty } from '../../hud/party-choices';
import { FollowedCharacterProvider, followedCharacter } from '../../player/followed-character';
import { usePlayerDashboard } from '../../player/use-player-dashboard';
import { ActiveOverlay } from '../stage-app';
import { PartyTab } from './party-tab';

const POSITION_KEY = 'bv-overlay:party-hud-position';
const HOUR = 3_600_000;
const { bridge } = openOverlayBridge();
const mouse = createMouse();
let running = '';

/** The tab as the panel shows it. */
function Tab({ partyOnScreen = true }) {
  const { dashboard } = usePlayerDashboard(true);
  const now = useOverlayClock();
  if (!dashboard) return null;
  return (
    <FollowedCharacterProvider value={followedCharacter(dashboard.character)}>
      <aside aria-label="Tab" className="ml-auto w-95">
        <PartyTab
          activity={partyActivity(dashboard.activities, now)}
          partyOnScreen={partyOnScreen}
        />
      </aside>
    </FollowedCharacterProvider>
  );
}

function openWorld() {
  const backend = openPageBackend();
  Object.assign(backendClient, backend.client);
  const [activity] = backend.table(activities).where(({ guildId, scheduledAt }) => {
    return guildId === 'lanterns' && scheduledAt < Date.now() && scheduledAt > Date.now() - HOUR;
  });
  running = activity!.id;
  return { ...backend, activity: activity! };
}

const card = () => page.getByRole('region', { name: 'Your party, Party 1' }).first();
const title = () => card().getByRole('button', { name: /^Party 1/ });
const corner = () => {
  const { x, y } = card().element().getBoundingClientRect();
  return { x, y };
};

beforeEach(async () => {
  // Small enough not to be scaled down: then the screen's pixels are the page's.
  await page.viewport(800, 600);
  await mouse.moveTo({ x: 790, y: 590 });
  for (const key of [POSITION_KEY, OVERLAY_APPEARANCE_KEY]) {
    localStorage.removeItem(key);
    window.dispatchEvent(new StorageEvent('storage', { key }));
  }
  overlayStatus.set(SHOWN_STATUS);
});

afterEach(async () => {
  await mouse.release();
  reopenParty(running);
  vi.clearAllMocks();
});

test('the party’s card is back on the screen, folds at a press and moves with the mouse', async () => {
  localStorage.setItem(POSITION_KEY, '{"x":5000,"y":-40}');
  const { around } = openWorld();
  await render(around(<ActiveOverlay />));
  await expect.element(card()).toHaveTextContent(/1 of 2 parties · Live now · .*Miravel.*You/);
  expect(corner()).toEqual({ x: 800 - 256 - 8, y: 8 });

  const { height } = card().element().getBoundingClientRect();
  await title().click();
  await expect.element(title()).toHaveAttribute('aria-expanded', 'false');
  await vi.waitFor(() =>
    expect(card().element().getBoundingClientRect().height).toBeLessThan(height / 2),
  );
  expect(localStorage.getItem(POSITION_KEY)).toContain('5000');

  await mouse.moveTo(middleOf(title().element()));
  await mouse.press();
  await mouse.moveBy({ x: -3 });
  expect(corner().x).toBe(536);
  await mouse.moveBy({ x: -97, y: 60 });
  expect(bridge.capturePointer).toHaveBeenLastCalledWith(true);
  await mouse.release();
  await vi.waitFor(() =>
    expect(localStorage.getItem(POSITION_KEY)).toBe(JSON.stringify({ x: 436, y: 68 })),
  );
  expect(corner()).toEqual({ x: 436, y: 68 });
  expect(bridge.capturePointer).toHaveBeenLastCalledWith(false);
  await expect.element(title()).toHaveAttribute('aria-expanded', 'false');

  // The last move and the release can come before the page has drawn anything.
  await mouse.press();
  await mouse.moveBy({ y: 20 });
  const { x: clientX, y } = middleOf(title().element());
  for (const type of ['pointermove', 'lostpointercapture']) {
    const event = new PointerEvent(type, { bubbles: true, clientX, clientY: y + 30, buttons: 1 });
    title().element().dispatchEvent(event);
  }
  expect(localStorage.getItem(POSITION_KEY)).toBe(JSON.stringify({ x: 436, y: 118 }));
  await mouse.release();

  title().element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(title()).toHaveAttribute('aria-expanded', 'true');

  // As large as the alerts, and still on the screen.
  localStorage.setItem(OVERLAY_APPEARANCE_KEY, JSON.stringify({ sizes: { alerts: 150 } }));
  window.dispatchEvent(new StorageEvent('storage', { key: OVERLAY_APPEARANCE_KEY }));
  await expect.poll(corner).toEqual({ x: 800 - 256 * 1.5 - 8, y: 118 });
  await page.viewport(700, 600);
  await expect.poll(corner).toEqual({ x: 700 - 256 * 1.5 - 8, y: 118 });
});

test('a party hidden from the screen comes back from the panel', async () => {
  const { around } = openWorld();
  const view = await render(
    around(
      <>
        <ActiveOverlay />
        <Tab />
      </>,
    ),
  );
  const tab = page.getByRole('complementary', { name: 'Tab' });
  await expect.element(tab).toHaveTextContent(/Live now.*Rest of the raid · 2 parties.*Party 2/);
  const hide = page.getByRole('button', { name: 'Hide party for this activity' });
  await hide.click();
  await expect.element(hide).not.toBeInTheDocument();
  await tab.getByRole('button', { name: 'Show on screen' }).click();
  await expect.element(hide).toBeInTheDocument();
  await tab.getByRole('button', { name: 'Hide from screen' }).click();
  await expect.element(hide).not.toBeInTheDocument();

  await view.rerender(around(<Tab partyOnScreen={false} />));
  await expect.element(tab).toHaveTextContent('Party on screen is off in settings');
});

test('no card stands for a player who doesn’t want one', async () => {
  const settings = { ...SHOWN_STATUS.settings, showParty: false };
  const { around } = openWorld();
  const view = await render(around(<ActiveOverlay />));
  await expect.element(card()).toBeVisible();
  overlayStatus.set({ ...SHOWN_STATUS, settings });
  await vi.waitFor(() => expect(view.container.textContent).not.toContain('Party 1'));
});

test('the panel says why there is no party to show', async () => {
  const { around, fail, table, activity } = openWorld();
  const recover = fail('activities/participation:activityDetails');
  await render(around(<Tab />));
  await expect.element(page.getByText("Couldn't load your party")).toBeVisible();
  recover();
  await expect.element(page.getByText('Rest of the raid · 2 parties')).toBeVisible();

  const assigned = table(activities).where(({ guildId }) => guildId === activity.guildId);
  for (const { id } of assigned) table(activities).update(id, { status: 'cancelled' });
  await expect.element(page.getByText('No party yet')).toBeVisible();
});
