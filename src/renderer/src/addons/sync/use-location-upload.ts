import { useEffect, useEffectEvent, useRef } from 'react';
import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import { savedList } from '@/shared/addon/saved-list';
import {
  flag,
  list,
  made,
  named,
  number,
  type Reader,
  record,
  textUpTo,
  where,
  whole,
} from '@/shared/readers';
import { send } from '../../backend/door';
import { addonSync, type MemberLocation } from '../../backend/functions/addon';
import { useConnected } from '../../backend/use-offline';
import { rememberPlayed } from '../../guild/map/characters-on-maps';
import { useSavedGameSnapshot } from '../../player/addon/use-saved-game-snapshot';
import { UPLOAD_MS } from './upload-loop';

const MOST_LOCATIONS = 500;
const LONGEST_NAME = 64;

const share = where(number, (part) => part >= 0 && part <= 1);
const heard = record({
  name: where(textUpTo(LONGEST_NAME), (name) => name.trim() !== ''),
  at: number,
  stopped: flag,
});
const place = record({ map: whole(1, Number.MAX_SAFE_INTEGER), x: share, y: share });

const memberLocation: Reader<MemberLocation> = (entry, within) => {
  const { name, at: heardAt, stopped } = heard(entry, within);
  if (stopped) return { name, heardAt, spot: null };
  const { map: uiMapId, x, y } = place(entry, within);
  return { name, heardAt, spot: { uiMapId, x, y } };
};
const memberLocations = named('member locations', made(savedList, list(memberLocation)));

export function savedLocations(snapshot: AddonSavedSnapshot | null): MemberLocation[] {
  return memberLocations(snapshot?.db?.locations).slice(0, MOST_LOCATIONS);
}

/** Tells the guild's map what each save of the game knows of its members. */
export function useLocationUpload(
  guildId: string | null,
  characterId: string | null,
  enabled: boolean,
): void {
  const connected = useConnected();
  const { snapshot } = useSavedGameSnapshot(enabled);
  const locations = enabled ? savedLocations(snapshot) : [];
  const signature =
    connected && guildId && characterId && locations.length > 0
      ? [guildId, characterId, snapshot?.updatedAt ?? '', locations.length].join(':')
      : null;

  const sent = useRef<string | null>(null);
  const upload = useEffectEvent(() => {
    if (!guildId || !characterId) return;
    rememberPlayed({ guildId, characterId });
    send(addonSync.reportLocations, { guildId, characterId, locations }, UPLOAD_MS).catch((cause) =>
      console.warn('[guild-map] location upload failed', cause),
    );
  });
  useEffect(() => {
    if (signature === null || signature === sent.current) return;
    sent.current = signature;
    upload();
  }, [signature]);
}
