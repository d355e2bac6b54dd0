import { useEffect, useEffectEvent, useRef } from 'react';
import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import { isRecord, isWholeBetween } from '@/shared/value-rules';
import { send } from '../../backend/door';
import { addonSync, type MemberLocation } from '../../backend/functions/addon';
import { useSavedGameSnapshot } from '../../player/addon/use-saved-game-snapshot';
import { UPLOAD_MS } from './upload-loop';

const MOST_LOCATIONS = 500;
const LONGEST_NAME = 64;

function isShare(value: unknown): value is number {
  return typeof value === 'number' && value >= 0 && value <= 1;
}

function memberLocation(entry: unknown): MemberLocation | null {
  if (!isRecord(entry)) return null;
  const { name, at, stopped, map, x, y } = entry;
  if (typeof name !== 'string' || !name.trim() || name.length > LONGEST_NAME) return null;
  if (typeof at !== 'number' || !Number.isFinite(at)) return null;
  if (stopped === true) return { name, heardAt: at, spot: null };
  if (!isWholeBetween(map, 1, Number.MAX_SAFE_INTEGER) || !isShare(x) || !isShare(y)) return null;
  return { name, heardAt: at, spot: { uiMapId: map, x, y } };
}

export function savedLocations(snapshot: AddonSavedSnapshot | null): MemberLocation[] {
  const saved = snapshot?.db?.locations;
  if (typeof saved !== 'object' || saved === null) return [];
  return Object.values(saved)
    .flatMap((entry) => memberLocation(entry) ?? [])
    .slice(0, MOST_LOCATIONS);
}

/** Tells the guild's map what each save of the game knows of its members. */
export function useLocationUpload(
  guildId: string | null,
  characterId: string | null,
  enabled: boolean,
): void {
  const { snapshot } = useSavedGameSnapshot(enabled);
  const locations = enabled ? savedLocations(snapshot) : [];
  const signature =
    guildId && characterId && locations.length > 0
      ? [guildId, characterId, snapshot?.updatedAt ?? '', locations.length].join(':')
      : null;

  const sent = useRef<string | null>(null);
  const upload = useEffectEvent(() => {
    if (!guildId || !characterId) return;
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
