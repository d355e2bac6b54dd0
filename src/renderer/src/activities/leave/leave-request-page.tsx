import { type FormEvent, useState } from 'react';
import { backendNow } from '@/shared/clock';
import { Awaiting } from '../../backend/awaiting';
import { type LeaveSettings, timeOff } from '../../backend/functions/leave';
import { useAnswer } from '../../backend/use-answer';
import { useOrder, WORD_FOR_WORD } from '../../backend/use-order';
import { type FollowedCharacter, useFollowedCharacter } from '../../player/followed-character';
import { fieldTime, localInputValue, nextHour } from '../../ui/field-time';
import { Button } from '../../ui/flat/button';
import { useNowMinute } from '../../ui/hooks/use-now';
import { FormField, NativeSelect, TextArea } from '../../ui/raised/form-field';
import { Input } from '../../ui/raised/input';
import { type LeaveDraft, leaveProblems } from './leave';
import { NO_TIME_OFF, NoGuild } from './leave-of-absence-page';

const SECTIONS = [3];
const MAX_REASON = 1000;
/** Keeps the year at four digits, so that typing goes on to the hours. */
const LAST_DATE = '9999-12-31T23:59';

type LeaveRequestPageProps = { onDone: () => void };

export function LeaveRequestPage({ onDone }: LeaveRequestPageProps) {
  const followed = useFollowedCharacter();
  const settings = useAnswer(timeOff.settings, followed && { guildId: followed.guildId });
  if (!followed) return <NoGuild />;
  if (!settings.known) {
    const label = 'Loading time off settings';
    return <Awaiting answer={settings} label={label} sections={SECTIONS} failure={NO_TIME_OFF} />;
  }
  return (
    <RequestForm
      key={followed.characterId}
      followed={followed}
      settings={settings.value}
      onDone={onDone}
    />
  );
}

type RequestFormProps = LeaveRequestPageProps & {
  followed: FollowedCharacter;
  settings: LeaveSettings;
};

function RequestForm({ followed, settings, onDone }: RequestFormProps) {
  const { guildId, guildName, characterId, characterName } = followed;
  const { requireApproval, allowPastLoas, allowedReasons } = settings;
  const now = useNowMinute();
  const [draft, setDraft] = useState<LeaveDraft>(() => ({
    start: localInputValue(nextHour(backendNow())),
    end: '',
    reason: '',
  }));
  const request = useOrder(timeOff.create, {
    about: `time off of ${characterId}`,
    ...WORD_FOR_WORD,
    form: draft,
    onDone,
  });

  const change = (fields: Partial<LeaveDraft>) => setDraft({ ...draft, ...fields });
  const problems = leaveProblems(draft, settings, now);
  // An end that nobody has come to yet needs no reminder.
  const problem = draft.end ? problems.form : problems.start;
  const startDate = fieldTime(draft.start);
  const endDate = fieldTime(draft.end);

  function send(event: FormEvent) {
    event.preventDefault();
    if (problems.form || startDate === null || endDate === null) return;
    const reason = draft.reason.trim();
    void request.run({
      guildId,
      targetCharacterId: characterId,
      startDate,
      endDate,
      ...(reason && { reason }),
    });
  }

  return (
    <form
      aria-label="Request time off"
      noValidate
      className="bv-card max-w-2xl divide-y divide-border rounded-2xl"
      onSubmit={send}
    >
      <div className="px-5 py-4">
        <h2 className="font-semibold text-base">Time off for {characterName}</h2>
        <p className="text-muted text-sm">
          {requireApproval
            ? `An officer of ${guildName} reviews your request before it counts.`
            : 'It counts as soon as you send it. No approval is needed.'}
        </p>
      </div>
      <fieldset disabled={request.busy} className="grid grid-cols-2 gap-4 px-5 py-4">
        <FormField label="Starts">
          <Input
            type="datetime-local"
            value={draft.start}
            min={allowPastLoas ? undefined : localInputValue(now)}
            max={LAST_DATE}
            onChange={(event) => change({ start: event.target.value })}
          />
        </FormField>
        <FormField label="Ends">
          <Input
            type="datetime-local"
            value={draft.end}
            min={draft.start || undefined}
            max={LAST_DATE}
            onChange={(event) => change({ end: event.target.value })}
          />
        </FormField>
        <FormField
          label="Reason"
          hint={allowedReasons.length === 0 && '(optional)'}
          className="col-span-full"
        >
          <Reason
            allowed={allowedReasons}
            value={draft.reason}
            onChange={(event) => change({ reason: event.target.value })}
          />
        </FormField>
      </fieldset>
      <div className="flex min-h-16 items-center gap-3 px-5 py-3">
        {request.failure ? (
          <p role="alert" className="min-w-0 flex-1 text-destructive text-xs">
            {request.failure}
          </p>
        ) : (
          <p role="status" className="min-w-0 flex-1 text-faint text-xs">
            {problem}
          </p>
        )}
        <Button variant="ghost" disabled={request.busy} onClick={onDone}>
          Cancel
        </Button>
        <Button type="submit" variant="primary" disabled={request.busy || problems.form !== null}>
          {request.busy ? 'Sending…' : requireApproval ? 'Request time off' : 'Add time off'}
        </Button>
      </div>
    </form>
  );
}

type ReasonProps = {
  allowed: readonly string[];
  value: string;
  onChange: (event: { target: { value: string } }) => void;
};

function Reason({ allowed, value, onChange }: ReasonProps) {
  if (allowed.length === 0) {
    return (
      <TextArea
        rows={3}
        maxLength={MAX_REASON}
        placeholder="Vacation, exams, moving…"
        value={value}
        onChange={onChange}
      />
    );
  }
  return (
    <NativeSelect className="w-full" value={value} onChange={onChange}>
      <option value="" disabled>
        Choose a reason
      </option>
      {allowed.map((reason) => (
        <option key={reason} value={reason}>
          {reason}
        </option>
      ))}
    </NativeSelect>
  );
}
