import type { ComponentProps } from 'react';
import { useSingleCall } from '../../backend/use-single-call';
import { showOverlayDialog } from '../../hud/overlay-state';
import type { DashboardActivity, ResponseType } from '../../player/dashboard-utils';
import { snoozeTimerAlerts } from '../../timers/timer-alert-preferences';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import { actionFailure } from './alert-loot';

export const SNOOZE_MS = 3_600_000;

/** How an action tells its card what becomes of it. */
export interface AlertOutcome {
  /** The card waits for one of the others. */
  onStart: () => void;
  onDone: (message: string) => void;
  onFail: (message: string) => void;
}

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

/**
 * Sends what the player decides on a card, one decision at a time, whatever is pressed meanwhile.
 * `send` gives the words for its success.
 */
export function useAlertAction<Name extends string>(
  about: readonly string[],
  { onStart, onDone, onFail }: AlertOutcome,
) {
  const { running, run } = useSingleCall<Name>(['alert', ...about]);
  function act(name: Name, send: () => Promise<string>) {
    return run(name, async () => {
      onStart();
      try {
        onDone(await send());
      } catch (cause) {
        onFail(actionFailure(cause));
      }
    });
  }
  return { running, act };
}

export const RESPONSES: readonly { value: ResponseType; label: string; done: string }[] = [
  { value: 'signed_up', label: 'Sign up', done: 'Signed up' },
  { value: 'tentative', label: 'Maybe', done: 'Marked as maybe' },
  { value: 'declined', label: 'Decline', done: 'Declined' },
];

export type Respond = (activityId: string, response: ResponseType) => Promise<unknown>;

interface ResponseButtonsProps extends AlertOutcome {
  activity: DashboardActivity;
  respond: Respond;
}

export function ResponseButtons({ activity, respond, ...outcome }: ResponseButtonsProps) {
  const { id, allowedResponseTypes } = activity;
  const { running, act } = useAlertAction<ResponseType>(['respond', id], outcome);
  return RESPONSES.filter(({ value }) => allowedResponseTypes.includes(value)).map(
    ({ value, label, done }) => (
      <ActionButton
        key={value}
        tone={value === 'signed_up' ? 'primary' : 'quiet'}
        disabled={running !== null}
        onClick={() =>
          void act(value, async () => {
            await respond(id, value);
            return done;
          })
        }
      >
        {running === value ? 'Saving…' : label}
      </ActionButton>
    ),
  );
}

export function TimerAlertActions({ onDone }: Pick<AlertOutcome, 'onDone'>) {
  function snooze() {
    snoozeTimerAlerts(SNOOZE_MS);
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
