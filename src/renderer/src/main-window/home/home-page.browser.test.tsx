import { allowanceCharacters } from 'stand-ins/backend/world/readings';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { EMPTY_METER_STATUS, type MeterStatus } from '@/shared/fights/aion2-meter-status';
import { DEFAULT_OVERLAY_SETTINGS, type GamePresence } from '@/shared/overlay/overlay';
import { dashboardActivity, EMPTY_DASHBOARD } from '../../../../../tests/support/dashboard';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import type { DashboardActivity } from '../../player/dashboard-utils';
import type { PlayerDashboard } from '../../player/use-player-dashboard';
import '../../ui/ui.css';
import { ordinal } from './fight-card';
import { HomePage } from './home-page';

const HOUR = 3_600_000;

test('places end as they are spoken', () => {
  const spoken = [1, 2, 3, 4, 11, 12, 13, 21, 22, 103, 111].map(ordinal).join(' ');
  expect(spoken).toBe('1st 2nd 3rd 4th 11th 12th 13th 21st 22nd 103rd 111th');
});

const activity = (name: string, startsIn = 5, fields: Partial<DashboardActivity> = {}) =>
  dashboardActivity(name, Date.now() + startsIn * HOUR, fields);

const roll = (id: string) => ({ id, itemName: `Ring ${id}`, closesAt: 0 });

const NONE = { damageMeter: false, allowances: false };

type HomeProps = Parameters<typeof HomePage>[0];

function home(dashboard: Partial<PlayerDashboard>, props: Partial<HomeProps> = {}) {
  const nothing = vi.fn();
  return (
    <HomePage
      dashboard={{ ...EMPTY_DASHBOARD, ...dashboard }}
      ahead={dashboard.activities ?? []}
      features={NONE}
      gamePresence={null}
      onOpenActivity={nothing}
      onOpenLoot={nothing}
      onOpenPlace={nothing}
      onOpenCharacterSheet={nothing}
      {...props}
    />
  );
}

test('what waits for an answer comes first, three at a time', async () => {
  const onOpenLoot = vi.fn();
  const onOpenPlace = vi.fn();
  const later = activity('Later', 9);
  const signedUp = activity('Signed up', 5, { myStatus: 'signed_up' });
  const view = await render(
    home(
      { activities: [later, signedUp, activity('Sooner')], pendingRolls: ['1', '2'].map(roll) },
      { onOpenLoot, onOpenPlace },
    ),
  );
  const waiting = page.getByRole('region', { name: 'Needs your response' });
  await expect
    .element(waiting)
    .toHaveTextContent(
      /^Needs your response4See allSooner.*Later.*Ring 1 is up for rollCloses Date not setOpen roll$/,
    );
  await expect
    .element(page.getByRole('region', { name: 'Up next' }))
    .toHaveTextContent('Signed up');
  await waiting.getByRole('button', { name: 'Open roll' }).click();
  expect(onOpenLoot).toHaveBeenCalledWith('roll', '1');
  await waiting.getByRole('button', { name: 'See all' }).click();
  expect(onOpenPlace).toHaveBeenCalledWith('activities');

  await view.rerender(home({ pendingRolls: ['1', '2', '3'].map(roll) }));
  await expect.element(waiting).toHaveTextContent(/^Needs your response3Ring 1/);
  await view.rerender(home({}));
  await expect.element(waiting).not.toBeInTheDocument();

  await view.rerender(home({ activities: [later] }, { ahead: [later, activity('Next week', 99)] }));
  await expect
    .element(page.getByRole('region', { name: 'Up next' }))
    .toHaveTextContent('Next week');
});

const CLOSED: GamePresence = { available: true, runningGameId: null, warcraftForever: 'closed' };

test.each<[gameSlug: string | null, Partial<GamePresence> | null, pill: string | null]>([
  ['aion-2', { runningGameId: 'aion2' }, 'Playing Aion 2'],
  ['aion-2', {}, 'Aion 2 closed'],
  ['wow-classic', { runningGameId: 'aion2' }, 'World of Warcraft closed'],
  ['wow-forever', { warcraftForever: 'running' }, 'Playing WoW Forever'],
  ['wow-forever', { runningGameId: 'wow', warcraftForever: 'unknown' }, null],
  ['aion-2', { available: false }, null],
  ['aion-2', null, null],
  ['rob-run', {}, null],
  [null, {}, null],
])('%s with %o: %s', async (gameSlug, presence, pill) => {
  const character = { ...EMPTY_DASHBOARD.character, gameSlug };
  await render(home({ character }, { gamePresence: presence && { ...CLOSED, ...presence } }));
  const header = page.getByRole('banner');
  await expect.element(header).toBeVisible();
  const texts = page.getByText(/^(Playing .+|.+ closed)$/).elements();
  const seen = texts.filter((text) => text.checkVisibility({ visibilityProperty: true }));
  expect(seen.map((text) => text.textContent)).toEqual(pill ? [pill] : []);
});

test('a character without a guild is told of guilds, unless one is about to take it in', async () => {
  const character = { ...EMPTY_DASHBOARD.character, guildId: null, guildName: '', gameSlug: null };
  const view = await render(home({ character }));
  await expect.element(page.getByText('No guild')).toBeVisible();
  await expect.element(page.getByText('Play with a guild')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'See all' })).not.toBeInTheDocument();
  await view.rerender(home({ character }, { guildPrompted: true }));
  await expect.element(page.getByText('Play with a guild')).not.toBeInTheDocument();
});

test('of characters that nobody has read, nobody knows what is left', async () => {
  const backend = openPageBackend();
  const rows = backend.table(allowanceCharacters);
  for (const { id } of rows.where({ accountId: 'mira' })) rows.update(id, { readings: {} });
  await render(backend.around(home({}, { features: { ...NONE, allowances: true } })));
  await expect
    .element(page.getByRole('region', { name: 'Today' }))
    .toHaveTextContent('Not read yet');
});

test('a fight takes half of the row from the allowances', async () => {
  let push: (status: MeterStatus) => void = () => {};
  let tellOverlay = (_status: object) => {};
  vi.stubGlobal('bvVantor', {
    getAion2Meter: () => Promise.reject(new Error('Not yet')),
    onAion2Meter(listener: typeof push) {
      push = listener;
      return () => {};
    },
    getOverlayStatus: async () => ({ settings: DEFAULT_OVERLAY_SETTINGS }),
    onOverlayStatus(listener: typeof tellOverlay) {
      tellOverlay = listener;
      return () => {};
    },
  });
  const onOpenPlace = vi.fn();
  const features = { damageMeter: true, allowances: true };
  await render(openPageBackend().around(home({}, { features, onOpenPlace })));
  const today = page.getByRole('region', { name: 'Today' });
  await expect.element(today).toHaveTextContent(/[1-9]\d* going to waste/);
  const width = () => today.element().getBoundingClientRect().width;
  const whole = width();

  const member = (name: string | null, damage: number | null) => ({
    key: `${name}`,
    name,
    damage,
    membership: 'party',
  });
  const members = [
    member('Idle', null),
    member('mira vel', 500_000),
    member(null, 1_000_000),
    { ...member('Miravel', 950_000), serverId: 2 },
    ...['A', 'B', 'C'].map((name, place) => member(name, 900_000 - place)),
  ];
  const measured = {
    ...EMPTY_METER_STATUS,
    enabled: true,
    encounter: { state: 'ended', dps: 12_345, elapsedMs: 4_503_900, ownServerId: 1 },
    party: { source: 'capture', state: 'ended', elapsedMs: 100_000, members },
  } as unknown as MeterStatus;
  push(measured);
  const fight = page.getByRole('region', { name: 'Last fight' });
  await expect
    .element(fight)
    .toHaveTextContent(/75:03See all12.3kYour damage per second6th of 6In your partyUnknown10k/);
  await expect.element(fight).not.toHaveTextContent('mira vel');
  expect(width()).toBeLessThan(whole / 2);

  // Over the game the meter is hidden, and goes on counting.
  push({ ...measured, enabled: false, encounter: { ...measured.encounter!, dps: 23_456 } });
  await expect.element(fight).toHaveTextContent('23.5k');

  // So it is before the first fight.
  push({ ...EMPTY_METER_STATUS });
  await expect.element(page.getByRole('region', { name: /fight$/ })).not.toBeInTheDocument();
  tellOverlay({ settings: { ...DEFAULT_OVERLAY_SETTINGS, damageMeter: false } });
  await page.getByRole('button', { name: 'Capture setup' }).click();
  expect(onOpenPlace).toHaveBeenCalledWith('overlay');
  vi.unstubAllGlobals();
});
