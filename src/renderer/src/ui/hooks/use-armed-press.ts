import { answeredWithin } from '@/shared/answer-deadline';
import { usePassingState } from './use-passing-state';

/** How long a control waits for the second press. */
export const ARMED_MS = 3000;
/** How long it shows that the work is done. */
export const DONE_MS = 1500;

export type ArmedPhase = 'idle' | 'armed' | 'pending' | 'done';

const IDLE = { phase: 'idle', failed: false } as const;

/**
 * For what nobody should start by accident: only a second press, soon after the first, runs it. It
 * has failed when it rejects, says false or takes too long.
 */
export function useArmedPress(action: () => Promise<unknown>, deadlineMs?: number) {
  const [state, show] = usePassingState<{ phase: ArmedPhase; failed: boolean }>(IDLE);

  async function run() {
    show({ phase: 'pending', failed: false });
    try {
      const worked = await answeredWithin(action(), deadlineMs);
      if (worked !== false) return show({ phase: 'done', failed: false }, DONE_MS);
    } catch {
      // It has failed all the same.
    }
    show({ phase: 'idle', failed: true });
  }

  function press() {
    if (state.phase === 'armed') void run();
    else if (state.phase !== 'pending') show({ phase: 'armed', failed: false }, ARMED_MS);
  }

  return { ...state, press };
}
