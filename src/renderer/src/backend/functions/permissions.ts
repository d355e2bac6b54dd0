import { list, record, text } from '@/shared/readers';
import { question } from '../door';

export const permissions = {
  /** Of the account's member in the guild, or of one of its characters there. */
  mine: question<{ guildId: string; characterId?: string }>(
    'memberships:getMyGuildPermissions',
  ).answers(record({ permissions: list(text) })),
};
