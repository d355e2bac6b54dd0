import {
  flag,
  list,
  maybe,
  maybeWords,
  number,
  oneOf,
  or,
  type Read,
  type Reader,
  record,
  text,
} from '@/shared/readers';
import { action, order, question } from '../door';

/** What an account may do about the guild that its character was seen in. */

const status = oneOf(
  /** The guild isn't on the service. */
  'none',
  'join',
  'apply',
  'pending',
  /** The character is a member already. */
  'follow',
  'chooseCharacter',
  'closed',
  'elsewhere',
  'taken',
  'full',
);
export type AdmissionStatus = Read<typeof status>;

/** One of several characters that a save may stand for. */
const choice = record({
  characterId: text,
  level: maybe(number),
  className: maybeWords,
  region: or(text, ''),
  realm: or(text, ''),
  guildName: maybeWords,
});
export type AdmissionChoice = Read<typeof choice>;

const offer = record({ userId: text, characterId: text });
type AutomaticJoinOffer = Read<typeof offer>;

/** It is sent back as it came. */
const automaticJoinOffer: Reader<AutomaticJoinOffer> = (value) =>
  offer(value) && (value as AutomaticJoinOffer);

/** Without an id, the account doesn't have the character yet. */
const character = record({ id: maybe(text), name: or(text, '') });

const admission = record({
  status,
  guild: maybe(record({ id: text, name: text })),
  character: or(character, character({})),
  message: maybeWords,
  roleNames: list(text),
  syncsDiscordRoles: flag,
  applicationKind: maybe(text),
  characterChoices: maybe(list(choice)),
  /** A member that is probably this character under another name. */
  likelyMatch: maybe(record({ characterId: text, name: text })),
  /** An offer to join without being asked. */
  automatic: maybe(automaticJoinOffer),
});
export type InGameAdmission = Read<typeof admission>;

/** A character and its guild, as the game last saved them. */
export type InGameObservation = {
  characterName: string;
  guildName: string;
  classFile: string | null;
  level: number | null;
  faction: 'alliance' | 'horde' | 'neutral' | null;
};

export const inGameAdmission = {
  check: question<InGameObservation & { characterId?: string }>(
    'guildRoster/admission:inGameAdmission',
  ).answers(admission),

  join: action<
    InGameObservation & { guildId: string; characterId?: string; automatic?: AutomaticJoinOffer }
  >('guildRoster/admission:joinInGameGuild'),

  /** Gives one of the guild's characters the name that it has in the game. */
  adoptName: order<InGameObservation & { guildId: string; memberCharacterId: string }>(
    'guildRoster/admission:adoptInGameName',
  ),
};
