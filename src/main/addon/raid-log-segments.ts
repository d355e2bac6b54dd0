import {
  type RaidLog,
  type RaidLogSegment,
  ROLL_KINDS,
  type UploadOutcome,
} from '@/shared/addon/raid-logs';
import { isFiniteNumber, isRecord } from '@/shared/value-rules';
import { savedList } from './lua-table';

const MAX_MEMBERS = 80;
const MAX_ENCOUNTERS = 60;
const MAX_LOOT = 200;
const MAX_ROLLS = 400;
const MAX_LOOT_ROLLS = 200;
const MAX_ROLL_CHOICES = 40;
const MAX_ROLL_CALLS = 200;

type Raw = Record<string, unknown>;

function text(value: unknown): string | null {
  return (typeof value === 'string' && value.trim()) || null;
}

function number(value: unknown): number | null {
  return isFiniteNumber(value) ? value : null;
}

/** The game saves epoch seconds. */
function time(value: unknown): number | null {
  const seconds = number(value);
  return seconds === null ? null : seconds * 1000;
}

function atLeast(least: number, value: unknown): number | null {
  const given = number(value);
  return given === null ? null : Math.max(least, given);
}

/** Reads the first records of a list; what is no record uses up its place. */
function readList<Item>(value: unknown, most: number, read: (raw: Raw) => Item | null): Item[] {
  return savedList(value)
    .slice(0, most)
    .map((raw) => (isRecord(raw) ? read(raw) : null))
    .filter((item) => item !== null);
}

/** Tables by player name. A list has no names. */
function byPlayer(value: unknown): [string, Raw][] {
  const entries = Object.entries(isRecord(value) ? value : {});
  return entries.filter((entry): entry is [string, Raw] => isRecord(entry[1]));
}

function segmentMembers(value: unknown): RaidLog['members'] {
  return byPlayer(value)
    .slice(0, MAX_MEMBERS)
    .map(([name, raw]) => ({
      name,
      classFile: text(raw.class),
      subgroup: number(raw.subgroup),
      firstSeen: time(raw.firstSeen),
      lastSeen: time(raw.lastSeen),
      seconds: atLeast(0, raw.seconds) ?? 0,
      instanceSeconds: atLeast(0, raw.instanceSeconds),
      firstInside: time(raw.firstInside),
      lastInside: time(raw.lastInside),
    }));
}

function segmentEncounter(raw: Raw): RaidLog['encounters'][number] | null {
  const id = number(raw.id);
  if (id === null) return null;
  return {
    id,
    name: text(raw.name) ?? `Encounter ${id}`,
    pulledAt: time(raw.pulledAt),
    at: time(raw.at),
    success: raw.success === true,
    present: savedList(raw.present).filter((name) => typeof name === 'string'),
  };
}

function segmentLoot(raw: Raw): RaidLog['loot'][number] | null {
  const itemId = number(raw.itemId);
  const recipient = text(raw.recipient);
  const at = time(raw.at);
  if (itemId === null || recipient === null || at === null) return null;
  const bossEncounterId = number(raw.bossEncounterId);
  const reservedBy = (text(raw.reservedBy) ?? '').split(',').map((name) => name.trim());
  return {
    itemId,
    name: text(raw.name),
    quality: number(raw.quality),
    quantity: atLeast(1, raw.quantity) ?? 1,
    recipient,
    at,
    encounterId: number(raw.encounterId),
    ...(bossEncounterId !== null && { bossEncounterId }),
    reservedBy: reservedBy.filter((name) => name !== ''),
  };
}

function segmentRoll(raw: Raw): RaidLog['rolls'][number] | null {
  const player = text(raw.player);
  const roll = number(raw.roll);
  const low = number(raw.low);
  const high = number(raw.high);
  const at = time(raw.at);
  if (player === null || roll === null || low === null || high === null || at === null) return null;
  return { player, roll, low, high, at, itemId: number(raw.itemId) };
}

function rollChoices(value: unknown): RaidLog['lootRolls'][number]['choices'] {
  const choices = byPlayer(value).flatMap(([player, raw]) => {
    const kind = ROLL_KINDS.find((known) => known === raw.kind);
    const offSpec = raw.offSpec === true && { offSpec: true as const };
    return kind ? { player, kind, roll: number(raw.roll), ...offSpec } : [];
  });
  return choices.slice(0, MAX_ROLL_CHOICES);
}

function segmentLootRoll(raw: Raw): RaidLog['lootRolls'][number] | null {
  const itemId = number(raw.itemId);
  const startedAt = time(raw.startedAt);
  if (itemId === null || startedAt === null) return null;
  const historyKey = text(raw.historyKey);
  const encounterId = number(raw.encounterId);
  return {
    itemId,
    ...(historyKey !== null && { historyKey }),
    ...(encounterId !== null && { encounterId }),
    name: text(raw.name),
    startedAt,
    at: time(raw.at) ?? startedAt,
    winner: text(raw.winner),
    closed: raw.closed === true,
    choices: rollChoices(raw.choices),
  };
}

function segmentRollCall(raw: Raw): RaidLog['rollCalls'][number] | null {
  const itemId = number(raw.itemId);
  const caller = text(raw.caller);
  const at = time(raw.at);
  if (itemId === null || caller === null || at === null) return null;
  return { itemId, name: text(raw.name), caller, at };
}

/** When a raw segment ended, or null when it is no segment. */
export function segmentEnd(raw: unknown): number | null {
  if (!isRecord(raw) || text(raw.character) === null) return null;
  const startedAt = time(raw.startedAt);
  return startedAt === null ? null : (time(raw.endedAt) ?? time(raw.updatedAt) ?? startedAt);
}

/** A segment as the backend takes it, or null when what the addon saved is none. */
export function raidLogSegment(segmentId: string, raw: unknown): RaidLogSegment | null {
  const endedAt = segmentEnd(raw);
  if (!isRecord(raw) || endedAt === null) return null;
  const { lootMethod } = raw;
  const truncated = raw.rawRollsTruncated === true || savedList(raw.rolls).length > MAX_ROLLS;
  return {
    segmentId,
    startedAt: time(raw.startedAt) as number,
    endedAt,
    log: {
      recorderName: text(raw.character) as string,
      recorderRealm: text(raw.realm),
      guildName: text(raw.guildName),
      instanceId: number(raw.instanceId),
      instanceName: text(raw.instanceName),
      difficulty: text(raw.difficulty),
      lootMethod: typeof lootMethod === 'number' ? String(lootMethod) : text(lootMethod),
      masterLooter: text(raw.masterLooter),
      hiddenLootLines: number(raw.hiddenLootLines) ?? 0,
      reservationRaidId: text(raw.reservationRaidId),
      reservationRevision: number(raw.reservationRevision),
      members: segmentMembers(raw.members),
      encounters: readList(raw.encounters, MAX_ENCOUNTERS, segmentEncounter),
      loot: readList(raw.loot, MAX_LOOT, segmentLoot),
      rolls: readList(raw.rolls, MAX_ROLLS, segmentRoll),
      ...(truncated && { rawRollsTruncated: true }),
      lootRolls: readList(raw.lootRolls, MAX_LOOT_ROLLS, segmentLootRoll),
      rollCalls: readList(raw.rollCalls, MAX_ROLL_CALLS, segmentRollCall),
    },
  };
}

/** How an upload ended, as a page reported it or a file remembers it; null when it is neither. */
export function uploadState(value: unknown): UploadOutcome | null {
  if (!isRecord(value)) return null;
  const { status, at, message, guildId } = value;
  if (status === 'uploaded') return isFiniteNumber(at) ? { status, at } : null;
  if (status !== 'rejected' || typeof message !== 'string') return null;
  return { status, message, guildId: typeof guildId === 'string' ? guildId : null };
}
