/*
 * Checks an uploaded fight, keeps it as a backup of the account and puts a backup on the
 * leaderboard. checkedFight turns an unknown value into a typed fight, keepFight stores that
 * fight, and listFight works on the stored row. Each step answers an expected problem with a
 * `refusal` value instead of throwing, so a mutation that calls them isn't undone and can report
 * the reason.
 */
import { fightKind } from '@/shared/aion2-combat/fight-kind';
import { combatDetail } from '@/shared/fights/aion2-combat-detail';
import { encounterSnapshot } from '@/shared/fights/aion2-encounter';
import { capturePartyEncounter } from '@/shared/fights/aion2-party-meter';
import type { MutationContext } from './define';
import { armoryLinks, armoryProfiles } from './world/armory';
import { sampleCatalog } from './world/combat-catalog';
import { type FightBackup, fightBackups, type UploadedFight } from './world/fights';

/** How many fights an account may back up. */
export const BACKUP_LIMIT = 100;

/**
 * Compared with the length of the JSON text, so it counts UTF-16 units and not bytes.
 */
const MAX_DETAIL_LENGTH = 524_288;
const SHORTEST_LISTED_MS = 30_000;

type Checked = { fight: UploadedFight } | { refusal: 'invalidCombatDetail' | 'invalidFight' };

/** Rebuilds an uploaded fight with the app's own rules, or says what is wrong with it. */
export function checkedFight(value: unknown): Checked {
  // Object() turns null and undefined into an empty object, so a malformed upload gives undefined
  // fields here instead of throwing.
  const { version, scope, sourceKey, adapterVersion, snapshot } = Object(value);
  const { detail } = Object(snapshot);
  if (detail !== undefined) {
    const fits = combatDetail(detail) && JSON.stringify(detail).length <= MAX_DETAIL_LENGTH;
    // The order matters: `in` throws on a primitive, and a detail that combatDetail turned down
    // never gets that far.
    if (!fits || 'replay' in detail) return { refusal: 'invalidCombatDetail' };
  }
  const named = /^[0-9a-f]{64}$/.test(sourceKey) && /^[\w.+-]{1,80}$/.test(adapterVersion);
  const own = scope === 'own' ? encounterSnapshot(snapshot) : null;
  const party = scope === 'party' ? capturePartyEncounter(snapshot) : null;
  // With an unknown scope both rebuilds are null, so the state is undefined and the fight is
  // refused. Past this check one of the two is set, which is what `party!` below relies on.
  if (version !== 1 || !named || (own ?? party)?.state !== 'finalized') {
    return { refusal: 'invalidFight' };
  }
  const common = { version: 1 as const, sourceKey, adapterVersion };
  if (own) return { fight: { ...common, scope: 'own', snapshot: own } };
  return { fight: { ...common, scope: 'party', snapshot: party! } };
}

type Kept = { backup: FightBackup; replaced: boolean } | { refusal: 'conflict' | 'backupFull' };

/** Keeps a fight for the account. A full account gives up its oldest fight that is no favourite. */
export function keepFight(ctx: MutationContext, fight: UploadedFight): Kept {
  const table = ctx.table(fightBackups);
  const own = table.where({ accountId: ctx.user.id });
  const old = own.find((row) => row.fight.sourceKey === fight.sourceKey);
  if (old) {
    // A source key stands for the same fight only if first hit, damage and scope agree too;
    // otherwise the stored fight stays and the upload is a conflict.
    const { firstHitAt, damage } = old.fight.snapshot;
    const same = firstHitAt === fight.snapshot.firstHitAt && damage === fight.snapshot.damage;
    if (!same || old.fight.scope !== fight.scope) return { refusal: 'conflict' };
    // Detail can be added later but isn't replaced: a repeated upload changes the row only if the
    // stored fight has none and the new one brings it.
    const richer = !old.fight.snapshot.detail && fight.snapshot.detail;
    return { backup: richer ? table.update(old.id, { fight }) : old, replaced: false };
  }
  // Repeated uploads have returned by now, so the limit concerns new fights only. With 100 kept,
  // the next one removes a row first and the count stays at 100.
  const full = own.length >= BACKUP_LIMIT;
  if (full) {
    const oldest = own
      .filter(({ favorite }) => !favorite)
      .sort((one, other) => one.uploadedAt - other.uploadedAt)[0];
    // Nothing is left to give up when every kept fight is a favourite.
    if (!oldest) return { refusal: 'backupFull' };
    table.remove(oldest.id);
  }
  const backup = table.insert({
    accountId: ctx.user.id,
    fight,
    uploadedAt: ctx.now,
    favorite: false,
    listing: null,
  });
  return { backup, replaced: full };
}

/** Why a fight can't be on the leaderboard; null when it can. */
function listingRefusal(ctx: MutationContext, { fight }: FightBackup): string | null {
  const { snapshot } = fight;
  // An own fight carries the player's values on the snapshot itself, a party fight in the member
  // with ownKey. A missing member leaves this undefined and ends in 'noOwnCharacter'.
  const own =
    fight.scope === 'own'
      ? {
          name: fight.snapshot.ownName,
          classId: fight.snapshot.ownClassId,
          combatPower: fight.snapshot.ownCombatPower,
          damage: fight.snapshot.damage,
        }
      : fight.snapshot.members.find(({ key }) => key === fight.snapshot.ownKey);
  // The first check that fails names the reason, so a short fight without a linked character
  // reports 'fightTooShort'.
  if (snapshot.quality !== 'pilot') return 'incompleteFight';
  if (snapshot.elapsedMs < SHORTEST_LISTED_MS) return 'fightTooShort';
  if (!own?.name || !snapshot.ownServerId) return 'noOwnCharacter';
  if (fightKind(snapshot.detail, sampleCatalog('')) !== 'boss') return 'notABoss';
  const linked = ctx
    .table(armoryLinks)
    .where({ accountId: ctx.user.id })
    .flatMap(({ profileId }) => ctx.table(armoryProfiles).get(profileId) ?? []);
  const profile = linked.find(({ name, serverId }) => {
    return name === own.name && serverId === snapshot.ownServerId;
  });
  if (!profile) return 'characterNotLinked';
  // Combat power from either the fight or the linked profile is enough.
  if (!own.combatPower && !profile.combatPower) return 'noCombatPower';
  if (!own.classId) return 'noClass';
  return own.damage ? null : 'noDamage';
}

/** Puts a backup on the leaderboard; a refused one stays as it is. */
export function listFight(ctx: MutationContext, backup: FightBackup, difficulty: string | null) {
  const refusal = listingRefusal(ctx, backup);
  if (refusal) return { refusal };
  // A backup that already has a listing keeps it, so a second call with another difficulty changes
  // neither the difficulty nor the time.
  const listing = backup.listing ?? { state: 'listed' as const, difficulty, listedAt: ctx.now };
  ctx.table(fightBackups).update(backup.id, { listing });
  return { listing };
}
