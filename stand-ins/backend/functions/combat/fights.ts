/*
 * Reads the signed-in account's backed-up fights as a filtered history, an inventory and a single
 * detail. Everything starts from ownBackups, so other accounts' fights can't appear. Fights come
 * in two scopes, own and party, whose snapshots differ in shape; players and historyRow branch on
 * the scope to give callers one form.
 */
import { z } from 'zod';
import { labeledTarget } from '@/shared/aion2-combat/fight-subjects';
import { partyDamage } from '@/shared/fights/aion2-party-meter';
import { pageArgs, type QueryContext, query } from '../../define';
import { BACKUP_LIMIT } from '../../fight-uploads';
import { type FightBackup, fightBackups } from '../../world/fights';

/** A backed-up fight is one thing and its upload another, so their ids differ. */
function fightIdOf({ id }: FightBackup) {
  return `combat-${id}`;
}

function ownBackups(ctx: QueryContext) {
  return ctx.table(fightBackups).where({ accountId: ctx.user.id });
}

/** Who fought, by the keys of the fight's detail. */
function players({ fight }: FightBackup) {
  if (fight.scope === 'own') {
    const { ownName = null, ownClassId = null } = fight.snapshot;
    return [{ key: 'own', name: ownName, classId: ownClassId, own: true }];
  }
  // In a party the caller is found by comparing each key with ownKey; a fight of scope own has
  // just the one player under the fixed key own.
  const { members, ownKey } = fight.snapshot;
  return members.map(({ key, name, classId }) => ({ key, name, classId, own: key === ownKey }));
}

/**
 * Null when the snapshot has no detail or the detail has no labeled target.
 */
function targetOf({ fight }: FightBackup) {
  const { detail } = fight.snapshot;
  return (detail && labeledTarget(detail)?.templateCode) ?? null;
}

/**
 * One sign is enough: incomplete quality, at least one rejected message, or an interrupted end.
 */
function isPartial({ fight: { snapshot } }: FightBackup) {
  const { quality, rejectedMessages, reason } = snapshot;
  return quality === 'incomplete' || rejectedMessages > 0 || reason === 'interrupted';
}

function historyRow(backup: FightBackup) {
  const { id, fight, favorite } = backup;
  const { firstHitAt, elapsedMs, damage, dps, detail } = fight.snapshot;
  const target = targetOf(backup);
  const common = {
    fightId: fightIdOf(backup),
    uploadId: id,
    dedupeKey: fight.sourceKey,
    favorite,
    hasDetail: detail !== undefined,
    scope: fight.scope,
    startedAt: firstHitAt,
    durationMs: elapsedMs,
    quality: isPartial(backup) ? 'partial' : 'complete',
    ...(target !== null && { targetTemplateId: `${target}` }),
  };
  // An own fight takes its damage straight from the snapshot and has no members. For a party the
  // totals come from partyDamage, and level and combat power are left out when null or undefined.
  if (fight.scope === 'own') {
    const { ownName = null, ownClassId = null } = fight.snapshot;
    const own = { name: ownName, classId: ownClassId, damage, dps: dps ?? null };
    return { ...common, damage, own, members: [] };
  }
  const party = partyDamage(fight.snapshot);
  return {
    ...common,
    damage: party.damage,
    members: party.members.map(({ level, combatPower, ...member }) => ({
      name: member.name,
      classId: member.classId,
      damage: member.damage,
      dps: member.dps,
      share: member.share,
      own: member.key === fight.snapshot.ownKey,
      ...(level != null && { level }),
      ...(combatPower != null && { combatPower }),
    })),
  };
}

export const ownFightHistory = query({
  args: {
    paginationOpts: pageArgs,
    search: z.string(),
    classId: z.string().optional(),
    targetTemplateId: z.string().optional(),
    status: z.enum(['complete', 'partial']).optional(),
    combatScope: z.enum(['own', 'party']).optional(),
    dateFrom: z.number().optional(),
    dateTo: z.number().optional(),
    favoritesOnly: z.boolean(),
    sort: z.enum(['newest', 'oldest']),
  },
  handler(ctx, { paginationOpts, sort, ...filters }) {
    const search = filters.search.trim().toLowerCase();
    const { dateFrom, dateTo } = filters;

    function passes(backup: FightBackup) {
      const { fight, favorite } = backup;
      // Turned into text so that it can be searched and compared with the filter, which is a
      // string. Fights without a target can be found as "unknown".
      const target = `${targetOf(backup) ?? 'unknown'}`;
      const who = players(backup);
      // Comparisons with NaN are false, so a fight without a first hit drops out as soon as either
      // date limit is set and stays in otherwise.
      const startedAt = fight.snapshot.firstHitAt ?? Number.NaN;
      const texts = [...who.map(({ name }) => name?.toLowerCase() ?? ''), target];
      // Filters left empty pass everything, and the rest must all hold. The date range includes
      // dateFrom but not dateTo, so adjoining ranges don't show a fight twice.
      return (
        (!search || texts.some((text) => text.includes(search))) &&
        (!filters.classId || who.some(({ classId }) => classId === filters.classId)) &&
        (!filters.targetTemplateId || target === filters.targetTemplateId) &&
        (!filters.status || (filters.status === 'partial') === isPartial(backup)) &&
        (!filters.combatScope || fight.scope === filters.combatScope) &&
        (dateFrom === undefined || startedAt >= dateFrom) &&
        (dateTo === undefined || startedAt < dateTo) &&
        (!filters.favoritesOnly || favorite)
      );
    }

    const direction = sort === 'oldest' ? 1 : -1;
    // The order follows the upload time, while the date filters look at the first hit, so a fight
    // uploaded late can stand above a more recent one.
    const rows = ownBackups(ctx)
      .filter(passes)
      .sort((one, other) => (one.uploadedAt - other.uploadedAt) * direction);
    return ctx.page(rows, paginationOpts, historyRow);
  },
});

export const ownBackupInventory = query({
  handler(ctx) {
    const backups = ownBackups(ctx);
    return {
      count: backups.length,
      limit: BACKUP_LIMIT,
      sourceKeys: backups.map(({ fight }) => fight.sourceKey),
    };
  },
});

export const ownFightDetail = query({
  args: { fightId: z.string() },
  handler(ctx, { fightId }) {
    const backup = ownBackups(ctx).find((row) => fightIdOf(row) === fightId);
    const detail = backup?.fight.snapshot.detail;
    // An unknown id, another account's fight and a backup without detail all give null.
    return backup && detail ? { fightId, detail, actors: players(backup) } : null;
  },
});
