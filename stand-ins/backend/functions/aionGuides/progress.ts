/*
 * Stores how far an account has come in its saved guides, with one session for each pair of guide
 * and character. The queries list guides, sessions and characters, and start opens a session or
 * finds the one that exists. Later writes go through confirmNodes and clearConfirmations, which
 * need the version that the caller last saw and raise it by one. Guides and sessions named by the
 * caller are looked up through ownGuide, ownSession or sessionRecord before anything is returned
 * or written.
 */
import { z } from 'zod';
import {
  guideMismatchesCharacter,
  linkedProfiles,
  ownGuide,
  ownSession,
  sessionRecord,
} from '../../daevanion-sessions';
import { mutation, query, refuse } from '../../define';
import { guideSessions } from '../../world/armory';
import { sampleGuide, savedGuides } from '../../world/daevanion-guides';

const ofGuide = { guideKey: z.string() };
const ofSession = { sessionId: z.string() };

export const linkedCharacters = query({
  handler: (ctx) =>
    linkedProfiles(ctx).map(({ characterId, name, profile: { serverId, region } }) => ({
      characterId,
      name,
      serverId,
      region,
    })),
});

export const guide = query({
  args: ofGuide,
  handler: (ctx, { guideKey }) => ownGuide(ctx, guideKey),
});

export const library = query({
  handler(ctx) {
    // Sessions hold only a characterId, so names come from the profiles linked now. A session
    // whose character is no longer linked stays in the list under a fallback name.
    const names = new Map(linkedProfiles(ctx).map((own) => [own.characterId, own.name]));
    const mine = { accountId: ctx.user.id };
    return {
      guides: ctx
        .table(savedGuides)
        .where(mine)
        .map(({ id, region, code }) => {
          const { title, classId } = sampleGuide(region, code);
          return { guideKey: id, title, classId, region };
        }),
      sessions: ctx
        .table(guideSessions)
        .where(mine)
        .map(({ id, guideKey, characterId }) => ({
          sessionId: id,
          guideKey,
          characterName: names.get(characterId) ?? 'Unlinked character',
        })),
    };
  },
});

export const choices = query({
  args: ofGuide,
  handler(ctx, { guideKey }) {
    const { snapshot } = ownGuide(ctx, guideKey);
    // Characters that don't fit are listed too, flagged as not compatible. The flag is only for
    // display, so start runs the same comparison again.
    return linkedProfiles(ctx).map(({ characterId, name, profile }) => ({
      characterId,
      name,
      serverName: profile.serverName,
      region: profile.region,
      classId: profile.classId ?? '',
      compatible: !guideMismatchesCharacter(snapshot, profile),
    }));
  },
});

export const start = mutation({
  args: { ...ofGuide, characterId: z.string() },
  handler(ctx, { guideKey, characterId }) {
    const { snapshot } = ownGuide(ctx, guideKey);
    const linked = linkedProfiles(ctx).find((own) => own.characterId === characterId);
    if (!linked || guideMismatchesCharacter(snapshot, linked.profile)) {
      refuse('BAD_REQUEST', 'This character cannot follow this guide.');
    }
    const of = { accountId: ctx.user.id, guideKey, characterId };
    // Starting twice gives back the first session with its progress intact, because a new row is
    // inserted only when this account, guide and character have none.
    const session =
      ctx.table(guideSessions).find(of) ??
      ctx.table(guideSessions).insert({
        ...of,
        version: 1,
        confirmedNodeIds: [],
        confirmedAt: null,
        observedNodeIds: [],
        detailsObservedAt: null,
      });
    return { sessionId: session.id };
  },
});

export const forgetGuide = mutation({
  args: ofGuide,
  handler(ctx, { guideKey }) {
    ownGuide(ctx, guideKey);
    // This filter has no accountId, so the ownGuide call above is what keeps the deletion to the
    // caller's guide. The sessions go too, or library would list rows whose guide is gone.
    for (const { id } of ctx.table(guideSessions).where({ guideKey })) {
      ctx.table(guideSessions).remove(id);
    }
    ctx.table(savedGuides).remove(guideKey);
  },
});

export const session = query({
  args: ofSession,
  handler: (ctx, { sessionId }) => sessionRecord(ctx, sessionId),
});

/**
 * Guards against lost updates. If two windows both read version 3, the first write stores 4, and
 * the second, still expecting 3, is refused instead of overwriting it.
 */
function requireVersion(version: number, expectedVersion: number) {
  if (version !== expectedVersion) {
    refuse('CONFLICT', 'This progress was changed in another window.');
  }
}

export const confirmNodes = mutation({
  args: {
    ...ofSession,
    nodeIds: z.array(z.string()).min(1).max(225),
    completed: z.boolean(),
    expectedVersion: z.number().int(),
  },
  handler(ctx, { sessionId, nodeIds, completed, expectedVersion }) {
    const { version, confirmedNodeIds } = ownSession(ctx, sessionId);
    requireVersion(version, expectedVersion);
    // The set makes repeats harmless. With a and b confirmed, sending b and c as completed gives
    // a, b, c, while sending them as not completed leaves a.
    const confirmed = new Set(confirmedNodeIds);
    for (const id of nodeIds) {
      if (completed) confirmed.add(id);
      else confirmed.delete(id);
    }
    ctx.table(guideSessions).update(sessionId, {
      version: version + 1,
      confirmedNodeIds: [...confirmed],
      confirmedAt: ctx.now,
    });
    return sessionRecord(ctx, sessionId);
  },
});

export const clearConfirmations = mutation({
  args: { ...ofSession, expectedVersion: z.number().int() },
  handler(ctx, { sessionId, expectedVersion }) {
    const { version } = ownSession(ctx, sessionId);
    requireVersion(version, expectedVersion);
    // Clearing counts as a change: the version rises and confirmedAt takes the time of clearing,
    // not null. The observed nodes are left alone.
    ctx.table(guideSessions).update(sessionId, {
      version: version + 1,
      confirmedNodeIds: [],
      confirmedAt: ctx.now,
    });
  },
});
