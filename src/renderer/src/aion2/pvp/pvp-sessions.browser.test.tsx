import { pvpShares } from 'stand-ins/backend/world/pvp';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../overlay/overlay.css';
import type { PvpContext, PvpSession } from '@/shared/readings/aion2-pvp';
import { EMPTY_PVP_STATUS, type PvpStatus } from '@/shared/readings/aion2-pvp-status';
import { openOverlayBridge, SHOWN_STATUS } from '../../../../../tests/support/overlay-bridge';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import { pvpPlayer } from '../../../../../tests/support/pvp-player';
import { overlayStatus } from '../../hud/overlay-state';
import { TooltipProvider } from '../../ui/flat/tooltip';
import { PvpSessions } from './pvp-sessions';

const NOW = Date.now();
const ABYSS = 20;
const ARENA = 60;
const id = (number: number) => `00000000-0000-4000-8000-${`${number}`.padStart(12, '0')}`;

function session(number: number, fields: Partial<PvpSession> = {}): PvpSession {
  const startedAt = NOW - number * 3_600_000;
  return {
    id: id(number),
    character: { name: 'Miravel', serverId: 1301 },
    mapId: ARENA,
    startedAt,
    endedAt: startedAt + 4_503_000,
    lastObservedAt: startedAt + 4_503_000,
    partial: false,
    endReason: 'stopped',
    sent: 1000 * number,
    incoming: 0,
    healing: 0,
    deaths: 0,
    ...fields,
  };
}

const running = (mapId: number) => session(1, { mapId, endedAt: null, endReason: null });

const CONTEXT: PvpContext = {
  mapId: ABYSS,
  mapReadAt: NOW,
  artifacts: [{ artifactId: 1001, ownerSide: 0 }],
  occupations: [],
  artifactsReadAt: NOW,
  readAt: NOW,
};

interface Opened {
  width?: number;
  connected?: boolean;
  /** A backend function. */
  failing?: string;
}

async function open(
  status: Partial<PvpStatus>,
  { width = 760, connected = true, failing }: Opened = {},
) {
  const held = { status: { ...EMPTY_PVP_STATUS, ...status } };
  const backend = openPageBackend();
  const restore = failing ? backend.fail(failing) : () => {};
  const shares = backend.table(pvpShares);
  const bridge = {
    getAion2Pvp: vi.fn(async () => held.status),
    commandAion2Pvp: vi.fn(async () => held.status),
    shareAion2Pvp: vi.fn(async (sessionId: string, characterId: string) => {
      const shared = held.status.history.find((saved) => saved.id === sessionId)!;
      const row = { accountId: 'mira', guildId: 'lanterns', characterId, sharedAt: NOW };
      return shares.insert({ ...row, session: shared });
    }),
    revokeAion2Pvp: vi.fn(async (shareId: string) => void shares.remove(shareId)),
  };
  const { push } = openOverlayBridge(bridge);
  const view = await render(
    backend.around(
      <TooltipProvider>
        <div style={{ width, height: 500, display: 'flex', flexDirection: 'column' }}>
          <PvpSessions connectedUserId={connected ? 'mira' : null} />
        </div>
      </TooltipProvider>,
    ),
  );
  return { ...bridge, held, push, backend, restore, view };
}

beforeEach(() => page.viewport(1280, 800));

const local = page.getByRole('list', { name: 'Sessions on this PC' });
const detail = page.getByRole('region', { name: 'PvP session' });
const heading = detail.getByRole('heading');
const button = (name: string | RegExp) => page.getByRole('button', { name });
const current = () => local.element().querySelector('[aria-current]')?.textContent;

test('a finished session stays open, and can be shared and taken back', async () => {
  const live = running(ABYSS);
  const { held, push, backend, commandAion2Pvp, shareAion2Pvp } = await open({
    current: live,
    context: CONTEXT,
    history: [session(3)],
  });
  await expect.element(heading).toHaveTextContent('Current session');
  await expect.element(detail).toHaveTextContent(/Chaotic Lower ReshantaMiravel6\d:\d\d/);
  await page.getByRole('tab', { name: 'Artifacts' }).click();
  await expect.element(page.getByRole('row', { name: /Reshanta’s Root Unclaimed/ })).toBeVisible();

  const ended = { ...live, endedAt: NOW, endReason: 'stopped' as const };
  held.status = { ...held.status, current: null, history: [ended, session(3)] };
  await button('Finish session').click();
  expect(commandAion2Pvp).toHaveBeenCalledWith('finish');
  await expect.element(local.getByText('No session running')).toBeVisible();
  await expect.poll(current).toContain('1k dealt');

  await button(/^Share with/).click();
  await expect.element(detail).toHaveTextContent(/Shared with Ashen Lanterns/);
  expect(shareAion2Pvp.mock.calls[0]?.[0]).toBe(live.id);
  await expect.poll(current).toContain('Shared');

  // On another computer.
  const shares = backend.table(pvpShares);
  shares.remove(shares.find({ accountId: 'mira' })!.id);
  await button(/^Share with/).click();
  await button('Stop sharing').click();
  await expect.element(button(/^Share with/)).toBeVisible();

  shareAion2Pvp.mockRejectedValueOnce(new Error('No answer'));
  await button(/^Share with/).click();
  await expect.element(detail.getByRole('alert')).toHaveTextContent(/^Couldn’t share/);
  // It had worked all the same.
  const row = { accountId: 'mira', guildId: 'lanterns', characterId: 'aion0', sharedAt: NOW };
  shares.insert({ ...row, session: ended });
  await expect.element(detail).toHaveTextContent(/Shared with Ashen Lanterns/);
  expect(detail.getByRole('alert').elements()).toEqual([]);
  await button('Stop sharing').click();
  await expect.element(button(/^Share with/)).toBeVisible();
  expect(detail.getByRole('alert').elements()).toEqual([]);

  await page.getByRole('radio', { name: 'This PC' }).click();
  push('onAion2Pvp', { ...held.status, context: null, history: [session(3)] });
  await expect.poll(current).toContain('3k dealt');
});

test('a running session is as long wherever it shows', async () => {
  const second = Math.floor(NOW / 1000) * 1000;
  vi.useFakeTimers({ toFake: ['Date'], now: second });
  onTestFinished(() => void vi.useRealTimers());
  const live = { ...running(ARENA), startedAt: second - 7500 };
  const { held, push } = await open({ current: live });
  await expect.element(detail).toHaveTextContent(/0:07/);
  vi.setSystemTime(second + 600);
  push('onAion2Pvp', { ...held.status, current: { ...live, sent: 9000 } });
  await expect.element(local).toHaveTextContent(/9k dealt/);
  const lengths = document.body.textContent.match(/\b0:\d\d/g);
  expect(new Set(lengths)).toEqual(new Set(['0:07']));
});

test('a list of summaries that fails says so, and comes once it can be read', async () => {
  const { restore } = await open({}, { failing: 'aion2Pvp/sessions:mine' });
  await page.getByRole('radio', { name: 'Shared' }).click();
  await expect.element(detail).toHaveTextContent(/Shared sessions couldn’t load\./);
  restore();
  await expect.element(detail).toHaveTextContent(/Nothing shared yet\. Share a finished/);
});

test('summaries that can’t be refreshed stay, and say so', async () => {
  const { backend } = await open({});
  const row = { accountId: 'mira', guildId: 'lanterns', characterId: 'aion0', sharedAt: NOW };
  for (let number = 1; number <= 51; number += 1) {
    backend.table(pvpShares).insert({ ...row, session: session(number) as never });
  }
  await page.getByRole('radio', { name: 'Shared' }).click();
  await expect.element(button('Load more')).toBeVisible();
  const restore = backend.fail('aion2Pvp/sessions:mine');
  await expect.element(page.getByText('Shared sessions couldn’t refresh.')).toBeVisible();
  await expect.element(button('Load more')).not.toBeInTheDocument();
  await expect.element(detail).toHaveTextContent(/75:03/);
  restore();
  await expect.element(button('Load more')).toBeVisible();
});

test('a summary that the guild can see is withdrawn', async () => {
  const { backend, revokeAion2Pvp } = await open({});
  await expect.element(detail).toHaveTextContent(/^.*One starts when you enter the Abyss/);
  const row = { accountId: 'mira', guildId: 'lanterns', characterId: 'aion0', sharedAt: NOW };
  const { id: shareId } = backend
    .table(pvpShares)
    .insert({ ...row, session: session(2, { mapId: 7, partial: true }) as never });
  await page.getByRole('radio', { name: 'Shared' }).click();
  const shared = page.getByRole('list', { name: 'Shared sessions' }).getByRole('button');
  await expect.element(shared).toHaveTextContent('Unknown PvP map');
  await expect.element(detail).toHaveTextContent(/75:03/);
  await expect.element(detail).toHaveTextContent(/totals may be partial/);
  revokeAion2Pvp.mockRejectedValueOnce(new Error('offline'));
  await button('Stop sharing').click();
  await expect.element(detail.getByRole('alert')).toHaveTextContent('Couldn’t stop sharing.');
  await button('Stop sharing').click();
  await expect.element(shared).not.toBeInTheDocument();
  expect(revokeAion2Pvp).toHaveBeenLastCalledWith(shareId);
});

test('the players of a session are told apart and sorted', async () => {
  const health = { remaining: 52_000, observedAt: NOW - 60_000 };
  await open({
    current: running(ARENA),
    combat: {
      startedAt: NOW,
      truncated: true,
      participants: [
        pvpPlayer('Miravel', { relation: 'own', sent: 1500, restoration: 20 }),
        pvpPlayer('Elo', { sent: 500, restoration: 90, deaths: 2 }),
        pvpPlayer('Varkesh', { relation: 'other', sent: 999, incomingToYou: 40, health }),
      ],
    },
  });
  const table = page.getByRole('table', { name: 'Players' });
  const names = () =>
    [...table.element().querySelectorAll('tbody th')].map((cell) => cell.textContent);
  await expect.element(table).toBeVisible();
  expect(page.getByRole('tab').elements()).toEqual([]);
  await expect
    .poll(names)
    .toEqual(['Your party', 'MiravelYou', 'EloDeaths 2', 'Other players', 'Varkesh']);
  await button('Sort by Healing').click();
  await expect.poll(() => names()[1]).toBe('EloDeaths 2');
  await userEvent.keyboard('{Tab>3/}');
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('2,000');
  const row = (name: string) => page.getByRole('row', { name });
  await expect.element(row('Your party')).toHaveTextContent('Your party2k0110—');
  await expect.element(row('Varkesh')).toHaveTextContent('Varkesh9990—4052k');
  await expect.element(page.getByText(/^More than 128 players/)).toBeVisible();
});

test('where it is narrow, a picker leads to the list', async () => {
  const history = [2, 3, 4, 5, 6, 7, 8].map((number) => session(number));
  await open({ history }, { width: 759, connected: false });
  await expect.element(local).not.toBeInTheDocument();
  await expect.element(detail).toHaveTextContent('Connecting your account…');
  const picker = button(/^Fire Temple Arena/);
  await picker.click();
  const options = page.getByRole('option');
  await expect.element(options.first()).toHaveFocus();
  expect(options.elements()).toHaveLength(5);
  await userEvent.keyboard('{ArrowUp}{Enter}');
  await expect.element(detail).toHaveTextContent(/6k/);
  await picker.click();
  await button('All sessions').click();
  await expect.element(detail).not.toBeInTheDocument();
  await expect.element(page.getByText(/^7\/50 local sessions/)).toBeVisible();
  await local.getByRole('button').last().click();
  await expect.element(detail).toHaveTextContent(/8k/);
});

test('capture that can’t be read is asked again', async () => {
  const { getAion2Pvp, view, push, held } = await open({});
  await view.unmount();
  getAion2Pvp.mockRejectedValueOnce(new Error('refused'));
  const backend = openPageBackend();
  await render(backend.around(<PvpSessions connectedUserId={null} />));
  await expect.element(page.getByRole('status')).toHaveTextContent('Couldn’t read PvP capture.');
  await button('Try again').click();
  await expect.element(page.getByText(/^No PvP sessions yet\. One/)).toBeVisible();
  const { settings } = SHOWN_STATUS;
  overlayStatus.set({ ...SHOWN_STATUS, settings: { ...settings, damageMeter: false } });
  await expect.element(page.getByText('Damage tracking is off.')).toBeVisible();
  overlayStatus.set(SHOWN_STATUS);
  push('onAion2Pvp', { ...held.status, replay: true });
  await expect.element(page.getByText('Synthetic replay for development')).toBeVisible();
});

test('a session starts once the character is known', async () => {
  const { commandAion2Pvp } = await open({ context: CONTEXT });
  await expect.element(heading).toHaveTextContent('No session running');
  await button('Start session').click();
  await expect.element(detail).toHaveTextContent(/Capture is still identifying your character/);
  commandAion2Pvp.mockRejectedValueOnce(new Error('refused'));
  await button('Start session').click();
  await expect.element(detail).toHaveTextContent(/Couldn’t start the session. Try again/);
});
