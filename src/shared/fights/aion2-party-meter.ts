import { isMemberKey } from '@/shared/aion2-combat/keys';
import {
  isCharacterName,
  isCount,
  isCountOrNull,
  isRecord,
  isWellFormed,
  isWholeBetween,
} from '../value-rules';
import {
  type ActiveTimes,
  type Aion2Class,
  activeTimes,
  COMBAT_POWER_MAX,
  type EncounterFigures,
  encounterSnapshot,
  isClassOrNull,
} from './aion2-encounter';
import { shownRate } from './aion2-rate-basis';

export const LEVEL_MAX = 100;
export const ITEM_LEVEL_MAX = 10_000;

const MOST_MEMBERS = 32;

export interface PartyMember {
  key: string;
  name: string | null;
  classId: Aion2Class | null;
  /** Null when the collector has no figure for the member. */
  damage: number | null;
  healing?: number | null;
  active?: ActiveTimes;
  membership: 'party';
  level?: number | null;
  itemLevel?: number | null;
  combatPower?: number | null;
  serverId?: number | null;
  leader?: boolean | null;
  ready?: boolean | null;
}

/** A fight of the whole party; its figures are the members' summed. */
export interface PartyEncounter extends EncounterFigures {
  source: 'capture';
  members: PartyMember[];
  dungeonId?: number | null;
  /** The member that is the player's own character. */
  ownKey?: string | null;
}

export interface PartyMemberFigures extends PartyMember {
  healing: number | null;
  fightMs: number;
  dps: number | null;
  hps: number | null;
  /** Percent of the party's damage. */
  share: number | null;
  /** Percent of the strongest member's damage. */
  bar: number;
}

export interface PartyMeterFigures {
  damage: number | null;
  dps: number | null;
  healing: number | null;
  hps: number | null;
  /** The strongest first. */
  members: PartyMemberFigures[];
}

interface SeenCharacter {
  name: string | null;
  serverId?: number | null;
}

/** Whether two records mean one character: each server can have one of the same name. */
export function isSameCharacter(one: SeenCharacter, other: SeenCharacter): boolean {
  if (one.name === null || one.name !== other.name) return false;
  return one.serverId == null || other.serverId == null || one.serverId === other.serverId;
}

type Vitals = Pick<PartyMember, 'level' | 'itemLevel' | 'combatPower'>;

/** A member as it comes in or out of a store: nothing about its fields is known. */
type MemberInput = { readonly [Field in keyof PartyMember]?: unknown };

function isWholeOrNull(value: unknown, most: number): value is number | null {
  return value === null || isWholeBetween(value, 1, most);
}

export function memberVitals({ level, itemLevel, combatPower }: MemberInput): Vitals {
  const vitals: Vitals = {};
  if (isWholeOrNull(level, LEVEL_MAX)) vitals.level = level;
  if (isWholeOrNull(itemLevel, ITEM_LEVEL_MAX)) vitals.itemLevel = itemLevel;
  if (isWholeOrNull(combatPower, COMBAT_POWER_MAX)) vitals.combatPower = combatPower;
  return vitals;
}

export function memberServer({ serverId }: MemberInput): Pick<PartyMember, 'serverId'> {
  return isWholeOrNull(serverId, 99_999) ? { serverId } : {};
}

export function memberLobby({ leader, ready }: MemberInput): Pick<PartyMember, 'leader' | 'ready'> {
  const lobby: Pick<PartyMember, 'leader' | 'ready'> = {};
  if (leader === null || typeof leader === 'boolean') lobby.leader = leader;
  if (ready === null || typeof ready === 'boolean') lobby.ready = ready;
  return lobby;
}

export function memberHealing({ healing }: MemberInput) {
  return isCount(healing) ? healing : null;
}

function partyMember(value: unknown, withHealing: boolean): PartyMember | null {
  if (!isRecord(value) || value.membership !== 'party') return null;
  const { key, name, classId, damage, healing } = value;
  if (!isMemberKey(key) || !isClassOrNull(classId) || !isCountOrNull(damage)) return null;
  if (name !== null && !(isCharacterName(name) && isWellFormed(name))) return null;
  if (withHealing ? !isCountOrNull(healing) : healing !== undefined) return null;
  const active = activeTimes(value.active);
  return {
    key,
    name,
    classId,
    damage,
    ...(withHealing && { healing: healing as number | null }),
    ...(active && { active }),
    membership: 'party',
    ...memberVitals(value),
    ...memberServer(value),
    ...memberLobby(value),
  };
}

export function capturePartyEncounter(value: unknown): PartyEncounter | null {
  if (!isRecord(value) || value.source !== 'capture' || !Array.isArray(value.members)) return null;
  if (value.members.length < 2 || value.members.length > MOST_MEMBERS) return null;
  const snapshot = encounterSnapshot(value);
  if (!snapshot) return null;
  const { active, ownName, ownClassId, ownCombatPower, ownCombatPowerSource, ...figures } =
    snapshot;

  const members: PartyMember[] = [];
  const keys = new Set<string | null>();
  let damage = 0;
  let healing = 0;
  let leaders = 0;
  for (const entry of value.members) {
    const member = partyMember(entry, figures.healing !== undefined);
    if (!member || keys.has(member.key)) return null;
    if (member.damage === null && figures.quality !== 'incomplete') return null;
    keys.add(member.key);
    members.push(member);
    damage += member.damage ?? 0;
    healing += member.healing ?? 0;
    if (member.leader) leaders++;
  }
  if (damage !== figures.damage || healing !== (figures.healing ?? 0)) return null;
  for (const actor of (figures.detail ?? figures.inspection)?.actors ?? []) {
    if (!keys.has(actor.key)) return null;
  }
  // A party has one leader: with two of them, neither can be told to be it.
  if (leaders > 1) for (const member of members) delete member.leader;

  const { dungeonId } = value;
  const ownKey = value.ownKey as string | null;
  return {
    ...figures,
    source: 'capture',
    members,
    ...(isWholeOrNull(dungeonId, 9_999_999) && { dungeonId }),
    ...((ownKey === null || keys.has(ownKey)) && { ownKey }),
  };
}

/** The sum of the known amounts; null when none is known or the sum is too large to be exact. */
function summed(amounts: (number | null)[]) {
  let sum: number | null = null;
  for (const amount of amounts) if (amount !== null) sum = (sum ?? 0) + amount;
  return isCount(sum) ? sum : null;
}

/** A party's totals, rates, shares and bars, as every meter view shows them. */
export function partyDamage(party: {
  readonly members: readonly PartyMember[];
  readonly elapsedMs: number;
}): PartyMeterFigures {
  const fightMs = party.elapsedMs;
  const counted = new Map<string, PartyMember & { healing: number | null }>();
  for (const member of party.members) {
    if (counted.size === MOST_MEMBERS) break;
    if (member.membership !== 'party' || !member.key || counted.has(member.key)) continue;
    const { level, itemLevel, combatPower, ...rest } = member;
    counted.set(member.key, {
      ...rest,
      ...memberVitals(member),
      damage: isCount(member.damage) ? member.damage : null,
      healing: memberHealing(member),
    });
  }
  const members = [...counted.values()].sort((a, b) => (b.damage ?? -1) - (a.damage ?? -1));
  const damage = summed(members.map((member) => member.damage));
  const healing = summed(members.map((member) => member.healing));
  const top = members[0]?.damage ?? 0;
  return {
    damage,
    dps: shownRate(damage, 'edps', fightMs, undefined, 'damage'),
    healing,
    hps: shownRate(healing, 'edps', fightMs, undefined, 'healing'),
    members: members.map((member) => ({
      ...member,
      fightMs,
      dps: shownRate(member.damage, 'edps', fightMs, undefined, 'damage'),
      hps: shownRate(member.healing, 'edps', fightMs, undefined, 'healing'),
      share: damage && member.damage !== null ? (member.damage * 100) / damage : null,
      bar: top && member.damage !== null ? (member.damage * 100) / top : 0,
    })),
  };
}
