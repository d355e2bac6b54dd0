import {
  dictionary,
  either,
  flag,
  list,
  made,
  maybe,
  named,
  number,
  oneOf,
  optional,
  or,
  type Read,
  type Reader,
  record,
  text,
  words,
} from '../readers';
import { boundedText } from './addon-text';
import { savedEntries, savedList } from './saved-list';

const MAX_MEMBERS = 80;
const MAX_ENCOUNTERS = 60;
const MAX_LOOT = 200;
const MAX_ROLLS = 400;
const MAX_LOOT_ROLLS = 200;
const MAX_ROLL_CHOICES = 40;
const MAX_ROLL_CALLS = 200;

/** The game saves epoch seconds. Here, all times are in epoch milliseconds. */
const time = made(number, (seconds) => seconds * 1000);
const atLeast = (least: number) => made(number, (value) => Math.max(least, value));
const anyWords = boundedText(Number.POSITIVE_INFINITY);

/** Records by the names of players. */
const byPlayer = <Entry>(read: Reader<Entry>, most: number) =>
  made(dictionary(read), (entries) => Object.entries(entries).slice(0, most));

const member = record({
  class: anyWords,
  subgroup: maybe(number),
  firstSeen: maybe(time),
  lastSeen: maybe(time),
  seconds: or(atLeast(0), 0),
  instanceSeconds: maybe(atLeast(0)),
  firstInside: maybe(time),
  lastInside: maybe(time),
});

const encounter = record({
  id: number,
  name: anyWords,
  pulledAt: maybe(time),
  at: maybe(time),
  success: flag,
  present: savedEntries(text),
});

const loot = record({
  itemId: number,
  name: anyWords,
  quality: maybe(number),
  quantity: or(atLeast(1), 1),
  recipient: words,
  at: time,
  encounterId: maybe(number),
  bossEncounterId: optional(number),
  reservedBy: made(anyWords, (names) =>
    (names ?? '')
      .split(',')
      .map((name) => name.trim())
      .filter((name) => name !== ''),
  ),
});

const choice = record({
  kind: oneOf('need', 'greed', 'disenchant', 'transmog', 'pass'),
  roll: maybe(number),
  offSpec: made(flag, (given) => given || undefined),
});

const lootRoll = record({
  itemId: number,
  historyKey: optional(words),
  encounterId: optional(number),
  name: anyWords,
  startedAt: time,
  at: maybe(time),
  winner: anyWords,
  closed: flag,
  choices: made(byPlayer(choice, MAX_ROLL_CHOICES), (choices) =>
    choices.map(([player, known]) => ({ player, ...known })),
  ),
});

const rolls = list(
  record({
    player: words,
    roll: number,
    low: number,
    high: number,
    at: time,
    itemId: maybe(number),
  }),
  MAX_ROLLS,
);

const recorded = record({
  character: words,
  realm: anyWords,
  guildName: anyWords,
  instanceId: maybe(number),
  instanceName: anyWords,
  difficulty: anyWords,
  lootMethod: either(made(number, String), anyWords),
  masterLooter: anyWords,
  hiddenLootLines: or(number, 0),
  reservationRaidId: anyWords,
  reservationRevision: maybe(number),
  members: made(byPlayer(member, MAX_MEMBERS), (members) =>
    members.map(([name, { class: classFile, ...known }]) => ({ name, classFile, ...known })),
  ),
  encounters: savedEntries(
    made(encounter, (known) => ({ ...known, name: known.name ?? `Encounter ${known.id}` })),
    MAX_ENCOUNTERS,
  ),
  loot: savedEntries(loot, MAX_LOOT),
  rolls: made(savedList, (saved, at) => ({
    known: rolls(saved, at),
    areMore: saved.length > MAX_ROLLS,
  })),
  rawRollsTruncated: flag,
  lootRolls: savedEntries(
    made(lootRoll, (known) => ({ ...known, at: known.at ?? known.startedAt })),
    MAX_LOOT_ROLLS,
  ),
  rollCalls: savedEntries(
    record({ itemId: number, name: anyWords, caller: words, at: time }),
    MAX_ROLL_CALLS,
  ),
});

/** One stretch of a raid as the addon recorded it. */
const raidLog = made(
  recorded,
  ({ character: recorderName, realm: recorderRealm, rolls, rawRollsTruncated, ...log }) => ({
    recorderName,
    recorderRealm,
    ...log,
    rolls: rolls.known,
    ...((rawRollsTruncated || rolls.areMore) && { rawRollsTruncated: true as const }),
  }),
);
export type RaidLog = Read<typeof raidLog>;

/** When a segment began and ended. */
export const segmentSpan = made(
  record({ character: words, startedAt: time, endedAt: maybe(time), updatedAt: maybe(time) }),
  ({ startedAt, endedAt, updatedAt }) => ({
    startedAt,
    endedAt: endedAt ?? updatedAt ?? startedAt,
  }),
);

const readSegment = maybe(
  named('recorded raid', (raw, at) => ({ ...segmentSpan(raw, at), log: raidLog(raw, at) })),
);

export type RaidLogSegment = { segmentId: string } & NonNullable<ReturnType<typeof readSegment>>;

/** A segment as the backend takes it, or null when what the addon saved is none. */
export function raidLogSegment(segmentId: string, raw: unknown): RaidLogSegment | null {
  const segment = readSegment(raw);
  return segment && { segmentId, ...segment };
}

/** How an upload ended. Without a guild, the data itself was refused and every guild would. */
export const uploadEnd = either(
  record({ status: oneOf('uploaded'), at: number }),
  record({ status: oneOf('rejected'), message: text, guildId: maybe(text) }),
);
type UploadOutcome = Read<typeof uploadEnd>;
export const uploadState = maybe(named('upload of a raid', uploadEnd));

export type UploadState = { status: 'pending' } | UploadOutcome;

export interface RaidLogUpload {
  upload: RaidLogSegment;
  state: UploadState;
}
