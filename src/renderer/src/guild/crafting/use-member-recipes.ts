import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useConvex } from 'convex/react';
import { memberDetails } from '../guild-panel-source';
import { retryUnlessRefused } from '../use-guild-data';
import { type MemberRecipes, memberRecipesPage } from './crafting-guild';

const MEMBER_DETAILS_PAGE_SIZE = 100;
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
  const backend = useConvex();
  return useQuery({
    queryKey: ['vantor', 'crafting-member-recipes', guildId, characterId, revision],
    enabled,
    staleTime: MEMBER_RECIPES_STALE_MS,
    retry: retryUnlessRefused,
    placeholderData: keepPreviousData,
    async queryFn() {
      const all: MemberRecipes[] = [];
      let cursor: string | null = null;
      for (let page = 0; page < MAX_MEMBER_DETAILS_PAGES; page++) {
        const paginationOpts = { numItems: MEMBER_DETAILS_PAGE_SIZE, cursor };
        const answer = await backend.query(memberDetails, { guildId, characterId, paginationOpts });
        const { members, isDone, continueCursor } = memberRecipesPage(answer);
        all.push(...members);
        if (isDone) break;
        cursor = continueCursor;
      }
      return all;
    },
  });
}
