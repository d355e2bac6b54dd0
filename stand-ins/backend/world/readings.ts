/*
 * Provides what was last read of the game characters of one account, each value with the time of
 * its reading. The three characters range from full readings through old, partial ones to none at
 * all, so whoever shows them has to cope with missing fields. A second table holds a list of keys
 * for each account and begins empty.
 */
import type { AllowanceProfile, OwnAllowances } from '@/shared/readings/aion2-allowances';
import { AION_SERVER } from './characters';
import { defineTable, type Entry } from './store';
import { DAY, HOUR } from './time';

export interface AllowanceCharacter extends Entry, OwnAllowances {
  accountId: string;
}

/** The name that tells a character of an account from its others. */
export function allowanceKey({ serverId, name }: AllowanceProfile): string {
  // The server is part of it because two servers can have characters of the same name. The account
  // isn't, so the key alone doesn't tell accounts apart.
  return `${serverId}:${name}`;
}

export const allowanceCharacters = defineTable<AllowanceCharacter>(
  'allowanceCharacters',
  ({ now }) => {
    const readAt = now - 3 * HOUR;
    // The remaining time is left out entirely when it isn't given, rather than stored as
    // undefined. The test is against undefined, so a remaining time of 0 would be kept.
    const ticket = (id: number, count: number, timeLeftMs?: number) => ({
      id,
      count,
      bonus: 0,
      ...(timeLeftMs !== undefined && { timeLeftMs }),
      readAt,
    });
    // The second character's ticket gets its time of reading again after the spread, which
    // replaces 3 hours ago with 6 days ago. The third is on another server and has no readings.
    return [
      {
        id: 'allowance1',
        accountId: 'mira',
        profile: {
          serverId: AION_SERVER,
          name: 'Miravel',
          classId: 'gladiator',
          level: 45,
          itemLevel: 2980,
          lastOnlineAt: readAt,
        },
        readings: {
          tickets: [
            ticket(4, 14),
            ticket(60000002, 9),
            ticket(60000008, 12),
            ticket(60000006, 21),
            ticket(90000001, 2),
            ticket(70000001, 2),
            ticket(102, 6),
            ticket(1, 5),
            ticket(60000001, 430),
            ticket(3, 0, 5 * HOUR),
          ],
          kinahToday: { amount: 640_000, readAt },
          abyssPointsWeek: { points: 812_400, limit: 2_000_000, readAt },
          dailyMissions: { taken: 3, readAt },
          daevaPass: [
            { passId: 10044, weekXp: 31_500, totalXp: 214_000, readAt },
            { passId: 10045, weekXp: 15_000, totalXp: 60_000, readAt },
          ],
          membership: { endsAt: now + 11 * DAY, readAt },
        },
      },
      {
        id: 'allowance2',
        accountId: 'mira',
        profile: {
          serverId: AION_SERVER,
          name: 'Mirabelleduclairdelune',
          classId: 'cleric',
          level: 31,
          itemLevel: 940,
          lastOnlineAt: now - 6 * DAY,
        },
        readings: { tickets: [{ ...ticket(60000002, 14), readAt: now - 6 * DAY }] },
      },
      {
        id: 'allowance3',
        accountId: 'mira',
        profile: { serverId: AION_SERVER + 1, name: 'Mirren', classId: 'ranger', level: 12 },
        readings: {},
      },
    ];
  },
);

export interface HiddenAllowances extends Entry {
  keys: string[];
}

/** The allowances that an account doesn't want to see, by account id. */
export const hiddenAllowances = defineTable<HiddenAllowances>('hiddenAllowances');
