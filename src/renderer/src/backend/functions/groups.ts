import { flag, maybe, record, text } from '@/shared/readers';
import { order } from '../door';

type OfGroup = { guildId: string; characterId?: string; groupId: string; requestId: string };

/** How ids begin that are made here. */
export const REQUEST = 'vantor-';

export const groups = {
  create: order<{
    guildId: string;
    characterId: string;
    requestId: string;
    activityId: string;
    maxSize?: number;
    title?: string;
    note?: string;
    /** How many of each role are wanted. */
    roleComposition?: Record<string, number>;
    startTime?: number;
  }>('gameAddon/lfg:createGroup').answers(record({ needsDiscordChannel: flag })),

  join: order<OfGroup & { characterId: string; roleType: string }>(
    'gameAddon/lfg:joinGroup',
  ).knownBy('requestId', REQUEST),
  leave: order<OfGroup>('gameAddon/lfg:leaveGroup').knownBy('requestId', REQUEST),
  close: order<OfGroup>('gameAddon/lfg:closeGroup').knownBy('requestId', REQUEST),

  postToDiscord: order<{ guildId: string; groupId: string }>(
    'gameAddon/lfg:postOpenGroupToDiscord',
  ).answers(record({ status: maybe(text) })),
};
