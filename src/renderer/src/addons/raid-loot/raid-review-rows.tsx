import { cn } from '../../ui/cn';
import { NativeSelect } from '../../ui/raised/form-field';
import { ObservedRollSummary } from './loot-visuals';
import { PickupName, seenBy } from './observed-raid-loot';
import { ATTENDANCE_LABELS, type AttendanceChoice } from './raid-attendance';
import {
  type AwardChoice,
  CLASSIFICATION_LABELS,
  isAwardClassification,
  type LootRow,
} from './raid-loot-rows';
import { TIME_FORMAT } from './raid-report-format';

interface ChoiceProps {
  label: string;
  value: string;
  options: readonly (readonly [value: string, label: string])[];
  disabled: boolean;
  onChoose: (value: string) => void;
}

function Choice({ label, value, options, disabled, onChoose }: ChoiceProps) {
  return (
    <NativeSelect
      aria-label={label}
      size="sm"
      className="w-32 shrink-0"
      value={value}
      disabled={disabled}
      onChange={(event) => onChoose(event.target.value)}
    >
      {options.map(([option, text]) => (
        <option key={option} value={option}>
          {text}
        </option>
      ))}
    </NativeSelect>
  );
}

type AttendanceRowProps = {
  name: string;
  muted?: boolean;
  detail: string;
  choice: AttendanceChoice;
  /** None for somebody who can't be recorded here. */
  choices: readonly AttendanceChoice[];
  disabled: boolean;
  onChoose: (value: string) => void;
};

/** Somebody of the raid, with what is recorded of their attendance. */
export function AttendanceRow({
  name,
  muted = false,
  detail,
  choice,
  choices,
  disabled,
  onChoose,
}: AttendanceRowProps) {
  return (
    <div className="flex items-center gap-3 px-3.5 py-2">
      <div className="min-w-0 flex-1">
        <p className={cn('truncate text-sm', muted && 'text-muted')}>{name}</p>
        <p className="text-faint text-xs leading-5">{detail}</p>
      </div>
      {choices.length > 0 && (
        <Choice
          label={`Attendance for ${name}`}
          value={choice}
          options={choices.map((option) => [option, ATTENDANCE_LABELS[option]])}
          disabled={disabled}
          onChoose={onChoose}
        />
      )}
    </div>
  );
}

function reserveText({ alreadyRecorded, participantId, reservedByRecipient, pickup }: LootRow) {
  if (alreadyRecorded) return ' · already recorded';
  if (!participantId) {
    return " · not in this raid's reservation (record as disenchant, or on the web)";
  }
  if (reservedByRecipient) return ' · reserved by the recipient';
  const { reservedBy } = pickup;
  return reservedBy.length > 0 ? ` · reserved by ${reservedBy.join(', ')}` : '';
}

type LootResultRowProps = {
  row: LootRow;
  recorderCount: number;
  disabled: boolean;
  onChoose: (choice: AwardChoice) => void;
};

/** An item that somebody picked up, with how it is recorded. */
export function LootResultRow({ row, recorderCount, disabled, onChoose }: LootResultRowProps) {
  const { pickup, revision, choice } = row;
  const name = pickup.name ?? pickup.itemId;
  const revisionText =
    revision === null
      ? ' · reservation revision unresolved; review on the web'
      : ` · revision ${revision}`;
  return (
    <div className="flex items-center gap-3 px-3.5 py-2.5">
      <input
        type="checkbox"
        aria-label={`Record ${name}`}
        className="size-4"
        disabled={disabled || !row.recordable}
        checked={row.included}
        onChange={(event) => onChoose({ ...choice, include: event.target.checked })}
      />
      <div className="min-w-0 flex-1">
        <PickupName pickup={pickup} times="x" />
        <p className="text-faint text-xs leading-5">
          {pickup.recipient} · {TIME_FORMAT.format(pickup.at)}
          {revisionText}
          {reserveText(row)}
          {seenBy(pickup, recorderCount)}
          {pickup.rollOutcome && (
            <>
              {' · '}
              <ObservedRollSummary outcome={pickup.rollOutcome} />
            </>
          )}
        </p>
      </div>
      {!row.alreadyRecorded && (
        <Choice
          label={`Classification for ${name}`}
          value={choice.classification}
          options={Object.entries(CLASSIFICATION_LABELS)}
          disabled={disabled}
          onChoose={(value) => {
            if (!isAwardClassification(value)) return;
            const include = choice.include || value === 'disenchant';
            onChoose({ include, classification: value });
          }}
        />
      )}
    </div>
  );
}
