import { ConvexError } from 'convex/values';
import { Check, CircleQuestionMark, LoaderCircle, type LucideIcon, X } from 'lucide-react';
import { useState } from 'react';
import type { DashboardActivity, ResponseType } from '../player/dashboard-utils';
import { cn } from '../ui/cn';

export type Respond = (activityId: string, response: ResponseType) => Promise<unknown>;

interface Choice {
  response: ResponseType;
  label: string;
  icon: LucideIcon;
  selected: string;
}

const RESPONSES: readonly Choice[] = [
  {
    response: 'signed_up',
    label: 'Sign up',
    icon: Check,
    selected: 'bg-success/15 text-success-text',
  },
  {
    response: 'tentative',
    label: 'Maybe',
    icon: CircleQuestionMark,
    selected: 'bg-warning/15 text-warning',
  },
  { response: 'declined', label: 'Decline', icon: X, selected: 'bg-active text-foreground' },
];

const WAITLISTED = { label: 'Waitlisted', selected: 'bg-info/15 text-info' };

const SIZE = {
  sm: { group: 'w-fit gap-0.5 rounded-lg p-0.5', choice: 'h-7 gap-1.5 rounded-md px-2.5 text-xs' },
  lg: { group: 'w-full gap-1 rounded-xl p-1', choice: 'h-9 flex-1 gap-2 rounded-lg px-3 text-sm' },
} as const;

/** The backend's own words where it refused an answer. */
export function responseFailure(failure: unknown): string {
  const message = failure instanceof ConvexError ? failure.data?.message : undefined;
  return typeof message === 'string' ? message : "Couldn't save your response. Try again.";
}

interface ActivityResponsePickerProps {
  activity: DashboardActivity;
  respond: Respond;
  size?: keyof typeof SIZE;
}

/** The followed character's answer to an activity. A new one shows once the backend has it. */
export function ActivityResponsePicker({
  activity,
  respond,
  size = 'sm',
}: ActivityResponsePickerProps) {
  const [saving, setSaving] = useState<ResponseType | null>(null);
  const [failure, setFailure] = useState<string | null>(null);

  const { id, name, myStatus, allowedResponseTypes } = activity;
  const choices = RESPONSES.filter(({ response }) => allowedResponseTypes.includes(response));
  if (choices.length === 0) return null;
  const waitlisted = myStatus === 'waitlisted';
  const chosen = waitlisted ? 'signed_up' : myStatus;

  async function choose(response: ResponseType) {
    setSaving(response);
    setFailure(null);
    try {
      await respond(id, response);
    } catch (error) {
      setFailure(responseFailure(error));
    } finally {
      setSaving(null);
    }
  }

  return (
    <div className={cn('flex flex-col gap-1.5', size === 'sm' && 'max-w-80 items-start')}>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out like this */}
      <div
        role="group"
        aria-label={`Respond to ${name}`}
        aria-busy={saving !== null}
        className={cn('flex max-w-full flex-wrap border border-input bg-control', SIZE[size].group)}
      >
        {choices.map((choice) => {
          const { response } = choice;
          const pressed = response === chosen;
          const { label, selected } = pressed && waitlisted ? WAITLISTED : choice;
          const Icon = response === saving ? LoaderCircle : choice.icon;
          return (
            <button
              key={response}
              type="button"
              aria-pressed={pressed}
              disabled={pressed || saving !== null}
              className={cn(
                'inline-flex items-center justify-center whitespace-nowrap font-medium transition-colors',
                SIZE[size].choice,
                pressed
                  ? selected
                  : 'text-muted enabled:hover:bg-control-hover enabled:hover:text-foreground',
              )}
              onClick={() => void choose(response)}
            >
              <Icon
                aria-hidden
                className={cn(
                  'size-3.5 shrink-0',
                  response === saving && 'motion-safe:animate-spin',
                )}
              />
              {label}
            </button>
          );
        })}
      </div>
      {failure && (
        <p role="alert" className="text-destructive text-xs">
          {failure}
        </p>
      )}
    </div>
  );
}
