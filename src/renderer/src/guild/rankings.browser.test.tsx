import { gameGuilds } from 'stand-ins/backend/world/game-guilds';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openGuildPage } from '../../../../tests/support/guild-page';
import '../ui/ui.css';
import { RankingsPage, RankRow } from './rankings-page';

test('the ranking appears with the link to Battle.net', async () => {
  const { backend } = await openGuildPage(<RankingsPage />, {
    prepare: ({ table }) => table(gameGuilds).update('longway', { battleNetLinked: false }),
  });
  await expect.element(page.getByText('Battle.net roster required')).toBeVisible();
  backend.table(gameGuilds).update('longway', { battleNetLinked: true });
  const own = page.getByRole('region', { name: 'Your place' });
  await expect.element(own).toHaveTextContent(/Mirawen#\d+ of 38 · [\d,]+ honorable kills/);
  const top = page.getByRole('region', { name: 'Top honorable kills' });
  await expect.element(top).toHaveTextContent(/#1 · .*#10 · /);
  // Together with the #10 above, this pins the length of the list from both sides.
  await expect.element(top).not.toHaveTextContent('#11');
  await expect.element(page.getByText('Battle.net · last checked')).toBeVisible();
});

test('a row tells no rank and no total that there is none of', async () => {
  const row = {
    characterId: 'a',
    name: 'Wren',
    className: 'Tinker',
    place: 3,
    honorableKills: 1200,
    appearance: null,
  };
  // Zeros are the tricky input, being falsy but still printable. The exact match on the class name
  // fails if "PvP rank 0" is joined to it.
  await render(<RankRow row={{ ...row, pvpRank: 0, you: false }} gameClass={null} total={0} />);
  await expect.element(page.getByText('#3 · 1,200 honorable kills')).toBeVisible();
  await expect.element(page.getByText('Tinker', { exact: true })).toBeVisible();
});
