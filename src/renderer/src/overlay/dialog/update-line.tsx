import { Tip } from '../../ui/flat/tooltip';
import {
  type OfferedUpdate,
  RESTART_FAILED,
  useConfirmedRestart,
  useUpdateNotice,
} from './update-notice';

const BUTTON = 'h-6 shrink-0 rounded-sm px-2 font-semibold text-xs transition-colors';

/** A ready update across the top of a dialog. */
export function UpdateLine({ inCombat }: { inCombat: boolean }) {
  const { notice, restart, later } = useUpdateNotice(inCombat);
  if (!notice) return null;
  return <UpdateLineActions key={notice.version} notice={notice} restart={restart} later={later} />;
}

export function UpdateLineActions({ notice, restart, later }: OfferedUpdate) {
  const { phase, failed, press } = useConfirmedRestart(restart, later);
  return (
    <div
      role="status"
      data-update-line={phase}
      data-dense-type=""
      className="flex min-h-8 items-center gap-1.5 bg-primary/20 py-1 pr-1.5 pl-3 text-xs"
    >
      <Tip content={notice.title}>
        <span className="min-w-0 flex-1 truncate">{failed ? RESTART_FAILED : notice.title}</span>
      </Tip>
      <Tip content="Restart to update">
        <button
          type="button"
          aria-haspopup="dialog"
          disabled={phase !== 'idle'}
          className={`${BUTTON} bg-primary text-white enabled:hover:bg-primary-hover disabled:opacity-70`}
          onClick={() => void press()}
        >
          {phase === 'restarting' ? 'Restarting…' : 'Restart'}
        </button>
      </Tip>
      <Tip content="Later · stays away until a newer version is ready">
        <button
          type="button"
          className={`${BUTTON} text-muted hover:bg-white/10 hover:text-foreground`}
          onClick={later}
        >
          Later
        </button>
      </Tip>
    </div>
  );
}
