import { useConvex } from 'convex/react';
import { useRef } from 'react';
import { getSafeUserFacingErrorMessage } from '@/lib/error-message-utils';
import { useSingleCall } from '../../backend/use-single-call';
import {
  completeQuest,
  contributeToQuest,
  evidenceProblem,
  type QuestScope,
  type QuestStatus,
  uploadQuestEvidence,
} from './quest-api';

type QuestSubmissionInput = { notes: string; file: File | null } & (
  | { kind: 'individual'; periodOffset: number }
  | { kind: 'coop'; goalId: string; amount: number }
);

export interface QuestSubmissionReceipt {
  status: QuestStatus;
  message: string;
}

/** What a repetition after a failure must not do a second time. */
interface QuestSubmissionAttempt {
  fingerprint: string;
  file: File | null;
  requestId: string;
  /** Once the screenshot is stored. */
  storageId?: string;
}

function receipt(status: QuestStatus, rewards: number, view: string): QuestSubmissionReceipt {
  if (status === 'pending') return { status, message: 'Sent for approval' };
  if (status !== 'approved') return { status, message: `Rejected, see ${view} for why` };
  return { status, message: rewards > 0 ? 'Approved, rewards granted' : 'Approved' };
}

/** Sends what a character did for a quest, one submission at a time. */
export function useQuestSubmission(scope: QuestScope, questId: string) {
  const { guildId, characterId } = scope;
  const backend = useConvex();
  const { running, failure, run } = useSingleCall<'submit'>([
    'quest',
    guildId,
    characterId,
    questId,
  ]);
  const held = useRef<QuestSubmissionAttempt | null>(null);

  /** The held attempt while nothing of the input has changed. */
  function attemptFor({ file, ...input }: QuestSubmissionInput): QuestSubmissionAttempt {
    const fingerprint = JSON.stringify(input);
    const known = held.current;
    if (known?.fingerprint === fingerprint && known.file === file) return known;
    held.current = { fingerprint, file, requestId: crypto.randomUUID() };
    return held.current;
  }

  async function storeEvidence(file: File) {
    const problem = evidenceProblem(file);
    if (problem) throw new Error(problem);
    const evidence = {
      ...scope,
      questId,
      imageBytes: await file.arrayBuffer(),
      contentType: file.type,
      fileName: file.name,
    };
    try {
      return (await backend.action(uploadQuestEvidence, evidence)).storageId;
    } catch (cause) {
      // An upload is lost with the connection, which the client tells in words of its own.
      throw new Error(getSafeUserFacingErrorMessage(cause, "The screenshot didn't arrive."));
    }
  }

  async function send(input: QuestSubmissionInput): Promise<QuestSubmissionReceipt> {
    const { file } = input;
    // Without a screenshot, an individual quest has no field for notes to be seen in.
    const notes = input.kind === 'coop' || file ? input.notes : '';
    const attempt = attemptFor({ ...input, notes });
    if (file && !attempt.storageId) attempt.storageId = await storeEvidence(file);
    const { requestId, storageId } = attempt;
    const submission = {
      ...scope,
      questId,
      requestId,
      ...(notes && { notes }),
      ...(storageId && { storageId }),
    };
    if (input.kind === 'coop') {
      const { goalId, amount } = input;
      const answer = await backend.mutation(contributeToQuest, { ...submission, goalId, amount });
      return receipt(answer.status, answer.rewardsGrantedCount, 'Co-op');
    }
    const { periodOffset } = input;
    const answer = await backend.mutation(completeQuest, { ...submission, periodOffset });
    return receipt(answer.status, answer.rewardsDistributed, 'Submitted');
  }

  return {
    isPending: running !== null,
    /** Of the latest submission. */
    failure,
    /** Resolves to nothing when it failed, or when another submission still runs. */
    async submit(input: QuestSubmissionInput): Promise<QuestSubmissionReceipt | undefined> {
      let answer: QuestSubmissionReceipt | undefined;
      await run('submit', async () => {
        answer = await send(input);
      });
      return answer;
    },
  };
}
