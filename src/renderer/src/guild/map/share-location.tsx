import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { useId } from 'react';
import type { OfCharacter } from '../../backend/functions/guild-map';
import { useAddonInstall } from '../../player/addon/use-addon-install';
import { Switch } from '../../ui/switch';
import { GUILD_MAP_KEY, leaveMaps, returnToMaps, useLeavingMap } from './characters-on-maps';

export const SHARING_KEY = ['vantor', 'location-sharing'] as const;
const SHARING_REFRESH_MS = 10_000;

/** Whether the addon tells the guild where this player's character is. */
export function useLocationSharing(enabled = true) {
  return useQuery({
    queryKey: SHARING_KEY,
    queryFn: () => window.bvVantor.locationSharing(),
    enabled,
    refetchInterval: SHARING_REFRESH_MS,
  });
}

type ShareLocationProps = OfCharacter & { characterName: string };

export function ShareLocation({ guildId, characterId, characterName }: ShareLocationProps) {
  const cache = useQueryClient();
  const detailId = useId();
  const isInstalled = useAddonInstall().health === 'installed';
  const { data, isLoading } = useLocationSharing(isInstalled);
  const isLeaving = useLeavingMap().some(
    (character) => character.characterId === characterId && character.guildId === guildId,
  );
  const change = useMutation({
    async mutationFn(on: boolean) {
      const character = { guildId, characterId };
      if (!on) {
        // The game first: it must not tell any more, whether the guild can be reached or not.
        const chosen = await window.bvVantor.chooseLocationSharing(false);
        leaveMaps(character);
        return chosen;
      }
      await returnToMaps(character);
      return window.bvVantor.chooseLocationSharing(true);
    },
    onSuccess(chosen) {
      cache.setQueryData(SHARING_KEY, chosen);
      return cache.invalidateQueries({ queryKey: GUILD_MAP_KEY });
    },
  });
  if (!isInstalled) return null;

  const isOn = change.isPending ? change.variables : data === true;
  function detail() {
    if (change.isError) return "Couldn't change it. Try again.";
    if (isLeaving || (change.isPending && !isOn)) return 'Taking you off the map…';
    if (change.isSuccess) {
      return isOn ? 'Shows your guild after your next /reload' : "Off. You're no longer on the map";
    }
    return isOn
      ? `${characterName}, outside instances, guild only`
      : "Off. Your guild can't see where you are";
  }
  return (
    <div className="flex items-center gap-3">
      <div className="min-w-0 flex-1">
        <p className="font-medium text-sm">Share my location</p>
        <p id={detailId} className="truncate text-muted text-xs">
          {detail()}
        </p>
      </div>
      <Switch
        label="Share my location"
        describedBy={detailId}
        checked={isOn}
        disabled={isLoading || change.isPending || isLeaving}
        onChange={(on) => change.mutate(on)}
      />
    </div>
  );
}
