import { useRef, useState } from 'react';
import { answeredWithin } from '@/shared/answer-deadline';
import { useMountEffect } from './use-mount-effect';

/** How long a control waits for the second press. */
export const ARMED_MS = 3000;
/** How long it shows that the work is done. */
export const DONE_MS = 1500;

export type ArmedPhase = 'idle' | 'armed' | 'pending' | 'done';

/**
 * For what nobody should start by accident: only a second press, soon after the first, runs it. It
 * has failed when it rejects, says false or takes too long.
 */
export function useArmedPress(action: () => Promise<unknown>, deadlineMs?: number) {
  const [state, setState] = useState<{ phase: ArmedPhase; failed: boolean }>({
    phase: 'idle',
    failed: false,
  });
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useMountEffect(() => () => clearTimeout(timer.current));

  function enter(phase: ArmedPhase, failed = false) {
    clearTimeout(timer.current);
    setState({ phase, failed });
  }

  function enterFor(phase: ArmedPhase, ms: number) {
    enter(phase);
    timer.current = setTimeout(enter, ms, 'idle');
  }

  async function run() {
    enter('pending');
    try {
      const worked = await answeredWithin(action(), deadlineMs);
      if (worked === false) return enter('idle', true);
    } catch {
      return enter('idle', true);
    }
    enterFor('done', DONE_MS);
  }

  function press() {
    if (state.phase === 'armed') void run();
    else if (state.phase !== 'pending') enterFor('armed', ARMED_MS);
  }

  return { ...state, press };
}
