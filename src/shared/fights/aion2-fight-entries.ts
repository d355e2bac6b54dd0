import { labeledTarget } from '@/shared/aion2-combat/fight-subjects';
import type { Held } from '@/shared/aion2-combat/held-detail';
import type { CombatFocus } from '../overlay/overlay-dialog';
import type { CombatDetail, CombatOutline } from './aion2-combat-detail';
import type { ListedCombat, StoredCombat } from './aion2-combat-summary';
import type { EncounterReason, EncounterSnapshot } from './aion2-encounter';
import {
  isSameCharacter,
  type PartyEncounter,
  type PartyMember,
  partyDamage,
} from './aion2-party-meter';
import {
  basisSpan,
  type RateBasis,
  type RatedRow,
  type RateMeasure,
  rowsOnBasis,
} from './aion2-rate-basis';

/** A fight that a page is asked to open. */
export type FightFocus = CombatFocus;

/** One player of a fight's ranking. */
export interface MeterRow
  extends RatedRow,
    Partial<Omit<PartyMember, 'key' | 'name' | 'classId' | 'damage' | 'healing' | 'active'>> {
  key: string;
  name: string | null;
  classId: string | null;
  /** Percent of the fight's damage. */
  share: number | null;
  /** Percent of the strongest player's damage. */
  bar: number;
  own?: boolean;
}

/** A player of a backed-up fight, by the key that the fight's detail gives them. */
export interface ActorLabel {
  key: string;
  name: string | null;
  classId: string | null;
  own: boolean;
}

/** One fight, wherever it is kept: running, on this machine or in the account. */
export interface MeterFight {
  /** The account's id of a backup, which its detail is asked for by. */
  backupFightId?: string;
  favorite?: boolean;
  /** The account has a detail of the backup. */
  hasDetail?: boolean;
  /** "live" for the running fight. */
  sourceKey: string;
  /** The app version that saved the fight on this machine. */
  adapterVersion?: string;
  uploadId: string | null;
  scope: 'own' | 'party';
  /** The first hit, in epoch milliseconds. */
  startedAt: number | null;
  durationMs: number;
  damage: number | null;
  dps: number | null;
  members: MeterRow[];
  /** Some damage may be missing. */
  partial: boolean;
  /** The app closed during the fight. */
  cutShort?: true;
  endReason?: EncounterReason | null;
  /** The dungeon that the capture saw. */
  dungeonId?: number;
  detail: CombatDetail | null;
  /** The light view of a saved fight's detail, while that is still to be read. */
  inspection?: CombatOutline;
  /** The running fight as it was when its detail came: what the detail counts took that long. */
  atDetail?: MeterFight;
  actorLabels?: ActorLabel[];
  /** The template code of the target that names the fight. */
  targetCode: number | null;
  live: boolean;
}

/** What finds a fight again in another list. */
export type FightSelection = Pick<MeterFight, 'sourceKey' | 'scope' | 'startedAt'>;

export interface FightBackupRow {
  fightId: string;
  uploadId: string;
  /** The fight's source key on the machine that saved it. */
  dedupeKey: string;
  favorite?: boolean;
  hasDetail: boolean;
  scope: 'own' | 'party';
  startedAt: number | null;
  durationMs: number;
  damage: number | null;
  own?: {
    name?: string | null;
    classId?: string | null;
    damage?: number | null;
    dps?: number | null;
  };
  members: {
    name: string | null;
    classId: string | null;
    damage: number | null;
    dps: number | null;
    share: number | null;
    level?: number;
    combatPower?: number;
    own: boolean;
  }[];
  /** "partial" when some damage may be missing. */
  quality: string;
  /** In decimal. */
  targetTemplateId?: string;
}

export interface FightDetailDownload {
  fightId: string;
  detail: CombatDetail;
  actors: ActorLabel[];
}

export type AccountFightFilters = {
  search: string;
  classId?: string;
  /** A template code in decimal, or "unknown" for fights without a target. */
  targetTemplateId?: string;
  status?: 'complete' | 'partial';
  combatScope?: 'own' | 'party';
  /** The first moment that counts, in epoch milliseconds. */
  dateFrom?: number;
  /** The first moment that no longer counts. */
  dateTo?: number;
  favoritesOnly: boolean;
  sort: 'newest' | 'oldest';
};

/** Fights that an older app captured can't be published. */
export const MIN_PUBLISHABLE_VANTOR_VERSION = '0.17.0';

/** How much earlier than the party's fight the own reading of the same fight may begin. */
export const SAME_FIGHT_SLACK_MS = 5000;

function perSecond(damage: number | null, ms: number) {
  return damage !== null && ms > 0 ? (damage * 1000) / ms : null;
}

function targetCode(seen: CombatOutline | null | undefined) {
  return (seen && labeledTarget(seen)?.templateCode) ?? null;
}

type OwnFigures = Pick<MeterRow, 'classId' | 'damage' | 'dps'> &
  Partial<Pick<MeterRow, 'name' | 'healing' | 'hps' | 'fightMs' | 'active'>>;

/** The ranking of a fight that only the player's own figures are known of. */
export function ownRanking(own: OwnFigures): MeterRow[] {
  const { name, classId, damage, dps, healing, hps, fightMs, active } = own;
  return [
    {
      key: 'own',
      name: name ?? 'You',
      classId,
      damage,
      dps,
      healing: healing ?? null,
      hps: hps ?? null,
      share: null,
      bar: damage ? 100 : 0,
      ...(fightMs !== undefined && { fightMs }),
      ...(active && { active }),
    },
  ];
}

/** What the own character's reading says of a fight, running or saved. */
function ownFight(snapshot: Omit<EncounterSnapshot, 'detail' | 'inspection'>, basis: RateBasis) {
  const { damage, elapsedMs, healing, active } = snapshot;
  const name = snapshot.ownName ?? null;
  const classId = snapshot.ownClassId ?? null;
  const row = { name, classId, damage, dps: null, healing, fightMs: elapsedMs, active };
  const members = rowsOnBasis(ownRanking(row), basis);
  return {
    damage,
    dps: snapshot.dps ?? perSecond(damage, elapsedMs),
    members: snapshot.hps == null ? members.map((own) => ({ ...own, hps: null })) : members,
  };
}

function partyFight(
  party: Parameters<typeof partyDamage>[0],
  basis: RateBasis,
  isOwn: (row: MeterRow) => boolean,
) {
  const { damage, dps, members } = partyDamage(party);
  const rows: MeterRow[] = rowsOnBasis(members, basis);
  return { damage, dps, members: rows.map((row) => ({ ...row, own: isOwn(row) })) };
}

interface RunningFight {
  encounter: Held<EncounterSnapshot> | null;
  party: Held<PartyEncounter> | null;
}

/** The running fight, the party's before the own one; null when nobody fights. */
export function liveFight(
  { encounter, party }: RunningFight,
  basis: RateBasis = 'edps',
): MeterFight | null {
  const running = { sourceKey: 'live', uploadId: null, live: true } as const;
  const earlier = {
    encounter: encounter?.detailed ?? encounter,
    party: party?.detailed ?? party,
  };
  const held = earlier.encounter !== encounter || earlier.party !== party;
  const atDetail = held ? liveFight(earlier, basis) : null;
  if (party?.source === 'capture' && party.state === 'active') {
    const own = { name: encounter?.ownName ?? null, serverId: encounter?.ownServerId };
    const detail = party.detail ?? encounter?.detail ?? null;
    return {
      ...running,
      scope: 'party',
      startedAt: Number.isFinite(party.firstHitAt) ? party.firstHitAt : null,
      durationMs: party.elapsedMs,
      ...partyFight(party, basis, (row) => isSameCharacter(row, own)),
      partial: party.quality === 'incomplete',
      detail,
      ...(atDetail && { atDetail }),
      // A running fight has its whole detail only at times.
      targetCode: targetCode(detail ?? party.inspection ?? encounter?.inspection),
    };
  }
  if (encounter?.state !== 'active') return null;
  return {
    ...running,
    scope: 'own',
    startedAt: encounter.firstHitAt,
    durationMs: encounter.elapsedMs,
    ...ownFight(encounter, basis),
    partial: encounter.quality === 'incomplete' || encounter.rejectedMessages > 0,
    detail: encounter.detail ?? null,
    ...(atDetail && { atDetail }),
    targetCode: targetCode(encounter.detail ?? encounter.inspection),
  };
}

/** A fight that is saved on this machine. */
export function localFight(
  combat: StoredCombat | ListedCombat,
  basis: RateBasis = 'edps',
): MeterFight {
  const { sourceKey, adapterVersion, scope, snapshot } = combat;
  const cutShort = snapshot.reason === 'interrupted';
  const figures =
    combat.scope === 'party'
      ? partyFight(combat.snapshot, basis, ({ key }) => key === combat.snapshot.ownKey)
      : ownFight(combat.snapshot, basis);
  const dungeonId = combat.scope === 'party' ? combat.snapshot.dungeonId : null;
  const { detail = null, inspection } = snapshot;
  return {
    sourceKey,
    adapterVersion,
    uploadId: null,
    scope,
    startedAt: snapshot.firstHitAt,
    durationMs: snapshot.elapsedMs,
    ...figures,
    partial: snapshot.quality === 'incomplete' || snapshot.rejectedMessages > 0 || cutShort,
    ...(cutShort && { cutShort }),
    endReason: snapshot.reason,
    ...(dungeonId != null && { dungeonId }),
    detail,
    ...(!detail && inspection && { inspection }),
    targetCode: targetCode(detail ?? inspection),
    live: false,
  };
}

/** A fight that the account has a backup of. */
export function backedUpFight(row: FightBackupRow): MeterFight {
  const { uploadId, scope, durationMs, own } = row;
  const party = scope === 'party';
  const damage = party ? row.damage : (own?.damage ?? row.damage);
  const dps = party ? perSecond(damage, durationMs) : (own?.dps ?? null);
  const most = row.members.reduce((top, member) => Math.max(top, member.damage ?? 0), 0);
  return {
    backupFightId: row.fightId,
    favorite: row.favorite ?? false,
    hasDetail: row.hasDetail,
    sourceKey: row.dedupeKey,
    uploadId,
    scope,
    startedAt: row.startedAt,
    durationMs,
    damage,
    dps,
    members: party
      ? row.members.map((member, place) => ({
          key: `${uploadId}-${place}`,
          name: member.name,
          classId: member.classId,
          damage: member.damage,
          dps: member.dps,
          share: member.share,
          level: member.level ?? null,
          combatPower: member.combatPower ?? null,
          own: member.own,
          bar: most > 0 && member.damage !== null ? (member.damage * 100) / most : 0,
        }))
      : ownRanking({ name: own?.name, classId: own?.classId ?? null, damage, dps }),
    partial: row.quality === 'partial',
    detail: null,
    targetCode: Number(row.targetTemplateId) || null,
    live: false,
  };
}

/** A backup with its downloaded detail, whose players take the place of the rows' made-up keys. */
export function detailedFight(fight: MeterFight, download: FightDetailDownload): MeterFight {
  if (download.fightId !== fight.backupFightId) return fight;
  const { detail, actors } = download;
  const alike = (one: ActorLabel | MeterRow, other: MeterRow) =>
    one.name === other.name && one.classId === other.classId;
  const members = fight.members.map((row) => {
    const found = actors.filter((actor) =>
      fight.scope === 'own' ? actor.key === 'own' : row.name !== null && alike(actor, row),
    );
    const [actor] = found;
    const mistakable = fight.members.some((other) => other !== row && alike(other, row));
    if (!actor || found.length > 1 || mistakable) return row;
    return { ...row, key: actor.key, own: actor.own };
  });
  return {
    ...fight,
    detail,
    actorLabels: actors,
    targetCode: targetCode(detail) ?? fight.targetCode,
    members,
  };
}

/** The time that the rates of what the detail counts for a player divide by. */
export function rateSpan(
  fight: Pick<MeterFight, 'members' | 'durationMs' | 'atDetail'>,
  actorKey: string,
  basis: RateBasis,
  measure: RateMeasure,
): { ms: number; basis: RateBasis; fallback: boolean } {
  const { members, durationMs } = fight.atDetail ?? fight;
  const row =
    members.find(({ key }) => key === actorKey) ??
    (actorKey === 'own' ? members.find(({ own }) => own) : undefined);
  const fightMs = row?.fightMs ?? durationMs;
  if (basis === 'adps' && !row?.active) return { ms: fightMs, basis: 'edps', fallback: true };
  return { ms: basisSpan(basis, fightMs, row?.active, measure), basis, fallback: false };
}

export function namedFight(fights: readonly MeterFight[], named: FightSelection) {
  return fights.find(
    (fight) =>
      fight.scope === named.scope &&
      fight.startedAt === named.startedAt &&
      (named.sourceKey === 'live' || fight.sourceKey === named.sourceKey),
  );
}

/** Whether a fight that began at this moment can be a part of the party's fight. */
export function withinPartyFight(party: MeterFight, startedAt: number | null) {
  if (party.scope !== 'party' || party.startedAt === null || startedAt === null) return false;
  const since = startedAt - party.startedAt;
  return since >= -SAME_FIGHT_SLACK_MS && since <= party.durationMs;
}

/**
 * The fight that a request or a selection names. The running fight is followed into its saved copy,
 * and from the own reading into the party's, which may begin a moment later.
 */
export function focusedFight(
  fights: readonly MeterFight[],
  focus: FightSelection | null | undefined,
): MeterFight | null {
  if (!focus) return null;
  const named = namedFight(fights, focus);
  if (named || focus.sourceKey !== 'live' || focus.scope === 'party') return named ?? null;
  return fights.find((fight) => withinPartyFight(fight, focus.startedAt)) ?? null;
}

/** The fight that stays selected when a list changes; null for a running one that has ended. */
export function selectedFight(
  fights: readonly MeterFight[],
  selection: FightSelection | null | undefined,
): MeterFight | null {
  const known = focusedFight(fights, selection);
  return known ?? (selection?.sourceKey === 'live' ? null : (fights[0] ?? null));
}

function versionNumbers(version: string) {
  const [release = ''] = version.split('+');
  return /^(\d+)\.(\d+)\.(\d+)/.exec(release)?.slice(1).map(Number);
}

export function vantorVersionAtLeast(version: string, minimum: string) {
  const have = versionNumbers(version);
  const need = versionNumbers(minimum);
  if (!have || !need) return false;
  const decisive = have.findIndex((number, place) => number !== need[place]);
  return decisive < 0 || have[decisive]! > need[decisive]!;
}
