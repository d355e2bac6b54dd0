import {
  flag,
  list,
  maybe,
  number,
  oneOf,
  pageOf,
  type Read,
  record,
  text,
} from '@/shared/readers';
import { PVP_END_REASONS, type PvpSession } from '@/shared/readings/aion2-pvp';
import { question } from '../door';

/** Its map may be one that this version doesn't know. */
const session = record<PvpSession>({
  id: text,
  character: record({ name: text, serverId: number }),
  mapId: number,
  startedAt: number,
  endedAt: maybe(number),
  lastObservedAt: number,
  partial: flag,
  endReason: maybe(oneOf(...PVP_END_REASONS)),
  sent: number,
  incoming: number,
  healing: number,
  deaths: number,
});

/** A session that the account has shared with a guild. */
const sharedSession = record({ _id: text, guildId: text, sharedAt: number, session });
export type SharedPvpSession = Read<typeof sharedSession>;

export const pvp = {
  shared: question<{ paginationOpts: { cursor: string | null; numItems: number } }>(
    'aion2Pvp/sessions:mine',
  ).answers(pageOf(sharedSession)),

  /** The account's characters that can share a session, and the guilds they would share it with. */
  sharingChoices: question<PvpSession['character']>('aion2Pvp/sessions:sharingChoices').answers(
    list(record({ characterId: text, guildId: text, guildName: text })),
  ),
};
