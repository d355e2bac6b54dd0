import {
  list,
  maybe,
  number,
  optional,
  or,
  type Read,
  record,
  text,
  wholeMoment,
} from '@/shared/readers';
import type { AllowanceProfile, AllowanceReadings } from '@/shared/readings/aion2-allowances';
import { order, question } from '../door';

/** What the games of AION 2 characters have told of what is limited there. */

const readAt = wholeMoment;

const profile = record<AllowanceProfile>({
  serverId: number,
  name: text,
  classId: optional(text),
  level: optional(number),
  itemLevel: optional(number),
  lastOnlineAt: optional(wholeMoment),
});

const readings = record<AllowanceReadings>({
  tickets: optional(
    list(
      record({
        id: number,
        count: number,
        bonus: or(number, 0),
        timeLeftMs: optional(number),
        readAt,
      }),
    ),
  ),
  daevaPass: optional(list(record({ passId: number, weekXp: number, totalXp: number, readAt }))),
  shopPurchases: optional(
    list(record({ id: number, bought: number, resetAt: wholeMoment, readAt })),
  ),
  kinahToday: optional(record({ amount: number, readAt })),
  abyssPointsWeek: optional(record({ points: number, limit: or(number, 0), readAt })),
  dailyMissions: optional(record({ taken: number, readAt })),
  membership: optional(record({ endsAt: maybe(wholeMoment), readAt })),
});

const board = record({
  characters: list(record({ key: text, profile, readings: or(readings, {}) })),
  /** The keys of the allowances that the player doesn't want to see. */
  hidden: list(text),
});
export type AllowanceBoardSource = Read<typeof board>;

export const allowances = {
  /** Of all the account's characters. */
  mine: question('aion2Allowances/board:mine').answers(board),

  setHidden: order<{ key: string; hidden: boolean }>('aion2Allowances/board:setHidden'),
};
