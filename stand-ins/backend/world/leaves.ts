/*
 * Seeds three leaves at day offsets from now and works out how a leave stands at a given moment.
 * The state holds only the decision, so leaveStatus has to be asked again as time passes.
 */
import { defineTable, type Entry } from './store';
import { DAY } from './time';

/** A leave of absence. Whether it runs or is over follows from its dates. */
export interface Leave extends Entry {
  guildId: string;
  characterId: string;
  startDate: number;
  endDate: number;
  earlyReturnDate: number | null;
  reason: string | null;
  state: 'pending' | 'approved' | 'cancelled';
  cancellationReason: string | null;
}

export const leaves = defineTable<Leave>('leaves', ({ now }) => {
  const leave = (id: string, from: number, to: number, fields: Partial<Leave>): Leave => ({
    id,
    guildId: 'lanterns',
    characterId: 'aion0',
    startDate: now + from * DAY,
    endDate: now + to * DAY,
    earlyReturnDate: null,
    reason: null,
    state: 'approved',
    cancellationReason: null,
    ...fields,
  });
  return [
    leave('leave1', -60, -52, { reason: 'Holiday' }),
    leave('leave2', 12, 19, { reason: 'Family', state: 'pending' }),
    leave('leave3', -3, 4, { characterId: 'aion7', reason: 'Exams' }),
  ];
});

export function leaveStatus(leave: Leave, now: number) {
  if (leave.state !== 'approved') return leave.state;
  // An early return replaces the planned end, and the end moment itself counts as over. leave3,
  // which ends in 4 days, is active.
  return (leave.earlyReturnDate ?? leave.endDate) <= now ? 'completed' : 'active';
}
