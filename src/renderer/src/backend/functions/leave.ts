import { flag, list, maybe, number, type Read, record, text } from '@/shared/readers';
import { order, question } from '../door';

const leaveOfAbsence = record({
  id: text,
  guildId: text,
  /** "pending", "active", "completed", "cancelled", or one that this version has no words for. */
  status: text,
  startDate: number,
  endDate: number,
  /** When the member came back before the end. */
  earlyReturnDate: maybe(number),
  reason: maybe(text),
  cancellationReason: maybe(text),
});
export type LeaveOfAbsence = Read<typeof leaveOfAbsence>;

const leaveSettings = record({
  requireApproval: flag,
  allowPastLoas: flag,
  /** Members write their own when there are none. */
  allowedReasons: list(text),
});
export type LeaveSettings = Read<typeof leaveSettings>;

export const timeOff = {
  mine: question<{
    characterId: string;
    perPage: number;
    sortBy: 'startDate';
    sortOrder: 'asc' | 'desc';
  }>('guildLeaveOfAbsence:getMyLoAs').answers(record({ loas: list(leaveOfAbsence) })),

  settings: question<{ guildId: string }>('guildLeaveOfAbsence:getSettings').answers(leaveSettings),

  create: order<{
    guildId: string;
    targetCharacterId: string;
    startDate: number;
    endDate: number;
    reason?: string;
  }>('guildLeaveOfAbsence:create'),

  endEarly: order<{ guildId: string; loaId: string }>('guildLeaveOfAbsence:endEarly'),
};
