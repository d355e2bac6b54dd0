import type { TalentGameRules } from './game-rules';

export interface TalentCatalogRank {
  rank: number;
  text: string;
  /** The text was inferred, not read in the game. */
  estimated: boolean;
}

export interface TalentCatalogTalent {
  id: string;
  name: string;
  maxRank: number;
  /** From 1, at the top of the tree. */
  row: number;
  /** From 1 to 4. */
  column: number;
  icon: string;
  /** From the first rank to the highest. */
  ranks: TalentCatalogRank[];
  minimumLevel?: number;
  /** Another talent of the tree, by its id. */
  prerequisite?: string;
  requirements?: string;
  cost?: string;
  note?: string;
}

export interface TalentCatalogTree {
  /** Stays the same when a later revision renames the tree. */
  id: string;
  name: string;
  icon: string;
  background: string;
  talents: TalentCatalogTalent[];
}

export interface TalentCatalogRules {
  minimumLevel: number;
  firstPointLevel: number;
  pointsPerLevel: number;
  pointsPerRow: number;
}

/** The talents of one class in one revision of the game. */
export interface TalentClassCatalog {
  game: string;
  revision: string;
  classSlug: string;
  className: string;
  icon: string;
  reviewedAt: string;
  source: string;
  sourceDigest: string;
  maxLevel: number;
  trees: TalentCatalogTree[];
  rules: TalentCatalogRules;
  raceIds: string[];
}

/** By revision and class. */
export type TalentRevisions = Readonly<
  Record<string, Readonly<Record<string, TalentClassCatalog | undefined>> | undefined>
>;

export type TalentGameDefinition = TalentGameRules & { revisions: TalentRevisions };
