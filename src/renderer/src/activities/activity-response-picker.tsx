import { Check, CircleQuestionMark, type LucideIcon, X } from 'lucide-react';
import { activities } from '../backend/functions/activities';
import { useOrder } from '../backend/use-order';
import type { DashboardActivity, ResponseType } from '../player/dashboard-utils';
import { useFollowedCharacter } from '../player/followed-character';
import { cn } from '../ui/cn';
import { Failure } from '../ui/failure';
import { LoadingSpinner } from '../ui/raised/loading-spinner';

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

const inputOf = (responseType: ResponseType) => JSON.stringify({ responseType });

/** The activities are a screen of the main window and of the panel over the game. */
function recordResponse() {
  const { bvOverlay, bvVantor } = window;
  if (bvOverlay) {
    bvOverlay.recordFeatureUse({ feature: 'overlay_panel', action: 'activity_responded' });
  } else {
    bvVantor.recordFeatureUse({ feature: 'activities', action: 'responded' });
  }
}

interface ActivityResponsePickerProps {
  activity: DashboardActivity;
  size?: keyof typeof SIZE;
}

/** The followed character's answer to an activity. A new one shows once the backend has it. */
export function ActivityResponsePicker({ activity, size = 'sm' }: ActivityResponsePickerProps) {
  const { id: activityId, name, myStatus, allowedResponseTypes } = activity;
  const character = useFollowedCharacter();
  const { busy, running, failure, run } = useOrder(activities.respond, {
    // An alt in the same guild answers for itself.
    about: `${activityId} for ${character?.characterId}`,
    otherwise: "Couldn't save your response. Try again.",
    verbatim: true,
    onceDone: recordResponse,
  });
  const choices = RESPONSES.filter(({ response }) => allowedResponseTypes.includes(response));
  if (choices.length === 0 || !character) return null;
  const { guildId, characterId: targetCharacterId } = character;
  const waitlisted = myStatus === 'waitlisted';
  const chosen = waitlisted ? 'signed_up' : myStatus;

  return (
    <div className={cn('flex flex-col gap-1.5', size === 'sm' && 'max-w-80 items-start')}>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out like this */}
      <div
        role="group"
        aria-label={`Respond to ${name}`}
        aria-busy={busy}
        className={cn('flex max-w-full flex-wrap border border-input bg-control', SIZE[size].group)}
      >
        {choices.map((choice) => {
          const { response } = choice;
          const pressed = response === chosen;
          const { label, selected } = pressed && waitlisted ? WAITLISTED : choice;
          const input = inputOf(response);
          const saving = running?.input === input;
          const Icon = saving ? LoadingSpinner : choice.icon;
          return (
            <button
              key={response}
              type="button"
              aria-pressed={pressed}
              // Not taken from the keyboard, which would lose its place with every answer.
              aria-disabled={pressed}
              disabled={busy}
              className={cn(
                'inline-flex items-center justify-center whitespace-nowrap font-medium transition-colors',
                SIZE[size].choice,
                pressed
                  ? selected
                  : 'text-muted enabled:hover:bg-control-hover enabled:hover:text-foreground',
              )}
              onClick={() => {
                if (!pressed) void run({ guildId, activityId, targetCharacterId, input });
              }}
            >
              <Icon aria-hidden className="size-3.5 shrink-0" />
              {label}
            </button>
          );
        })}
      </div>
      <Failure className="text-xs">{failure}</Failure>
    </div>
  );
}
