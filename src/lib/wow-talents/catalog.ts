// Holds more than a megabyte: load this module on demand only.
import revisionsByGame from 'data/wow-talents/catalog-revisions.json';
import type { TalentClassCatalog, TalentGameDefinition, TalentRevisions } from './catalog-types';
import { talentGameRules } from './game-rules';

const talentCatalogRevisions: Readonly<Record<string, TalentRevisions>> = revisionsByGame;

function own<Value>(table: Readonly<Record<string, Value>> | undefined, key: string) {
  return table && Object.hasOwn(table, key) ? table[key] : undefined;
}

function talentGameDefinition(game: string): TalentGameDefinition | undefined {
  const rules = talentGameRules(game);
  const revisions = own(talentCatalogRevisions, game);
  return rules && revisions ? { ...rules, revisions } : undefined;
}

export async function talentCatalog(
  game: string,
  revision: string,
  classSlug: string,
): Promise<TalentClassCatalog> {
  const catalog = own(own(talentGameDefinition(game)?.revisions, revision), classSlug);
  if (!catalog) throw new Error('Unknown talent catalog');
  if (catalog.game !== game || catalog.revision !== revision || catalog.classSlug !== classSlug) {
    throw new Error('Talent catalog identity mismatch');
  }
  return catalog;
}
