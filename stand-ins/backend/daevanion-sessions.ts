/*
 * Looks up guides, Armory links and guide sessions for the signed-in account and joins them into
 * the one record that pages read. sessionRecord takes the session first, then its guide, then the
 * linked character, and the first of these that is missing or belongs to someone else ends the
 * call with NOT_FOUND. The ownership checks sit in the small lookups, so a caller that goes
 * through them needs none of its own.
 */
import type { GuideSnapshot } from '@/shared/aion2-guides/snapshot';
import { type QueryContext, refuse } from './define';
import { type ArmoryProfile, armoryLinks, armoryProfiles, guideSessions } from './world/armory';
import { characters } from './world/characters';
import { sampleGuide, savedGuides } from './world/daevanion-guides';

export function ownGuide(ctx: QueryContext, guideKey: string) {
  const guide = ctx.table(savedGuides).get(guideKey);
  // A missing row gives undefined here, which differs from the user's id, so an unknown key and
  // another account's guide get the same answer.
  if (guide?.accountId !== ctx.user.id) refuse('NOT_FOUND', 'This guide is gone.');
  return { guideKey, snapshot: sampleGuide(guide.region, guide.code) };
}

export function linkedProfiles(ctx: QueryContext) {
  return ctx
    .table(armoryLinks)
    .where({ accountId: ctx.user.id })
    .flatMap(({ characterId, profileId }) => {
      const character = ctx.table(characters).get(characterId);
      const profile = ctx.table(armoryProfiles).get(profileId);
      // A link whose character or profile row is missing drops out of the list instead of failing
      // the call.
      return character && profile ? [{ characterId, name: character.name, profile }] : [];
    });
}

export function guideMismatchesCharacter(
  guide: Pick<GuideSnapshot, 'classId' | 'region'>,
  { classId, region }: ArmoryProfile,
) {
  // Guides know kr, tw and global, so a profile from 'eu' is compared as 'global' while 'kr' stays
  // 'kr'.
  const guideRegion = region === 'kr' || region === 'tw' ? region : 'global';
  return classId !== guide.classId || guideRegion !== guide.region;
}

export function ownSession(ctx: QueryContext, sessionId: string) {
  const session = ctx.table(guideSessions).get(sessionId);
  if (session?.accountId !== ctx.user.id) refuse('NOT_FOUND', 'This guide is gone.');
  return session;
}

/** A session as the pages read it. */
export function sessionRecord(ctx: QueryContext, sessionId: string) {
  const { guideKey, characterId, version, confirmedNodeIds, confirmedAt, ...session } = ownSession(
    ctx,
    sessionId,
  );
  const { snapshot } = ownGuide(ctx, guideKey);
  const linked = linkedProfiles(ctx).find((own) => own.characterId === characterId);
  if (!linked) refuse('NOT_FOUND', 'This character has no Armory link any more.');
  const { serverId, serverName, region, classId } = linked.profile;
  const { observedNodeIds, detailsObservedAt } = session;
  // The baseline is compatible only if details were observed and every observed id is on one of
  // the guide's boards. An empty list with an observation time passes.
  const known = new Set(snapshot.boards.flatMap(({ nodes }) => nodes.map(({ id }) => id)));
  return {
    guideKey,
    version,
    snapshot,
    character: { name: linked.name, serverId, serverName, region, classId },
    confirmedNodeIds,
    confirmedAt,
    observedNodeIds,
    baselineCompatible: detailsObservedAt !== null && observedNodeIds.every((id) => known.has(id)),
    sourceUpdateAvailable: false,
    detailsObservedAt,
  };
}
