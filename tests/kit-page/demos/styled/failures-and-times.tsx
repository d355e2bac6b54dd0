import { getSafeUserFacingErrorMessage } from '@/lib/error-message-utils';
import { type AlertSound, playAlertSound, SOUNDS } from '@/renderer/src/ui/alert-sound';
import { Button } from '@/renderer/src/ui/flat/button';
import { useNow } from '@/renderer/src/ui/hooks/use-now';
import { calendarDateTime, timeAgo, timeUntil } from '@/renderer/src/ui/time';
import { Sample } from '../../sample';

export const title = 'Failures, times, sounds';

const FAILURES = [
  '[CONVEX M(guilds:update)] Server Error\nUncaught ConvexError: {"code":"NOT_FOUND","message":"Guild not found."}',
  '[{"path":["members",0,"name"],"message":"Must be at least 1 character"}]',
  "TypeError: Cannot read properties of undefined (reading 'id')",
  '<!DOCTYPE html><title>502</title>',
  'guild is full',
];

const MINUTES = [0, 5, 90, 60 * 26, 60 * 24 * 20];
const opened = Date.now();

export default function FailuresAndTimesDemo() {
  const now = useNow();
  return (
    <>
      <Sample label="Failures">
        <dl className="grid w-full gap-x-6 gap-y-2 md:grid-cols-2">
          {FAILURES.map((failure) => (
            <div key={failure} className="contents">
              <dt className="wrap-anywhere font-mono text-faint text-xs">{failure}</dt>
              <dd>{getSafeUserFacingErrorMessage(failure)}</dd>
            </div>
          ))}
        </dl>
      </Sample>
      <Sample label="Clock">
        <span className="tabular-nums">{new Date(now).toLocaleTimeString('en-US')}</span>
      </Sample>
      <Sample label="Times">
        <ul className="flex flex-col gap-1">
          {MINUTES.map((minutes) => (
            <li key={minutes} className="tabular-nums">
              {calendarDateTime(opened - minutes * 60_000)} ·{' '}
              {timeAgo(opened - minutes * 60_000, now)} · in{' '}
              {timeUntil(opened + minutes * 60_000, now)}
            </li>
          ))}
        </ul>
      </Sample>
      <Sample label="Sounds">
        {(Object.keys(SOUNDS) as AlertSound[]).map((sound) => (
          <Button key={sound} size="sm" onClick={() => playAlertSound(sound, 60)}>
            {sound}
          </Button>
        ))}
      </Sample>
    </>
  );
}
