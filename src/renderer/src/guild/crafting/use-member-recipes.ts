import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { retryUnlessRefused, useAnswerOf } from '../../backend/use-answer';
import { memberDetails } from '../guild-panel-source';
import type { MemberRecipes } from './crafting-guild';

const MAX_MEMBER_DETAILS_PAGES = 20;
const MEMBER_RECIPES_STALE_MS = 21_600_000;

/**
 * Which recipes the members know: a long list that only a new `revision` changes. The former one
 * stays until the next has been read.
 */
export function useMemberRecipes(
  guildId: string,
  characterId: string,
  revision: number | null,
  enabled: boolean,
) {
  return useAnswerOf(
    useQuery({
      queryKey: ['vantor', 'crafting-member-recipes', guildId, characterId, revision],
      enabled,
      staleTime: MEMBER_RECIPES_STALE_MS,
      retry: retryUnlessRefused,
      placeholderData: keepPreviousData,
      async queryFn() {
        const all: MemberRecipes[] = [];
        const members = memberDetails({ guildId, characterId }, MAX_MEMBER_DETAILS_PAGES);
        for await (const { talentPicks: _, gear: _gear, ...member } of members) all.push(member);
        return all;
      },
    }),
  );
}
