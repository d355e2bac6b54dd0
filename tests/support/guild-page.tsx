import type { ReactNode } from 'react';
import { characters } from 'stand-ins/backend/world/characters';
import { render } from 'vitest-browser-react';
import { FollowedCharacterProvider } from '@/renderer/src/player/followed-character';
import { TooltipProvider } from '@/renderer/src/ui/flat/tooltip';
import { openPageBackend, type PageBackend } from './page-backend';

const GUILDS = {
  'wow-forever': { guildId: 'longway', guildName: 'The Long Way Home' },
  'aion-2': { guildId: 'lanterns', guildName: 'Ashen Lanterns' },
};

export type GuildGame = keyof typeof GUILDS;

/** The characters that Mira follows in each game. */
export const MIRAWEN = {
  characterId: 'wow0',
  characterName: 'Mirawen',
  gameSlug: 'wow-forever',
  ...GUILDS['wow-forever'],
};
export const MIRAVEL = {
  characterId: 'aion0',
  characterName: 'Miravel',
  gameSlug: 'aion-2',
  ...GUILDS['aion-2'],
};

interface GuildPageOptions {
  /** Mira is an officer of the guilds, Tamsin a member. */
  accountId?: 'mira' | 'tamsin';
  gameSlug?: GuildGame;
  /** Changes the local world before the page reads it. */
  prepare?: (backend: PageBackend, characterId: string) => void;
}

/** Opens a page of the main window that shows the guild of an account's character. */
export async function openGuildPage(
  page: ReactNode,
  { accountId = 'mira', gameSlug = 'wow-forever', prepare }: GuildPageOptions = {},
) {
  const backend = openPageBackend(accountId);
  const { id, name } = backend.table(characters).find({ accountId, gameSlug })!;
  prepare?.(backend, id);
  const character = { characterId: id, characterName: name, gameSlug, ...GUILDS[gameSlug] };
  const view = await render(
    backend.around(
      <TooltipProvider>
        <FollowedCharacterProvider value={character}>
          <div className="flex h-screen flex-col">{page}</div>
        </FollowedCharacterProvider>
      </TooltipProvider>,
    ),
  );
  return { backend, character, view };
}
