// Holds more than a megabyte: load this module on demand only.
import revisionsByGame from 'data/wow-talents/catalog-revisions.json';
import { ownEntry } from '../own-entry';
import type { TalentClassCatalog, TalentGameDefinition, TalentRevisions } from './catalog-types';
import { talentGameRules } from './game-rules';

const talentCatalogRevisions: Readonly<Record<string, TalentRevisions>> = revisionsByGame;

function talentGameDefinition(game: string): TalentGameDefinition | undefined {
  const rules = talentGameRules(game);
  const revisions = ownEntry(talentCatalogRevisions, game);
  return rules && revisions ? { ...rules, revisions } : undefined;
}

export async function talentCatalog(
  game: string,
  revision: string,
  classSlug: string,
): Promise<TalentClassCatalog> {
  const catalog = ownEntry(ownEntry(talentGameDefinition(game)?.revisions, revision), classSlug);
  if (!catalog) throw new Error('Unknown talent catalog');
  if (catalog.game !== game || catalog.revision !== revision || catalog.classSlug !== classSlug) {
    throw new Error('Talent catalog identity mismatch');
  }
  return catalog;
}
