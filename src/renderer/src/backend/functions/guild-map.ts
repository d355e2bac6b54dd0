import { list, maybe, number, type Read, record, text } from '@/shared/readers';
import { order, question } from '../door';

const memberLocation = record({
  characterId: text,
  name: text,
  uiMapId: number,
  /** Shares of that map's width and height. */
  x: number,
  y: number,
  seenAt: number,
  characterClass: maybe(text),
});
export type MemberLocation = Read<typeof memberLocation>;

export type OfCharacter = { guildId: string; characterId: string };

export const guildMap = {
  locations: question<OfCharacter & { now: number }>('guildMap/locations:memberLocations').answers(
    list(memberLocation),
  ),
  startSharing: order<OfCharacter>('guildMap/locations:startSharing'),
  stopSharing: order<OfCharacter>('guildMap/locations:stopSharing'),
};
