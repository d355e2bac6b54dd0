import { useQueries, useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import {
  type RecipeCatalog,
  type RecipeCatalogs,
  recipeCatalogQuery,
} from '@/lib/wow-forever-recipe-catalog/catalog';
import { wowForeverRecipeCatalogKey } from '@/lib/wow-forever-recipes';

export function useRecipeCatalog(profession: string | null | undefined) {
  return useQuery({ ...recipeCatalogQuery(profession ?? ''), enabled: !!profession });
}

const loadedData = (answers: { data: RecipeCatalog | null | undefined }[]) =>
  answers.map(({ data }) => data ?? null);

/** The catalogues of these professions that are there so far. */
export function useRecipeCatalogs(professions: readonly string[]): RecipeCatalogs {
  const keys = [...new Set(professions.map(wowForeverRecipeCatalogKey))];
  const loaded = useQueries({
    queries: keys.map(recipeCatalogQuery),
    combine: loadedData,
  });
  const asked = keys.join(' ');
  return useMemo(
    () =>
      new Map(
        asked.split(' ').flatMap((key, index) => {
          const catalog = loaded[index];
          return catalog ? [[key, catalog]] : [];
        }),
      ),
    [asked, loaded],
  );
}
