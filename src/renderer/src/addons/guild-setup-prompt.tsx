/*
 * Decides whether a player should be invited to set up a guild, and draws that invitation with its
 * button. The decision depends only on the admission state and the characters passed in, so it can
 * be reused outside the prompt with the same result. The prompt adds a dismissal on top of it,
 * remembered by account and guild name.
 */
import { UsersRound } from 'lucide-react';
import { rosterNameKey } from '@/lib/backend-shared/rosterName';
import type { FollowableCharacter } from '../backend/functions/characters';
import { wowForeverAddon } from '../player/addon/game-addons';
import { useCharacterContext } from '../player/use-character-context';
import { ContentRow } from '../ui/content-row';
import { Button } from '../ui/flat/button';
import { Panel } from '../ui/section';
import { ExternalIcon } from './prompt-parts';
import { useSaveDismissal } from './save-dismissals';
import type { InGameAdmissionState } from './use-in-game-admission';

/**
 * An invite with a null name is still an invitation, only a general one. No invitation at all is
 * null in place of the object.
 */
export interface GuildSetupInvite {
  /** Null when the save tells of no guild. */
  guildName: string | null;
}

export const GUILD_SETUP_DETAIL =
  'Events, LFG, the Trade board and Discord pings for your guild, right in the addon.';

export function guildSetupTitle(guildName: string | null): string {
  return guildName ? `Set up ${guildName} on Brevane` : 'Connect or create your WoW Forever guild';
}

/** An invitation for a player whose guild isn't on the service, and who has no other one there. */
export function guildSetupInvite(
  { connection, loading, error, observation, admission }: InGameAdmissionState,
  characters: readonly FollowableCharacter[] | undefined,
): GuildSetupInvite | null {
  if (connection.kind === 'checking' || connection.kind === 'linked') return null;
  // A missing list isn't an empty one: inviting before the characters are known could reach a
  // player who already has a guild.
  if (loading || error || !characters) return null;
  // Only guilds of this game count; one in another game doesn't hold the invitation back.
  const inGuild = ({ game, guild }: FollowableCharacter) =>
    game.slug === wowForeverAddon.id && guild !== null;
  if (characters.some(inGuild)) return null;
  if (!observation) return { guildName: null };
  // With an observation, nothing but the answer 'none' leads to an invite, so a missing admission
  // gives null.
  return admission?.status === 'none' ? { guildName: observation.guildName } : null;
}

type GuildSetupPromptProps = { save: InGameAdmissionState; accountId: string };

export function GuildSetupPrompt({ save, accountId }: GuildSetupPromptProps) {
  const { characters } = useCharacterContext();
  const invite = guildSetupInvite(save, characters);
  // The guild name is part of the key, so dismissing the prompt for one guild doesn't hide it for
  // another. Without an invite the key is null, as the hook has to be called either way.
  const key = invite && `guild-setup\n${rosterNameKey(invite.guildName ?? '')}`;
  const { dismissed, dismiss } = useSaveDismissal(accountId, key);
  if (!invite || dismissed) return null;
  return (
    <Panel>
      <ContentRow
        icon={<UsersRound className="size-5" />}
        tone="primary"
        eyebrow={wowForeverAddon.title}
        title={guildSetupTitle(invite.guildName)}
        detail={GUILD_SETUP_DETAIL}
      >
        <div className="flex flex-wrap items-center gap-2">
          <GuildSetupButton />
          <Button size="sm" variant="ghost" onClick={dismiss}>
            Not now
          </Button>
        </div>
      </ContentRow>
    </Panel>
  );
}

/**
 * The empty catch keeps a failed openLink from becoming an unhandled rejection; nothing is shown
 * for it.
 */
export function GuildSetupButton() {
  return (
    <Button
      size="sm"
      variant="primary"
      onClick={() => void window.bvVantor.openLink('create-wow-forever-guild').catch(() => {})}
    >
      <ExternalIcon />
      Set up guild
    </Button>
  );
}
