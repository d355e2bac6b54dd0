import { type FormEvent, useId, useState } from 'react';
import { backendNow } from '@/shared/clock';
import { groups } from '../../backend/functions/groups';
import type { LfgRole } from '../../backend/functions/guild-panel';
import { useOrder, WORD_FOR_WORD } from '../../backend/use-order';
import { Failure } from '../../ui/failure';
import { localInputValue } from '../../ui/field-time';
import { Button } from '../../ui/flat/button';
import { Dialog } from '../../ui/flat/dialog';
import { LiveText } from '../../ui/live-text';
import { NumberInput } from '../../ui/number-input';
import { FormField, fieldClassName, NativeSelect, TextArea } from '../../ui/raised/form-field';
import { Input } from '../../ui/raised/input';
import { SegmentedControl } from '../../ui/segmented-control';
import {
  activitiesByCategory,
  categoryLabel,
  defaultLater,
  type GroupDraft,
  MAX_AHEAD_MS,
  MAX_SIZE,
  MIN_SIZE,
  type RoleSplit,
  readDraft,
  STARTS,
} from './create-group-form';
import { channelLabel, type LfgBoard, requestId } from './lfg-board';

const TITLE_LIMIT = 100;
const NOTE_LIMIT = 500;

const NUMBER = `${fieldClassName} h-9`;

type CreateGroupDialogProps = { board: LfgBoard; guildId: string; onClose: () => void };

export function CreateGroupDialog({ board, guildId, onClose }: CreateGroupDialogProps) {
  const { activities, roles, channel, characterId } = board;
  const formId = useId();
  const [request, setRequest] = useState(requestId);
  const [draft, setDraft] = useState<GroupDraft>(() => ({
    activityId: activities[0]?.id ?? null,
    title: '',
    note: '',
    size: null,
    split: null,
    start: 'now',
    later: localInputValue(defaultLater(backendNow())),
  }));
  const { busy, failure, run } = useOrder(groups.create, {
    about: `own group in ${guildId} for ${characterId}`,
    ...WORD_FOR_WORD,
    form: draft,
    // With the old one, what is written by then would count as posted already.
    onceDone: () => setRequest(requestId),
    onDone: onClose,
  });
  const change = (fields: Partial<GroupDraft>) => setDraft({ ...draft, ...fields });
  const now = backendNow();
  const { activity, size, split, seats, problem, startTime } = readDraft(draft, board, now);

  function post(event: FormEvent) {
    event.preventDefault();
    if (problem || !activity || characterId === null) return;
    const title = draft.title.trim();
    const note = draft.note.trim();
    const starts = startTime(backendNow());
    void run({
      guildId,
      characterId,
      requestId: request,
      activityId: activity.id,
      maxSize: size,
      ...(title && { title }),
      ...(note && { note }),
      ...(seats > 0 && { roleComposition: split }),
      ...(starts !== undefined && { startTime: starts }),
    });
  }

  return (
    <Dialog
      title="New group"
      hint="Pick an activity and who you need."
      onClose={onClose}
      footer={
        <div className="flex min-w-0 flex-1 flex-wrap items-center justify-end gap-x-3 gap-y-2">
          <div className="min-w-56 flex-1 text-xs leading-5">
            <Failure>{failure}</Failure>
            <LiveText className="text-faint">{!failure && problem}</LiveText>
            <p className="text-muted">
              {channel
                ? `Posts a card in ${channelLabel(channel)} on Discord and opens a thread for it.`
                : "Posts in game and here. It won't post to Discord until an officer picks an LFG channel in Settings → Discord."}
            </p>
          </div>
          <Button variant="ghost" disabled={busy} onClick={onClose}>
            Cancel
          </Button>
          <Button type="submit" form={formId} variant="primary" disabled={busy || problem !== null}>
            {busy ? 'Posting…' : 'Post group'}
          </Button>
        </div>
      }
    >
      <form
        id={formId}
        aria-label="New group"
        noValidate
        className="flex flex-col gap-4 px-5 py-4"
        onSubmit={post}
      >
        <div className="flex gap-4">
          <FormField label="Activity" className="min-w-0 flex-1">
            <NativeSelect
              className="w-full"
              disabled={busy}
              value={activity?.id ?? ''}
              onChange={({ target }) =>
                change({ activityId: target.value, size: null, split: null })
              }
            >
              {!activity && <option value="" disabled />}
              {activitiesByCategory(activities).map(([category, ofCategory]) => (
                <optgroup key={category} label={categoryLabel(category)}>
                  {ofCategory.map(({ id, name }) => (
                    <option key={id} value={id}>
                      {name}
                    </option>
                  ))}
                </optgroup>
              ))}
            </NativeSelect>
          </FormField>
          <FormField label="Size" className="w-24">
            <NumberInput
              min={MIN_SIZE}
              max={MAX_SIZE}
              className={NUMBER}
              disabled={busy}
              value={size}
              onChange={(next) => change({ size: next ?? null, split: null })}
            />
          </FormField>
        </div>
        <FormField label="Title" hint="(optional)">
          <Input
            maxLength={TITLE_LIMIT}
            placeholder={activity?.name}
            disabled={busy}
            value={draft.title}
            onChange={(event) => change({ title: event.currentTarget.value })}
          />
        </FormField>
        {roles.length > 0 && (
          <RoleFields
            roles={roles}
            split={split}
            hint={`${seats} of ${size} seats, yours included`}
            disabled={busy}
            onChange={(next) => change({ split: next })}
          />
        )}
        <div className="flex flex-col gap-1.5">
          <span className="font-medium text-sm">Starts</span>
          <div className="flex flex-wrap items-center gap-2">
            <SegmentedControl
              label="Starts"
              value={draft.start}
              options={STARTS}
              onChange={(start) => change({ start })}
            />
            {draft.start === 'later' && (
              <Input
                type="datetime-local"
                aria-label="Starts"
                className="w-56"
                min={localInputValue(now)}
                max={localInputValue(now + MAX_AHEAD_MS)}
                disabled={busy}
                value={draft.later}
                onChange={(event) => change({ later: event.currentTarget.value })}
              />
            )}
          </div>
        </div>
        <FormField label="Note" hint="(optional)">
          <TextArea
            rows={2}
            maxLength={NOTE_LIMIT}
            placeholder="Quest run, need a healer"
            className="resize-y"
            readOnly={busy}
            value={draft.note}
            onChange={({ target }) => change({ note: target.value })}
          />
        </FormField>
      </form>
    </Dialog>
  );
}

type RoleFieldsProps = {
  roles: readonly LfgRole[];
  split: RoleSplit;
  hint: string;
  disabled: boolean;
  onChange: (split: RoleSplit) => void;
};

function RoleFields({ roles, split, hint, disabled, onChange }: RoleFieldsProps) {
  return (
    <fieldset className="min-w-0">
      <legend className="mb-1.5 flex w-full items-baseline justify-between gap-3">
        <span className="font-medium text-sm">Roles wanted</span>
        <span className="text-faint text-xs tabular-nums">{hint}</span>
      </legend>
      <div className="grid grid-cols-[repeat(auto-fit,minmax(7rem,1fr))] gap-3">
        {roles.map(({ key, label }) => (
          // biome-ignore lint/a11y/noLabelWithoutControl: the control is the label's child
          <label key={key} className="min-w-0">
            <span className="mb-1 block truncate text-muted text-xs">{label}</span>
            <NumberInput
              min={0}
              max={MAX_SIZE}
              className={NUMBER}
              disabled={disabled}
              value={split[key] ?? 0}
              onChange={(count = 0) =>
                onChange({ ...split, [key]: Math.max(0, Math.floor(count)) })
              }
            />
          </label>
        ))}
      </div>
    </fieldset>
  );
}
