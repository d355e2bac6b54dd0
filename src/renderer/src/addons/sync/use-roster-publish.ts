import { useMutation, useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { elapsed } from '@/shared/clock';
import { send } from '../../backend/door';
import { addonSync } from '../../backend/functions/addon';
import { useConnected } from '../../backend/use-offline';
import {
  inGameCharacterName,
  inGameGuildName,
  inGameRosterSavedAt,
  SAVED_SNAPSHOT_QUERY_KEY,
  savedRosterMembers,
  useSavedGameSnapshot,
} from '../../player/addon/use-saved-game-snapshot';
import { useGuildPermissions } from '../../player/use-guild-permissions';
import { counted } from '../../ui/counted';
import type { OperationOutcome } from '../operation-row';
import { errorMessage, TIME_FORMAT } from '../raid-loot/raid-report-format';
import {
  autoPublishSetting,
  lastPublish,
  publishedAt,
  publishSignature,
  recordPublish,
  saveAutoPublishSetting,
} from './roster-publish-log';
import { UPLOAD_MS } from './upload-loop';

type Trigger = 'automatic' | 'manual';
type Publishing = { trigger: Trigger; guildId: string | null };

const NO_ROSTER =
  'No roster saved yet. Log in with a guild character, then type /reload or log out.';

export function rosterPublishSummary(
  trigger: Trigger,
  time: string,
  synced: number,
  matched: number,
  unlinked: number,
): { message: string; detail?: string } {
  const lead = `${trigger === 'automatic' ? 'Published automatically' : 'Published'} at ${time}`;
  const on = `${counted(synced, 'character')} on the guild roster`;
  if (unlinked === 0) return { message: `${lead}: ${on}, all linked.` };
  return {
    message: `${lead}: ${on}, ${matched} linked and ${unlinked} Not linked.`,
    detail:
      'Not linked characters become members when their players add them on Brevane, for example by signing up to an event.',
  };
}

interface Publisher {
  guildId: string;
  characterId: string;
}

/** Publishes the guild's roster as the game saved it: by itself when it changed, and when asked to. */
export function useRosterPublish(
  enabled: boolean,
  battleNetLinked: boolean | null,
  character: Publisher | null,
) {
  const cache = useQueryClient();
  const { guildId = null, characterId = null } = character ?? {};
  const { can } = useGuildPermissions(enabled ? guildId : null, characterId);
  const canPublish = can('manage_members');
  const saved = useSavedGameSnapshot(canPublish);
  const snapshot = canPublish ? saved.snapshot : null;

  const [autoPublish, setAutoPublish] = useState(autoPublishSetting);
  const [published, setPublished] = useState(lastPublish);

  const publishing = useMutation({
    async mutationFn({ trigger, guildId }: Publishing): Promise<OperationOutcome | null> {
      // Everybody sees the newest save then: an older one must not be published after it.
      const roster =
        trigger === 'automatic'
          ? snapshot
          : await cache.fetchQuery({
              queryKey: SAVED_SNAPSHOT_QUERY_KEY,
              queryFn: () => window.bvVantor.getSavedSnapshot(),
            });
      const signature = publishSignature(roster);
      if (!guildId || !characterId || battleNetLinked !== false) return null;
      if (!signature) return { tone: 'destructive', message: NO_ROSTER };
      recordPublish(signature, publishedAt(inGameGuildName(roster)));
      const answer = await send(
        addonSync.publishRoster,
        {
          guildId,
          characterId,
          guildName: inGameGuildName(roster) ?? '',
          reporterName: inGameCharacterName(roster) ?? '',
          members: savedRosterMembers(roster?.db),
        },
        UPLOAD_MS,
      );
      const now = Date.now();
      recordPublish(signature, now);
      setPublished({ signature, at: now });
      window.bvVantor.recordFeatureUse({ feature: 'roster', action: 'published' });
      const time = TIME_FORMAT.format(now);
      if (!answer) return { tone: 'success', message: `Published at ${time}.` };
      const { syncedCount, matchedCount, unlinkedCount } = answer;
      return {
        tone: 'success',
        ...rosterPublishSummary(trigger, time, syncedCount, matchedCount, unlinkedCount),
      };
    },
  });
  const { mutate, isPending, error } = publishing;

  // A client that was played long ago may have been chosen since the last publish began.
  const isNews = (snapshot?.updatedAt ?? 0) > Date.now() - elapsed(published?.at ?? 0) - UPLOAD_MS;
  const connected = useConnected();
  const asked = connected && autoPublish && canPublish && battleNetLinked === false;
  const wanted = asked && isNews ? publishSignature(snapshot) : null;
  const publishUnasked = useEffectEvent((signature: string) => {
    if (signature !== lastPublish()?.signature) mutate({ trigger: 'automatic', guildId });
  });
  // A roster that was saved while another one went out is looked at when that has ended.
  useEffect(() => {
    if (wanted !== null && !isPending) publishUnasked(wanted);
  }, [wanted, isPending]);

  // What became of one guild's roster is not told of the next one's.
  const isOwn = publishing.variables?.guildId === guildId;
  const savedGuildName = inGameGuildName(snapshot);
  const outcome = error
    ? ({ tone: 'destructive', message: `Not published. ${errorMessage(error)}` } as const)
    : (publishing.data ?? null);
  return {
    guildId,
    canPublish,
    battleNetLinked,
    rosterSize: savedRosterMembers(snapshot?.db).length,
    savedAt: inGameRosterSavedAt(snapshot),
    savedBy: inGameCharacterName(snapshot),
    savedGuildName,
    publishedAt: publishedAt(savedGuildName, published),
    publishing: isPending,
    outcome: isOwn ? outcome : null,
    autoPublish,
    setAutoPublish(on: boolean) {
      setAutoPublish(on);
      saveAutoPublishSetting(on);
    },
    publish: () => mutate({ trigger: 'manual', guildId }),
  };
}

export type RosterPublishState = ReturnType<typeof useRosterPublish>;
