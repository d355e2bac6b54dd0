import type { TalentCatalogTree, TalentClassCatalog } from './catalog-types';

/** A talent as Battle.net tells of it: only by names. */
export interface TalentPick {
  tree: string;
  name: string;
  rank: number;
}

export interface TalentAllocation {
  game: string;
  revision: string;
  classSlug: string;
  level: number;
  /** By talent id. */
  ranks: Readonly<Record<string, number>>;
}

/** What two spellings of a name have in common. */
export function nameKey(name: string): string {
  return name
    .normalize('NFC')
    .replace(/[\u2018\u2019\u02bc]/g, "'")
    .replace(/\s+/g, ' ')
    .trim()
    .toLowerCase();
}

/** The name that a tree had when it got its id. */
export function treeAlias(id: string): string {
  return nameKey(id.replaceAll('-', ' '));
}

export function catalogTreeNamed(
  catalog: Pick<TalentClassCatalog, 'trees'>,
  name: string,
): TalentCatalogTree | undefined {
  const key = nameKey(name);
  return (
    catalog.trees.find((tree) => nameKey(tree.name) === key) ??
    catalog.trees.find((tree) => treeAlias(tree.id) === key)
  );
}

function allocationLevel({ maxLevel, rules }: TalentClassCatalog, level: number | null) {
  return level !== null && level >= rules.minimumLevel ? Math.min(level, maxLevel) : maxLevel;
}

/** Lays a character's picks over its class's trees; those that fit nowhere are only counted. */
export function battleNetTalents(
  catalog: TalentClassCatalog,
  picks: readonly TalentPick[],
  level: number | null,
) {
  const { game, revision, classSlug } = catalog;
  const ranks = new Map<string, number>();
  let unmatched = 0;
  for (const pick of picks) {
    if (pick.rank === 0) continue;
    const talent = catalogTreeNamed(catalog, pick.tree)?.talents.find(
      ({ name }) => nameKey(name) === nameKey(pick.name),
    );
    const fits = talent && Number.isInteger(pick.rank) && pick.rank > 0;
    if (!fits || pick.rank > talent.maxRank) unmatched += 1;
    else ranks.set(talent.id, Math.max(ranks.get(talent.id) ?? 0, pick.rank));
  }
  const allocation: TalentAllocation = {
    game,
    revision,
    classSlug,
    level: allocationLevel(catalog, level),
    ranks: Object.fromEntries(ranks),
  };
  return { allocation, matched: ranks.size, unmatched };
}
