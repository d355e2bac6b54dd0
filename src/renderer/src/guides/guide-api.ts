import { makeFunctionReference } from 'convex/server';
import { getSafeUserFacingErrorMessage } from '@/lib/error-message-utils';
import type { DAEVANION_REGIONS, GuideSnapshot } from '@/shared/aion2-guides/snapshot';
import type { Aion2ScheduleRegion } from '@/shared/aion2-schedules/regions';
import type { GuideHandoff } from '@/shared/guide-handoff';
import type { GuideSession } from './guide-path';
import type { PendingConfirmation } from './pending-confirmations';

export interface PreparedGuide {
  guideKey: string;
  snapshot: GuideSnapshot;
}

export interface GuideLibrary {
  guides: {
    guideKey: string;
    title: string;
    classId: string;
    region: (typeof DAEVANION_REGIONS)[number];
  }[];
  sessions: { sessionId: string; guideKey: string; characterName: string }[];
}

/** A linked character of the account that may follow a guide, or may not. */
export interface GuideCharacterChoice {
  characterId: string;
  name: string;
  serverName: string;
  region: Aion2ScheduleRegion;
  classId: string;
  compatible: boolean;
}

type OfGuide = { guideKey: string };
type OfSession = { sessionId: string };

export const guideApi = {
  prepare: makeFunctionReference<'action', Omit<GuideHandoff, 'kind'>, PreparedGuide>(
    'aionGuides/lifecycle:prepare',
  ),
  guide: makeFunctionReference<'query', OfGuide, PreparedGuide>('aionGuides/progress:guide'),
  library: makeFunctionReference<'query', Record<string, never>, GuideLibrary>(
    'aionGuides/progress:library',
  ),
  choices: makeFunctionReference<'query', OfGuide, GuideCharacterChoice[]>(
    'aionGuides/progress:choices',
  ),
  start: makeFunctionReference<'mutation', OfGuide & { characterId: string }, OfSession>(
    'aionGuides/progress:start',
  ),
  forgetGuide: makeFunctionReference<'mutation', OfGuide, unknown>(
    'aionGuides/progress:forgetGuide',
  ),
  session: makeFunctionReference<'query', OfSession, GuideSession>('aionGuides/progress:session'),
  confirmNodes: makeFunctionReference<'mutation', OfSession & PendingConfirmation, GuideSession>(
    'aionGuides/progress:confirmNodes',
  ),
  clearConfirmations: makeFunctionReference<
    'mutation',
    OfSession & { expectedVersion: number },
    unknown
  >('aionGuides/progress:clearConfirmations'),
};

/** What a failure says for itself, from the backend or from the main process. */
export function guideFailure(error: unknown, fallback: string): string {
  // Only a time-out and the like have a name before them, and no words for a player.
  const named = error instanceof Error && /^\w+Error: /.test(error.message);
  return named ? fallback : getSafeUserFacingErrorMessage(error, fallback);
}
