import { sha256 } from '@/main/system/sha256';
import type { OwnIdentity } from '@/shared/capture/aion2-collector-protocol';
import {
  combatSummary,
  hasFought,
  type StoredCombat,
  type StoredOwnCombat,
  type StoredPartyCombat,
} from '@/shared/fights/aion2-combat-summary';
import type { EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import {
  isSameCharacter,
  type PartyEncounter,
  type PartyMember,
} from '@/shared/fights/aion2-party-meter';
import { isRecord } from '@/shared/value-rules';

/** What the own meter knows about the player's character. */
export interface OwnFigures {
  name: string | null;
  combatPower: number | null;
}

function ownKeyOf({ firstHitAt, ownName = null, ownClassId = null }: EncounterSnapshot) {
  return sha256(JSON.stringify([firstHitAt, ownName, ownClassId]));
}

/** Ordered by code units: an order that follows the system's language would change with it. */
function partyKeyOf({ firstHitAt, members }: PartyEncounter) {
  const ordered = members
    .map(({ key, name, classId }) => [key, name, classId] as const)
    .sort(([a], [b]) => (a < b ? -1 : 1));
  return sha256(JSON.stringify(['party', firstHitAt, ordered]));
}

/** The fight that an own reading makes; null when nothing happened in it. */
export function ownFight(
  reading: EncounterSnapshot,
  identity: OwnIdentity | null | undefined,
  adapterVersion: string,
): StoredOwnCombat | null {
  const snapshot = { ...reading };
  if (identity !== undefined) {
    const own = identity !== null && identity.name === snapshot.ownName;
    snapshot.ownServerId = own ? identity.serverId : null;
  }
  if (!hasFought(snapshot)) return null;
  return { version: 1, scope: 'own', sourceKey: ownKeyOf(snapshot), adapterVersion, snapshot };
}

function isCharacter(member: PartyMember, identity: OwnIdentity) {
  const { classId } = identity;
  const sameClass = member.classId === null || classId === null || member.classId === classId;
  return sameClass && isSameCharacter(member, identity);
}

/** The fight that a party's reading makes; null when nothing happened in it. */
export function partyFight(
  reading: PartyEncounter,
  own: OwnFigures | null | undefined,
  identity: OwnIdentity | null | undefined,
  adapterVersion: string,
): StoredPartyCombat | null {
  const snapshot = { ...reading };
  if (own?.name && own.combatPower) {
    const { name, combatPower } = own;
    const character = identity?.name === name ? identity : own;
    snapshot.members = reading.members.map((member) =>
      isSameCharacter(member, character)
        ? { ...member, combatPower: member.combatPower ?? combatPower }
        : member,
    );
  }
  if (identity !== undefined) {
    const member = identity && snapshot.members.find((one) => isCharacter(one, identity));
    snapshot.ownKey = member?.key ?? null;
    snapshot.ownServerId = member ? (identity?.serverId ?? null) : null;
  }
  if (!hasFought(snapshot)) return null;
  return { version: 1, scope: 'party', sourceKey: partyKeyOf(snapshot), adapterVersion, snapshot };
}

/** What is left of a fight that the app didn't see the end of. */
export function interruptedFight(checkpoint: unknown): StoredCombat | null {
  if (!isRecord(checkpoint) || typeof checkpoint.sourceKey !== 'string') return null;
  const { snapshot, sourceKey } = checkpoint;
  if (!isRecord(snapshot)) return null;
  return combatSummary({
    ...checkpoint,
    sourceKey: sha256(JSON.stringify(['interrupted', sourceKey])),
    snapshot: {
      ...snapshot,
      state: 'finalized',
      reason: 'interrupted',
      quality: 'incomplete',
      dps: null,
      ...('hps' in snapshot && { hps: null }),
    },
  });
}
