import {
  flag,
  list,
  maybe,
  maybeWords,
  moment,
  number,
  or,
  type Read,
  record,
  text,
} from '@/shared/readers';
import { question } from '../door';

const rankedCharacter = record({
  characterId: text,
  name: text,
  className: or(text, ''),
  place: number,
  honorableKills: number,
  pvpRank: maybe(number),
  /** One of the viewer's own. */
  you: flag,
  appearance: maybe(
    record({
      /** One talent tree, or several. */
      specialization: (value) => list(text)([value].flat()),
      avatarUrl: maybeWords,
    }),
  ),
});
export type RankedCharacter = Read<typeof rankedCharacter>;

export const rankings = {
  board: question<{ guildId: string; characterId: string; honorOnly: true }>(
    'guildRankings/rankings:board',
  ).answers(
    record({
      connected: flag,
      asOf: maybe(moment),
      /** Without it, the first rows are not the guild's best. */
      fullRoster: flag,
      totalCharacters: maybe(number),
      /** The best first. */
      rows: list(rankedCharacter),
    }),
  ),
};
