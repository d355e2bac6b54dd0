import { useState } from 'react';
import { gameAddon, wowForeverAddon } from '../player/addon/game-addons';
import { useAddonInstall } from '../player/addon/use-addon-install';
import { useCharacterContext } from '../player/use-character-context';
import type { PlayerDashboard } from '../player/use-player-dashboard';
import { useAddonSync } from './sync/use-addon-sync';
import {
  type AdmissionConnection,
  suggestsAdmission,
  useInGameAdmission,
} from './use-in-game-admission';

/** The one character whose data the app keeps in step with the game's addon. */
export interface AddonCharacter {
  guildId: string;
  characterId: string;
  characterName: string;
}

function addonCharacter(
  connection: AdmissionConnection,
  followed: PlayerDashboard['character'] | null,
  playsHere: boolean,
): AddonCharacter | null {
  if (connection.kind === 'linked') {
    const { guildId, characterId, characterName } = connection;
    return { guildId, characterId, characterName };
  }
  // Before the game's first save, nothing speaks against the character that the app follows.
  if (connection.kind !== 'no-save' || !playsHere || !followed?.guildId) return null;
  return { guildId: followed.guildId, characterId: followed.id, characterName: followed.name };
}

/** While a newer save of the same character is looked at, what goes on for it isn't dropped. */
function useSteadyAddonCharacter(current: AddonCharacter | null, refreshing: boolean) {
  const [known, setKnown] = useState(current);
  if (!refreshing && JSON.stringify(known) !== JSON.stringify(current)) setKnown(current);
  return known;
}

interface UseWorkspaceAddon {
  accountId: string | null;
  /** The followed character; null while it isn't known, and for an account without one. */
  followed: PlayerDashboard['character'] | null;
  noCharacter: boolean;
}

/** The game's addon as the workspace knows it: all of its screens share this. */
export function useWorkspaceAddon({ accountId: userId, followed, noCharacter }: UseWorkspaceAddon) {
  const accountId = userId ?? 'signed-in';
  const install = useAddonInstall();
  const installed = install.health === 'installed';
  const admission = useInGameAdmission({ accountId, enabled: installed });
  const game = gameAddon(noCharacter ? wowForeverAddon.id : followed?.gameSlug);
  const character = useSteadyAddonCharacter(
    installed ? addonCharacter(admission.connection, followed, game !== null) : null,
    installed && admission.refreshing,
  );
  const { characters } = useCharacterContext();
  const inGuild = characters?.some(({ game, guild }) => gameAddon(game.slug) && guild) ?? true;
  const unsettled = admission.connection.kind === 'checking' || (!followed && !noCharacter);
  // Who plays a character without a guild for a while needs the guild again for the next raid.
  const hasLinkedCharacter = unsettled || (!character && inGuild) ? null : character !== null;
  const sync = useAddonSync({ accountId, install, character, hasLinkedCharacter });
  return {
    accountId,
    /** The addon of the game that is played. */
    game,
    install,
    admission,
    /** Null while there is nothing to keep in step. */
    character,
    /** Null until known, and while another character is played than those with a guild. */
    hasLinkedCharacter,
    /** How what the game and the guild know of each other gets along. */
    sync,
    /** The player was seen in a guild, and home says what can be done about it. */
    promptsAdmission:
      game !== null && !admission.dismissed && suggestsAdmission(admission, followed?.id ?? null),
  };
}

export type WorkspaceAddon = ReturnType<typeof useWorkspaceAddon>;
