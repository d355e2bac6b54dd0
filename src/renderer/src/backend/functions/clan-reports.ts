import {
  flag,
  list,
  maybe,
  maybeWords,
  number,
  oneOf,
  or,
  type Read,
  record,
  text,
} from '@/shared/readers';
import { order, question } from '../door';

/** What a VUD ODO clan has won and lost, and its recaps in Discord. */

const region = oneOf('eu', 'east-us');
export type RobRunRegion = Read<typeof region>;

export type RobRunResultKind = 'conflict_won' | 'conflict_lost' | 'claim_lost' | 'property_claim';

/** Where and when a clan's results count together. Each part may be missing. */
const scope = {
  region: maybe(region),
  state: maybeWords,
  /** When the wipe started, as YYYY-MM-DD. */
  wipe: maybeWords,
};
export type RobRunScope = Pick<RobRunSavedResult, keyof typeof scope>;

/** The kind is a `RobRunResultKind`, or one that this version has no words for. */
const occurrence = { property: text, kind: text, occurredAt: number };
export type RobRunOccurrence = Pick<RobRunSavedResult, keyof typeof occurrence>;

const savedResult = record({ id: text, ...scope, ...occurrence });
export type RobRunSavedResult = Read<typeof savedResult>;

const recap = record({
  id: text,
  ...scope,
  /** "pending", "sent", "failed", "uncertain" or another word. */
  status: text,
  createdAt: number,
  /** May be only some of the results, or none. */
  entries: list(record(occurrence)),
  entryCount: or(number, 0),
  canPublish: flag,
  canRetry: flag,
  canResolve: flag,
  /** The clan's recaps go to another Discord channel since. */
  destinationChanged: flag,
  checkOriginalThread: flag,
  previousThreadUrl: maybeWords,
  previousChannelUrl: maybeWords,
});
export type RobRunRecap = Read<typeof recap>;

export interface RobRunReport {
  guildId: string;
  /** Only when the guild has none of its own. */
  region?: RobRunRegion;
  sendRecap: boolean;
  rows: {
    property: string;
    kind: RobRunResultKind;
    occurredAt: number;
    gameUtcOffsetMinutes: number;
  }[];
}

const published = record({
  published: or(number, 0),
  duplicates: or(number, 0),
  queued: flag,
  recapId: maybe(text),
});
export type PublishedReport = Read<typeof published>;

type OfGuild = { guildId: string };
type OfRecap = OfGuild & { recapId: string };

export const clanReports = {
  access: question<OfGuild>('robRun/reports:access').answers(
    record({ canPublish: flag, hasDiscordChannel: flag }),
  ),
  /** The guild may have no region. */
  defaults: question<OfGuild>('robRun/reports:defaults').answers(record({ region: maybe(region) })),
  results: question<OfGuild>('robRun/reports:list').answers(list(savedResult)),
  recaps: question<OfGuild>('robRun/reports:recaps').answers(list(recap)),

  /** Results that are known already are counted, and not saved twice. */
  publish: order<RobRunReport>('robRun/reports:publishResults').answers(published),
  retryRecap: order<OfRecap & { confirmNewChannel?: true }>('robRun/reports:retryRecap').answers(
    record({ queued: flag }),
  ),
  resolveRecap: order<OfRecap & { resolution: 'posted' | 'missing' }>(
    'robRun/reports:resolveRecap',
  ),
};
