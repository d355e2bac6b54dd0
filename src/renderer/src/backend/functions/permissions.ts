import { question } from '../door';
import { list, record, text } from '../readers';

export const permissions = {
  /** Of the account's member in the guild, or of one of its characters there. */
  mine: question<{ guildId: string; characterId?: string }>(
    'memberships:getMyGuildPermissions',
  ).answers(record({ permissions: list(text) })),
};
