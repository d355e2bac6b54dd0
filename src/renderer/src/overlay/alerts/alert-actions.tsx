import type { ComponentProps } from 'react';
import { cn } from '@/lib/utils';
import { activities } from '../../backend/functions/activities';
import { useOrder } from '../../backend/use-order';
import { showOverlayDialog } from '../../hud/overlay-state';
import type { DashboardActivity, ResponseType } from '../../player/dashboard-utils';
import { useFollowedCharacter } from '../../player/followed-character';
import { snoozeTimerAlerts } from '../../timers/timer-alert-preferences';
import { Tip } from '../../ui/flat/tooltip';

export const SAVE_FAILED = "Couldn't save. Try again.";

const TONES = {
  primary: 'bg-primary text-primary-foreground enabled:hover:bg-primary-hover',
  quiet: 'bg-white/12 text-foreground enabled:hover:bg-white/20',
  warning: 'bg-warning text-black',
};

interface ActionButtonProps extends ComponentProps<'button'> {
  tone?: keyof typeof TONES;
}

export function ActionButton({ tone = 'quiet', className, ...props }: ActionButtonProps) {
  return (
    <button
      {...props}
      type="button"
      className={cn(
        'h-6 shrink-0 whitespace-nowrap rounded-md px-2.5 font-medium text-[11.5px] transition-colors disabled:opacity-50',
        TONES[tone],
        className,
      )}
    />
  );
}

export const RESPONSES: readonly { value: ResponseType; label: string; done: string }[] = [
  { value: 'signed_up', label: 'Sign up', done: 'Signed up' },
  { value: 'tentative', label: 'Maybe', done: 'Marked as maybe' },
  { value: 'declined', label: 'Decline', done: 'Declined' },
];

/** The followed character's answer, given on a card. */
export function useResponse(activityId: string) {
  const character = useFollowedCharacter();
  return useOrder(activities.respond, {
    about: `${activityId} for ${character?.characterId}`,
    otherwise: SAVE_FAILED,
    verbatim: true,
    onceDone: () =>
      window.bvOverlay.recordFeatureUse({
        feature: 'overlay_alert',
        action: 'activity_responded',
      }),
  });
}

interface ResponseButtonsProps {
  activity: DashboardActivity;
  response: ReturnType<typeof useResponse>;
  onDone: (words: string) => void;
}

export function ResponseButtons({ activity, response, onDone }: ResponseButtonsProps) {
  const { id: activityId, allowedResponseTypes } = activity;
  const character = useFollowedCharacter();
  if (!character) return null;
  const { guildId, characterId: targetCharacterId } = character;
  return RESPONSES.filter(({ value }) => allowedResponseTypes.includes(value)).map(
    ({ value: responseType, label, done }) => {
      const input = JSON.stringify({ responseType });
      async function respond() {
        const saved = await response.run({ guildId, activityId, targetCharacterId, input });
        if (saved) onDone(done);
      }
      return (
        <ActionButton
          key={responseType}
          tone={responseType === 'signed_up' ? 'primary' : 'quiet'}
          disabled={response.busy}
          onClick={() => void respond()}
        >
          {response.running?.input === input ? 'Saving…' : label}
        </ActionButton>
      );
    },
  );
}

export function TimerAlertActions({ onDone }: { onDone: (words: string) => void }) {
  function snooze() {
    snoozeTimerAlerts();
    onDone('Timer alerts snoozed for 1 hour');
  }
  return (
    <>
      <Tip content="No timer alerts for the next hour">
        <ActionButton onClick={snooze}>Snooze all 1h</ActionButton>
      </Tip>
      <Tip content="Choose the events, timing and sound">
        <ActionButton onClick={() => showOverlayDialog({ tab: 'settings', category: 'timers' })}>
          Alert settings
        </ActionButton>
      </Tip>
    </>
  );
}

/** Those of the card that the player drags to where alerts should appear. */
export function AlertArrangeActions({ moved }: { moved: boolean }) {
  const reset = () => {
    window.bvOverlay.updateSettings({ alertOffset: null }).catch(() => {});
  };
  return (
    <>
      <ActionButton tone="primary" onClick={() => window.bvOverlay.arrangeAlerts(false)}>
        Done
      </ActionButton>
      {moved && (
        <Tip content="Back to the corner's default spot">
          <ActionButton onClick={reset}>Reset</ActionButton>
        </Tip>
      )}
    </>
  );
}
