import { useQuery } from '@tanstack/react-query';
import { useConvex } from 'convex/react';
import { makeFunctionReference } from 'convex/server';
import type { BankLogRead, GuildTaxBatch, GuildTaxRecord } from '@/shared/addon/guild-tax';
import { UPLOADS_POLL_MS, uploadAndMark, useUploadLoop } from './upload-loop';

export interface GuildTaxUploadState {
  pendingCount: number;
  /** Why the backend refused payments, newest first. */
  rejected: readonly string[];
  /** Payments that name no guild, which are never sent. */
  held: number;
}

type MailPayments = {
  guildId: string;
  bankCharacterName: string;
  inGameGuildName: string;
  capturedGuildId: string;
  records: GuildTaxRecord[];
  bankLogs?: BankLogRead[];
};

const submitMailPayments = makeFunctionReference<
  'mutation',
  MailPayments,
  { skipped?: number } | null
>('guildTax/mail:submitMailPayments');

function batchKey({ clientId, capturedGuildId, records, bankLogs }: GuildTaxBatch) {
  const ends = [records.at(-1)?.seq ?? 0, bankLogs.at(-1)?.readAt ?? 0];
  return [clientId, capturedGuildId, ...ends].join(':');
}

/** Sends the tax payments that a guild's bank character took from the mail. */
export function useGuildTaxUploader(guildId: string | null, enabled: boolean): GuildTaxUploadState {
  const backend = useConvex();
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
          backend.mutation(submitMailPayments, {
            ...payments,
            guildId: forGuildId,
            ...(bankLogs.length > 0 && { bankLogs }),
          }),
        mark(outcome) {
          const { capturedGuildId, records, bankCharacterName } = payments;
          if ('refusal' in outcome) {
            return window.bvVantor.markGuildTaxUpload(clientId, {
              status: 'rejected',
              capturedGuildId,
              message: outcome.refusal.message ?? 'Brevane refused these guild tax payments.',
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
