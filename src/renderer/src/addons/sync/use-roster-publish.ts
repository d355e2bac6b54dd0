import { useConvex } from 'convex/react';
import { makeFunctionReference } from 'convex/server';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import {
  inGameCharacterName,
  inGameGuildName,
  inGameRosterSavedAt,
  type SavedRosterMember,
  savedRosterMembers,
  useSavedGameSnapshot,
} from '../../player/addon/use-saved-game-snapshot';
import { errorMessage, TIME_FORMAT } from '../loot/raid-report-format';
import { useMemberRights } from '../loot/use-raid-reports';
import type { OperationOutcome } from '../operation-row';
import {
  autoPublishSetting,
  lastPublish,
  publishSignature,
  recordPublish,
  saveAutoPublishSetting,
} from './roster-publish-log';

type Trigger = 'automatic' | 'manual';

const syncRosterSnapshot = makeFunctionReference<
  'mutation',
  {
    guildId: string;
    characterId: string;
    guildName: string;
    reporterName: string;
    members: SavedRosterMember[];
  },
  { syncedCount: number; matchedCount: number; unlinkedCount?: number }
>('guildRoster/snapshot:syncRosterSnapshot');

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
  const on = `${synced} ${synced === 1 ? 'character' : 'characters'} on the guild roster`;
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
  const backend = useConvex();
  const { guildId = null, characterId = null } = character ?? {};
  const rights = useMemberRights(enabled ? guildId : null, characterId);
  const canPublish = rights.includes('manage_members');
  const saved = useSavedGameSnapshot(canPublish);
  const snapshot = canPublish ? saved.snapshot : null;

  const [autoPublish, setAutoPublish] = useState(autoPublishSetting);
  const [publishedAt, setPublishedAt] = useState(() => lastPublish()?.at ?? null);
  const [outcome, setOutcome] = useState<OperationOutcome | null>(null);
  const [publishing, setPublishing] = useState(false);
  const underWay = useRef(false);

  async function publishSaved(roster: AddonSavedSnapshot | null, trigger: Trigger) {
    const signature = publishSignature(roster);
    if (!guildId || !characterId || underWay.current || battleNetLinked !== false) return;
    if (!signature) {
      setOutcome({ tone: 'destructive', message: NO_ROSTER });
      return;
    }
    underWay.current = true;
    setPublishing(true);
    setOutcome(null);
    let succeededAt: number | null = null;
    try {
      const { syncedCount, matchedCount, unlinkedCount } = await backend.mutation(
        syncRosterSnapshot,
        {
          guildId,
          characterId,
          guildName: inGameGuildName(roster) ?? '',
          reporterName: inGameCharacterName(roster) ?? '',
          members: savedRosterMembers(roster?.db),
        },
      );
      succeededAt = Date.now();
      const time = TIME_FORMAT.format(succeededAt);
      setOutcome({
        tone: 'success',
        ...rosterPublishSummary(trigger, time, syncedCount, matchedCount, unlinkedCount ?? 0),
      });
      setPublishedAt(succeededAt);
      window.bvVantor.recordFeatureUse({ feature: 'roster', action: 'published' });
    } catch (cause) {
      setOutcome({ tone: 'destructive', message: `Not published. ${errorMessage(cause)}` });
    }
    recordPublish(signature, succeededAt ?? lastPublish()?.at ?? null);
    underWay.current = false;
    setPublishing(false);
  }

  const wanted =
    autoPublish && canPublish && battleNetLinked === false ? publishSignature(snapshot) : null;
  const publishUnasked = useEffectEvent((signature: string) => {
    if (signature !== lastPublish()?.signature) void publishSaved(snapshot, 'automatic');
  });
  // A roster that was saved while another one went out is looked at when that has ended.
  useEffect(() => {
    if (wanted !== null && !publishing) publishUnasked(wanted);
  }, [wanted, publishing]);

  return {
    guildId,
    canPublish,
    battleNetLinked,
    rosterSize: savedRosterMembers(snapshot?.db).length,
    savedAt: inGameRosterSavedAt(snapshot),
    savedBy: inGameCharacterName(snapshot),
    savedGuildName: inGameGuildName(snapshot),
    publishedAt,
    publishing,
    outcome,
    autoPublish,
    setAutoPublish(on: boolean) {
      setAutoPublish(on);
      saveAutoPublishSetting(on);
    },
    async publish() {
      try {
        await publishSaved(await window.bvVantor.getSavedSnapshot(), 'manual');
      } catch (cause) {
        setOutcome({ tone: 'destructive', message: `Not published. ${errorMessage(cause)}` });
      }
    },
  };
}

export type RosterPublishState = ReturnType<typeof useRosterPublish>;
