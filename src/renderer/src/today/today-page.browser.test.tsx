import { allowanceCharacters } from 'stand-ins/backend/world/readings';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { aion2AllowanceStanding, type BoardCard } from '@/lib/aion2-allowances/board';
import { aion2AllowanceByKey } from '@/shared/aion2-allowances/catalog';
import type { AllowanceReadings } from '@/shared/readings/aion2-allowances';
import { openPageBackend } from '../../../../tests/support/page-backend';
import '../ui/ui.css';
import { currentCard, playedLabel, standingAmount, standingNote } from './standing-texts';
import { StandingRow } from './standings';
import { TodayPage } from './today-page';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

const NOW = Date.UTC(2027, 2, 1, 8);

function standingOf(key: string, readings: AllowanceReadings) {
  return aion2AllowanceStanding(aion2AllowanceByKey(key)!, readings, 'eu', NOW)!;
}
const tickets = (id: number, fields: object, readAt = NOW): AllowanceReadings => ({
  tickets: [{ id, count: 0, bonus: 0, readAt, ...fields }],
});

test.each([
  ['lowerAbyss', tickets(3, { timeLeftMs: 90 * MINUTE }), '1h 30m', null, null],
  ['lowerAbyss', tickets(3, { timeLeftMs: 30_000 }), '1m', null, null],
  ['lowerAbyss', tickets(3, {}), '0m', null, 'Done'],
  ['nightmare', tickets(4, { count: 14 }), '14', '14', 'At cap · next refill lost'],
  ['fafniumLaboratory', tickets(103, { count: 7 }), '7', '7', 'At cap · refills in 23h'],
  ['fafniumLaboratory', tickets(103, { count: 2 }, NOW - DAY), '3', '7', 'Estimated'],
  ['kinahCap', { kinahToday: { amount: 1, readAt: 1 } }, '0', '1M', 'Resets in 23h · estimated'],
  [
    'abyssPoints',
    { abyssPointsWeek: { points: 1_234_567, limit: 2_000_000, readAt: NOW } },
    '1.23M',
    '2M',
    'Resets in 1d',
  ],
] as const)('%s %o', (key, readings, count, limit, note) => {
  const standing = standingOf(key, readings as AllowanceReadings);
  expect(standingAmount(standing)).toMatchObject({ count, limit });
  expect(standingNote(standing, NOW)).toBe(note);
});

test('a row is read out in whole words', async () => {
  const standing = standingOf('nightmare', tickets(4, { count: 14, bonus: 2 }));
  await render(<StandingRow standing={standing} now={NOW} holder="Miravel" />);
  await expect
    .element(page.getByRole('listitem'))
    .toHaveTextContent(
      /Nightmare, going to waste, Miravel · At cap · next refill lost14 of \/14, plus \+2 bonus/,
    );
});

test('the card of whoever entered the world comes before the one played last', () => {
  const card = (name: string, serverId: number, fields: Partial<BoardCard> = {}): BoardCard => ({
    character: { key: name, profile: { name, serverId, lastOnlineAt: NOW }, readings: {} },
    read: true,
    standings: [],
    ...fields,
  });
  const characters = [
    card('Unread', 1, { read: false }),
    card('Twin', 1),
    card('Twin', 2),
    card('Last', 1, {
      standings: [standingOf('nightmare', tickets(4, {}, NOW + MINUTE))],
    }),
  ];
  const seen = (source: 'entry' | 'remembered', name: string, serverId: number | null) =>
    currentCard({ characters }, { source, identity: { name, serverId, classId: null } });
  expect(seen('entry', 'Twin', null)).toEqual({ card: characters[1], current: true });
  expect(seen('entry', 'Twin', 2)).toEqual({ card: characters[2], current: true });
  for (const other of [seen('entry', 'twin', 1), seen('remembered', 'Twin', 1)]) {
    expect(other).toEqual({ card: characters[3], current: false });
  }
  expect(currentCard({ characters: [] }, null)).toBeNull();
  expect(playedLabel(characters[0]!, NOW + 5 * MINUTE)).toBe('Played 5m ago');
  expect(playedLabel(characters[0]!, NOW)).toBe('Played just now');
});

test('an allowance goes from the board at once, and comes back when that can’t be saved', async () => {
  const backend = openPageBackend();
  await render(backend.around(<TodayPage expanded onOpenSetup={() => {}} />));
  const wasting = page.getByRole('list', { name: 'Going to waste' });
  const overview = page.getByRole('table', { name: 'All characters' });
  await expect.element(wasting).toHaveTextContent('Nightmare');
  const choices = page.getByRole('button', { name: /^Allowances shown/ });
  await choices.click();
  const nightmare = page.getByRole('switch', { name: 'Show Nightmare' });

  const answer = backend.hold('aion2Allowances/board:setHidden');
  await nightmare.click();
  await expect.element(nightmare).not.toBeChecked();
  await expect.element(page.getByText('Showing 23 of 24')).toBeVisible();
  await expect.element(wasting).not.toHaveTextContent('Nightmare');
  // Whoever has closed the choices by then is told when they open them again.
  await userEvent.keyboard('{Escape}');
  await expect.element(nightmare).not.toBeInTheDocument();
  const recover = backend.fail('aion2Allowances/board:setHidden');
  answer();
  await expect.element(wasting).toHaveTextContent('Nightmare');
  await choices.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Couldn’t save that. Try again.');
  await expect.element(nightmare).toBeChecked();
  await expect.element(wasting).toHaveTextContent('Nightmare');

  recover();
  await nightmare.click();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(page.getByText('Showing 23 of 24')).toBeVisible();
  await expect.element(nightmare).not.toBeChecked();
  await expect.element(wasting).not.toHaveTextContent('Nightmare');
  await expect.element(overview).not.toHaveTextContent('Nightmare');
});

test('a long list opens, and each width of window keeps its own view', async () => {
  localStorage.setItem('bv-today:character-view:narrow', 'grid');
  localStorage.removeItem('bv-today:character-view:wide');
  const backend = openPageBackend();
  const rows = backend.table(allowanceCharacters);
  const [first] = rows.where({ accountId: 'mira' });
  rows.insert({
    ...first!,
    id: undefined,
    profile: { ...first!.profile, name: 'Ilargi' },
  });
  const shown = (expanded: boolean) =>
    backend.around(<TodayPage expanded={expanded} onOpenSetup={() => {}} />);
  const view = await render(shown(true));
  const open = page.getByRole('list', { name: 'Left before reset' });
  await expect.poll(() => open.getByRole('listitem').elements()).toHaveLength(8);
  await page.getByRole('button', { name: 'See all' }).click();
  await expect.poll(() => open.getByRole('listitem').elements().length).toBeGreaterThan(8);
  await expect.element(page.getByRole('button', { name: 'Show less' })).toBeVisible();

  await expect
    .element(page.getByText('Not read yet: Mirren. Log in on them once with the app open.'))
    .toBeVisible();
  await page.getByRole('radio', { name: 'Cards' }).click();
  const card = page.getByRole('article', { name: 'Mirren' });
  await expect
    .element(card)
    .toHaveTextContent('Enter the world on this character once to read it.');
  await view.unmount();
  await render(shown(false));
  await expect.element(page.getByRole('article', { name: 'Ilargi' })).toBeVisible();
  await page.getByRole('radio', { name: 'Overview' }).click();
  expect(localStorage.getItem('bv-today:character-view:wide')).toBe('cards');
  expect(localStorage.getItem('bv-today:character-view:narrow')).toBe('overview');
});

test('without characters or an answer, the page says what to do', async () => {
  const backend = openPageBackend('newcomer');
  const onOpenSetup = vi.fn();
  const view = await render(backend.around(<TodayPage expanded onOpenSetup={onOpenSetup} />));
  await page.getByRole('button', { name: 'Capture setup' }).click();
  expect(onOpenSetup).toHaveBeenCalled();
  await view.unmount();

  const broken = openPageBackend();
  broken.fail('aion2Allowances/board:mine');
  await render(broken.around(<TodayPage expanded onOpenSetup={onOpenSetup} />));
  await expect.element(page.getByText('Board unavailable')).toBeVisible();
  await expect.element(page.getByRole('region', { name: 'Resets' })).toBeVisible();
});

test('of characters that nobody has read, nobody knows what is left', async () => {
  const backend = openPageBackend();
  const rows = backend.table(allowanceCharacters);
  for (const { id } of rows.where({ accountId: 'mira' })) rows.update(id, { readings: {} });
  await render(backend.around(<TodayPage expanded onOpenSetup={() => {}} />));
  for (const name of ['Going to waste', 'Left before reset']) {
    await expect.element(page.getByRole('region', { name })).toHaveTextContent('Not read yet.');
  }
});
