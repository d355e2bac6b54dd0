import type { ReactNode } from 'react';
import { IconTile } from '../ui/icon-tile';
import { LiveText } from '../ui/live-text';
import type { Tone } from '../ui/status-badge';
import { localFormat } from '../ui/time';

export const DATE_TIME_FORMAT = localFormat('en-US', {
  weekday: 'short',
  hour: 'numeric',
  minute: '2-digit',
});

export interface OperationOutcome {
  tone: Tone;
  message: string;
  detail?: string;
}

type OperationRowProps = {
  icon: ReactNode;
  title: string;
  detail?: ReactNode;
  action?: ReactNode;
  outcome?: OperationOutcome | null;
};

/** Something that the app does for the guild, and how it went. */
export function OperationRow({ icon, title, detail, action, outcome }: OperationRowProps) {
  const failed = outcome?.tone === 'destructive';
  return (
    <div className="grid grid-cols-[auto_minmax(0,1fr)_auto] items-center gap-x-3 px-3.5 py-3">
      <IconTile>{icon}</IconTile>
      <div className="min-w-0">
        <p className="truncate font-semibold text-sm">{title}</p>
        {detail && <p className="text-pretty text-muted text-xs leading-5">{detail}</p>}
      </div>
      {action}
      <LiveText
        role={failed ? 'alert' : 'status'}
        className="col-span-2 col-start-2 mt-1.5 text-xs leading-5"
      >
        {outcome && (
          <>
            <p className={failed ? 'text-destructive' : 'text-success-text'}>{outcome.message}</p>
            {outcome.detail && <p className="text-muted">{outcome.detail}</p>}
          </>
        )}
      </LiveText>
    </div>
  );
}
