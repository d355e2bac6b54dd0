import { makeFunctionReference } from 'convex/server';
import type { RobRunResultKind } from './rob-run-feed';

export type RobRunRegion = 'eu' | 'east-us';

/** Where and when a clan's results count together. Each part may be empty. */
export interface RobRunScope {
  region: RobRunRegion | '';
  state: string;
  /** When the wipe started, as YYYY-MM-DD. */
  wipe: string;
}

export interface RobRunOccurrence {
  property: string;
  kind: RobRunResultKind;
  occurredAt: number;
}

export interface RobRunSavedResult extends RobRunScope, RobRunOccurrence {
  id: string;
}

export interface RobRunRecap extends RobRunScope {
  id: string;
  status: 'pending' | 'sent' | 'failed' | 'uncertain';
  createdAt: number;
  /** May be only some of the results, or none. */
  entries: RobRunOccurrence[];
  entryCount: number;
  canPublish: boolean;
  canRetry: boolean;
  canResolve: boolean;
  /** The clan's recaps go to another Discord channel since. */
  destinationChanged: boolean;
  checkOriginalThread: boolean;
  /** Empty when there is none. */
  previousThreadUrl: string;
  previousChannelUrl: string;
}

export type RobRunReport = {
  guildId: string;
  /** Only when the guild has none of its own. */
  region?: RobRunRegion;
  sendRecap: boolean;
  rows: (RobRunOccurrence & { gameUtcOffsetMinutes: number })[];
};

export interface PublishedReport {
  published: number;
  duplicates: number;
  queued: boolean;
  recapId?: string | null;
}

type OfGuild = { guildId: string };

export const reportAccess = makeFunctionReference<
  'query',
  OfGuild,
  { canPublish: boolean; hasDiscordChannel: boolean }
>('robRun/reports:access');

export const reportDefaults = makeFunctionReference<
  'query',
  OfGuild,
  { region: RobRunRegion | '' }
>('robRun/reports:defaults');

export const publishResults = makeFunctionReference<'mutation', RobRunReport, PublishedReport>(
  'robRun/reports:publishResults',
);

export const savedResults = makeFunctionReference<'query', OfGuild, RobRunSavedResult[]>(
  'robRun/reports:list',
);

export const recaps = makeFunctionReference<'query', OfGuild, RobRunRecap[]>(
  'robRun/reports:recaps',
);

export const retryRecap = makeFunctionReference<
  'mutation',
  OfGuild & { recapId: string; confirmNewChannel?: true },
  { queued: boolean }
>('robRun/reports:retryRecap');

export type RecapResolution = 'posted' | 'missing';

export const resolveRecap = makeFunctionReference<
  'mutation',
  OfGuild & { recapId: string; resolution: RecapResolution }
>('robRun/reports:resolveRecap');
