import { useRef, useState } from 'react';
import {
  type GuildQuest,
  type QuestScope,
  type QuestSubmission,
  quests,
} from '../../backend/functions/quests';
import { useOrder, WORD_FOR_WORD } from '../../backend/use-order';
import { evidenceProblem } from './quests';

type QuestSubmissionInput = { notes: string; file: File | null } & (
  | { kind: 'individual'; periodOffset: number }
  | { kind: 'coop'; goalId: string; amount: number }
);

export interface QuestSubmissionReceipt {
  status: string;
  message: string;
}

/** A screenshot belongs to one submission, which repeats it after a failure without a new upload. */
interface Evidence {
  /** What is submitted with it. */
  fingerprint: string;
  file: File;
  imageBytes: ArrayBuffer;
  storageId: string | null;
}

const UPLOAD_MS = 120_000;
const LOST = "The screenshot didn't arrive.";

/** Where nothing can be read of it, the quest's own row tells what became of a submission. */
function receiptOf(answer: QuestSubmission | null, view: string): QuestSubmissionReceipt {
  const { status, rewarded } = answer ?? { status: 'pending', rewarded: false };
  if (status === 'pending') return { status, message: 'Sent for approval' };
  if (status !== 'approved') return { status, message: `Rejected, see ${view} for why` };
  return { status, message: rewarded ? 'Approved, rewards granted' : 'Approved' };
}

export interface QuestSubmitting {
  quest: GuildQuest;
  scope: QuestScope;
  onAnswered: (receipt: QuestSubmissionReceipt) => void;
  /** Called as well, while the form still holds what was submitted. */
  onDone: () => void;
}

/** Sends what a character did for a quest, one submission at a time. */
export function useQuestSubmission(
  { quest: { id: questId }, scope, onAnswered, onDone }: QuestSubmitting,
  form: object,
) {
  const about = `quest ${questId} of ${scope.characterId}`;
  const evidence = useRef<Evidence | null>(null);
  const [problem, setProblem] = useState<string | null>(null);
  const upload = useOrder(quests.uploadEvidence, {
    about,
    ...WORD_FOR_WORD,
    otherwise: LOST,
    patienceMs: UPLOAD_MS,
    form,
    // Who leaves the screen meanwhile has submitted all the same, but not who changes the form.
    onceDone(answer, changed) {
      if (changed || !evidence.current) return;
      evidence.current.storageId = answer?.storageId ?? null;
      if (!answer?.storageId) setProblem(LOST);
    },
  });
  const shared = { about, ...WORD_FOR_WORD, form, onDone };
  const complete = useOrder(quests.complete, {
    ...shared,
    onceDone: (answer) => onAnswered(receiptOf(answer, 'Submitted')),
  });
  const contribute = useOrder(quests.contribute, {
    ...shared,
    onceDone: (answer) => onAnswered(receiptOf(answer, 'Co-op')),
  });

  async function stored(file: File, fingerprint: string): Promise<string | null> {
    let own = evidence.current;
    if (own?.file !== file || own.fingerprint !== fingerprint) {
      const imageBytes = await file.arrayBuffer().catch(() => null);
      if (!imageBytes) {
        setProblem("The screenshot couldn't be opened.");
        return null;
      }
      own = { fingerprint, file, imageBytes, storageId: null };
      evidence.current = own;
    }
    const { imageBytes, storageId } = own;
    if (storageId) return storageId;
    const { type: contentType, name: fileName } = file;
    await upload.run({ ...scope, questId, imageBytes, contentType, fileName });
    // What was replaced while its answer was late must not go on with the next one's screenshot.
    return own.storageId;
  }

  async function submit({ file, ...input }: QuestSubmissionInput) {
    setProblem(file && evidenceProblem(file));
    if (file && evidenceProblem(file)) return;
    // Without a screenshot, an individual quest has no field for notes to be seen in.
    const notes = input.kind === 'coop' || file ? input.notes : '';
    const storageId = file && (await stored(file, JSON.stringify({ ...input, notes })));
    if (file && !storageId) return;
    const common = { ...scope, questId, ...(notes && { notes }), ...(storageId && { storageId }) };
    if (input.kind === 'coop') {
      const { goalId, amount } = input;
      await contribute.run({ ...common, goalId, amount });
    } else {
      await complete.run({ ...common, periodOffset: input.periodOffset });
    }
  }

  return {
    isPending: upload.busy,
    /** Of the latest submission. */
    failure: problem ?? upload.failure ?? complete.failure ?? contribute.failure,
    /** It may have worked all the same. */
    uncertain: complete.uncertain || contribute.uncertain,
    submit,
  };
}
