import { characters } from 'stand-ins/backend/world/characters';
import { craftingRequests } from 'stand-ins/backend/world/crafting';
import { gameProfiles } from 'stand-ins/backend/world/game-profiles';
import { memberships, ranks } from 'stand-ins/backend/world/guilds';
import { sampleTalentCatalog } from 'stand-ins/catalogues/sample-talents';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { WOW_FOREVER_REVISION } from '@/lib/wow-talents/game-rules';
import { talentCatalogQuery } from '@/lib/wow-talents/talent-catalog-query';
import { type GuildGame, openGuildPage } from '../../../../../tests/support/guild-page';
import type { PageBackend } from '../../../../../tests/support/page-backend';
import '../../ui/ui.css';
import { RosterPage } from './roster-page';

async function openRoster(
  accountId: 'mira' | 'tamsin' = 'mira',
  gameSlug: GuildGame = 'wow-forever',
  prepare?: (backend: PageBackend) => void,
) {
  const { backend } = await openGuildPage(<RosterPage />, { accountId, gameSlug, prepare });
  return backend;
}

function addMembers({ table }: PageBackend, count: number) {
  for (let index = 0; index < count; index += 1) {
    const { id: _, ...character } = table(characters).get('wow39')!;
    const { id: _id, ...membership } = table(memberships).get('longway-wow39')!;
    const name = `Sample${String(index).padStart(3, '0')}`;
    const { id } = table(characters).insert({ ...character, name });
    table(memberships).insert({ ...membership, characterId: id });
  }
}

const list = page.getByRole('region', { name: 'Members' });
const detail = page.getByRole('region', { name: 'Member', exact: true });
const dialog = page.getByRole('dialog');
const rows = () => list.getByRole('button').elements().length;
const open = (name: string) => list.getByRole('button', { name: new RegExp(name) }).click();

async function lookUntil(found: () => unknown) {
  const look = page.getByRole('button', { name: 'Keep looking' });
  while (!found()) {
    const button = look.query() as HTMLButtonElement | null;
    if (button?.disabled === false) button.click();
    await new Promise(requestAnimationFrame);
  }
}

test('a long roster is read page by page, and a search looks through all of it', async () => {
  await openRoster('mira', 'wow-forever', (backend) => addMembers(backend, 460));
  await expect.element(list).toHaveTextContent('500');
  expect(rows()).toBe(50);
  await page.getByRole('button', { name: 'Show more' }).click();
  await vi.waitFor(() => expect(rows()).toBe(80));

  const search = page.getByRole('searchbox', { name: 'Search members' });
  await userEvent.type(search, 'sample09{Enter}');
  await expect.element(page.getByText('No matches yet')).toBeVisible();
  await lookUntil(() => list.query());
  await expect.element(list).toHaveTextContent('Sample090');
  await expect.element(list).not.toHaveTextContent('500');

  await page.getByRole('radio', { name: /^Inactive/ }).click();
  await lookUntil(() => page.getByText('No members match').query());
  await expect.element(page.getByText(/^Nobody in/)).not.toBeInTheDocument();
  await page.getByRole('radio', { name: /^All/ }).click();

  await userEvent.fill(search, 'nobody');
  await userEvent.keyboard('{Enter}');
  await lookUntil(() => page.getByText('No members match').query());
  await expect
    .element(page.getByText('Nobody in The Long Way Home matches "nobody".'))
    .toBeVisible();
  await page.getByRole('button', { name: 'Clear search' }).last().click();
  await expect.element(list).toBeVisible();
});

test('filters and orders begin with their own first member, a chosen one stays', async () => {
  const backend = await openRoster();
  await expect.element(detail).toHaveTextContent('Ängla');
  const order = page.getByRole('combobox', { name: 'Sort members' });
  await order.selectOptions('Item level');
  const { length: all } = backend.table(memberships).where({ guildId: 'longway' });
  const best = backend
    .table(gameProfiles)
    .all()
    .reduce((most, { itemLevel }) => Math.max(most, itemLevel), 0);
  await expect.element(list.getByRole('button').first()).toHaveTextContent(`Item level ${best}`);
  await expect.element(detail).toHaveTextContent(`Item level${best}`);

  await open('Barleycorn');
  await order.selectOptions('Newest');
  await expect.element(detail).toHaveTextContent('Barleycorn');
  await expect.element(page.getByRole('radio', { name: `All · ${all}` })).toBeChecked();
  await page.getByRole('radio', { name: /^Not linked/ }).click();
  await expect.element(detail).toHaveTextContent('Not linked');
  await expect.element(detail).not.toHaveTextContent('Copy whisper');
  await expect.element(detail).not.toHaveTextContent('Manage');
});

test('an officer makes a member inactive and removes one', async () => {
  const backend = await openRoster();
  await open('Barleycorn');
  await detail.getByRole('radio', { name: 'Inactive' }).click();
  await expect
    .element(list.getByRole('button', { name: /Barleycorn/ }))
    .toHaveTextContent('Inactive');
  await expect
    .element(detail.getByRole('button', { name: 'Request a craft' }))
    .not.toBeInTheDocument();

  const mend = backend.fail('memberManagement:remove');
  await detail.getByRole('button', { name: 'Remove' }).click();
  await dialog.getByRole('button', { name: 'Remove' }).click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent("Couldn't remove this member.");
  mend();
  await dialog.getByRole('button', { name: 'Remove' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(list).not.toHaveTextContent('Barleycorn');
  expect(backend.table(memberships).get('longway-wow4')).toBeUndefined();

  await open('Grumbold');
  await detail.getByRole('button', { name: 'Remove' }).click();
  await dialog.getByRole('button', { name: 'Remove' }).click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent("master can't be removed");
});

test('a member asks a crafter for a recipe, and can manage nobody', async () => {
  const backend = await openRoster('tamsin');
  await open('Ängla');
  await expect.element(detail).toHaveTextContent('Professions');
  await expect.element(detail).not.toHaveTextContent('Manage');
  const { permissions } = backend.table(ranks).get('longway-member')!;
  const allow = (...more: (typeof permissions)[number][]) =>
    backend.table(ranks).update('longway-member', { permissions: [...permissions, ...more] });
  allow('manage_members');
  await expect.element(detail.getByRole('radio', { name: 'Inactive' })).toBeVisible();
  expect(detail.getByRole('button', { name: 'Remove' }).query()).toBeNull();
  allow();
  await detail.getByRole('button', { name: 'Request a craft' }).click();
  const search = dialog.getByRole('searchbox');
  await expect.element(dialog.getByRole('button', { name: /Request$/ }).first()).toBeVisible();
  const recipes = dialog.getByRole('button', { name: /Request$/ }).elements() as HTMLElement[];
  recipes.at(-1)?.focus();
  for (const recipe of recipes.slice(0, -1).reverse()) {
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
    expect(document.activeElement).toBe(recipe);
    const { top } = recipe.getBoundingClientRect();
    expect(top).toBeGreaterThan(search.element().getBoundingClientRect().bottom);
  }
  await userEvent.fill(search, 'lantern');
  await dialog.getByRole('button', { name: /Lanternkeeper Blade/ }).click();
  const form = page.getByRole('form', { name: 'Request a craft' });
  await expect
    .element(form.getByRole('textbox', { name: 'Item' }))
    .toHaveValue('Lanternkeeper Blade');
  await expect
    .element(form.getByRole('combobox', { name: /Profession/ }))
    .toHaveValue('Blacksmithing');
  await expect.element(form).toHaveTextContent('Ängla is notified in the app');
  await userEvent.fill(form.getByRole('spinbutton', { name: 'Quantity' }), '2');
  await userEvent.keyboard('{Enter}');
  await expect
    .element(detail)
    .toHaveTextContent("Asked for 2× Lanternkeeper Blade. They'll get a notification.");
  expect(backend.table(craftingRequests).all().at(-1)).toMatchObject({
    itemName: 'Lanternkeeper Blade',
    quantity: 2,
    askedId: 'wow16',
    status: 'pending',
  });
});

test('talents are drawn as the character has spent them', async () => {
  const backend = await openRoster('tamsin', 'wow-forever', ({ table, cache }) => {
    const profile = table(gameProfiles).get('wow4')!;
    const talents = profile.talents.map((tree, index) =>
      index === 0 ? { ...tree, picks: [...tree.picks, { name: 'Forgotten Art', rank: 1 }] } : tree,
    );
    table(gameProfiles).update('wow4', { talents });
    const { queryKey } = talentCatalogQuery(WOW_FOREVER_REVISION, 'paladin');
    cache.setQueryData(queryKey, sampleTalentCatalog(WOW_FOREVER_REVISION, 'paladin'));
  });
  await open('Barleycorn');
  const mend = backend.fail('gameAddon/guildData:memberDetails');
  backend.cache.setDefaultOptions({ queries: { retry: false } });
  await detail.getByRole('button', { name: 'View trees' }).click();
  await expect.element(dialog).toHaveTextContent("Couldn't load talents.");
  mend();
  await dialog.getByRole('button', { name: 'Try again' }).click();
  await expect.element(dialog).toHaveTextContent("1 talent couldn't be matched to these trees");
  const { talents } = backend.table(gameProfiles).get('wow4')!;
  for (const { name, points } of talents) {
    await expect
      .element(dialog.getByRole('region', { name }))
      .toHaveTextContent(new RegExp(`^${name}${points}`));
  }
  const spent = talents.find(({ points }) => points === 31)!.picks[0]!;
  await dialog
    .getByRole('button', { name: new RegExp(`^${spent.name}, rank ${spent.rank}`) })
    .hover();
  await expect
    .poll(() => document.querySelector('[role=tooltip]:popover-open')?.textContent)
    .toMatch(`${spent.name}Rank ${spent.rank}/`);
});

test("a guild of another game has members without professions; alone, there's only oneself", async () => {
  await openRoster('mira', 'aion-2', ({ table }) => {
    for (const { id } of table(memberships).where(({ characterId }) => characterId !== 'aion0')) {
      table(memberships).remove(id);
    }
  });
  await expect.element(detail).toHaveTextContent('Miravel');
  expect(rows()).toBe(1);
  await expect.element(detail).not.toHaveTextContent('Professions');
  const options = page.getByRole('combobox', { name: 'Sort members' }).getByRole('option');
  expect(options.elements().map(({ textContent }) => textContent)).toEqual([
    'Name',
    'Newest',
    'Oldest',
  ]);
});

test('a rank that may not see the roster is told so', async () => {
  await openRoster('tamsin', 'aion-2', ({ table }) => {
    table(ranks).update('lanterns-member', { permissions: ['view_guild'] });
  });
  await expect.element(page.getByText("Your rank can't see the roster")).toBeVisible();
});

test('a roster that fails to load comes as soon as it can be read', async () => {
  const fail = (backend: PageBackend) => {
    backend.cache.setDefaultOptions({ queries: { retry: false } });
    mend = backend.fail('memberDirectory:memberDirectoryPage');
  };
  let mend = () => {};
  await openRoster('mira', 'wow-forever', fail);
  await expect.element(page.getByText("Couldn't load members")).toBeVisible();
  mend();
  await expect.element(list).toBeVisible();
});
