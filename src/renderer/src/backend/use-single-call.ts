import { useMutation, useMutationState, useQueryClient } from '@tanstack/react-query';
import { actionFailure } from '@/lib/action-failure';

interface SingleCall<Name> {
  name: Name;
  call: () => Promise<unknown>;
}

/**
 * Runs one call at a time on something, for what must not be sent twice. A call is known by what it
 * is about and not by its button, so leaving the screen and coming back doesn't free the way.
 */
export function useSingleCall<Name extends string>(about: readonly (string | null)[]) {
  const cache = useQueryClient();
  const mutationKey = ['vantor', 'call', ...about];
  const pending = { mutationKey, exact: true, status: 'pending' } as const;
  const [running = null] = useMutationState({
    filters: pending,
    select: ({ state }) => (state.variables as SingleCall<Name>).name,
  });
  const { mutateAsync, error } = useMutation({
    mutationKey,
    mutationFn: ({ call }: SingleCall<Name>) => call(),
  });

  /** Tells whether the call was made and worked; it never fails otherwise. */
  async function run(name: Name, call: () => Promise<unknown>): Promise<boolean> {
    if (cache.isMutating(pending) > 0) return false;
    try {
      await mutateAsync({ name, call });
      return true;
    } catch {
      return false;
    }
  }

  return { running, failure: error && actionFailure(error), run };
}
