import { type FormEvent, type ReactNode, useId, useRef, useState } from 'react';
import type { QuestGoal } from '../../backend/functions/quests';
import { Button } from '../../ui/flat/button';
import { NumberInput } from '../../ui/number-input';
import { Input } from '../../ui/raised/input';
import { EVIDENCE_LIMIT_MIB, EVIDENCE_TYPES, periodLabel } from './quests';
import { type QuestSubmitting, useQuestSubmission } from './use-quest-submission';

const MAX_AMOUNT = 1_000_000_000;
const NOTES_LIMIT = 1000;

const FIELD =
  'block w-full rounded-lg border border-input bg-control px-2.5 py-2 text-sm transition-colors hover:bg-control-hover';

const isComplete = ({ currentValue, targetValue }: QuestGoal) => currentValue >= targetValue;

function isValidAmount(amount: number | null): amount is number {
  return amount !== null && Number.isInteger(amount) && amount >= 1 && amount <= MAX_AMOUNT;
}

type QuestSubmissionFormProps = QuestSubmitting & {
  characterName: string;
  periodOffset: number;
  /** The quest is shown as a former filter had it. */
  stale: boolean;
};

export function QuestSubmissionForm(props: QuestSubmissionFormProps) {
  const { quest, characterName, periodOffset, stale } = props;
  const { coopGoals, requiresEvidence } = quest;
  const isCoop = quest.type === 'guild_coop';
  const [notes, setNotes] = useState('');
  const [file, setFile] = useState<File | null>(null);
  const [amount, setAmount] = useState<number | null>(null);
  const [goalId, setGoalId] = useState(() => coopGoals.find((goal) => !isComplete(goal))?.id ?? '');
  const filledIn = { notes, file, amount, goalId };
  const { submit, isPending, failure, uncertain } = useQuestSubmission(props, filledIn);

  const goal = coopGoals.find(({ id }) => id === goalId);
  const hasContribution = goal !== undefined && !isComplete(goal) && isValidAmount(amount);
  const isAvailable = !stale && quest.memberProgress.canComplete && (!isCoop || hasContribution);
  const canSubmit = isAvailable && (file !== null || !requiresEvidence);

  function chooseFile(next: File | null) {
    setFile(next);
    if (!next && !isCoop) setNotes('');
  }

  function send(event: FormEvent) {
    event.preventDefault();
    if (!canSubmit) return;
    const common = { notes, file };
    void submit(
      isCoop
        ? { ...common, kind: 'coop', goalId, amount: Number(amount) }
        : { ...common, kind: 'individual', periodOffset },
    );
  }

  const consequences = [
    !isCoop && periodOffset > 0 && `For ${periodLabel(periodOffset).toLowerCase()}`,
    `As ${characterName}`,
    quest.autoApprove ? 'Approves right away' : 'Needs approval',
    'May post to Discord',
  ];
  return (
    <form aria-label={quest.title} noValidate className="flex flex-col gap-3 pt-3" onSubmit={send}>
      <fieldset
        disabled={isPending}
        className="flex min-w-0 flex-col gap-3 transition-opacity disabled:opacity-60"
      >
        {isCoop && (
          <div className="flex flex-wrap gap-3 *:min-w-40 *:flex-1">
            {coopGoals.length > 1 && (
              <GoalSelect goals={coopGoals} value={goal?.id ?? ''} onChange={setGoalId} />
            )}
            <Field label={`Amount${goal ? ` (${goal.unit})` : ''}`}>
              {(id) => (
                <NumberInput
                  id={id}
                  required
                  min={1}
                  max={MAX_AMOUNT}
                  step={1}
                  className={FIELD}
                  value={amount}
                  onChange={(next) => setAmount(next ?? null)}
                />
              )}
            </Field>
          </div>
        )}
        <EvidenceField required={requiresEvidence} file={file} onChange={chooseFile} />
        {(isCoop || file) && (
          <Field label="Notes" optional>
            {(id) => (
              <textarea
                id={id}
                rows={2}
                maxLength={NOTES_LIMIT}
                className={`${FIELD} resize-y`}
                value={notes}
                onChange={({ target }) => setNotes(target.value)}
              />
            )}
          </Field>
        )}
        <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
          <p className="wrap-anywhere text-muted text-xs leading-5">
            {consequences.filter(Boolean).join(' · ')}
          </p>
          <Button type="submit" size="sm" variant="primary" disabled={!canSubmit || isPending}>
            {isPending ? 'Submitting…' : 'Submit'}
          </Button>
        </div>
      </fieldset>
      {failure && (
        <p role="alert" className="wrap-anywhere text-warning text-xs leading-5">
          {!uncertain && "Couldn't submit. "}
          {failure} Try again, your inputs are kept.
        </p>
      )}
    </form>
  );
}

type FieldProps = { label: string; optional?: boolean; children: (id: string) => ReactNode };

function Field({ label, optional = false, children }: FieldProps) {
  const id = useId();
  return (
    <div>
      <label htmlFor={id} className="mb-1.5 block font-medium text-xs">
        {label}
        {optional && <span className="font-normal text-faint"> (optional)</span>}
      </label>
      {children(id)}
    </div>
  );
}

type GoalSelectProps = {
  goals: readonly QuestGoal[];
  value: string;
  onChange: (goalId: string) => void;
};

function GoalSelect({ goals, value, onChange }: GoalSelectProps) {
  return (
    <Field label="Goal">
      {(id) => (
        <select
          id={id}
          required
          className={FIELD}
          value={value}
          onChange={({ target }) => onChange(target.value)}
        >
          <option value="" disabled>
            Choose a goal
          </option>
          {goals.map((goal) => (
            <option key={goal.id} value={goal.id} disabled={isComplete(goal)}>
              {isComplete(goal) ? `${goal.name} · Complete` : goal.name}
            </option>
          ))}
        </select>
      )}
    </Field>
  );
}

type EvidenceFieldProps = {
  required: boolean;
  file: File | null;
  onChange: (file: File | null) => void;
};

function EvidenceField({ required, file, onChange }: EvidenceFieldProps) {
  const input = useRef<HTMLInputElement>(null);

  // Browsers offer no way back to no file at all.
  function clear() {
    if (input.current) input.current.value = '';
    onChange(null);
  }

  return (
    <Field label="Screenshot" optional={!required}>
      {(id) => (
        <>
          <div className="flex items-center gap-2">
            <Input
              ref={input}
              id={id}
              type="file"
              accept={EVIDENCE_TYPES.join()}
              required={required}
              aria-describedby={`${id}-hint`}
              className="text-muted text-xs file:rounded-md file:bg-active file:px-2.5 file:text-xs md:text-xs"
              onChange={({ currentTarget }) =>
                onChange((currentTarget as HTMLInputElement).files?.[0] ?? null)
              }
            />
            {file && (
              <Button size="sm" variant="ghost" aria-label="Remove screenshot" onClick={clear}>
                Remove
              </Button>
            )}
          </div>
          <p id={`${id}-hint`} className="mt-1 text-faint text-xs">
            PNG, JPEG or WebP, up to {EVIDENCE_LIMIT_MIB} MiB
          </p>
        </>
      )}
    </Field>
  );
}
