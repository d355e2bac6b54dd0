import { Tip } from '../../ui/flat/tooltip';
import {
  type OfferedUpdate,
  RESTART_FAILED,
  useConfirmedRestart,
  useUpdateNotice,
} from './update-notice';

/** A ready update in the room of one word. */
export function UpdateChip({ inCombat }: { inCombat: boolean }) {
  const { notice, restart, later } = useUpdateNotice(inCombat);
  if (!notice) return null;
  return <ReadyUpdateChip key={notice.version} notice={notice} restart={restart} later={later} />;
}

export function ReadyUpdateChip({ notice, restart, later }: OfferedUpdate) {
  const { phase, failed, press } = useConfirmedRestart(restart, later);
  return (
    <span data-update-chip={phase} data-dense-type="" className="inline-flex">
      <Tip content={failed ? `${RESTART_FAILED} ${notice.title}` : notice.title}>
        <button
          type="button"
          aria-label={`Update ${notice.version} ready`}
          aria-haspopup="dialog"
          disabled={phase !== 'idle'}
          className="inline-flex min-h-5 flex-wrap items-center justify-center gap-x-1 rounded-[10px] bg-primary px-2 py-0.5 font-semibold text-[11px] text-white leading-[1.1] transition-colors enabled:hover:bg-primary-hover disabled:cursor-default disabled:opacity-70"
          onClick={() => void press()}
        >
          {phase === 'restarting' ? (
            'Restarting…'
          ) : (
            <>
              <span>Update</span>
              <span>ready</span>
            </>
          )}
        </button>
      </Tip>
    </span>
  );
}
