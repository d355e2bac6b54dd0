import { ConvexError } from 'convex/values';
import { type CraftingRequest, craftingRequests } from 'stand-ins/backend/world/crafting';
import { gameGuilds } from 'stand-ins/backend/world/game-guilds';
import { gameProfiles } from 'stand-ins/backend/world/game-profiles';
import { ranks } from 'stand-ins/backend/world/guilds';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { MIRAWEN, openGuildPage } from '../../../../../tests/support/guild-page';
import { pressUnanswered } from '../../../../../tests/support/late-answers';
import { openPageBackend, type PageBackend } from '../../../../../tests/support/page-backend';
import { FollowedCharacterProvider } from '../../player/followed-character';
import { guardDoubleClicks } from '../../ui/double-clicks';
import '../../ui/ui.css';
import { CraftingPage } from './crafting-page';
import { CraftingRequestDialog } from './crafting-request-dialog';
import { craftingView } from './crafting-view';

beforeEach(() => craftingView.set(null));

async function openCrafting(
  accountId: 'mira' | 'tamsin' = 'tamsin',
  prepare?: (backend: PageBackend, characterId: string) => void,
) {
  await page.viewport(1100, 760);
  const { backend, character } = await openGuildPage(<CraftingPage />, { accountId, prepare });
  return { backend, characterId: character.characterId };
}

const view = (name: string) => page.getByRole('radio', { name, exact: true });
const region = (name: string) => page.getByRole('region', { name, exact: true });
const detail = page.getByLabelText('Request', { exact: true }).first();
const action = (name: string) => detail.getByRole('button', { name, exact: true });

/** Leaves one request, that the viewer could craft. */
function onlyRequest(change: Partial<CraftingRequest> = {}) {
  return (backend: PageBackend, characterId: string) => {
    const table = backend.table(craftingRequests);
    for (const { id } of table.all().slice(1)) table.remove(id);
    const [known] = backend.table(gameProfiles).get(characterId)!.professions;
    table.update('craft0', { profession: known!.name, ...change });
    craftingView.set('requests');
  };
}

test('a member takes a request, makes it and has it collected', async () => {
  onTestFinished(guardDoubleClicks());
  const { backend, characterId } = await openCrafting('tamsin', onlyRequest());
  const request = () => backend.table(craftingRequests).get('craft0');
  await action("I'll make it").click();
  await expect.element(action('Press again to claim')).toBeVisible();
  expect(backend.sent).toEqual([]);
  await action('Press again to claim').click();
  await expect.element(action('Start crafting')).toBeEnabled();
  expect(request()?.crafterId).toBe(characterId);
  // Slow enough for the next step to be there by the second press.
  await action('Start crafting').dblClick({ delay: 150 });
  await userEvent.dblClick(action('Ready to collect'));
  await expect.element(detail).toHaveTextContent('Waiting for Ysolde to collect it.');
  await expect.element(action('Give it back')).not.toBeInTheDocument();
  expect(request()?.status).toBe('ready_to_collect');
  expect(backend.sent.map(({ path }) => path.split(':')[1])).toEqual([
    'claimRequest',
    'updateClaimedRequestStatus',
    'markReadyToCollect',
  ]);
});

test('without a connection a request stays as it was', async () => {
  const { backend } = await openCrafting('tamsin', onlyRequest());
  await expect.element(action("I'll make it")).toBeVisible();
  const reconnect = backend.disconnect();
  await action("I'll make it").click();
  await action('Press again to claim').click();
  await expect.element(detail.getByRole('alert')).toHaveTextContent('You were offline');
  await expect.element(action("I'll make it")).toBeEnabled();
  reconnect();
  await action("I'll make it").click();
  await action('Press again to claim').click();
  await expect.element(action('Start crafting')).toBeVisible();
  expect(backend.sent).toHaveLength(1);
});

test('what the backend refuses stays as it was, and says why', async () => {
  const { backend } = await openCrafting('mira', onlyRequest());
  backend.fail(
    'craftingRequests:cancelRequest',
    new ConvexError({ code: 'CONFLICT', message: 'It was just claimed.' }),
  );
  await action('Cancel as officer').click();
  await action('Press again to cancel').click();
  await expect.element(detail.getByRole('alert')).toHaveTextContent('It was just claimed.');
  await expect.element(page.getByText(/^Cancelled the request/)).not.toBeInTheDocument();
});

test('an ended request leaves a word above the list, also above an empty one', async () => {
  await openCrafting('mira', onlyRequest());
  await action('Cancel as officer').click();
  await action('Press again to cancel').click();
  await expect
    .element(page.getByRole('status'))
    .toHaveTextContent('Cancelled the request for Runecloth Bag.');
  await expect.element(page.getByText('No open craft requests')).toBeVisible();
});

test('a new request doesn’t take the place of the one that is being read', async () => {
  const { backend } = await openCrafting('mira', () => craftingView.set('requests'));
  await expect.element(detail).toHaveTextContent('Runecloth Bag');
  const { id: _, ...newest } = backend.table(craftingRequests).get('craft2')!;
  backend.table(craftingRequests).insert({ ...newest, itemName: 'Newest', at: Date.now() });
  void backend.cache.invalidateQueries({ queryKey: ['vantor', 'guild-data'] });
  await expect.element(region('Active requests').getByText('Newest')).toBeVisible();
  await expect.element(detail).toHaveTextContent('Runecloth Bag');
});

test('a recipe is found by who knows it, and asked for', async () => {
  const { backend } = await openCrafting('tamsin');
  await expect.element(region('Professions')).toHaveTextContent(/\d+ of 12 covered/);
  await view('Recipes').click();
  await page.getByRole('searchbox').fill('  MIRAWEN ');
  const recipes = region('Recipes');
  await expect.element(recipes.getByRole('button').first()).toHaveTextContent('Mirawen');
  await page.getByRole('searchbox').fill('camp stool');
  await recipes.getByRole('button', { name: /Blacksmithing Camp Stool/ }).click();
  await region('Blacksmithing Camp Stool').getByRole('button', { name: 'Request a craft' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByLabelText(/^Crafter/).selectOptions('Mirawen');
  await dialog.getByRole('button', { name: 'Post request' }).click();
  await expect.element(view('Requests')).toBeChecked();
  await expect
    .element(region('Active requests'))
    .toHaveTextContent(
      /You asked · Just nowOpenBlacksmithing Camp StoolBlacksmithing · Asked Mirawen/,
    );
  expect(backend.table(craftingRequests).all().at(-1)?.askedId).toBe('wow0');
  await view('Recipes').click();
  await page.getByRole('searchbox').fill('blacksmithing camp stool');
  await expect.element(page.getByRole('button', { name: 'Requested' })).toBeDisabled();
});

test('a dialog that was closed leads nowhere when its request is posted', async () => {
  const { backend } = await openCrafting();
  await view('Requests').click();
  await page.getByRole('button', { name: 'Request a craft' }).click();
  const release = backend.hold('craftingRequests:createRequest');
  await page.getByLabelText(/^Item/).fill('Lantern');
  await page.getByRole('button', { name: 'Post request' }).click();
  await userEvent.keyboard('{Escape}');
  await view('Recipes').click();
  await page.getByRole('searchbox').fill('camp');
  release();
  const posted = () => backend.table(craftingRequests).find({ itemName: 'Lantern' });
  await expect.poll(posted).toBeDefined();
  await backend.cache.refetchQueries();
  await expect.element(page.getByRole('searchbox')).toHaveValue('camp');
  await expect.element(view('Recipes')).toBeChecked();
});

test('a late answer leaves the next request in the dialog', async () => {
  const { backend } = await openCrafting('tamsin', () => craftingView.set('requests'));
  await page.getByRole('button', { name: 'Request a craft' }).click();
  const dialog = page.getByRole('dialog');
  const item = dialog.getByLabelText(/^Item/);
  await item.fill('Lantern');
  const answer = backend.hold('craftingRequests:createRequest');
  pressUnanswered(dialog.getByRole('button', { name: 'Post request' }));
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('It may have worked');
  await item.fill('Camp Stool');
  answer();
  await expect.element(dialog.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(region('Active requests')).toHaveTextContent('Lantern');
  await expect.element(item).toHaveValue('Camp Stool');
  await dialog.getByRole('button', { name: 'Post request' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
});

const post = page.getByRole('button', { name: 'Post request' });
const dialogOf = (backend: PageBackend, characterId: string, onClose = () => {}) =>
  backend.around(
    <FollowedCharacterProvider value={{ ...MIRAWEN, characterId }}>
      <CraftingRequestDialog
        {...MIRAWEN}
        recipe={{ name: 'Lantern', profession: 'Engineering' }}
        onClose={onClose}
        onPosted={() => {}}
      />
    </FollowedCharacterProvider>,
  );

test('an alt that asks for the same is heard as well', async () => {
  const backend = openPageBackend();
  const { unmount } = await render(dialogOf(backend, 'wow0'));
  backend.hold('craftingRequests:createRequest');
  pressUnanswered(post);
  await expect.element(page.getByRole('alert')).toHaveTextContent('It may have worked');
  await unmount();
  await render(dialogOf(backend, 'wow3'));
  await post.click();
  await expect.poll(() => backend.sent).toHaveLength(2);
});

test('a posted request closes its dialog, whoever is followed by then', async () => {
  const backend = openPageBackend();
  const onClose = vi.fn();
  const { rerender } = await render(dialogOf(backend, 'wow0', onClose));
  const answer = backend.hold('craftingRequests:createRequest');
  await post.click();
  await rerender(dialogOf(backend, 'wow3', onClose));
  answer();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
});

test('known recipes stay on screen while newer ones are read', async () => {
  const { backend } = await openCrafting();
  await view('Recipes').click();
  await expect.element(region('Recipes')).toBeVisible();
  backend.hold('gameAddon/guildData:memberDetails');
  backend.table(gameGuilds).update('longway', { profilesRevision: 2 });
  await backend.cache.invalidateQueries({ queryKey: ['vantor', 'guild-data'] });
  await expect.poll(() => backend.cache.isFetching()).toBe(1);
  await expect.element(region('Recipes')).toBeVisible();
});

test('a crafter’s line opens the profile', async () => {
  await openCrafting('mira');
  await region('Crafters').getByRole('button').first().click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('Professions');
});

const withoutRight = (right: string) => (backend: PageBackend) => {
  for (const { id, permissions } of backend.table(ranks).all()) {
    backend.table(ranks).update(id, { permissions: permissions.filter((key) => key !== right) });
  }
};

test.each<[string, (backend: PageBackend) => void, string, string]>([
  [
    'a rank without members',
    withoutRight('view_members'),
    'Recipes',
    'The roster is for some ranks',
  ],
  [
    'a rank without requests',
    withoutRight('view_crafting_requests'),
    'Requests',
    'Requests are for some ranks',
  ],
  [
    'crafting switched off',
    (backend) => backend.table(gameGuilds).update('longway', { craftingUsable: false }),
    'Requests',
    'Crafting requests are off',
  ],
  [
    'no link to Battle.net',
    (backend) => backend.table(gameGuilds).update('longway', { battleNetLinked: false }),
    'Recipes',
    'Link the guild to Battle.net',
  ],
  [
    'rights that fail',
    (backend) => backend.fail('memberships:getMyGuildPermissions'),
    'Recipes',
    "Couldn't load the guild's crafting",
  ],
  [
    'recipes that fail',
    (backend) => backend.fail('gameAddon/guildData:memberDetails', new ConvexError('No')),
    'Recipes',
    "Couldn't load the guild's recipes",
  ],
])('%s', async (_name, prepare, where, text) => {
  await openCrafting('tamsin', prepare);
  await view(where).click();
  await expect.element(page.getByText(text, { exact: false })).toBeVisible();
});
