import { useQueryClient } from '@tanstack/react-query';
import { useConvex } from 'convex/react';
import type { FunctionArgs, FunctionReference, FunctionReturnType } from 'convex/server';
import { GUILD_DATA_KEY } from './use-guild-data';

/** Changes something in a guild; what is on screen of its data is then read again. */
export function useGuildAction<Mutation extends FunctionReference<'mutation'>>(mutation: Mutation) {
  const backend = useConvex();
  const cache = useQueryClient();
  return async (args: FunctionArgs<Mutation>): Promise<FunctionReturnType<Mutation>> => {
    const answer = await backend.mutation(mutation, args);
    void cache.invalidateQueries({ queryKey: GUILD_DATA_KEY });
    return answer;
  };
}
