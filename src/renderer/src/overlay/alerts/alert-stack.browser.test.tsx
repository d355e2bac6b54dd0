import { activities, signUps } from 'stand-ins/backend/world/activities';
import { lootSessions } from 'stand-ins/backend/world/loot';
import { notifications } from 'stand-ins/backend/world/notifications';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../overlay.css';
import type { OverlayStatus } from '@/shared/overlay/overlay';
import { type OverlayAlert, showAlerts } from '@/shared/overlay/overlay-alerts';
import { dashboardActivity } from '../../../../../tests/support/dashboard';
import { MIRAVEL } from '../../../../../tests/support/guild-page';
import { createMouse, middleOf } from '../../../../../tests/support/mouse';
import { openOverlayBridge, SHOWN_STATUS } from '../../../../../tests/support/overlay-bridge';
import { openPageBackend, type PageBackend } from '../../../../../tests/support/page-backend';
import { playTouchScreen } from '../../../../../tests/support/touch';
import { overlayStatus } from '../../hud/overlay-state';
import type { DashboardActivity } from '../../player/dashboard-utils';
import { FollowedCharacterProvider } from '../../player/followed-character';
import { TooltipProvider } from '../../ui/flat/tooltip';
import { ActiveOverlay } from '../stage-app';
import { changeAlertFeed, currentAlertFeed, dismiss, release } from './alert-feed';
import { AlertStack } from './alert-stack';
import { droppedAlertPlacement } from './alert-stack-placement';
import { announce } from './announce-alerts';
import { followInbox } from './inbox-alerts';

const MINUTE = 60_000;
const showSystemAlert = vi.fn(async () => true);
const { bridge, push } = openOverlayBridge({ showSystemAlert });
const mouse = createMouse();

const ALERT: OverlayAlert = {
  id: 'a',
  category: 'guild',
  kind: 'announcement_posted',
  title: 'News',
  body: 'Read me.',
  createdAt: 1,
  destination: { kind: 'guild_page' },
  context: null,
  scopeCharacterId: 'aion0',
  leaving: false,
  preview: false,
};

const SIEGE = dashboardActivity('Siege', Date.now() + 60 * MINUTE, {
  id: 'siege',
  allowedResponseTypes: ['declined', 'signed_up'],
});

const INVITATION: Partial<OverlayAlert> = {
  category: 'activities',
  title: 'Siege tonight',
  destination: { kind: 'activity', activityId: 'siege' },
};

function show(...alerts: Partial<OverlayAlert>[]) {
  const filled = alerts.map((alert, index) => ({ ...ALERT, id: `a${index}`, ...alert }));
  changeAlertFeed((feed) => showAlerts(feed, filled));
}

const status = (fields: Partial<OverlayStatus>) =>
  overlayStatus.set({ ...SHOWN_STATUS, ...fields });

async function openStack() {
  const backend = openPageBackend();
  const raids = backend.table(activities);
  const { id, scheduledAt, responseDeadline } = SIEGE;
  const open = { id, scheduledAt, responseDeadline, status: 'scheduled' } as const;
  raids.insert({ ...raids.find({ guildId: 'lanterns' })!, ...open });
  const stack = (activity: DashboardActivity) =>
    backend.around(
      <TooltipProvider>
        <FollowedCharacterProvider value={MIRAVEL}>
          <AlertStack activities={[activity]} />
        </FollowedCharacterProvider>
      </TooltipProvider>,
    );
  const view = await render(stack(SIEGE));
  return {
    backend,
    close: view.unmount,
    change: (activity: DashboardActivity) => view.rerender(stack(activity)),
  };
}

const card = (name = 'News') => page.getByRole('article', { name });
const button = (name: string) => page.getByRole('button', { name, exact: true });

beforeEach(async () => {
  // Small enough not to be scaled down: then the screen's pixels are the page's.
  await page.viewport(800, 600);
  await userEvent.unhover(document.body);
  status({});
  vi.clearAllMocks();
});

afterEach(async () => {
  vi.useRealTimers();
  await mouse.release();
  const { shown, waiting } = currentAlertFeed();
  for (const { id } of [...waiting, ...shown]) {
    dismiss(id);
    release(id);
  }
});

const RESPOND = 'activities/lifecycle:updateActivityResponse';
const sentTo = ({ sent }: PageBackend, path: string) => sent.filter((call) => call.path === path);

test('one press answers, and only one answer is sent', async () => {
  const { backend, change } = await openStack();
  const save = backend.hold(RESPOND);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  // Only the followed character can answer.
  show(INVITATION, { ...INVITATION, scopeCharacterId: 'aion14' });
  await expect.element(button('Maybe')).not.toBeInTheDocument();
  const signUp = button('Sign up').element() as HTMLElement;
  vi.advanceTimersByTime(19_000);
  signUp.click();
  signUp.click();
  (button('Decline').element() as HTMLElement).click();
  await expect.element(button('Saving…')).toBeDisabled();
  expect(sentTo(backend, RESPOND)).toMatchObject([{ args: { activityId: 'siege' } }]);
  vi.advanceTimersByTime(5000);
  const staying = currentAlertFeed().shown.filter(({ leaving }) => !leaving);
  expect(staying).toMatchObject([{ scopeCharacterId: 'aion0' }]);

  // The backend shows the answer before it has told that it was saved.
  await change({ ...SIEGE, myStatus: 'signed_up' });
  await expect.element(button('Saving…')).toBeVisible();
  save();
  await expect.element(page.getByRole('status')).toHaveTextContent('Signed up');
  expect(bridge.recordFeatureUse).toHaveBeenCalledOnce();
});

test('who signs up for a full activity is told of the waiting list', async () => {
  const { change } = await openStack();
  show(INVITATION);
  await button('Sign up').click();
  await change({ ...SIEGE, myStatus: 'waitlisted' });
  await expect.element(page.getByRole('status')).toHaveTextContent('Waitlisted');
});

test('an invitation is answered on its card, however far ahead it is', async () => {
  const { around, table } = openPageBackend();
  await render(around(<ActiveOverlay />));
  const answered = table(signUps).where({ characterId: 'aion0' });
  const open = table(activities)
    .where({ guildId: 'lanterns', status: 'scheduled' })
    .filter(({ id }) => !answered.some(({ activityId }) => activityId === id));
  const last = open.sort((one, other) => other.scheduledAt - one.scheduledAt)[0]!;
  show({ ...INVITATION, destination: { kind: 'activity', activityId: last.id } });
  await expect.element(button('Sign up')).toBeVisible();
});

test('without a connection nothing is sent, and the answer can be given again', async () => {
  const { backend } = await openStack();
  const reconnect = backend.disconnect();
  show(INVITATION);
  await button('Sign up').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('You were offline');
  expect(sentTo(backend, RESPOND)).toEqual([]);
  reconnect();
  await button('Sign up').click();
  await expect.element(page.getByRole('status')).toBeVisible();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('a card goes by itself, but not while the pointer rests on it', async () => {
  await openStack();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  show({});
  await expect.element(card()).toBeVisible();
  const leaving = () => currentAlertFeed().shown[0]?.leaving;
  vi.advanceTimersByTime(7000);
  await userEvent.hover(card());
  vi.advanceTimersByTime(60_000);
  expect(leaving()).toBe(false);
  await userEvent.unhover(card());
  vi.advanceTimersByTime(900);
  expect(leaving()).toBe(false);
  vi.advanceTimersByTime(200);
  expect(leaving()).toBe(true);
});

test('the mouse unfolds a card to its last letter, also on a tablet', async () => {
  playTouchScreen();
  await openStack();
  const link = `https://example.com/${'a'.repeat(90)}`;
  show({ body: link });
  const cut = () => {
    const { scrollWidth, clientWidth } = page.getByText(link).element();
    return scrollWidth > clientWidth;
  };
  await expect.poll(cut).toBe(true);
  await userEvent.hover(card());
  await expect.poll(cut).toBe(false);
});

test('answered with the keyboard, a card goes too', async () => {
  await openStack();
  show(INVITATION);
  await expect.element(button('Sign up')).toBeVisible();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  (button('Sign up').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await vi.advanceTimersByTimeAsync(100);
  await expect.element(page.getByRole('status')).toBeVisible();
  // Each look takes the clock half a second on; unanswered, it would stay for eight.
  const leaves = () => expect(currentAlertFeed().shown[0]?.leaving).toBe(true);
  await vi.waitFor(leaves, { interval: 500, timeout: 4000 });
});

const ROLL = 'nativeLoot:submitRollOnce';
async function openLoot(kind: 'auction' | 'roll', itemName: string) {
  const { backend } = await openStack();
  const { id } = backend.table(lootSessions).find({ guildId: 'lanterns', itemName })!;
  const [alertKind, destination] =
    kind === 'auction'
      ? ['auction_outbid', { kind, auctionId: id }]
      : ['loot_roll_opened', { kind: 'loot_roll', lootRollId: id }];
  show({
    category: 'loot',
    kind: alertKind,
    destination: { ...destination, guildId: 'lanterns' },
  });
  return backend;
}

test('a bid takes two presses, and never another amount than the first one said', async () => {
  const backend = await openLoot('auction', 'Ashen Veil Hood');
  await button('Bid').click();
  await button('Raise bid').click();
  expect(button('Confirm').query()).toBeNull();
  await button('Bid').click();
  await button('Confirm').click();
  await expect.element(page.getByRole('status')).toHaveTextContent(/^Bid placed · /);
  expect(sentTo(backend, 'auctions:placeBid')).toHaveLength(1);
});

test.each([
  ['Ring of Borrowed Hours', ['Roll', 'Confirm']],
  ['Dawnbreaker Greatsword', ['Roll']],
])('rolling for the %s takes the presses %j', async (itemName, presses) => {
  const backend = await openLoot('roll', itemName);
  // Who takes part in more than one way says first how.
  await page.getByRole('radio').first().click();
  for (const press of presses) {
    expect(sentTo(backend, ROLL)).toEqual([]);
    await button(press).click();
  }
  await expect.element(page.getByRole('status')).toHaveTextContent(/^You rolled \d+$/);
  expect(sentTo(backend, ROLL)).toHaveLength(1);
});

test('what was rolled is still to be read once the inbox knows of the answer', async () => {
  const { backend } = await openStack();
  const stop = followInbox();
  await expect.poll(() => currentAlertFeed().seeded).toBe(true);
  const inbox = backend.table(notifications);
  const old = inbox.find({ kind: 'loot_roll_opened', body: 'Dawnbreaker Greatsword' })!;
  const { id } = inbox.insert({ ...old, id: 'new', createdAt: Date.now(), readAt: null });
  await page.getByRole('radio').first().click();
  await button('Roll').click();
  await expect.poll(() => inbox.get(id)?.readAt).toEqual(expect.any(Number));
  expect(currentAlertFeed().shown).toMatchObject([{ id, leaving: false }]);
  await expect.element(page.getByRole('status')).toHaveTextContent(/^You rolled \d+$/);
  stop();
});

test('what was on the screen when the overlay was turned off never comes back', async () => {
  const { close } = await openStack();
  show({}, {}, {}, {});
  await expect.element(page.getByText('+1 more')).toBeVisible();
  await close();
  await openStack();
  expect(currentAlertFeed()).toMatchObject({ shown: [], waiting: [] });
});

test('the stack holds three, tells of the rest and lets all of them go', async () => {
  await openStack();
  await expect
    .element(page.getByRole('region', { name: 'Brevane alerts' }))
    .not.toBeInTheDocument();
  show(...['One', 'Two', 'Three', 'Four'].map((title, createdAt) => ({ title, createdAt })));
  await expect.element(page.getByText('+1 more')).toBeVisible();
  // The newest is nearest to the corner.
  await expect
    .poll(() => card('Three').element().getBoundingClientRect().top)
    .toBeGreaterThan(card('One').element().getBoundingClientRect().top);
  dismiss('a0');
  await expect.element(card('Four')).toBeVisible();
  await button('Clear all').click();
  await expect
    .element(page.getByRole('region', { name: 'Brevane alerts' }))
    .not.toBeInTheDocument();
});

test('a new alert pushes no card away from under the pointer', async () => {
  await openStack();
  const drawn = () => Promise.all(document.getAnimations().map(({ finished }) => finished));
  show(INVITATION);
  await expect.element(button('Sign up')).toBeVisible();
  await drawn();
  const place = middleOf(button('Sign up').element());
  await mouse.moveTo(place);
  await announce([{ alert: { ...ALERT, id: 'new', title: 'New' }, sound: 'default' }]);
  await expect.element(card('New')).toBeVisible();
  await drawn();
  expect(middleOf(button('Sign up').element())).toEqual(place);
});

test('a card whose time is up stays while the pointer is at another one', async () => {
  await openStack();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  show(INVITATION, { title: 'Newer', createdAt: 2 });
  await userEvent.hover(card('Siege tonight'));
  const left = () => currentAlertFeed().shown.filter(({ leaving }) => leaving).length;
  vi.advanceTimersByTime(10_000);
  expect(left()).toBe(0);
  await userEvent.unhover(card('Siege tonight'));
  vi.advanceTimersByTime(1000);
  expect(left()).toBe(1);
});

test('an alert that waited is told by the system when the player has left the game', async () => {
  await openStack();
  show({}, {}, {}, { title: 'Four' }, { title: 'Five', category: 'timers' });
  await expect.element(page.getByText('+2 more')).toBeVisible();
  status({ visible: false });
  expect(showSystemAlert).not.toHaveBeenCalled();
  dismiss('a0');
  await expect
    .poll(() => showSystemAlert.mock.calls)
    .toMatchObject([
      [{ title: 'Four', destination: { kind: 'notifications' } }],
      [{ title: 'Five', destination: { kind: 'overlay-settings' } }],
    ]);
  await expect.poll(() => currentAlertFeed().shown.map(({ id }) => id)).toEqual(['a2', 'a1']);
});

/** Drags a stack from its corner to the opposite one, and holds it there. */
async function dragStack() {
  await openStack();
  show({ category: 'timers', title: 'Soon' });
  await expect.element(button('Alert settings')).toBeVisible();
  const region = page.getByRole('region', { name: 'Brevane alerts' });
  await expect.poll(() => getComputedStyle(region.element()).bottom).toBe('80px');
  await Promise.all(document.getAnimations().map(({ finished }) => finished));
  await mouse.moveTo(middleOf(button('Alert settings').element()));
  await mouse.press();
  await mouse.moveBy({ x: -10, y: -5 });
  await mouse.moveBy({ x: -440, y: -395 });
  return region;
}

test('a stack stays where it was dragged when the mouse is lost to another window', async () => {
  const region = await dragStack();
  push('onInputReset');
  expect(bridge.updateSettings).toHaveBeenCalledOnce();
  await mouse.moveBy({ x: 200, y: 200 });
  expect(getComputedStyle(region.element()).left).toBe('10px');
  await mouse.release();
  expect(bridge.updateSettings).toHaveBeenCalledOnce();
});

test('dragged by a button, the stack moves and presses nothing', async () => {
  const region = await dragStack();
  expect(bridge.capturePointer).toHaveBeenLastCalledWith(true);
  await mouse.release();
  const placement = vi.mocked(bridge.updateSettings).mock.lastCall?.[0];
  expect(placement).toMatchObject({ alertPosition: 'top-left', alertOffset: { x: 10 } });
  expect(bridge.showFights).not.toHaveBeenCalled();
  expect(getComputedStyle(region.element()).left).toBe('10px');
  status({ settings: { ...SHOWN_STATUS.settings, ...placement } });
  await expect.poll(() => getComputedStyle(region.element()).left).toBe('10px');
});

test.each(['top-left', 'bottom-right'] as const)(
  'moved on a large display to the %s, alerts are seen on a small one too',
  async (alertPosition) => {
    const alertOffset = { x: 1700, y: 1000 };
    status({ settings: { ...SHOWN_STATUS.settings, alertPosition, alertOffset } });
    await openStack();
    show({});
    await expect.element(card()).toBeInViewport({ ratio: 1 });
  },
);

test.each([
  [{ left: 10, top: 20 }, 'top-left', { x: 10, y: 20 }],
  [{ left: -9, top: 20.4 }, 'top-left', { x: 0, y: 20 }],
  [{ left: 350, top: 250 }, 'bottom-right', { x: 350, y: 250 }],
  [{ left: 750, top: 590 }, 'bottom-right', { x: 0, y: 0 }],
])('dropped at %j, it belongs to the %s', (corner, alertPosition, alertOffset) => {
  const box = { ...corner, width: 100, height: 100 };
  expect(droppedAlertPlacement(box, { width: 800, height: 600 })).toEqual({
    alertPosition,
    alertOffset,
  });
});
