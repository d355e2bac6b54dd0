import { ConvexError } from 'convex/values';
import { useRef, useState } from 'react';

/** What to say about a write that failed: the backend's own words where it refused it. */
export function lootError(error: unknown, fallback: string): string {
  const message = error instanceof ConvexError ? error.data?.message : undefined;
  return typeof message === 'string' ? message : fallback;
}

interface Attempt<Args> {
  /** Uncertain: it was sent, and nobody knows what came of it. */
  status: 'saving' | 'saved' | 'uncertain';
  args: Args;
}

/**
 * A write about loot, sent once for each decision. When its outcome is unknown, the next try sends
 * the very same request, which the backend knows by the operation id in it.
 */
export function useLootOperation<Args>(write: (args: Args) => Promise<unknown>, fallback: string) {
  const [attempt, setAttempt] = useState<Attempt<Args> | null>(null);
  const [failure, setFailure] = useState<string | null>(null);
  const inFlight = useRef(false);

  /** Tells whether it was written now. */
  async function submit(command: () => Args): Promise<boolean> {
    if (inFlight.current || attempt?.status === 'saved') return false;
    const args = attempt ? attempt.args : command();
    inFlight.current = true;
    setAttempt({ status: 'saving', args });
    setFailure(null);
    try {
      await write(args);
      setAttempt({ status: 'saved', args });
      return true;
    } catch (error) {
      setAttempt(error instanceof ConvexError ? null : { status: 'uncertain', args });
      setFailure(lootError(error, fallback));
      return false;
    } finally {
      inFlight.current = false;
    }
  }

  return {
    submit,
    failure,
    status: attempt?.status,
    reset() {
      setAttempt(null);
      setFailure(null);
    },
  };
}
