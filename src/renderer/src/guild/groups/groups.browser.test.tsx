import { ConvexError } from 'convex/values';
import { lfgGroups } from 'stand-ins/backend/world/lfg';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openGuildPage } from '../../../../../tests/support/guild-page';
import { pressUnanswered } from '../../../../../tests/support/late-answers';
import type { PageBackend } from '../../../../../tests/support/page-backend';
import '../../ui/ui.css';
import { GroupsPage } from './groups-page';

const GUILD_DATA = 'gameAddon/guildData:guildData';

async function openGroups(
  accountId: 'mira' | 'tamsin' = 'tamsin',
  prepare?: (backend: PageBackend) => void,
) {
  const { backend, character } = await openGuildPage(<GroupsPage />, { accountId, prepare });
  return { backend, characterId: character.characterId };
}

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const list = page.getByRole('region', { name: 'Open groups' });
const detail = page.getByRole('region', { name: 'Group', exact: true });

test('a member joins a group in a role, and leaves it', async () => {
  const { backend, characterId } = await openGroups();
  await list.getByRole('button', { name: /The Sunken Court/ }).click();
  await expect.element(detail).toHaveTextContent('Hosted by Tallowmere');
  await expect.element(detail.getByRole('button', { name: 'Tank' })).not.toBeInTheDocument();
  const release = backend.hold(GUILD_DATA);
  await userEvent.dblClick(detail.getByRole('button', { name: 'DPS' }));
  const seats = () => backend.table(lfgGroups).get('lfg0')!.members;
  await expect.poll(seats).toContainEqual({ characterId, roleType: 'dps' });
  // Until the board is read again, the group looks as if nothing had happened.
  await expect.element(detail.getByRole('button', { name: 'Joining…' })).toBeDisabled();
  release();
  await expect.element(detail).toHaveTextContent('Joined');
  await expect.element(list.getByRole('button').nth(1)).toHaveTextContent('Your group · Starts in');
  expect(backend.sent).toHaveLength(1);

  await button('New group').click();
  await button('Post group').click();
  await expect.element(list).toHaveTextContent('Hosting');
  await expect.element(detail).toHaveTextContent('Joined');
  await detail.getByRole('button', { name: 'Leave' }).click();
  await expect.element(detail).toHaveTextContent('Leave your group to join another.');
  expect(seats().map((seat) => seat.characterId)).not.toContain(characterId);
});

test('a refusal is told, and the buttons work again', async () => {
  const { backend } = await openGroups();
  await list.getByRole('button', { name: /The Sunken Court/ }).click();
  const group = backend.table(lfgGroups).find({ activityId: 'sunkencourt' })!;
  const { members } = backend.table(lfgGroups).get('lfg2')!;
  backend.table(lfgGroups).update(group.id, { members });
  await detail.getByRole('button', { name: 'DPS' }).click();
  await expect.element(detail.getByRole('alert')).toHaveTextContent('Every seat is taken.');
  await expect.element(detail.getByRole('button', { name: 'DPS' })).toBeEnabled();
});

test('a group is posted with what was typed, and closed by two presses', async () => {
  const { backend } = await openGroups();
  await button('New group').click();
  const form = page.getByRole('form', { name: 'New group' });
  await form.getByRole('combobox', { name: 'Activity' }).selectOptions('Vault of the Ninth Bell');
  await expect.element(form).toHaveTextContent('10 of 10 seats, yours included');
  await userEvent.fill(form.getByRole('spinbutton', { name: 'DPS' }), '9');
  // Nobody who can't see the sentence would know why the button is disabled.
  const problem = page.getByRole('status').getByText('Roles add up to 12 of 10 seats.');
  await expect.element(problem).toBeVisible();
  await expect.element(button('Post group')).toBeDisabled();
  await userEvent.fill(form.getByRole('spinbutton', { name: 'DPS' }), '5');
  await userEvent.fill(form.getByRole('textbox', { name: /Title/ }), '  Slow and steady ');

  const mend = backend.fail('gameAddon/lfg:createGroup', new Error('The line went dead.'));
  await button('Post group').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('The line went dead.');
  mend();
  await button('Post group').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  const [first, second] = backend.sent;
  expect(second?.args).toEqual(first?.args);
  expect(second?.args).toMatchObject({
    title: 'Slow and steady',
    maxSize: 10,
    roleComposition: { tank: 1, healer: 2, dps: 5 },
  });
  expect(Object.keys(second!.args)).not.toContain('startTime');

  await expect.element(detail).toHaveTextContent(/Hosted by .*1\/10 players/);
  await expect.element(button('New group')).toBeDisabled();
  await detail.getByRole('button', { name: 'Close group' }).click();
  await detail.getByRole('button', { name: 'Press again to close' }).click();
  await expect.element(list).not.toHaveTextContent('Slow and steady');
});

test('a group that is known late to be posted is not mistaken for the one written since', async () => {
  const { backend } = await openGroups();
  await button('New group').click();
  const title = page.getByRole('textbox', { name: /Title/ });
  const answer = backend.hold('gameAddon/lfg:createGroup');
  pressUnanswered(button('Post group'));
  await expect.element(page.getByRole('alert')).toHaveTextContent('It may have worked');
  await userEvent.fill(title, 'No rush');
  answer();
  await expect.element(list).toHaveTextContent('Hosting');
  await expect.element(title).toHaveValue('No rush');
  await button('Post group').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('You already host an open group.');
});

test('the group on show stays when another one comes before it', async () => {
  const { backend } = await openGroups();
  await expect.element(detail).toHaveTextContent('Hosted by Thistledown');
  const { id: _, ...group } = backend.table(lfgGroups).get('lfg0')!;
  backend.table(lfgGroups).insert({ ...group, title: 'Off we go', startTime: 0 });
  await backend.cache.invalidateQueries();
  await expect.element(list.getByRole('button').nth(1)).toHaveTextContent('Off we go');
  await expect.element(detail).toHaveTextContent('Hosted by Thistledown');
});

test('what is being written outlasts a board that fails to load', async () => {
  const { backend } = await openGroups();
  await button('New group').click();
  const title = page.getByRole('textbox', { name: /Title/ });
  await userEvent.fill(title, 'Half a thought');
  const refuse = new ConvexError({ code: 'UNAVAILABLE' });
  const mend = backend.fail(GUILD_DATA, refuse);
  await backend.cache.invalidateQueries();
  await expect.element(page.getByText("Couldn't load groups")).toBeInTheDocument();
  await expect.element(title).toHaveValue('Half a thought');
  mend();
  await backend.cache.invalidateQueries();
  await expect.element(list).toBeInTheDocument();
  await expect.element(title).toHaveValue('Half a thought');
});

test('an officer closes and announces the groups of others', async () => {
  const { backend } = await openGroups('mira');
  await list.getByRole('button', { name: /The whole road/ }).click();
  await expect.element(detail).toHaveTextContent('Not posted to Discord yet.');
  await detail.getByRole('button', { name: 'Post to Discord' }).click();
  await expect.element(detail).not.toHaveTextContent('Not posted to Discord yet.');
  backend.fail('gameAddon/lfg:closeGroup', new ConvexError({ message: 'Not today.' }));
  await detail.getByRole('button', { name: 'Close group' }).click();
  await detail.getByRole('button', { name: 'Press again to close' }).click();
  await expect.element(detail.getByRole('alert')).toHaveTextContent('Not today.');
  await detail.getByRole('button', { name: 'Flex' }).click();
  await expect.element(detail).toHaveTextContent('Joined');
  await expect.element(detail.getByRole('alert')).not.toBeInTheDocument();
});

test('without groups there is something to start with, or a reason', async () => {
  const { backend } = await openGroups('tamsin', ({ table }) => {
    for (const { id } of table(lfgGroups).all()) table(lfgGroups).remove(id);
  });
  await expect.element(page.getByText('Post one and the guild sees it here')).toBeVisible();
  await expect.element(button('New group')).toBeEnabled();
  backend.fail(GUILD_DATA, new ConvexError({ code: 'BAD_REQUEST' }));
  await backend.cache.invalidateQueries();
  await expect.element(page.getByText('Groups are for WoW Forever guilds')).toBeVisible();
});
