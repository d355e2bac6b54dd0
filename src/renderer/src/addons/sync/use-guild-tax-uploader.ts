import { useQuery } from '@tanstack/react-query';
import type { GuildTaxBatch } from '@/shared/addon/guild-tax';
import { send } from '../../backend/door';
import { addonSync } from '../../backend/functions/addon';
import { UPLOAD_MS, UPLOADS_POLL_MS, uploadAndMark, useUploadLoop } from './upload-loop';

export interface GuildTaxUploadState {
  pendingCount: number;
  /** Why the backend refused payments, newest first. */
  rejected: readonly string[];
  /** Payments that name no guild, which are never sent. */
  held: number;
}

function batchKey({ clientId, capturedGuildId, records, bankLogs }: GuildTaxBatch) {
  const ends = [records.at(-1)?.seq ?? 0, bankLogs.at(-1)?.readAt ?? 0];
  return [clientId, capturedGuildId, ...ends].join(':');
}

/** Sends the tax payments that a guild's bank character took from the mail. */
export function useGuildTaxUploader(guildId: string | null, enabled: boolean): GuildTaxUploadState {
  const reads = enabled && !!guildId;
  const { data, refetch } = useQuery({
    queryKey: ['vantor', 'guild-tax-uploads', guildId],
    queryFn: () => window.bvVantor.getGuildTaxUploads(guildId),
    enabled: reads,
    refetchInterval: UPLOADS_POLL_MS,
  });
  const batches = ((reads && data?.batches) || []).filter(
    ({ capturedGuildId }) => capturedGuildId === guildId,
  );
  const pending = batches.filter(({ rejected }) => !rejected);

  useUploadLoop({
    guildId: reads ? guildId : null,
    pending,
    keyOf: batchKey,
    readAgain: refetch,
    endsWithGuild: true,
    upload: ({ clientId, rejected: _, bankLogs, ...payments }, forGuildId) =>
      uploadAndMark({
        send: () =>
          send(
            addonSync.submitTax,
            { ...payments, guildId: forGuildId, ...(bankLogs.length > 0 && { bankLogs }) },
            UPLOAD_MS,
          ),
        refused: 'Brevane refused these guild tax payments.',
        mark(outcome) {
          const { capturedGuildId, records, bankCharacterName } = payments;
          if ('refusal' in outcome) {
            return window.bvVantor.markGuildTaxUpload(clientId, {
              status: 'rejected',
              capturedGuildId,
              message: outcome.refusal.message,
            });
          }
          const skipped = outcome.answer?.skipped ?? 0;
          if (skipped > 0) {
            console.warn(
              `[guild-tax] Brevane skipped ${skipped} record(s) from ${bankCharacterName}`,
            );
          }
          return window.bvVantor.markGuildTaxUpload(clientId, {
            status: 'uploaded',
            capturedGuildId,
            seqs: records.map(({ seq }) => seq),
            bankLogReadAts: bankLogs.map(({ readAt }) => readAt),
          });
        },
      }),
  });

  return {
    pendingCount: pending.length,
    rejected: batches
      .flatMap(({ rejected }) => rejected ?? [])
      .sort((one, other) => other.at - one.at)
      .map(({ message }) => message),
    held: (reads && data?.held) || 0,
  };
}
