import { DAEVANION_REGIONS, validGuideSnapshot } from '@/shared/aion2-guides/snapshot';
import { AION2_SCHEDULE_REGIONS } from '@/shared/aion2-schedules/regions';
import type { GuideHandoff } from '@/shared/guide-handoff';
import {
  flag,
  list,
  maybe,
  number,
  oneOf,
  only,
  or,
  type Read,
  record,
  text,
  wholeMoment,
} from '@/shared/readers';
import { action, order, question } from '../door';

/** Daevanion guides, and the sessions of the characters that follow them. */

const snapshot = only(validGuideSnapshot);
const region = oneOf(...AION2_SCHEDULE_REGIONS);

const prepared = record({ guideKey: text, snapshot });

const library = record({
  guides: list(
    record({ guideKey: text, title: text, classId: text, region: oneOf(...DAEVANION_REGIONS) }),
  ),
  sessions: list(record({ sessionId: text, guideKey: text, characterName: text })),
});
export type GuideLibrary = Read<typeof library>;

/** A linked character of the account that may follow a guide, or may not. */
const choice = record({
  characterId: text,
  name: text,
  serverName: text,
  region,
  classId: or(text, ''),
  compatible: flag,
});
export type GuideCharacterChoice = Read<typeof choice>;

/** One character that follows one guide. */
const session = record({
  guideKey: text,
  /** Every saved change raises it by one. */
  version: number,
  snapshot,
  character: record({
    name: text,
    serverId: number,
    serverName: text,
    region,
    classId: or(text, ''),
  }),
  confirmedNodeIds: list(text),
  confirmedAt: maybe(number),
  /** The nodes of the character's Armory profile. */
  observedNodeIds: list(text),
  /** Those nodes can be used with this guide. */
  baselineCompatible: flag,
  sourceUpdateAvailable: flag,
  /** When the profile was last read. */
  detailsObservedAt: maybe(wholeMoment),
});
export type GuideSession = Read<typeof session>;

type OfGuide = { guideKey: string };
type OfSession = { sessionId: string };

export const guides = {
  library: question('aionGuides/progress:library').answers(library),

  /** Turns what the web app handed over into a guide of the account. */
  prepare: action<Omit<GuideHandoff, 'kind'>>('aionGuides/lifecycle:prepare').answers(prepared),
  guide: question<OfGuide>('aionGuides/progress:guide').answers(prepared),
  choices: question<OfGuide>('aionGuides/progress:choices').answers(list(choice)),
  forget: order<OfGuide>('aionGuides/progress:forgetGuide'),

  /** Given again for the same character, it gives the same session. */
  start: order<OfGuide & { characterId: string }>('aionGuides/progress:start').answers(
    record({ sessionId: text }),
  ),
  session: question<OfSession>('aionGuides/progress:session').answers(session),
  confirmNodes: order<
    OfSession & { nodeIds: string[]; completed: boolean; expectedVersion: number }
  >('aionGuides/progress:confirmNodes').answers(session),
  clearConfirmations: order<OfSession & { expectedVersion: number }>(
    'aionGuides/progress:clearConfirmations',
  ),
};
