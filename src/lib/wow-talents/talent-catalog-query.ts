import { queryOptions } from '@tanstack/react-query';

const GAME = 'wow-forever';

/** The talents of a class. Every screen that shows them shares what was loaded once. */
export function talentCatalogQuery(revision: string, classSlug: string) {
  return queryOptions({
    queryKey: ['wow-talents', GAME, revision, classSlug],
    queryFn: async () => {
      const { talentCatalog } = await import('./catalog');
      return talentCatalog(GAME, revision, classSlug);
    },
    staleTime: Number.POSITIVE_INFINITY,
    // A catalogue that isn't there now won't be there in a second.
    retry: false,
  });
}
