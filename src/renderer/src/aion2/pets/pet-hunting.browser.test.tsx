import { samplePets } from 'stand-ins/catalogues/sample-pets';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../overlay/overlay.css';
import type { PetCollection } from '@/shared/readings/aion2-pets';
import { openOverlayBridge } from '../../../../../tests/support/overlay-bridge';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import { TooltipProvider } from '../../ui/flat/tooltip';

vi.mock('@/lib/aion2-pets/catalog', () => ({ petCatalog: samplePets() }));
const { PetHunting } = await import('./pet-hunting');

const CHOICES_KEY = 'bv-overlay:pet-hunting-choices';
const LATER = { timeout: 3000 };
const PETS = samplePets();
const LONER = PETS.find(({ sources }) => sources.length === 0)!;

const COLLECTION: PetCollection = {
  serverId: 1301,
  pets: [{ petId: 1001, level: 3, points: 0, exact: true }],
  complete: true,
  source: 'saved',
  readAt: 0,
  lastSoul: null,
};

/** Other windows list the pets as well. */
function storeElsewhere(choices: string | null) {
  if (choices === null) localStorage.removeItem(CHOICES_KEY);
  else localStorage.setItem(CHOICES_KEY, choices);
  window.dispatchEvent(new StorageEvent('storage', { key: CHOICES_KEY }));
}

beforeEach(() => storeElsewhere(null));

async function open(collection: PetCollection | null = COLLECTION, monsters: number[] = []) {
  const ownPets = vi.fn(async () => collection);
  openOverlayBridge({ ownPets, nearbyMonsters: async () => monsters });
  const shown = (key = 1) =>
    openPageBackend().around(
      <TooltipProvider>
        <div style={{ width: 380, height: 500, display: 'flex', flexDirection: 'column' }}>
          <PetHunting key={key} />
        </div>
      </TooltipProvider>,
    );
  const view = await render(shown());
  return { ownPets, reopen: () => view.rerender(shown(2)) };
}

const pets = page.getByRole('list', { name: 'Pets' });
const row = (name: string) => pets.getByRole('listitem').filter({ hasText: name });
const button = (name: string) => page.getByRole('button', { name, exact: true });
const search = page.getByRole('searchbox', { name: 'Search pets' });

test('a pet leads to the monsters that drop its soul, and these to the map', async () => {
  const pet = PETS[4]!;
  const monster = pet.sources[0]!;
  await open(COLLECTION, [monster.monsterId!]);
  await expect.element(page.getByRole('status')).toHaveTextContent(/^149 to Lv 3 · 15,645 souls/);
  // Whatever can be hunted here comes first.
  await expect.element(row(pet.name)).toHaveTextContent(`Nearby: New pet · ${monster.name}`);
  expect(pets.getByRole('listitem').first().element().textContent).toContain(monster.name);

  await row(pet.name).getByRole('button').last().click();
  await expect.element(page.getByText('105 souls to Lv 3')).toBeVisible();
  const drops = page.getByRole('list', { name: 'Soul drops' }).getByRole('button');
  expect(drops.elements()).toHaveLength(pet.sources.length);
  await drops.first().click();
  await expect.element(page.getByText(`Kibelisk ${monster.kibelisk}`)).toBeVisible();
  await button('Back').click();
  await expect.element(page.getByRole('heading', { name: pet.name })).toBeVisible();
  await button('Back').click();
  await search.fill(LONER.name);
  await row(LONER.name).getByRole('button').last().click();
  await expect.element(page.getByText('No monster drops listed for this pet.')).toBeVisible();
});

test('a pet stands out for half an hour after its last soul', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { petId, name } = PETS[4]!;
  await open({ ...COLLECTION, lastSoul: { petId, amount: 1, at: Date.now() } });
  await expect.element(row(name)).toHaveAttribute('data-farmed');
  vi.setSystemTime(Date.now() + 30 * 60_000);
  await expect.element(row(name), LATER).not.toHaveAttribute('data-farmed');
});

test('what the list shows is remembered', async () => {
  const { reopen } = await open();
  const maxed = PETS[0]!.name;
  await search.fill(maxed);
  await expect.element(page.getByText('No pets match.')).toBeVisible();
  await button('Hide Lv 3').click();
  await expect.element(row(maxed)).toHaveTextContent('Lv 3MaxMax');
  await button(`Pin ${maxed}`).click();
  await button('Natura').click();
  await button('Sort by Pet').or(button('Pet')).click();
  const chosen = { genus: 'Natura', hideMaxed: false, sort: 'name', pinned: [1001] };
  expect(JSON.parse(localStorage.getItem(CHOICES_KEY)!)).toEqual(chosen);
  await reopen();
  await expect.element(search).toHaveValue('');
  await expect.element(button('Natura')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(button(`Unpin ${maxed}`)).toBeInTheDocument();
  storeElsewhere(JSON.stringify({ ...chosen, genus: 'all', pinned: [1001, LONER.petId] }));
  await button(`Unpin ${maxed}`).click();
  expect(JSON.parse(localStorage.getItem(CHOICES_KEY)!).pinned).toEqual([LONER.petId]);
});

test.each([
  ['{', { genus: 'all', hideMaxed: true, sort: 'toGo', pinned: 0 }],
  [
    JSON.stringify({ genus: 'fera', hideMaxed: 'no', sort: 1, pinned: Array(250).fill(7) }),
    { genus: 'all', hideMaxed: true, sort: 'toGo', pinned: 200 },
  ],
])('stored choices are taken over one by one', async (stored, expected) => {
  const { petChoices } = await import('./pet-list');
  petChoices.current();
  storeElsewhere(stored);
  const { pinned, ...choices } = petChoices.current();
  expect({ ...choices, pinned: pinned.length }).toEqual(expected);
});

test('capture that fails is told of, and its last reading stays', async () => {
  const { ownPets } = await open(null);
  const line = page.getByRole('status');
  await expect.element(line).toHaveTextContent(/^Log in to a character/);
  await expect.element(pets.getByRole('listitem').first()).toHaveTextContent('Not read–');
  ownPets.mockResolvedValue(COLLECTION);
  await expect.element(line, LATER).toHaveTextContent(/^149 to Lv 3/);
  ownPets.mockRejectedValue(new Error('refused'));
  await expect.element(line, LATER).toHaveTextContent("Capture isn't answering. Reopen Pets.");
  await expect.element(pets.getByRole('listitem').first()).toHaveTextContent('0/5');
});
