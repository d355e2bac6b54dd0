import type { ReactNode } from 'react';
import { guideSessions } from 'stand-ins/backend/world/armory';
import { AION_SERVER } from 'stand-ins/backend/world/characters';
import { savedGuides } from 'stand-ins/backend/world/daevanion-guides';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../overlay/overlay.css';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import type { DaevanionBoards } from '@/shared/readings/aion2-daevanion';
import { openOverlayBridge, SHOWN_STATUS } from '../../../../tests/support/overlay-bridge';
import { openPageBackend } from '../../../../tests/support/page-backend';
import { PATIENCE_MS } from '../backend/door';
import { overlayStatus } from '../hud/overlay-state';
import { FollowOverlayStatus } from '../hud/window-listeners';
import { DaevanionPanel } from './daevanion-panel';
import { GuideOnGame } from './guide-on-game';
import {
  defaultBoardFrame,
  followedSessionId,
  followSession,
  guideOverlaySettings,
  useBoardFrame,
} from './guide-overlay-settings';
import { PathOverGame } from './path-over-game';
import { pendingConfirmations, pendingConfirmationsKey } from './pending-confirmations';

const SESSION = 'guidesession1';
const LINK = 'brevane-desktop://follow?kind=daevanion&region=global&code=';

let boards: DaevanionBoards | null = null;
const ownDaevanion = vi.fn(async () => boards);
const guideArmory = vi.fn(async (_request: unknown): Promise<unknown> => ({ updated: true }));
const { bridge, push } = openOverlayBridge({
  ownDaevanion,
  getAion2Meter: () => new Promise(() => {}),
  guideArmory,
});
const confirmed = vi.spyOn(window, 'confirm');

/** Each test has an account of its own, and so nothing that another one has stored. */
let account = '';
let accounts = 0;

beforeEach(() => {
  vi.clearAllMocks();
  account = `account${++accounts}`;
  boards = null;
  confirmed.mockReturnValue(true);
  overlayStatus.set(SHOWN_STATUS);
});

const button = (name: string) => page.getByRole('button', { name, exact: true });
const settings = () =>
  guideOverlaySettings(JSON.parse(localStorage.getItem(`bv-guide:overlay:${account}`) ?? 'null'));
const queueKey = () => pendingConfirmationsKey(account, SESSION, 'overlay');

function openPanel(backend = openPageBackend()) {
  const onOpenCharacter = vi.fn();
  return render(
    backend.around(<DaevanionPanel accountId={account} onOpenCharacter={onOpenCharacter} />),
  );
}

test('a pasted link leads to a guide that a character follows', async () => {
  const backend = openPageBackend();
  await openPanel(backend);
  await expect.element(page.getByText('Cleric, calm waters')).toBeVisible();
  await button('Import guide').click();
  await expect.element(page.getByRole('heading', { name: 'Import guide' })).toHaveFocus();
  await expect.element(button('Open guide')).toBeDisabled();
  const field = page.getByLabelText('Desktop guide link');
  await field.fill(`${LINK}a.b`);
  await button('Open guide').click();
  const invalid = page.getByText('This desktop guide link is invalid.');
  await expect.element(invalid).toBeVisible();
  await button('Cancel guide setup').click();
  await expect.element(button('Import guide')).toBeVisible();
  expect(invalid.elements()).toHaveLength(0);
  await button('Import guide').click();
  await field.fill(` ${LINK}gladiator-new-moon `);
  await userEvent.keyboard('{Enter}');

  // The one character that fits is there to be reviewed at once.
  await expect.element(page.getByText('Miravel')).toBeVisible();
  expect(page.getByRole('list', { name: 'Progress' }).elements()).toHaveLength(0);
  guideArmory.mockRejectedValueOnce(new Error('The Armory is closed.'));
  await button('Use guide').click();
  await expect
    .element(page.getByText('Using the stored Armory snapshot. The Armory is closed.'))
    .toBeVisible();
  await expect.element(page.getByRole('progressbar')).toBeVisible();
  const followed = followedSessionId(account);
  expect(backend.table(guideSessions).get(followed)).toMatchObject({ characterId: 'aion0' });
  expect(settings()).toMatchObject({ shown: true, boardId: null });
  expect(bridge.hideFights).toHaveBeenCalled();
  expect(bridge.clearPendingGuide).toHaveBeenCalled();
});

test('a guide handed over takes the place of whatever is shown', async () => {
  await openPanel();
  await button('Import guide').click();
  push('onGuideHandoff', { kind: 'daevanion', region: 'global', code: 'cleric-first' });
  await expect
    .element(page.getByText(/none of yours is a Cleric in Global\.\s*Miravel is a Gladiator/))
    .toBeVisible();
  push('onGuideHandoff', { kind: 'daevanion', region: 'global', code: 'gladiator-second' });
  await expect.element(page.getByText('Gladiator, second')).toBeVisible();
  await button('Cancel guide setup').click();
  await expect.element(page.getByText('Gladiator, second')).toBeVisible();
  expect(followedSessionId(account)).toBeNull();
});

test('a guide that could not be opened can be handed over again', async () => {
  const backend = openPageBackend();
  const back = backend.fail('aionGuides/lifecycle:prepare');
  await openPanel(backend);
  const handoff = { kind: 'daevanion', region: 'global', code: 'cleric-again' } as const;
  push('onGuideHandoff', handoff);
  await expect.element(page.getByRole('alert')).toHaveTextContent('Could not open this guide.');
  back();
  push('onGuideHandoff', { ...handoff });
  await expect.element(page.getByText('Cleric, again')).toBeVisible();
});

test('a deleted guide takes its session and unsaved changes with it', async () => {
  followSession(account, SESSION);
  localStorage.setItem(queueKey(), '[]');
  await openPanel();
  await button('Your guides').click();
  const forget = button('Delete Gladiator, first boss build');
  confirmed.mockReturnValueOnce(false);
  await forget.click();
  expect(followedSessionId(account)).toBe(SESSION);
  await forget.click();
  await expect.element(forget).not.toBeInTheDocument();
  await vi.waitFor(() => expect(followedSessionId(account)).toBeNull());
  expect(localStorage.getItem(queueKey())).toBeNull();
});

test('a deleted guide stays away until it is handed over again', async () => {
  const backend = openPageBackend();
  await openPanel(backend);
  const handoff = { kind: 'daevanion', region: 'global', code: 'gladiator-new-start' } as const;
  push('onGuideHandoff', handoff);
  await expect.element(button('Use guide')).toBeVisible();
  await button('Cancel guide setup').click();
  vi.mocked(bridge.pendingGuide).mockResolvedValueOnce(handoff);
  await button('Delete Gladiator, new start').click();
  await vi.waitFor(() => expect(bridge.clearPendingGuide).toHaveBeenCalled());
  push('onGuideHandoff', { ...handoff });
  await expect.element(button('Use guide')).toBeVisible();

  // At another computer, this time.
  backend.table(savedGuides).remove(backend.table(savedGuides).find({ code: handoff.code })!.id);
  await expect.element(button('Use guide')).not.toBeInTheDocument();
  push('onGuideHandoff', { ...handoff });
  await expect.element(button('Use guide')).toBeVisible();
});

test('a guide that is followed while another one is deleted stays followed', async () => {
  followSession(account, SESSION);
  const backend = openPageBackend();
  const sessions = backend.table(guideSessions);
  const other = sessions.insert({ ...sessions.get(SESSION)!, id: 'other', guideKey: 'guide2' });
  await openPanel(backend);
  await button('Your guides').click();
  const answer = backend.hold('aionGuides/progress:forgetGuide');
  await button('Delete Gladiator, first boss build').click();
  await button('Continue as Miravel').last().click();
  expect(followedSessionId(account)).toBe(other.id);
  answer();
  await vi.waitFor(() => expect(sessions.get(SESSION)).toBeUndefined());
  await button('Your guides').click();
  await expect.element(button('Import guide')).toBeEnabled();
  expect(followedSessionId(account)).toBe(other.id);
});

test('nodes confirmed by hand are saved in order, and none is lost to a change made elsewhere', async () => {
  followSession(account, SESSION);
  const backend = openPageBackend();
  const saved = () => backend.table(guideSessions).get(SESSION)!;
  await openPanel(backend);
  await button('Took click 1').dblClick({ delay: 150 });
  await vi.waitFor(() => expect(saved().version).toBe(2));
  expect(backend.sent).toHaveLength(1);
  const { confirmedNodeIds } = saved();
  expect(confirmedNodeIds.length).toBeGreaterThan(0);
  // The pressed button stays the same: nothing else tells a screen reader what is next now.
  await expect.element(page.getByRole('status').getByText(/^\d+ nodes? on /)).toBeVisible();

  const back = backend.fail('aionGuides/progress:confirmNodes');
  await button('Took click 1').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent(
      'Confirmations are kept on this computer until saved. Check your connection.',
    );
  await button('Undo').click();
  await expect.element(button('Details · 2')).toBeVisible();
  back();
  backend.table(guideSessions).update(SESSION, { version: 5 });
  await button('Details · 2').click();
  await button('Save them now').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Saved progress changed.');
  const [taken] = pendingConfirmations(queueKey());
  await button('Apply over saved progress').click();
  await vi.waitFor(() => expect(saved().version).toBe(7));
  expect(saved().confirmedNodeIds).toEqual([...confirmedNodeIds, ...taken!.nodeIds.slice(0, -1)]);
  await vi.waitFor(() => expect(pendingConfirmations(queueKey())).toEqual([]));
});

test('a guide that is left while it saves has all of its changes when it is opened again', async () => {
  followSession(account, SESSION);
  const backend = openPageBackend();
  await openPanel(backend);
  const answer = backend.hold('aionGuides/progress:confirmNodes');
  await button('Took click 1').click();
  await button('Your guides').click();
  await button('Continue as Miravel').click();
  await expect.element(button('Took click 1')).toBeDisabled();
  await expect.element(button('Details · 1')).toBeVisible();
  answer();
  await expect.element(button('Details')).toBeVisible();
  await button('Took click 1').click();
  await vi.waitFor(() => expect(backend.table(guideSessions).get(SESSION)?.version).toBe(3));
});

test('a click whose answer came too late is saved, and the next one goes on from there', async () => {
  followSession(account, SESSION);
  const backend = openPageBackend();
  const version = () => backend.table(guideSessions).get(SESSION)?.version;
  await openPanel(backend);
  await expect.element(button('Took click 1')).toBeVisible();
  const answer = backend.hold('aionGuides/progress:confirmNodes');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  (button('Took click 1').element() as HTMLElement).click();
  while (backend.sent.length === 0) await new Promise(requestAnimationFrame);
  vi.advanceTimersByTime(PATIENCE_MS);
  vi.useRealTimers();
  await expect.element(page.getByRole('alert')).toHaveTextContent('It may have worked');
  answer();
  await vi.waitFor(() => expect(pendingConfirmations(queueKey())).toEqual([]));
  expect(version()).toBe(2);
  await button('Took click 1').click();
  await vi.waitFor(() => expect(version()).toBe(3));
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('a key confirms one click, however long it is held', async () => {
  followSession(account, SESSION);
  const backend = openPageBackend();
  await openPanel(backend);
  const panel = page.getByRole('region', { name: /^Guide\. H shows/ });
  await expect.element(panel).toBeVisible();
  (panel.element() as HTMLElement).focus();
  await userEvent.keyboard('{Control>}n{/Control}');
  await userEvent.keyboard('{n>3/}');
  await vi.waitFor(() => expect(backend.table(guideSessions).get(SESSION)?.version).toBe(2));
  await userEvent.keyboard('h');
  expect(settings().shown).toBe(true);
  const sent = backend.sent.filter(({ path }) => path.endsWith(':confirmNodes'));
  expect(sent).toHaveLength(1);
});

test('a session that is gone leads back to the library', async () => {
  followSession(account, SESSION);
  const backend = openPageBackend();
  await openPanel(backend);
  await expect.element(page.getByRole('progressbar')).toBeVisible();
  backend.table(guideSessions).remove(SESSION);
  await expect.element(page.getByText('This guide could not be loaded.')).toBeVisible();
  await button('Choose another character').click();
  await expect.element(page.getByText('Cleric, calm waters')).toBeVisible();
});

function reading(changes: Partial<DaevanionBoards>): DaevanionBoards {
  return {
    name: 'Miravel',
    serverId: AION_SERVER,
    boards: [{ boardId: 11, cells: [98, 113], exact: true }],
    complete: true,
    editedAt: null,
    editedBoardId: null,
    readAt: 1,
    ...changes,
  };
}

test('the path comes with a node taken in the game, and goes with a fight or another zone', async () => {
  followSession(account, SESSION);
  await render(openPageBackend().around(<GuideOnGame accountId={account} />));
  expect(page.getByRole('img').elements()).toHaveLength(0);
  boards = reading({ editedAt: 5, editedBoardId: 12, readAt: 5 });
  await expect.element(page.getByRole('img', { name: 'Guide path on Zikel' })).toBeVisible();
  // The game tells by itself what was taken.
  expect(button('Took it').elements()).toHaveLength(0);
  expect(bridge.setPresence).toHaveBeenLastCalledWith({ content: true });
  // A reading that is gone for a moment tells of neither.
  boards = null;
  ownDaevanion.mockClear();
  await vi.waitFor(() => expect(ownDaevanion).toHaveBeenCalledTimes(2), 5000);
  expect(page.getByRole('img').elements()).toHaveLength(1);
  const party = { source: 'capture', state: 'active' };
  push('onAion2Meter', { enabled: true, available: true, party } as MeterStatus);
  await expect.element(page.getByRole('img')).not.toBeInTheDocument();
  boards = reading({ editedAt: 7, readAt: 7 });
  await expect.element(page.getByRole('img', { name: 'Guide path on Zikel' })).toBeVisible();
  boards = reading({ editedAt: 7, readAt: 9 });
  await expect.element(page.getByRole('img')).not.toBeInTheDocument();
  expect(bridge.setPresence).toHaveBeenLastCalledWith({ content: false });
});

test('without the game, the strip says what to click and takes the player’s word for it', async () => {
  followSession(account, SESSION);
  const backend = openPageBackend();
  const leftOver = { shown: true, aligning: true };
  localStorage.setItem(`bv-guide:overlay:${account}`, JSON.stringify(leftOver));
  await render(backend.around(<GuideOnGame accountId={account} />));
  const path = page.getByRole('img', { name: 'Guide path on Nezekan' });
  await expect.element(path).toBeVisible();
  const { x, y, size } = defaultBoardFrame(window.screen);
  expect(path.element().getBoundingClientRect()).toMatchObject({ x, y, width: size });
  await expect.element(page.getByText(/^(take 1|click 1, acquire its \d+ nodes)/)).toBeVisible();
  await button('Took it').dblClick({ delay: 150 });
  await vi.waitFor(() => expect(backend.table(guideSessions).get(SESSION)?.version).toBe(2));
  expect(backend.sent).toHaveLength(1);

  await page.getByLabelText('Board').selectOptions('12');
  await expect.element(page.getByText(/^\d+ left on this board$/)).toBeVisible();
  await button('Hide').click();
  await expect.element(page.getByRole('img')).not.toBeInTheDocument();
  expect(settings()).toMatchObject({ shown: false, boardId: '12' });
});

function Frame() {
  const { frame, aligned } = useBoardFrame({ width: 2560, height: 1440 });
  return <output>{`${frame.x} ${frame.y} ${frame.size} ${aligned}`}</output>;
}

test('the frame is lined up for one size of screen, with numbers that make sense', async () => {
  const { width, height } = window.screen;
  const stored = () =>
    JSON.parse(localStorage.getItem(`bv-guide:board-frame:${width}x${height}`) ?? 'null');
  const view = await render(
    <>
      <PathOverGame accountId={account} />
      <Frame />
    </>,
  );
  await page.getByRole('switch', { name: 'Show the alignment frame' }).click();
  expect(settings()).toMatchObject({ shown: true, aligning: true });
  const size = page.getByRole('spinbutton', { name: 'Size' });
  await size.fill('85');
  expect(stored()).toBeNull();
  await size.fill('850');
  expect(stored()).toMatchObject({ size: 850 });
  await size.fill('100');
  await button('Size minus one').click();
  expect(stored()).toMatchObject({ size: 100 });
  await button('Reset to the standard position').click();
  expect(stored()).toBeNull();

  // Another window lines up the frame of another screen.
  const key = 'bv-guide:board-frame:2560x1440';
  await expect.element(page.getByRole('status')).toHaveTextContent('252 148 1279 false');
  localStorage.setItem(key, JSON.stringify({ x: 0, y: 0, size: 100 }));
  window.dispatchEvent(new StorageEvent('storage', { key }));
  await expect.element(page.getByRole('status')).toHaveTextContent('0 0 100 true');
  await view.unmount();
  expect(settings()).toMatchObject({ shown: true, aligning: false });
});

test('the frame is lined up for the display that the game is on', async () => {
  const shown = (view: ReactNode) =>
    openPageBackend().around(
      <>
        <FollowOverlayStatus />
        {view}
      </>,
    );
  const { rerender } = await render(shown(<GuideOnGame accountId={account} />));
  push('onViewport', { x: 0, y: 0, width: 3440, height: 1440 });
  await expect.poll(() => localStorage.getItem('bv-guide:game-display')).toContain('3440');
  // The dialog's own window has another display for its home.
  await rerender(shown(<PathOverGame accountId={account} />));
  push('onViewport', { x: 0, y: 0, width: 1920, height: 1080 });
  await button('Top plus one').click();
  const stored = localStorage.getItem('bv-guide:board-frame:3440x1440');
  expect(JSON.parse(stored ?? 'null')).toMatchObject({ y: 149 });
});
