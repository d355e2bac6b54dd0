import { useQuery } from '@tanstack/react-query';
import { catalogTreeNamed } from '@/lib/wow-talents/battle-net-talents';
import type { TalentClassCatalog } from '@/lib/wow-talents/catalog-types';
import {
  WOW_FOREVER_REVISION,
  type WowTalentClass,
  wowTalentClasses,
} from '@/lib/wow-talents/game-rules';
import { talentCatalogQuery } from '@/lib/wow-talents/talent-catalog-query';
import type {
  SheetTalentGroup,
  SheetTalentTree,
  WowSheet,
} from '../../backend/functions/wow-sheet';

type Talents = Pick<WowSheet, 'talentGroups' | 'talents'>;

export interface LeadTalentTree {
  name: string;
  /** Known when the talents of the class are. */
  icon?: string;
  background?: string;
  /** Of each tree. */
  points: number[];
}

export function sheetTalentGroups({ talentGroups, talents }: Talents): SheetTalentGroup[] | null {
  return talentGroups ?? (talents ? [{ active: true, trees: talents }] : null);
}

export function sheetClassSlug({
  className,
}: Pick<WowSheet, 'className'>): WowTalentClass | undefined {
  return wowTalentClasses.find((slug) => slug === className.toLowerCase());
}

export function useSheetTalentCatalog(sheet: Pick<WowSheet, 'className'>, enabled = true) {
  const slug = sheetClassSlug(sheet);
  return useQuery({
    ...talentCatalogQuery(WOW_FOREVER_REVISION, slug ?? ''),
    enabled: enabled && slug !== undefined,
  });
}

/** The trees that the character plays with, when it has put a point into any. */
export function spentTalents(sheet: Talents): SheetTalentTree[] | null {
  const groups = sheetTalentGroups(sheet);
  const group = groups?.find(({ active }) => active) ?? groups?.[0];
  return group?.trees.some(({ points }) => points > 0) ? group.trees : null;
}

/** The tree with the most points, in the words and the order of the catalogue once that is known. */
export function leadTalentTree(
  trees: readonly SheetTalentTree[],
  catalog: Pick<TalentClassCatalog, 'trees'> | undefined,
): LeadTalentTree {
  const lead = trees.reduce((most, tree) => (tree.points > most.points ? tree : most));
  if (!catalog) return { name: lead.name, points: trees.map(({ points }) => points) };
  const known = catalogTreeNamed(catalog, lead.name);
  return {
    name: known?.name ?? lead.name,
    icon: known?.icon,
    background: known?.background,
    points: catalog.trees.map(
      (tree) => trees.find(({ name }) => catalogTreeNamed(catalog, name) === tree)?.points ?? 0,
    ),
  };
}

export function useLeadTalentTree(sheet: WowSheet): LeadTalentTree | null {
  const trees = spentTalents(sheet);
  const { data: catalog } = useSheetTalentCatalog(sheet, trees !== null);
  return trees && leadTalentTree(trees, catalog);
}
