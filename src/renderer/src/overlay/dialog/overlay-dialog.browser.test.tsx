import { accounts } from 'stand-ins/backend/world/accounts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../overlay.css';
import type { OverlayBridge } from '@/bridge/api';
import { UNSUPPORTED_METER_SETUP } from '@/shared/capture/meter-setup';
import { EMPTY_METER_STATUS } from '@/shared/fights/aion2-meter-status';
import type { OverlayStatus } from '@/shared/overlay/overlay';
import type { DialogRequest } from '@/shared/overlay/overlay-dialog';
import { openCombatBridge, savedCombat } from '../../../../../tests/support/combat-bridge';
import { recordStatuses } from '../../../../../tests/support/live-meter';
import { openOverlayBridge, SHOWN_STATUS } from '../../../../../tests/support/overlay-bridge';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import { FollowOverlayStatus } from '../../hud/window-listeners';
import { resizeFights } from '../../hud/window-placement';
import { TooltipProvider } from '../../ui/flat/tooltip';
import { OverlayDialog } from './overlay-dialog';

const DISPLAY = { x: 0, y: 0, width: 1250, height: 800 };

const READY = { access: 'npcap', supported: true, tracking: true, npcap: 'running' } as const;

const HIDDEN_METER = { ...EMPTY_METER_STATUS, available: true };

beforeEach(async () => {
  await page.viewport(1280, 800);
  resizeFights(DISPLAY, { width: 1120, height: 720 });
});

/** The page's status outlives a test, and a request is only followed once. */
let sequence = 0;

interface Opened {
  /** Mira plays Aion 2. */
  account?: string;
  connected?: boolean;
  /** Whom the account follows, while no game runs. */
  follows?: string;
  request?: Omit<DialogRequest, 'sequence'>;
  answers?: Partial<OverlayBridge>;
}

async function open({
  account = 'mira',
  connected = true,
  follows,
  request = { tab: 'fights' },
  answers = {},
}: Opened = {}) {
  const backend = openPageBackend(account);
  if (follows) backend.table(accounts).update(account, { followedCharacterId: follows });
  const combats = [savedCombat(1), savedCombat(2)];
  const combat = openCombatBridge(backend, combats);
  let status: OverlayStatus = {
    ...SHOWN_STATUS,
    runningGameId: follows ? null : SHOWN_STATUS.runningGameId,
    dialogRequest: { ...request, sequence: ++sequence },
  };
  const opened = openOverlayBridge({
    ...(combat.bridge as Partial<OverlayBridge>),
    getStatus: vi.fn(async () => status),
    getViewport: vi.fn(async () => DISPLAY),
    getMeterSetup: vi.fn(async () => READY),
    getVersion: vi.fn(async () => '1.2.3'),
    getAppUpdateState: vi.fn(async () => ({ status: 'idle' }) as never),
    ...answers,
  });
  const view = await render(
    backend.around(
      <TooltipProvider>
        <FollowOverlayStatus />
        <OverlayDialog connectedUserId={connected ? account : null} signedIn toolbar />
      </TooltipProvider>,
    ),
  );
  function change(next: Partial<OverlayStatus>) {
    status = { ...status, ...next };
    opened.push('onStatus', status);
  }
  return {
    ...opened,
    view,
    change,
    combats,
    pushMeter: combat.push,
    request: (next: Omit<DialogRequest, 'sequence'>) =>
      change({ dialogRequest: { ...next, sequence: ++sequence } }),
  };
}

const navigation = page.getByRole('navigation', { name: 'Brevane navigation' });
const place = (name: string) => navigation.getByRole('button', { name, exact: true });
const current = () => navigation.element().querySelector('[aria-current="page"]')?.ariaLabel;
const fights = page.getByRole('list', { name: 'Fights on this PC' });
const dialog = page.getByRole('region', { name: 'Brevane window' });

test('follows every request, also one for where the player already was', async () => {
  const { request, bridge } = await open({ request: { tab: 'settings', category: 'shortcuts' } });
  await expect.poll(current).toBe('Shortcuts');
  await place('Debug').click();
  await expect.element(page.getByText('Report a problem')).toBeVisible();
  request({ tab: 'settings' });
  await expect.poll(current).toBe('Shortcuts');
  await place('Getting started').click();
  request({ tab: 'settings', category: 'appearance' });
  await expect.element(page.getByRole('region', { name: 'Appearance settings' })).toBeVisible();

  await userEvent.keyboard('{Escape}');
  expect(bridge.hideFights).toHaveBeenCalledOnce();
});

test('stacks are arranged in a game only, and the first Escape ends that', async () => {
  const { change, bridge } = await open({ request: { tab: 'settings', category: 'buffs' } });
  const arrange = page.getByRole('button', { name: 'Arrange', exact: true });
  change({ runningGame: null, runningGameId: null });
  await expect.element(arrange).toBeDisabled();
  await expect.element(page.getByText('Start AION 2 to arrange them.')).toBeVisible();

  change({ runningGame: 'Aion 2', runningGameId: 'aion2' });
  await arrange.click();
  expect(bridge.arrangeTimers).toHaveBeenLastCalledWith(true);
  change({ timersArranging: true });
  await vi.waitFor(async () => {
    await userEvent.keyboard('{Escape}');
    expect(bridge.arrangeTimers).toHaveBeenLastCalledWith(false);
  });
  expect(bridge.hideFights).not.toHaveBeenCalled();
  change({ timersArranging: false });
  await vi.waitFor(async () => {
    await userEvent.keyboard('{Escape}');
    expect(bridge.hideFights).toHaveBeenCalled();
  });
});

test('the fights stay as they are while another place is shown', async () => {
  const { request, combats, pushMeter } = await open({ request: { tab: 'start' } });
  await expect.element(fights).not.toBeInTheDocument();
  const { sourceKey, snapshot } = combats[1]!;
  const startedAt = snapshot.firstHitAt!;
  request({ tab: 'fights', combat: { scope: 'party', sourceKey, startedAt } });
  await expect.element(fights).toBeVisible();
  const opened = () => fights.element().querySelector('[aria-current]');
  await expect.poll(opened).toBeTruthy();
  const chosen = opened();
  const list = fights.element();
  await place('Changelog').click();
  await expect.element(fights).not.toBeInTheDocument();
  expect(list.isConnected).toBe(true);
  const [status] = recordStatuses({ until: 1 });
  pushMeter(status!);
  await place('Fight history').click();
  await expect.element(fights).toBeVisible();
  expect(list).not.toHaveTextContent('Live');
  pushMeter(status!);
  await expect.element(fights).toHaveTextContent('Live');
  expect(fights.element()).toBe(list);
  expect(opened()).toBe(chosen);

  await place('Account backups').click();
  await expect.element(page.getByRole('list', { name: 'Fights in your account' })).toBeVisible();
});

test('has room for names, and takes the display’s whole room', async () => {
  const { view } = await open({ request: { tab: 'start' } });
  const width = () => (dialog.element() as HTMLElement).offsetWidth;
  const sidebar = () => (navigation.element() as HTMLElement).offsetWidth;
  await expect.poll(sidebar).toBe(184);
  await page.getByRole('button', { name: 'Collapse navigation' }).click();
  await expect.poll(sidebar).toBe(52);
  await page.getByRole('button', { name: 'Expand navigation' }).click();
  await expect.poll(sidebar).toBe(184);

  await page.getByRole('button', { name: 'Expand workspace' }).click();
  await expect.poll(width).toBe(1250);
  await view.unmount();
  await open({ request: { tab: 'start' } });
  await page.getByRole('button', { name: 'Restore window size' }).click();
  await expect.poll(width).toBe(1120);
  resizeFights(DISPLAY, { width: 899, height: 500 });
  await expect.poll(sidebar).toBe(52);
  const collapse = page.getByRole('button', { name: 'Collapse navigation' });
  await expect.element(collapse).not.toBeInTheDocument();
  resizeFights(DISPLAY, { width: 900, height: 500 });
  await expect.element(collapse).toBeVisible();
  await expect.poll(sidebar).toBe(184);
});

test('an unfinished set-up comes first, and Getting started leads there', async () => {
  await open({
    request: { tab: 'start' },
    answers: { getMeterSetup: vi.fn(async () => ({ ...READY, npcap: 'missing' as const })) },
  });
  await expect.element(navigation.getByRole('img', { name: 'Needs attention' })).toBeVisible();
  await expect
    .element(navigation.getByRole('region').first())
    .toHaveTextContent(/^Needs attention/);
  await page.getByRole('button', { name: 'Open Setup' }).click();
  await expect.element(page.getByRole('region', { name: 'Npcap' })).toBeVisible();
  expect(current()).toBe('Setup');
});

test('the meter is shown from Getting started, and a refusal is told', async () => {
  const showAion2Meter = vi.fn(async () => HIDDEN_METER);
  const getAion2Meter = vi.fn(async () => HIDDEN_METER);
  const answers = { showAion2Meter, getAion2Meter };
  const { change } = await open({ request: { tab: 'start' }, answers });
  // Mira publishes her boss fights.
  await expect.element(page.getByText(/Boss fights go to the Armory leaderboard/)).toBeVisible();

  await expect.element(dialog).toHaveTextContent('Ctrl');
  change({ panelToggleCommand: 'brevane --toggle-overlay' });
  await expect.element(dialog).not.toHaveTextContent(/Ctrl|with its shortcut/);

  const failure = page.getByText('Could not show the meter. Try again.');
  await page.getByRole('button', { name: 'Show meter' }).click();
  await expect.element(failure).toBeVisible();
  expect(showAion2Meter).toHaveBeenCalledOnce();
});

test('How it works leads to the switch that publishes fights', async () => {
  await open({ request: { tab: 'settings', category: 'how-it-works' } });
  await expect
    .element(page.getByRole('button', { name: 'Fights you back up' }))
    .toHaveAccessibleDescription(/Only you can see them/);
  await page.getByRole('link', { name: 'Publish boss fights' }).click();
  await expect.element(page.getByRole('switch', { name: 'Publish boss fights' })).toHaveFocus();
  // Far down in the settings, and yet the window's header stays where it is.
  expect(dialog.element().scrollTop).toBe(0);
  await page.getByRole('button', { name: 'v1.2.3' }).click();
  expect(current()).toBe('Changelog');
});

test('How it works tells of what captures the traffic on Linux', async () => {
  const request = { tab: 'settings', category: 'how-it-works' } as const;
  await open({ request, answers: { platform: 'linux' } });
  await expect.element(dialog).toHaveTextContent('Packet capture gives Brevane a copy');
  await expect.element(dialog).not.toHaveTextContent(/Npcap|Windows/);
});

test('without a way to capture, as on macOS, no meter is offered', async () => {
  const getMeterSetup = async () => UNSUPPORTED_METER_SETUP;
  await open({ request: { tab: 'start' }, answers: { platform: 'darwin', getMeterSetup } });
  await expect.element(place('Timers')).toBeVisible();
  for (const name of ['Damage meter', 'Buffs & cooldowns', 'How it works'])
    await expect.element(place(name)).not.toBeInTheDocument();
  await expect.element(dialog).not.toHaveTextContent('Show or hide the meter');
  await place('Shortcuts').click();
  await expect.element(page.getByText('Open or close the panel')).toBeVisible();
  await expect.element(dialog).not.toHaveTextContent('damage meter');
});

test('without a connected account there are no backups', async () => {
  await open({ connected: false, request: { tab: 'account' } });
  await expect.element(fights).toBeVisible();
  expect(current()).toBe('Fight history');
  await expect.element(place('Account backups')).not.toBeInTheDocument();
});

test('offers what there is for the followed character’s game', async () => {
  const { request } = await open({
    follows: 'wow0',
    request: { tab: 'settings', category: 'timers' },
  });
  await expect.element(page.getByRole('region', { name: 'WoW Forever addon' })).toBeVisible();
  const places = navigation.getByRole('button').elements();
  expect(places.map(({ ariaLabel }) => ariaLabel)).toEqual([
    'Getting started',
    'Toolbar',
    'Appearance',
    'Shortcuts',
    'Debug',
    'Changelog',
  ]);

  // A link from the web was for another character.
  request({ tab: 'guides' });
  await expect.element(page.getByText('Gladiator, first boss build')).toBeVisible();
});

test('says of a game that doesn’t run where its settings show', async () => {
  await open({ follows: 'aion0', request: { tab: 'settings', category: 'farming' } });
  const farming = page.getByRole('region', { name: 'Farming settings' });
  await expect.element(farming.getByText('Shows over AION 2')).toBeVisible();
});

test('the guides are those of the account', async () => {
  await open({ request: { tab: 'guides' } });
  await expect.element(page.getByText('Gladiator, first boss build')).toBeVisible();
});
