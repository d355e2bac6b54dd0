import { useQuery } from '@tanstack/react-query';
import type { RaidLogUpload } from '@/shared/addon/raid-logs';
import { send } from '../../backend/door';
import { addonSync } from '../../backend/functions/addon';
import { useCanRecordAttendance } from '../raid-loot/use-raid-reports';
import { UPLOAD_MS, UPLOADS_POLL_MS, uploadAndMark, useUploadLoop } from './upload-loop';

export interface RaidLogUploadState {
  pendingCount: number;
  rejected: readonly { segmentId: string; message: string }[];
}

const NO_SEGMENTS: readonly RaidLogUpload[] = [];

/** Another guild may take what one refused, unless every guild would refuse it. */
function isPending({ state }: RaidLogUpload, guildId: string | null) {
  if (state.status !== 'rejected') return state.status === 'pending';
  return state.guildId !== null && state.guildId !== guildId;
}

/** Sends the raids that the addon logged to the guild of an officer. */
export function useRaidLogUploader(
  guildId: string | null,
  characterId: string | null,
  enabled: boolean,
): RaidLogUploadState {
  const allowed = useCanRecordAttendance(enabled ? guildId : null, characterId);
  const reads = enabled && allowed;
  const { data, refetch } = useQuery({
    queryKey: ['vantor', 'raid-log-uploads', guildId, characterId],
    queryFn: () => window.bvVantor.getRaidLogUploads(),
    enabled: reads,
    refetchInterval: UPLOADS_POLL_MS,
  });
  const segments = (reads && data?.segments) || NO_SEGMENTS;
  const pending = segments.filter((segment) => isPending(segment, guildId));

  useUploadLoop({
    guildId: reads ? guildId : null,
    pending,
    keyOf: ({ upload }) => `${upload.segmentId}:${upload.endedAt}`,
    inputs: characterId ?? '',
    readAgain: refetch,
    upload: ({ upload: segment }, forGuildId) =>
      uploadAndMark({
        send: () =>
          send(
            addonSync.submitRaidLog,
            { guildId: forGuildId, ...(characterId && { characterId }), ...segment },
            UPLOAD_MS,
          ),
        refused: 'Brevane refused this raid log.',
        async mark(outcome) {
          const { segmentId, endedAt } = segment;
          if ('refusal' in outcome) {
            const { everywhere, message } = outcome.refusal;
            return window.bvVantor.markRaidLogUpload(segmentId, endedAt, {
              status: 'rejected',
              message,
              guildId: everywhere ? null : forGuildId,
            });
          }
          const uploaded = { status: 'uploaded', at: Date.now() } as const;
          const marked = await window.bvVantor.markRaidLogUpload(segmentId, endedAt, uploaded);
          window.bvVantor.recordFeatureUse({ feature: 'raid_report', action: 'uploaded' });
          return marked;
        },
      }),
  });

  return {
    pendingCount: pending.length,
    rejected: segments.flatMap((segment) =>
      segment.state.status === 'rejected' && !isPending(segment, guildId)
        ? { segmentId: segment.upload.segmentId, message: segment.state.message }
        : [],
    ),
  };
}
